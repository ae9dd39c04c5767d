import type { PinStatus, PromptPin } from "../../../shared/ai/images";
import type { Annotation } from "../../../shared/bim/annotation";
import type { BimModel } from "../../../shared/bim/model";
import { roomOfNote } from "../../../shared/bim/namesakes";
import { OUTDOOR_KINDS } from "../../../shared/bim/notes/kinds";
import { kindText } from "../../../shared/bim/notes/noteTexts";
import { bboxCenter } from "../../../shared/geometry/box";
import type { EffectiveCamera } from "../../../shared/scene/cameraSemantics";
import { bearingOf, compassOf } from "../../../shared/scene/compass";
import { FRAME_ASPECT, type Projection } from "../../../shared/scene/frameProjection";
import { describePinPlacement } from "../../../shared/scene/pinPlacement";
import type { Facade } from "../../../shared/scene/viewGeometry";
import type { Viewport3DHandle } from "../../graphics/view/viewport3DHandle";
import { store } from "../../store/store";
import { effectiveCameraOf, northOf, viewGeometryOf } from "../context/viewInfo";
import { annotateImage } from "../pictures/markers";

/** The user's notes as one captured view has them. */
export interface ViewNotes {
  pins: PromptPin[];
  /** The render with numbered markers; null when it shows none of them. */
  annotated: string | null;
}

type Projected = ReturnType<Viewport3DHandle["projectAnnotations"]>;

/** How a note stands to a view, for the user. */
export const NOTE_STATUS_GR: Readonly<Record<PinStatus, string>> = {
  visible: "στο κάδρο",
  hidden: "στο κάδρο, πίσω από αντικείμενο",
  "out-of-frame": "στον χώρο, εκτός κάδρου",
  behind: "στον χώρο, πίσω από την κάμερα",
  "other-room": "άλλος χώρος",
  "other-storey": "άλλος όροφος",
  elsewhere: "εκτός θέας",
};

/**
 * Every note of the project as the picture of a camera has to treat it. `projected` is what the 3D view shows of them
 * now; `aspect` is that of the picture, width over height.
 */
export function promptAnnotations(
  projected: Projected,
  cameraId = store().project.scene?.activeCameraId ?? "",
  aspect = FRAME_ASPECT,
  project = store().project,
): PromptPin[] {
  const { bim } = project;
  const camera = effectiveCameraOf(cameraId, project);
  const facades = (viewGeometryOf(cameraId, project)?.facades ?? []).map(({ facade }) => facade);
  const view = camera && bim && { camera, bim, facades, north: northOf(project), aspect };
  const shown = new Map(projected.map((point) => [point.id, point]));
  return project.annotations.map((note, index) => {
    const seen = shown.get(note.id);
    const isSeen = !!seen?.inFrame && !seen.occluded;
    const { text, kind, room, z, source = "user" } = note;
    const own = { n: index + 1, text, kind, kindText: kindText(note), room, z, source, established: lookOf(note) };
    return view
      ? { ...own, visible: isSeen, ...placeIn(view, note, seen) }
      : { ...own, visible: isSeen, status: "elsewhere", ...(isSeen && { u: seen.u, v: seen.v }) };
  });
}

interface NotedView {
  camera: EffectiveCamera;
  bim: BimModel;
  facades: readonly Facade[];
  north: number;
  aspect: number;
}

function placeIn(view: NotedView, note: Annotation, seen: Projected[number] | undefined) {
  const { camera, bim, facades, north, aspect } = view;
  const isInside = camera.cam.type === "interior";
  const room = roomOfNote(bim, note);
  const isOfRoom = isInside && !!room && room === camera.room.space;
  // Rooms that are cut open show what stands in them.
  const isOpen = !isInside && !!room && !!bim.plan3d;
  const isOutdoor = !isInside && (OUTDOOR_KINDS.has(note.kind) || !note.room);
  const side = sideOf(note, bim, north);
  const isShown = !!seen?.inFrame;
  const mandatory =
    isOfRoom || (isOpen ? isShown : isOutdoor && (isShown || facades.some((facade) => side.includes(facade))));

  const seenRoom = isOfRoom || isOpen ? room : undefined;
  const { text, projected } = describePinPlacement(note, seenRoom ?? null, bim, camera.cam, north, aspect);
  const { inFront, inFrame, u, v, distance } = projected;
  // Furniture before a note of the room is no reason to leave the note out.
  const isHidden = !isOfRoom && !!seen?.inFrame && seen.occluded;
  const status =
    isInside && !isOfRoom ? awayFrom(camera, note) : mandatory ? shownAs(projected, isHidden) : "elsewhere";
  return {
    mandatory,
    status,
    inFrame,
    ...(mandatory && { visible: status === "visible" }),
    ...(inFrame && (seen?.inFrame ? { u: seen.u, v: seen.v } : { u, v })),
    ...(inFront && { distance }),
    ...((mandatory || inFrame) && { placement: text }),
  };
}

function awayFrom({ classification }: EffectiveCamera, { storey, room }: Annotation): PinStatus {
  if (storey !== classification.storey) return "other-storey";
  return room ? "other-room" : "elsewhere";
}

function shownAs({ inFront, inFrame }: Projection, isHidden: boolean): PinStatus {
  if (!inFront) return "behind";
  if (!inFrame) return "out-of-frame";
  return isHidden ? "hidden" : "visible";
}

/** Of the building: "NE" counts for its north and its east facade. */
function sideOf({ position: [x, y] }: Annotation, { bbox }: BimModel, north: number): string {
  const [cx, cy] = bboxCenter(bbox);
  return compassOf(bearingOf(x - cx, y - cy, north));
}

/** What comes before the words that made it is for the user, too. */
export const MADE_BY = " · prompt phrase that produced it: ";

function lookOf({ established }: Annotation): string | undefined {
  if (!established) return undefined;
  const { name, material, promptFragment } = established;
  return `${name}${material ? ` — ${material}` : ""}${promptFragment ? `${MADE_BY}"${promptFragment}"` : ""}`;
}

/** The render with a marker on each note that the image must realise; null when none of them is in the frame. */
export async function annotatedBase(renderDataUrl: string, pins: readonly PromptPin[]): Promise<string | null> {
  const marked = pins.filter((pin) => pin.mandatory && pin.inFrame && pin.u !== undefined && pin.v !== undefined);
  if (marked.length === 0) return null;
  // Also those that stand behind something: the image model is told of them.
  return annotateImage(
    renderDataUrl,
    marked.map(({ n, u, v }) => ({ n, u, v })),
  );
}

/** Furniture of a room's sheet is neither missed nor counted: the prompt has the sheet itself. */
export const missingNotes = (pins: readonly PromptPin[], honoured: readonly number[]): number[] =>
  pins.filter(({ mandatory, source, n }) => mandatory && source !== "sheet" && !honoured.includes(n)).map(({ n }) => n);
