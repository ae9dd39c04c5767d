import type { PromptReference } from "../../../shared/ai/images";
import { siteReferencesFor } from "../../site/siteReferences";
import { store } from "../../store/store";

/** The project's references as the models get them: those that are enabled, or of these only the given ones. */
export const promptReferences = (only?: readonly string[], project = store().project): PromptReference[] =>
  project.references
    .filter(({ id, enabled }) => enabled && (!only || only.includes(id)))
    .map(({ label, title, description, url, target, dataUrl }) => ({
      label: label || title || url || "reference",
      target: target || "all",
      description: [title, description].filter(Boolean).join(" — ") || undefined,
      url,
      ...pictureOf(dataUrl),
    }));

/** The real surroundings of a view. An image can be made without them, too. */
export const siteRefs = (cameraId: string, max = 3, project = store().project): Promise<PromptReference[]> =>
  siteReferencesFor(cameraId, max, project).catch(() => []);

/** A picture of any other kind is left out; its words still count. */
function pictureOf(dataUrl = ""): Pick<PromptReference, "mediaType" | "imageBase64"> {
  const head = /^data:(image\/(?:jpeg|png|webp));base64,(?=.)/.exec(dataUrl);
  return head ? { mediaType: head[1], imageBase64: dataUrl.slice(head[0].length) } : {};
}
