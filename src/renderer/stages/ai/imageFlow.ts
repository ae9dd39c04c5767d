/*
 * Runs the AI stage's steps: taking a view, writing a prompt, and making, checking, refining or
 * correcting an image. Each step gets a capture first and hands it on, so prompt and image come
 * from the same look. Prompts travel through the studio: `writePrompt` stores one under the
 * capture's camera and `makeOnce` reads it there, so their order matters. A checked image that
 * contradicts the earlier ones is excluded and made anew once, and the image that stands may get a
 * consistency sheet. The button steps run inside `inStage`, which drops cancellations and lets
 * other errors through.
 */
import type { AiImage, Critique, ImageComment } from "../../../shared/project/project";
import { messageOf } from "../../../shared/text/messageOf";
import { withoutAccents } from "../../../shared/text/withoutAccents";
import { useAccount } from "../../account/account";
import { type AiWork, runAiAction } from "../../account/runAiAction";
import { chatLine } from "../../ai/chatLine";
import { runImageEdit } from "../../ai/images/correctImage";
import { runAiCritique } from "../../ai/images/critiqueImage";
import { runImageGeneration } from "../../ai/images/generateImage";
import { runImagePrompt } from "../../ai/images/imagePrompt";
import { runSheetExtraction } from "../../ai/sheetActions";
import { CANCELLED } from "../../graphics/frame/types";
import { withoutStep } from "../../store/steps";
import { store } from "../../store/store";
import { captureOf, captureView, shotOf } from "./captureView";
import { type Capture, keepPrompt, promptFor, type Size, type Studio, showImage } from "./studio";

// The steps of the AI stage, as its buttons start them. What fails is told by whoever pressed.

export const takeBase = (studio: Studio): Promise<void> =>
  inStage(async () => {
    // Back to the model first, so that no earlier image covers the view being taken.
    showImage(studio, null);
    await captureView(studio);
  });

export const askForPrompt = (studio: Studio): Promise<void> =>
  inStage(async () => {
    await writePrompt(studio, await captureOf(studio));
  });

export const makeImage = (studio: Studio): Promise<void> =>
  inStage(async () => {
    await makeAndCheck(studio, await captureOf(studio));
  });

/** A new prompt and a new image from what the critique of this one says. */
export const improveImage = (studio: Studio, image: AiImage): Promise<void> =>
  inStage(async () => {
    const { critique } = image;
    if (!critique) return;
    // The view the image was made from, which may differ from where the camera stands now.
    const capture = await captureOf(studio, shotOf(studio, image));
    const issues = critique.issues.map(({ description }) => description);
    // The critique becomes the feedback for the new prompt, which `makeAndCheck` then reads from
    // the studio.
    await writePrompt(studio, capture, `${critique.summary} ${issues.join("; ")}`);
    await makeAndCheck(studio, capture);
  });

/** The same image with finer details. */
export const refineImage = (studio: Studio, image: AiImage): Promise<void> =>
  inStage(async () => {
    const { render, maps, notes } = await captureOf(studio, shotOf(studio, image));
    const { prompt, negative } = promptFor(image.cameraId, studio.getState());
    const { settings } = studio.getState();
    // The image's own prompt and settings come first, and the stage's fill in what it lacks. With
    // `||` an empty prompt counts as lacking too.
    const refined = await runImageGeneration({
      render,
      maps,
      prompt: image.prompt || prompt,
      negativePrompt: image.negativePrompt || negative,
      settings: { ...settings, ...image.settings },
      size: sizeOf(render),
      view: notes,
      refineFrom: image,
    });
    showImage(studio, refined.id);
  });

export const correctImage = (studio: Studio, image: AiImage, comments: readonly ImageComment[]): Promise<void> =>
  inStage(() =>
    runAiAction("Διόρθωση εικόνας…", async (ai) => {
      const { render, maps, notes } = await captureOf(studio, shotOf(studio, image));
      // The render the image came from, as long as the project still has it; otherwise the one
      // just captured.
      const source = store().project.renders.find(({ id }) => id === image.sourceRenderId) ?? render;
      const { style } = studio.getState();
      const corrected = await runImageEdit(image, comments, source, maps, style, sizeOf(render), notes);
      showImage(studio, corrected.id);
      await keepSheet(ai, corrected);
    }),
  );

/** Whoever leaves the stage gives up what needs its view. */
export async function inStage(work: () => Promise<void>): Promise<void> {
  try {
    await work();
  } catch (error) {
    // Matches on the text, so a cancellation wrapped in a longer message is recognised as well.
    if (!messageOf(error).includes(CANCELLED)) throw error;
  }
}

const sizeOf = ({ width, height }: Size): Size => ({ width, height });

export async function writePrompt(studio: Studio, capture: Capture, feedback?: string): Promise<void> {
  const { style } = studio.getState();
  const answer = await runImagePrompt(capture.render, style, feedback, capture.notes);
  const { prompt, negativePrompt, room, notes, notesHonoured } = answer;
  // Only numbers are taken over from the answer: of `{ a: 7, b: "x", c: null }` just `a` remains.
  const numbers = Object.entries(answer.settings).filter(([, value]) => typeof value === "number");
  const remarks = room ? `[${room}] ${notes}` : notes;
  // Merged into the settings as they are now, not as they were before the wait, so a change made
  // meanwhile survives unless the answer names the same setting.
  studio.setState(({ settings }) => ({ settings: { ...settings, ...Object.fromEntries(numbers) } }));
  // Filed under the captured camera, since another may be active by the time the answer arrives.
  keepPrompt(studio, capture.render.cameraId, {
    prompt,
    negative: negativePrompt,
    remarks,
    honoured: notesHonoured,
  });
}

/** From the prompt that the stage holds for this view. */
export async function makeOnce(studio: Studio, { render, maps, notes }: Capture): Promise<AiImage> {
  // Read at the moment of making, so it finds what `writePrompt` has just stored or what the user
  // has edited since.
  const { prompt, negative } = promptFor(render.cameraId, studio.getState());
  const { settings } = studio.getState();
  const image = await runImageGeneration({
    render,
    maps,
    prompt,
    negativePrompt: negative,
    settings,
    size: sizeOf(render),
    view: notes,
  });
  showImage(studio, image.id);
  return image;
}

const makeAndCheck = (studio: Studio, capture: Capture): Promise<void> =>
  runAiAction("Δημιουργία AI εικόνας…", async (ai) => {
    const image = await makeOnce(studio, capture);
    // Asked only once the image exists, and `isToBeChecked` leaves that image itself out of the
    // count.
    const critique = isToBeChecked(image) ? await judgeQuietly(ai, image) : null;
    const isWrong = critique !== null && contradictionsIn(critique).length > 0;
    // Just one image is handed to `keepSheet`. If the remake throws, the sheet is skipped and the
    // error goes on to the caller.
    await keepSheet(ai, isWrong ? await makeAnew(studio, capture, image, critique) : image);
  });

/** The first image of a project has nothing to agree with. */
function isToBeChecked(image: AiImage): boolean {
  const { ai, aiImages } = store().project;
  const sheets = Object.keys({ ...ai.rooms, ...ai.facades });
  // One sheet is enough, or one other image that isn't excluded. A project with no sheets whose
  // other images are all excluded counts as new, and its next image goes unchecked.
  const isEstablished = sheets.length > 0 || aiImages.some(({ id, excluded }) => id !== image.id && !excluded);
  return isEstablished && ai.autoFix !== false && hasKey();
}

const hasKey = (): boolean => !!useAccount.getState().settings?.hasKey;

/** An image stays, and what follows it goes on, when its critique fails. */
export const judgeQuietly = (ai: AiWork, image: AiImage): Promise<Critique | null> =>
  ai.answer(runAiCritique(image).catch(() => null));

/** What an image shows otherwise than those before it. */
export const contradictionsIn = ({ issues }: Critique): string[] =>
  issues
    .map(({ description }) => description)
    .filter((description) => /ασυνεπεια|inconsisten/i.test(withoutAccents(description)));

/** Once: nobody checks the new one again. The old one stays in the project, but no later image follows it. */
export async function makeAnew(studio: Studio, capture: Capture, image: AiImage, critique: Critique): Promise<AiImage> {
  const wrong = contradictionsIn(critique);
  const text = `Αυτόματη διόρθωση συνέπειας (${wrong.length} ασυνέπειες): ${wrong.join(" · ")}`;
  // Told before the remake starts, so the chat explains the second image even if making it fails.
  chatLine({ role: "system", stage: "ai", text });
  // Has to precede the new prompt: if that fails, the contradicting image still stays excluded.
  withoutStep(() => store().setAiImageExcluded(image.id, true));
  const feedback = `CONSISTENCY FIX — the previous attempt contradicted the established images/sheets: ${wrong.join("; ")}. ${critique.summary}`;
  await writePrompt(studio, capture, feedback);
  // Reads the prompt stored by the line above, so the two can't run side by side.
  return makeOnce(studio, capture);
}

/** What an image established is written down for the next ones, where the user wants it. */
export async function keepSheet(ai: AiWork, { id }: AiImage): Promise<void> {
  const { project } = store();
  // Looked up again by id because the image passed in may be outdated: it can have been excluded
  // or removed since.
  const image = project.aiImages.find((one) => one.id === id);
  if (!image || image.excluded || project.ai.autoSheets === false || !hasKey()) return;
  // Turns success into null and failure into its message, so a failed sheet leaves a line in the
  // chat and the image stands.
  const failure = await ai.answer(runSheetExtraction(image).then(() => null, messageOf));
  if (failure) chatLine({ role: "system", stage: "ai", text: `Δελτίο συνέπειας: ${failure}` });
}
