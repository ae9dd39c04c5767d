import type { PromptReference } from "../../../shared/ai/images";
import { roomKeys } from "../../../shared/bim/namesakes";
import { type RoomFunction, roomFunctionOf } from "../../../shared/bim/roomFunctions";
import type { Project } from "../../../shared/project/project";
import { siteReferencesFor } from "../../site/siteReferences";
import { store } from "../../store/store";
import { showsPlan, viewGeometryOf } from "./viewInfo";

/**
 * The project's references as the models get them: those that are enabled, or of these only the given ones. An image of a
 * camera gets none of what it can't show: it would be made to.
 */
export const promptReferences = (
  only?: readonly string[],
  project = store().project,
  cameraId?: string,
): PromptReference[] =>
  project.references
    .filter(({ id, enabled }) => enabled && (!only || only.includes(id)))
    .filter(({ target }) => cameraId === undefined || canShow(target, cameraId, project))
    .map(({ label, title, description, url, target, dataUrl }) => ({
      label: label || title || url || "reference",
      target: target || "all",
      description: [title, description].filter(Boolean).join(" — ") || undefined,
      url,
      ...pictureOf(dataUrl),
    }));

const FUNCTIONS: Readonly<Record<string, readonly RoomFunction[]>> = {
  kitchen: ["kitchen", "living-kitchen"],
  bathroom: ["bathroom", "wc"],
};

/** Words of the user's own may mean anything. */
function canShow(target: string, cameraId: string, project: Project): boolean {
  const { bim } = project;
  const view = viewGeometryOf(cameraId, project);
  if (!bim || !view || showsPlan(cameraId, project)) return true;
  const isInside = view.cameraType === "interior";
  if (target === "exteriorWall" || target === "roof") return !isInside;
  if (target === "garden") return !isInside || view.walls.some(({ outside }) => outside && outside.kind !== "interior");
  const keys = roomKeys(bim);
  const own = bim.spaces.find(({ id }) => id === view.roomId);
  if (Object.hasOwn(FUNCTIONS, target)) return !!own && FUNCTIONS[target].includes(roomFunctionOf(own.name));
  return ![...keys.values()].includes(target) || (!!own && keys.get(own) === target);
}

/** The real surroundings of a view. An image can be made without them, too. */
export const siteRefs = (cameraId: string, max = 3, project = store().project): Promise<PromptReference[]> =>
  siteReferencesFor(cameraId, max, project).catch(() => []);

/** A picture of any other kind is left out; its words still count. */
function pictureOf(dataUrl = ""): Pick<PromptReference, "mediaType" | "imageBase64"> {
  const head = /^data:(image\/(?:jpeg|png|webp));base64,(?=.)/.exec(dataUrl);
  return head ? { mediaType: head[1], imageBase64: dataUrl.slice(head[0].length) } : {};
}
