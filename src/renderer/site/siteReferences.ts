/*
 * Collects pictures of the real surroundings as references for an image prompt. A camera is first
 * analysed against the building, and views from the air or from rooms without an outlook end there
 * with an empty list. Otherwise the satellite crop, if there is one, comes first with a text on
 * how to read it, and photographs fill the remaining places. The project defaults to the store's,
 * read at the time of the call.
 */
import type { PromptReference } from "../../shared/ai/images";
import { DEFAULT_PARAMS } from "../../shared/bim/params";
import type { Project } from "../../shared/project/project";
import { COMPASS_EN, compassOf } from "../../shared/scene/compass";
import { analyseView, type ViewGeometry, wallsLookingOut } from "../../shared/scene/viewGeometry";
import { photosForView } from "../../shared/site/sitePhotos";
import { base64Of } from "../lib/dataUrl";
import { store } from "../store/store";
import { satelliteCropForView } from "./satelliteCrop";

/** What lies around a camera's view in reality, for the image model: the satellite image's part first, then photographs. */
export async function siteReferencesFor(
  cameraId: string,
  max = 3,
  project: Project = store().project,
): Promise<PromptReference[]> {
  const { bim, scene, ai } = project;
  const params = project.params ?? DEFAULT_PARAMS;
  const camera = scene?.cameras.find(({ id }) => id === cameraId);
  // Only an explicit false switches the references off; a project without the setting uses them.
  if (!camera || !bim || !ai.site || ai.site.useAsReferences === false) return [];
  const view = analyseView(camera, bim, params);
  if (view.cameraType === "aerial" || isClosedIn(view)) return [];

  const references: PromptReference[] = [];
  const { satellite, photos } = ai.site;
  if (satellite) {
    // The ground position is enough to mark the camera in the crop, so its height is dropped.
    const [x, y] = camera.position;
    // An image that can't be read takes nothing from the photographs.
    const crop = await satelliteCropForView(satellite, bim, params, view, [x, y]).catch(() => null);
    if (crop) references.push({ ...aboutCrop(view), ...stripDataUrl(crop) });
  }
  const target = view.cameraType === "interior" ? "view through the openings" : "background / context";
  // A crop with max = 3 leaves two photographs. With max = 0 the difference would be −1, so it is
  // raised to 0, and the final slice removes the crop too.
  for (const { photo, reason } of photosForView(photos, view, Math.max(0, max - references.length))) {
    references.push({
      label: `Site photo — ${reason}`,
      target,
      ...(photo.label && { description: photo.label }),
      ...stripDataUrl(photo.dataUrl),
    });
  }
  return references.slice(0, max);
}

/** A picture of a room without a way to look out: whatever lies around would be painted behind its inner doors. */
const isClosedIn = (view: ViewGeometry): boolean =>
  view.cameraType === "interior" && view.room !== undefined && wallsLookingOut(view).length === 0;

function aboutCrop(view: ViewGeometry): PromptReference {
  const { cameraType, bearing } = view;
  const direction = COMPASS_EN[compassOf(bearing)];
  // The set names a direction once even when several walls face it. Without such a wall, the text
  // falls back to the view's own direction.
  const open = new Set(wallsLookingOut(view).map((wall) => COMPASS_EN[wall.orientation]));
  const through = [...open].join(" / ") || direction;
  return {
    label: `Satellite view of the real surroundings towards the ${direction} (top of image = this view's direction; orange = the building's footprint, dot = this camera)`,
    target: "background",
    description:
      cameraType === "interior"
        ? `Through the openings of this room you look towards the ${through}: what lies beyond the orange footprint in that part of this image (neighbouring buildings, roads, trees, open land) is what must be visible outside, seen from the floor height given in the surroundings.`
        : "Everything beyond the orange footprint is what must appear in the background and at the edges of the frame, on the correct side and at the correct distance.",
  };
}

/** A picture of an unknown kind counts as JPEG. */
export function stripDataUrl(dataUrl: string): { imageBase64: string; mediaType: string } {
  // Only JPEG, PNG and WebP are recognised, so "data:image/gif;base64,…" is declared as image/jpeg
  // while its data stays as it is.
  const mediaType = /^data:(image\/(?:jpeg|png|webp));base64,/.exec(dataUrl)?.[1] ?? "image/jpeg";
  return { imageBase64: base64Of(dataUrl), mediaType };
}
