/*
 * Describes how a picture and a text summary of a floor plan are put to a model, and turns its
 * answer into an interpretation that the rest of the program can use. The operation object bundles
 * the prompt, the tool, the limits and two functions: content builds the message and clean hands
 * the tool's input to normalizeInterpretation. The schema only steers the model, so the
 * normalizing step checks the values again and fills gaps with defaults.
 */
import type { InterpretRequest } from "../../shared/ai/planReading";
import { BLOCK_ROLES, LAYER_ROLES } from "../../shared/interpretation/layerRoles";
import { type DrawingUnit, type Interpretation, UNIT_TO_METERS } from "../../shared/interpretation/record";
import { type Fields, numberIn, oneOf, pointIn, readAll, recordsIn, shareIn, textIn } from "./clean";
import { imageBlock, textBlock } from "./messages";
import { questionsIn, questionsSchema } from "./questions";
import { choice, integer, listOf, number, record, text } from "./schema";
import type { ToolOperation } from "./toolOperation";

/**
 * The prompt and the schema's text for the questions state this 8 in words, so all three change
 * together.
 */
const MAX_QUESTIONS = 8;
/**
 * Taken from the conversion table, so a unit that the schema offers and the cleaning accepts also
 * has a factor there.
 */
const UNITS = Object.keys(UNIT_TO_METERS) as DrawingUnit[];
/** Metres, and the usual wall in place of one that can't be. */
const HINTS = { exterior: { below: 1.5, usual: 0.25 }, interior: { below: 1, usual: 0.1 } };

/**
 * The role names quoted here have to exist in LAYER_ROLES: a layer's role that isn't in that list
 * ends up as "ignore" when the answer is cleaned.
 */
const SYSTEM = `You are an architect and BIM modeller who reads a 2D CAD floor plan for a Greek civil engineer. You
get a picture of the plan with each layer in its own colour and a legend, and a text summary of its layers, blocks and
texts. You answer through the tool "submit_interpretation", always.

Do this:
- Give EVERY layer of the summary a role. Dimensions, hatches, axes, annotation, title block, frames and north arrows
  are "ignore".
- Classify the blocks.
- Confirm the units.
- List the room names from the texts, with their coordinates in DRAWING UNITS.
- Estimate the wall thicknesses in metres from the spacing of parallel lines.
- Ask only what the plan doesn't answer.

Rules:
- WALLS are drawn as two parallel lines. "wall" is bearing or exterior, "wall_partition" thin and interior. A layer
  with both is "wall".
- DOORS AND WINDOWS. Door arcs and door blocks are "door". Window symbols of three parallel lines and window blocks
  are "window".
- ROLES THAT BECOME 3D ELEMENTS are to be used whenever a layer holds such things: balconies, open railings, solid
  parapets, beams (drawn dashed under the slab), columns (small and filled), stairs, kitchen counters (about 0.6 m
  deep), built-in wardrobes (about 0.6 m deep, against bedroom walls), chimneys, skylights, pools, planters, paving,
  fences along the plot's boundary, layers of spot levels, lines of the roof plan, site. A layer that mixes kitchen
  counters with other furniture is "furniture".
- UNITS. The summary's guess, derived from the median dimensioned length, wins over the unit code of the file's
  header. Without it the extent decides: a house is 5 to 40 m wide. toMeters converts drawing units to metres.
- ROOM NAMES are short labels. Take their coordinates from the positions of the texts, else estimate them from the
  picture.
- QUESTIONS: at most 8, in Greek, preferably of type "select" with options, with sensible defaults.
- NOTES in Greek, short, addressed to the engineer.`;

const INTERPRET_TOOL = {
  name: "submit_interpretation",
  description: "Υποβολή της ερμηνείας του σχεδίου: ρόλοι layers και blocks, μονάδες, χώροι, ερωτήσεις προς τον χρήστη.",
  input_schema: record({
    units: record({ unit: choice(UNITS), toMeters: number("factor from drawing units to metres") }),
    layers: listOf(
      record({
        name: text(),
        role: choice(LAYER_ROLES),
        confidence: number(undefined, { minimum: 0, maximum: 1 }),
        "note?": text(),
      }),
    ),
    blocks: listOf(record({ name: text(), role: choice(BLOCK_ROLES), "note?": text() })),
    rooms: listOf(
      record({ name: text(), x: number(), y: number() }),
      "names of rooms as they stand in the texts, with their position in drawing units",
    ),
    wallThicknessHints: record({ exterior: number("metres"), interior: number("metres") }),
    buildingType: text("π.χ. μονοκατοικία, διαμέρισμα, κατάστημα"),
    storeysGuess: integer(),
    questions: questionsSchema(
      "Ερωτήσεις προς τον χρήστη για όσα δεν δίνει το σχέδιο, το πολύ 8. Ποτέ για ύψος ορόφου, πάχος πλάκας ή ύψη ανοιγμάτων: αυτά τα έχει η φόρμα παραμέτρων.",
    ),
    notes: text("Σύντομες παρατηρήσεις στα ελληνικά για τον χρήστη."),
  }),
};

export const interpretDxf: ToolOperation<InterpretRequest, Interpretation> = {
  tool: INTERPRET_TOOL,
  system: SYSTEM,
  model: "interpretModel",
  maxTokens: 6000,
  noCall: "Το Claude δεν επέστρεψε ερμηνεία (χωρίς tool call).",
  // The picture goes before the text. Without one the model works from the summary alone, and
  // empty hints leave out their heading too.
  content({ imageBase64, summary, hints }) {
    const question = textBlock(`DRAWING SUMMARY:\n${summary}${hints ? `\n\nUSER HINTS:\n${hints}` : ""}`);
    return imageBase64 ? [imageBlock(imageBase64), question] : [question];
  },
  clean: (input, _request, model) => normalizeInterpretation(input, model),
};

/**
 * Even an empty input gives a whole record: unit "unknown", no layers, blocks or rooms, walls of
 * 0.25 and 0.1 m, one storey. Entries that aren't records are dropped, but a layer with an
 * unusable role stays as "ignore" and such a block as "other".
 */
export function normalizeInterpretation(input: Fields, model: string): Interpretation {
  // The single value is put in a list so that recordsIn can check it; what isn't a record leaves
  // the list empty and the default {} steps in.
  const [units = {}] = recordsIn([input.units]);
  const [thickness = {}] = recordsIn([input.wallThicknessHints]);
  const unit = oneOf(UNITS, units.unit) ?? "unknown";
  // Zero stands for a missing factor. A positive one from the model wins over the table, so 0.01
  // is kept whatever the unit, while -1 or the text "0.01" gives way to the table's factor for the
  // unit.
  const factor = numberIn(units.toMeters) ?? 0;
  return {
    units: { unit, toMeters: factor > 0 ? factor : UNIT_TO_METERS[unit], source: "inferred" },
    layers: recordsIn(input.layers).map(({ name, role, confidence, note }) => ({
      name: textIn(name),
      role: oneOf(LAYER_ROLES, role) ?? "ignore",
      confidence: shareIn(confidence, 0.5),
      ...noteIn(note),
    })),
    blocks: recordsIn(input.blocks).map(({ name, role, note }) => ({
      name: textIn(name),
      role: oneOf(BLOCK_ROLES, role) ?? "other",
      ...noteIn(note),
    })),
    rooms: readAll(input.rooms, ({ name, x, y }) => {
      // Stays in drawing units; toMeters isn't applied here. A room without two usable coordinates
      // becomes null, and readAll drops it.
      const position = pointIn(x, y);
      return position && { name: textIn(name), position };
    }),
    wallThicknessHints: {
      exterior: thicknessIn(thickness.exterior, HINTS.exterior),
      interior: thicknessIn(thickness.interior, HINTS.interior),
    },
    buildingType: textIn(input.buildingType) || "unknown",
    storeysGuess: Math.max(1, Math.round(numberIn(input.storeysGuess) ?? 1)),
    questions: questionsIn(input.questions, MAX_QUESTIONS, (id, index) => id || `q${index}`),
    notes: textIn(input.notes),
    source: "claude",
    model,
  };
}

/**
 * Gives an object to spread, so that an entry without a note lacks the key instead of holding
 * undefined.
 */
const noteIn = (note: unknown) => (typeof note === "string" ? { note } : {});

function thicknessIn(value: unknown, { below, usual }: { below: number; usual: number }): number {
  const metres = numberIn(value) ?? 0;
  // Both bounds are exclusive. An exterior 0.3 is kept, while 25, as centimetres would give,
  // becomes 0.25; a missing value counts as 0 and also gets the usual wall.
  return metres > 0.03 && metres < below ? metres : usual;
}
