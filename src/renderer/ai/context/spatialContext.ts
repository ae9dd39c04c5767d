/*
 * Gathers what a new picture of a camera must agree with: the view, the surroundings, the room or
 * facade sheet, the earlier images and the lines that match them. `spatialFor` builds this for the
 * models, and `consistencyPreview` reshapes the same result for display and keeps the last one.
 */
import type { SpatialContext } from "../../../shared/ai/images";
import type { Project } from "../../../shared/project/project";
import { facadeSheetText, roomSheetText } from "../../../shared/scene/sheets";
import { surroundingsForView } from "../../../shared/scene/surroundingsText";
import type { ViewGeometry } from "../../../shared/scene/viewGeometry";
import { store } from "../../store/store";
import { consistencyRefsFor } from "./consistencyReferences";
import { matchingLinesFor } from "./matchingLines";
import { effectiveCameraOf, northOf, sheetOf, viewGeometryOf } from "./viewInfo";

/** What a picture of this camera has to agree with. */
export function spatialFor(cameraId: string, project = store().project): SpatialContext | undefined {
  // Without a view nothing else can be worked out, so the whole context is undefined.
  const view = viewGeometryOf(cameraId, project);
  if (!view) return undefined;
  const { surroundings, facades } = project.ai;
  const sheet = sheetOf(project, effectiveCameraOf(cameraId, project)?.room.space);
  const priorImages = consistencyRefsFor(cameraId, undefined, project);
  return {
    view,
    surroundings: surroundingsForView(surroundings, view) || undefined,
    roomSheet: sheet && roomSheetText(sheet),
    facadeSheet: (view.cameraType !== "interior" && facades && facadeSheetText(facades, view)) || undefined,
    priorImages,
    // Both speak of the same numbers.
    matching: matchingLinesFor(cameraId, priorImages, project),
  };
}

/**
 * Parts that are missing are empty or null here, and the references leave out their image data.
 */
export interface ConsistencyPreview {
  view: ViewGeometry | null;
  refs: { cameraName: string; score: number; shared: string[] }[];
  surroundings: string;
  sheet: string;
  matching: string[];
}

/**
 * One slot for all callers: asking for two cameras in turn builds the preview anew each time.
 */
let latest: { from: readonly unknown[]; preview: ConsistencyPreview } | undefined;

/**
 * The same for the user's eyes: exactly what the next prompt will carry. Panels ask with every change of the project;
 * most of them touch nothing that it is made from.
 */
export function consistencyPreview(cameraId: string, project = store().project): ConsistencyPreview {
  const { bim, scene, aiImages, ai, annotations } = project;
  // Compared by identity, so a changed part must be a new object. Whatever else `spatialFor` comes
  // to read from the project has to be added here, or the preview goes stale.
  const from = [cameraId, bim, scene?.cameras, scene?.materials, aiImages, ai, annotations, northOf(project)];
  if (!latest || from.some((part, i) => part !== latest?.from[i])) {
    latest = { from, preview: previewOf(cameraId, project) };
  }
  // The same object as before while no part has changed.
  return latest.preview;
}

function previewOf(cameraId: string, project: Project): ConsistencyPreview {
  const spatial = spatialFor(cameraId, project);
  return {
    view: spatial?.view ?? null,
    refs: (spatial?.priorImages ?? []).map(({ cameraName, score, shared }) => ({ cameraName, score, shared })),
    surroundings: spatial?.surroundings ?? "",
    sheet: [spatial?.roomSheet, spatial?.facadeSheet].filter(Boolean).join("\n"),
    matching: spatial?.matching ?? [],
  };
}
