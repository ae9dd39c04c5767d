/*
 * Describes how the assistant is asked to judge a rendered image, and cleans what it answers. The
 * request becomes a run of picture and text blocks, and the tool's schema shapes the reply. The
 * reply then passes through `cleanCritique`, which fills gaps with fallbacks and turns the
 * proposed corrections into a scene patch, looking up a named sky in the library given to
 * `critiqueRender`.
 */
import type { CritiqueRequest } from "../../shared/ai/images";
import type { Critique } from "../../shared/project/project";
import { type Fields, numberIn, oneOf, recordsIn, textIn } from "./clean";
import { imageBlock, textBlock } from "./messages";
import { consistencyBlocks, sentConsistency } from "./promptBlocks";
import { cleanScenePatch, resolveEnvironmentPatch, SCENE_PATCH_SCHEMA, type SceneLibrary } from "./scenePatch";
import { choice, listOf, number, record, text } from "./schema";
import type { ToolOperation } from "./toolOperation";

/**
 * Shared by the schema and the cleaning, so a severity added here is both offered and accepted.
 */
const SEVERITIES = ["low", "medium", "high"] as const;
/**
 * The middle of the scale, for an answer whose score can't be read.
 */
const USUAL_SCORE = 5;

const SYSTEM = `You are a senior art director of architectural visualisation. You review a path-traced render of a
model that was built from a Greek engineer's floor plan. You get the image, a summary of the model and the scene's
setup. You answer through the tool "critique_render".

Judge how real it looks:
- exposure and white balance;
- the sun's angle and the quality of the shadows;
- materials: are they believable, is the scale of their pattern right, their roughness?
- the cameras: framing, height, field of view;
- the look of the glass;
- the ground and what surrounds the building;
- faults of the geometry: floating elements, missing joins, surfaces in one plane that flicker.

Return a score from 1 to 10, a short summary in Greek, concrete issues, and under adjustments a patch of the setup's
fields that should change: an empty object when none should. Invent no field outside the schema. Keep changes
conservative, and justified by what you see.`;

/**
 * The system prompt calls this tool by its name, so the two must change together.
 */
const CRITIQUE_TOOL = {
  name: "critique_render",
  description: "Judges a photorealistic image and proposes corrections.",
  input_schema: record({
    score: number(undefined, { minimum: 1, maximum: 10 }),
    summary: text("in Greek, two to four sentences"),
    issues: listOf(record({ severity: choice(SEVERITIES), description: text() })),
    adjustments: {
      ...SCENE_PATCH_SCHEMA,
      description: "corrections of the scene's setup: only what changes, or an empty object",
    },
  }),
};

export const critiqueRender = (library: SceneLibrary): ToolOperation<CritiqueRequest, Critique> => ({
  tool: CRITIQUE_TOOL,
  system: SYSTEM,
  model: "model",
  maxTokens: 4000,
  noCall: "Το Claude δεν επέστρεψε αξιολόγηση.",
  // The order carries meaning: the question calls the first picture Image 1 and the marked one
  // Image 2, and says that the consistency references follow. Moving a block would make those
  // words point at the wrong picture.
  content: (request) => [
    imageBlock(request.imageBase64),
    ...(request.annotatedImageBase64 ? [imageBlock(request.annotatedImageBase64)] : []),
    textBlock(questionOf(request)),
    ...consistencyBlocks(request.consistency),
  ],
  clean: (input, _request, model) => cleanCritique(input, model, library),
});

function questionOf(request: CritiqueRequest): string {
  // A missing checklist or consistency list counts as empty, so its part of the question falls
  // away.
  const { annotatedImageBase64, bimSummary, setup, checklist = [], sheet, consistency = [] } = request;
  const marked = " Image 2 = the BASE render with numbered markers showing where the user notes must appear.";
  // A part that doesn't apply is false, undefined or "" here, and the filter below drops it before
  // joining, which leaves no blank gap in the question.
  const parts = [
    `Image 1 = the image to review.${annotatedImageBase64 ? marked : ""}\nBIM SUMMARY:\n${bimSummary}`,
    `SCENE SETUP:\n${JSON.stringify(setup)}`,
    checklist.length > 0 &&
      [
        'MANDATORY CHECKLIST — verify each item is present at the indicated place; any missing or misplaced item is a HIGH severity issue named explicitly (e.g. "Λείπει #2 απορροφητήρας"):',
        ...checklist.map((item) => `- ${item}`),
      ].join("\n"),
    sheet &&
      `ESTABLISHED SHEET (earlier accepted images) — the reviewed image must agree with it; report every contradiction (different material/colour, a furniture item moved, duplicated or missing, different light fixtures, different landscaping/background) as a HIGH issue starting with "Ασυνέπεια:":\n${sheet}`,
    consistency.length > 0 &&
      `${sentConsistency(consistency).length} CONSISTENCY REFERENCE image(s) follow: compare the shared elements and report contradictions ("Ασυνέπεια: …").`,
  ];
  return parts.filter(Boolean).join("\n\n");
}

export function cleanCritique(input: Fields, model: string, { skies }: SceneLibrary): Critique {
  // Cleaning comes first, so the lookup sees just known fields of the right type. A sky that isn't
  // in the library takes the whole environment with it: `{ environment: { hdri: "mars" } }` ends
  // as an empty patch, which is returned as null, the sign that nothing should change.
  const adjustments = resolveEnvironmentPatch(cleanScenePatch(input.adjustments), skies);
  return {
    score: numberIn(input.score) ?? USUAL_SCORE,
    summary: textIn(input.summary),
    issues: recordsIn(input.issues).map(({ severity, description }) => ({
      severity: oneOf(SEVERITIES, severity) ?? "low",
      description: textIn(description),
    })),
    adjustments: Object.keys(adjustments).length > 0 ? adjustments : null,
    model,
  };
}
