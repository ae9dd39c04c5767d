/*
 * Turns comments on an image into a new prompt, has the image drawn again from the old one and
 * then takes the old one out of the references. Places are marked on a copy first, as both the
 * prompt and the image request use it. The answer with the prompt is kept per image, so a failed
 * drawing can be tried again without asking for it anew.
 */
import type { ImagePrompt } from "../../../shared/ai/images";
import type { AiImage, ImageComment, RenderRecord } from "../../../shared/project/project";
import { counted } from "../../../shared/text/counted";
import { runAiAction } from "../../account/runAiAction";
import type { GuidanceMaps } from "../../graphics/frame/types";
import { base64Of } from "../../lib/dataUrl";
import { withoutStep } from "../../store/steps";
import { store } from "../../store/store";
import { chatLine } from "../chatLine";
import { annotateImage, COMMENT_COLOR } from "../pictures/markers";
import { DEFAULT_AI_SETTINGS, runImageGeneration } from "./generateImage";
import { runImagePrompt } from "./imagePrompt";
import type { ViewNotes } from "./promptPins";

/** Prompts whose image has failed: the next attempt costs the image alone. Other comments make another record. */
const answered = new WeakMap<AiImage, { style: string; answer: ImagePrompt }>();

/** Redraws an image with what the user's comments ask for, and puts the new one in its place as a reference. */
export async function runImageEdit(
  image: AiImage,
  comments: readonly ImageComment[],
  render: RenderRecord,
  maps: Pick<GuidanceMaps, "depth" | "line">,
  style: string,
  size: { width: number; height: number },
  view?: ViewNotes | null,
): Promise<AiImage> {
  return runAiAction("Ετοιμάζονται τα σχόλια της εικόνας…", async (ai) => {
    // Compared with undefined, since 0 is a place as well: the left or the upper edge.
    const hasPlaces = comments.some(({ u, v }) => u !== undefined && v !== undefined);
    const annotated = hasPlaces ? await ai.ready(annotateImage(image.dataUrl, comments, COMMENT_COLOR)) : undefined;
    const editOf = {
      imageBase64: base64Of(image.dataUrl),
      annotatedImageBase64: annotated && base64Of(annotated),
      prompt: image.prompt,
      comments: comments.slice(),
    };
    // The style must match, too; another style asks for a new prompt. The key is the image object
    // itself, so an equal copy isn't found.
    const known = answered.get(image);
    const answer =
      known?.style === style ? known.answer : await runImagePrompt(render, style, feedbackOf(comments), view, editOf);
    // Stored before the drawing starts, because an error there skips whatever follows.
    answered.set(image, { style, answer });
    const { prompt, negativePrompt, notesHonoured, changes = [], notes } = answer;
    // The image's own settings go over the defaults, so a correction keeps what it was made with.
    const made = await runImageGeneration({
      render,
      maps,
      prompt,
      negativePrompt,
      settings: { ...DEFAULT_AI_SETTINGS, ...image.settings },
      size,
      view,
      refineFrom: image,
      edits: { comments, annotated, notesHonoured },
    });
    // Only after the new image exists: if the drawing fails, the old one stays a reference.
    withoutStep(() => store().setAiImageExcluded(image.id, true));
    const done = changes.length > 0 ? changes.join(" · ") : notes;
    const told = `Διόρθωση με ${counted(comments.length, "σχόλιο", "σχόλια")}: ${done}`;
    store().tieChat([chatLine({ role: "assistant", stage: "ai", text: told })]);
    return made;
  });
}

function feedbackOf(comments: readonly ImageComment[]): string {
  const told = comments.map(({ n, text, u, v = 0 }) => {
    // A comment without u is general. One at u 33.4 and v 70.6 reads as 33 % from left and 71 %
    // from top.
    const place = u === undefined ? " (general)" : ` at ${Math.round(u)} % from left, ${Math.round(v)} % from top`;
    return `#${n} «${text}»${place}`;
  });
  return `USER COMMENTS ON THE PREVIOUS IMAGE (apply exactly these changes, keep everything else): ${told.join("; ")}`;
}
