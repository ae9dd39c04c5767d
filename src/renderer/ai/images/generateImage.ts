/*
 * Gathers what the image model needs for a render, sends it and keeps the result in the project
 * with a record of how it was made. The same path serves three cases: a new image from the render,
 * a refinement of an earlier image and a correction by comments. The case decides the base image,
 * the prompt, the references and the settings, and also the words told to the user.
 */
import type { ImageGenerateRequest } from "../../../shared/ai/images";
import type { AiImage, ImageComment, RenderRecord } from "../../../shared/project/project";
import { runAiAction } from "../../account/runAiAction";
import type { GuidanceMaps } from "../../graphics/frame/types";
import { base64Of } from "../../lib/dataUrl";
import { tell } from "../../pictures/renderActions";
import { store } from "../../store/store";
import { promptReferences, siteRefs } from "../context/promptReferences";
import { withCrops } from "../context/referenceCrops";
import { spatialFor } from "../context/spatialContext";
import { asSeenBy, effectiveCameraOf, roomInfoFor, showsPlan } from "../context/viewInfo";
import type { ViewNotes } from "./promptPins";
import { looksOf } from "./styleSheet";

/** What the image model is told beside the prompt. Of the numbers it follows only the seed; older engines took all. */
export type GenerationSettings = Record<string, unknown>;

/**
 * Besides being a start for callers, these fill in weights that are missing when an image is
 * refined.
 */
export const DEFAULT_AI_SETTINGS = {
  denoisingStrength: 0.55,
  depthWeight: 0.8,
  lineWeight: 0.6,
  cfgScale: 6.5,
  steps: 28,
  seed: -1,
} satisfies GenerationSettings;

/** A correction from the user's comments. */
interface Edits {
  comments: readonly ImageComment[];
  /** The image with a marker at each comment that has a place. */
  annotated?: string;
  notesHonoured: number[];
}

/**
 * Without refineFrom this asks for a new image, with refineFrom alone for a refinement, and with
 * edits as well for a correction.
 */
interface Generation {
  render: RenderRecord;
  maps: Pick<GuidanceMaps, "depth" | "line">;
  prompt: string;
  negativePrompt: string;
  settings: GenerationSettings;
  /** Pixels. */
  size: { width: number; height: number };
  view?: ViewNotes | null;
  /** An earlier image to draw over, in place of the render. */
  refineFrom?: AiImage;
  /** What to change in it; without them only its details are drawn anew. */
  edits?: Edits;
}

const DETAILS =
  ", ultra-detailed materials and textures, crisp architectural photograph, natural light falloff, 8k, no artifacts";

/** Has the image made and keeps it in the project. */
export async function runImageGeneration(generation: Generation): Promise<AiImage> {
  const { render, size, view, refineFrom, edits } = generation;
  const { cameraId } = render;
  const doing = edits ? "Διόρθωση εικόνας με τα σχόλιά σου" : "Δημιουργία εικόνας";
  return runAiAction(`${doing} (OpenAI μέσω Trelvix)…`, async (ai) => {
    const { scene } = store().project;
    // Read before the first wait, so the image records the scene as it was when asked for, even if
    // the user changes it meanwhile.
    const looks = scene ? looksOf(scene) : undefined;
    const request = await ai.ready(requestFor(generation));
    const { image, info } = await ai.answer(window.tirva.image.generate(request));
    // Prompt and settings are recorded from the request, not from the generation, because
    // requestFor may have added details to the one and the project's seed to the other.
    const made: AiImage = {
      id: `AI${Date.now().toString(36)}`,
      sourceRenderId: render.id,
      cameraId,
      view: (refineFrom ?? render).view,
      createdAt: new Date().toISOString(),
      backend: "openai",
      prompt: request.prompt,
      negativePrompt: generation.negativePrompt,
      settings: request.settings ?? {},
      ...size,
      dataUrl: `data:image/png;base64,${image}`,
      pins: view?.pins,
      annotatedDataUrl: view?.annotated ?? undefined,
      notes: [originOf(generation), info].filter(Boolean).join(" · "),
      consistencyFrom: request.consistency?.map(({ imageId }) => imageId),
      room: request.room?.name,
      cameraType: request.cameraType,
      // What is drawn over an earlier image wears what that one does.
      looks: refineFrom ? refineFrom.looks : looks,
      editedFrom: edits && refineFrom?.id,
      notesHonoured: edits?.notesHonoured,
    };
    tell(doneText(generation), store().addAiImage(made));
    return made;
  });
}

/** Its third word names the earlier image: a refined one is compared with it. */
function originOf({ refineFrom, edits }: Generation): string {
  // A new image has no origin to tell. The empty text is filtered out, so its notes hold the
  // model's info alone.
  if (!refineFrom) return "";
  return edits ? `διόρθωση από ${edits.comments.length} σχόλια στην ${refineFrom.id}` : `refine από ${refineFrom.id}`;
}

function doneText({ refineFrom, edits }: Generation): string {
  // Asked first, since a correction draws over an earlier image as well and would otherwise be
  // told as a refinement.
  if (edits) return "Η εικόνα διορθώθηκε με τα σχόλιά σου — η προηγούμενη βγήκε από τις αναφορές.";
  return refineFrom ? "Refine ολοκληρώθηκε — σύγκρινε με το slider." : "Η AI εικόνα δημιουργήθηκε.";
}

async function requestFor(generation: Generation): Promise<ImageGenerateRequest> {
  const { render, maps, prompt, negativePrompt, size, view, refineFrom, edits } = generation;
  const project = asSeenBy(render, store().project);
  const { cameraId } = render;
  // Only a refinement gets the extra words about details and the refine flag; a correction keeps
  // its prompt as written.
  const isRefined = !!refineFrom && !edits;
  const room = roomInfoFor(cameraId, project);
  // What is redrawn agrees with itself already.
  const spatial = refineFrom ? undefined : spatialFor(cameraId, project);
  // A correction uses its own markers or none. It doesn't fall back on the view's marked picture,
  // whose pins are also left out of the request, so the two kinds of notes don't mix.
  const marked = edits ? edits.annotated : view?.annotated;
  // Drawing over an earlier image leaves out the site references, and without spatial context
  // consistency and matching stay undefined.
  return {
    prompt: isRefined ? prompt + DETAILS : prompt,
    negativePrompt,
    settings: settingsFor(generation, project.ai),
    ...size,
    baseImage: base64Of((refineFrom ?? render).dataUrl),
    depthImage: maps.depth,
    lineImage: maps.line,
    references: [
      ...promptReferences(undefined, project, cameraId),
      ...(refineFrom ? [] : await siteRefs(cameraId, 2, project)),
    ],
    annotatedImage: marked ? base64Of(marked) : undefined,
    annotations: edits ? undefined : view?.pins,
    refine: isRefined,
    consistency: spatial && (await withCrops(spatial.priorImages, view?.pins, cameraId, project)),
    matching: spatial?.matching,
    room: room && { name: room.name, function: room.function },
    cameraType: effectiveCameraOf(cameraId, project)?.cam.type,
    isPlan: showsPlan(cameraId, project),
    edits: edits?.comments.slice(),
  };
}

function settingsFor(
  { settings, refineFrom, edits }: Generation,
  { seed, lockSeed }: { seed: number; lockSeed?: boolean },
): GenerationSettings {
  // Only an explicit false leaves the seed to the settings; an unset lockSeed counts as locked,
  // and the project's seed replaces theirs.
  const own = lockSeed === false ? settings : { ...settings, seed };
  // New images and corrections take the settings as they are; the limits below are for
  // refinements.
  if (!refineFrom || edits) return own;
  const { denoisingStrength, depthWeight, lineWeight } = { ...DEFAULT_AI_SETTINGS, ...settings };
  // The limits keep a refinement near its image: the default strength of 0.55 comes down to 0.28,
  // while the default weights 0.8 and 0.6 already lie above their minimum. A depth weight of 0.4
  // would be raised to 0.6.
  return {
    ...own,
    denoisingStrength: Math.min(0.28, denoisingStrength),
    depthWeight: Math.max(0.6, depthWeight),
    lineWeight: Math.max(0.5, lineWeight),
  };
}
