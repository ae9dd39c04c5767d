/*
 * Gathers all that is known about a captured view into one request, has the assistant write the
 * image prompt from it, and checks that the answer covers the notes the view must realise. Data
 * runs from the store through requestFor to the ask, and an answer that misses notes leads to a
 * second ask over the same request. The project's style sheet is shared state around this: it is
 * brought up to date before the request is built, and settled from the final answer if the project
 * has none yet.
 */
import type { ImagePrompt, ImagePromptRequest, PromptPin } from "../../../shared/ai/images";
import { furnitureInView } from "../../../shared/plan3d/furnitureInView";
import type { RenderRecord } from "../../../shared/project/project";
import { STYLE_PRESETS } from "../../../shared/scene/stylePresets";
import { runAiAction } from "../../account/runAiAction";
import { base64Of } from "../../lib/dataUrl";
import { store } from "../../store/store";
import { chatLine } from "../chatLine";
import { aspectOf } from "../context/matchingLines";
import { promptReferences, siteRefs } from "../context/promptReferences";
import { withCrops } from "../context/referenceCrops";
import { spatialFor } from "../context/spatialContext";
import { asSeenBy, cameraIn, effectiveCameraOf, roomInfoFor, showsPlan } from "../context/viewInfo";
import { buildingInWords, type DressedProject, dressed } from "./projectWords";
import { missingNotes, type ViewNotes } from "./promptPins";
import { deriveStyleSheet, looksOf, withLooks } from "./styleSheet";

/**
 * Lets the assistant write what the image model is told about a captured view. An answer that leaves out notes of the
 * view is asked for once more. `editOf`: the image that the user wants corrected.
 */
export async function runImagePrompt(
  render: RenderRecord,
  style: string,
  feedback?: string,
  view?: ViewNotes | null,
  editOf?: ImagePromptRequest["editOf"],
): Promise<ImagePrompt> {
  // Must come before the project is read below: the request takes its styleSheet from that
  // snapshot, so a later renewal would send the old materials.
  renewStyleSheet();
  const project = asSeenBy(render, dressed(store().project));
  const doing = editOf
    ? "Το Claude γράφει το prompt της διόρθωσης από τα σχόλιά σου…"
    : "Το Claude γράφει το prompt της εικόνας…";
  return runAiAction(doing, async (ai) => {
    // Built once and used for both asks, so the second differs from the first in its feedback
    // alone.
    const request = await ai.ready(requestFor(project, render, view, editOf));
    const ask = (more?: string) =>
      window.tirva.claude.imagePrompt({ ...request, style, feedback: [feedback, more].filter(Boolean).join("\n") });
    const pins = view?.pins ?? [];

    let answer = await ai.answer(ask());
    // With notes 1 and 2 mandatory and notesHonoured [1], this is [2]. Without a view there are no
    // pins, so nothing can be missing and no second ask is made.
    const missing = missingNotes(pins, answer.notesHonoured);
    if (missing.length > 0) {
      const demand = "ζητείται ξανά με ρητή απαίτηση";
      say(`Το prompt δεν κάλυψε τις σημειώσεις ${numbersOf(missing)} — ${demand}.`);
      const omitted = pins.filter(({ n }) => missing.includes(n));
      // The first answer is paid for: it stays when the second one fails.
      answer = (await ai.answer(ask(omissionText(omitted)).catch(() => null))) ?? answer;
      // Measured on whichever answer is left. If the second ask failed, that is the first answer,
      // and the same numbers are reported again.
      const still = missingNotes(pins, answer.notesHonoured);
      if (still.length > 0) {
        say(
          `⚠ Οι σημειώσεις ${numbersOf(still)} εξακολουθούν να λείπουν από το prompt — έλεγξε/συμπλήρωσε το prompt πριν τη δημιουργία.`,
        );
      }
    }
    keepStyleSheet(answer.prompt);
    return { ...answer, room: answer.room ?? request.roomInfo?.name };
  });
}

const say = (text: string) => chatLine({ role: "system", stage: "ai", text });

const numbersOf = (notes: readonly number[]): string => notes.map((n) => `#${n}`).join(", ");

/**
 * The feedback repeats number, text, kind and placement of each note, so the demand stands without
 * the first answer at hand.
 */
function omissionText(omitted: readonly PromptPin[]): string {
  const notes = omitted.map(({ n, text, kindText, placement }) => `#${n} «${text}» (${kindText}) — ${placement}`);
  return `YOUR PREVIOUS PROMPT OMITTED MANDATORY USER NOTES: ${notes.join("; ")}. Rewrite the prompt so that EACH of these notes is explicitly realised at its stated place (or explicitly kept out of the frame when it is behind the camera), and list all of them in notesHonoured.`;
}

async function requestFor(
  project: DressedProject,
  render: RenderRecord,
  view: ViewNotes | null | undefined,
  editOf: ImagePromptRequest["editOf"],
): Promise<Omit<ImagePromptRequest, "style">> {
  const { bim, scene, ai } = project;
  const { cameraId } = render;
  // Both lookups may find nothing. The request then has no furniture, the camera's id for a name
  // and "exterior" for a type.
  const camera = effectiveCameraOf(cameraId, project)?.cam ?? cameraIn(project, cameraId);
  const spatial = spatialFor(cameraId, project);
  const preset = STYLE_PRESETS.find(({ id }) => id === scene.presetId);
  // Older settings may lack viewBriefs, hence the default. The hasOwn check below keeps a camera
  // id from hitting an inherited property, and a brief of blanks alone is sent as undefined.
  const { viewBriefs = {} } = ai;
  return {
    bimSummary: buildingInWords(project),
    viewBrief: (Object.hasOwn(viewBriefs, cameraId) && viewBriefs[cameraId].trim()) || undefined,
    furniture: (camera && furnitureInView(bim, scene, camera, aspectOf(render))) || undefined,
    cameraName: camera?.name ?? cameraId,
    cameraType: camera?.type ?? "exterior",
    isPlan: showsPlan(cameraId, project),
    roomInfo: roomInfoFor(cameraId, project),
    setup: scene,
    imageBase64: base64Of(render.dataUrl),
    references: [
      ...promptReferences(undefined, project, cameraId),
      ...(editOf ? [] : await siteRefs(cameraId, 3, project)),
    ],
    annotations: view?.pins,
    annotatedImageBase64: view?.annotated ? base64Of(view.annotated) : undefined,
    styleSheet: ai.styleSheet || undefined,
    extraNegative: [preset?.negative, ai.negative].filter(Boolean).join(", ") || undefined,
    spatial: spatial && {
      ...spatial,
      priorImages: editOf ? [] : await withCrops(spatial.priorImages, view?.pins, cameraId, project),
    },
    editOf,
  };
}

/** The first prompt of a project settles what its images have in common. */
function keepStyleSheet(prompt: string): void {
  // A sheet of blanks counts as none. The looks are stored beside the sheet because
  // renewStyleSheet can later replace only wording that it knows literally.
  const { project, setAi } = store();
  const { scene, ai } = project;
  if (!scene || ai.styleSheet?.trim()) return;
  setAi({ styleSheet: deriveStyleSheet(scene, prompt), styleLooks: looksOf(scene) });
}

/** No image is asked for in the words of materials that the house no longer wears. */
function renewStyleSheet(): void {
  // Each old look is searched for in the sheet and swapped for the current one; a line the user
  // has reworded no longer matches and stays. Sheets without recorded looks are left alone.
  const { project, setAi } = store();
  const { scene, ai } = project;
  if (!scene || !ai.styleLooks) return;
  const styleLooks = looksOf(scene);
  const styleSheet = withLooks(ai.styleSheet, ai.styleLooks, styleLooks);
  // Sheet and looks are written together, so that the next change of materials finds the wording
  // that now stands in the sheet.
  if (styleSheet !== ai.styleSheet) setAi({ styleSheet, styleLooks });
}
