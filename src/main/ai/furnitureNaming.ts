/*
 * Has the model name the numbered boxes drawn over a floor plan and list furniture that has no
 * box. nameFurniture joins two pictures with the list that questionOf writes, and cleanNaming
 * accepts names only for numbers from that same list. Furniture without a box takes another path:
 * the model gives its place and size itself, and placedIn checks them.
 */
import type { FurnitureNaming, NameFurnitureRequest } from "../../shared/ai/planReading";
import { FURNITURE_LABELS, type FurnitureLabel } from "../../shared/reading/furniture/vocabulary";
import { type Fields, listedNumber, oneOf, readAll, recordsIn, textIn } from "./clean";
import { FURNITURE_HELP, FURNITURE_KINDS, placedIn } from "./furnitureKinds";
import { at, fixed, gridLine, lines, twoPictures } from "./planText";
import { choice, integer, listOf, number, record, text } from "./schema";
import type { ToolOperation } from "./toolOperation";

/**
 * Applied after placedIn has refused unusable pieces, so that those don't use up places.
 */
const MAX_MISSING = 40;
const MAX_BLOCK_NAME = 40;

/**
 * Both words are answers but not kinds of furniture. The text goes into the system prompt and into
 * the schema, so that the two explain them alike.
 */
const NO_PIECE = `"part": a detail of the piece beside it that has its own number: a pillow on a bed, the bowl of a basin, a cushion; "none": not furniture: a person, a car, a door swing, a stair, a column, a window, a pool, paving, a hatch, a north arrow, a frame around a text, or impossible to tell`;

const FURNITURE_SYSTEM = `You are an interior architect. You read the furniture of a floor plan, so that a furnished
3D view can be built. You get two pictures of the same view with the same metric grid: first the plan alone, then the
plan in grey with a numbered box around every drawn object that is not a wall. You answer through the tool
"submit_furniture".

WHAT HAPPENS WITH YOUR ANSWER. Each box that you name with a kind becomes a 3D piece of that kind, with the box's
exact place, size and direction. "none" and "part" give nothing.

FOR EVERY NUMBER: find the box in the second picture, look at the same place in the first, and say what is drawn there.
${FURNITURE_HELP}; ${NO_PIECE}.

HOW TO TELL:
- A bed is a rectangle of about 0.9 to 2 m by 2 m with pillows at one end. Nightstands are the small squares beside
  its head.
- A sofa has a back and arms. An armchair is a small one.
- A dining table has chairs around it, and each chair is a piece of its own.
- A wardrobe is a long box 0.5 to 0.65 m deep against a wall, with lines of hangers or door leaves.
- A kitchen run is a counter 0.6 m deep with a sink (a rectangle with a bowl) and a hob (circles).
- A toilet is an oval with a cistern, a basin a small bowl on a counter, a shower a square tray with a diagonal or a
  drain, a bath a long rounded rectangle.
- The room that the object stands in and its listed size help.

TWO BOXES OVER ONE PIECE: name the one that outlines the whole piece; the other is "part". A box around a piece and
the things on it (a table with its plates, a bed with its pillows) is the piece.

MISSING lists furniture that is drawn but has no box, such as a sofa drawn with open lines or a round table. Invent no
furniture that isn't drawn.`;

/**
 * An item carries just a number and a label, since its box already has a place and a size; a
 * missing piece has no box and must bring its own. Its kind is chosen from FURNITURE_KINDS, so
 * "part" and "none" aren't offered there.
 */
const FURNITURE_TOOL = {
  name: "submit_furniture",
  description: "What each numbered object of the plan is, and any furniture without a box.",
  input_schema: record({
    items: listOf(
      record({ n: integer(), is: choice(FURNITURE_LABELS, `${FURNITURE_HELP}; ${NO_PIECE}`) }),
      "one entry for every number of the message's list, in order",
    ),
    missing: listOf(
      record({ kind: choice(FURNITURE_KINDS), x: number(), y: number(), w: number(), d: number(), angleDeg: number() }),
      "furniture that is clearly drawn but has no box: its kind, its centre in grid metres, its size along x (w) and along y (d) before rotation, its rotation in degrees counter-clockwise",
    ),
    notes: text("Στα ελληνικά, σύντομα: τι δεν διαβάζεται καθαρά."),
  }),
};

export const nameFurniture: ToolOperation<NameFurnitureRequest, FurnitureNaming> = {
  tool: FURNITURE_TOOL,
  system: FURNITURE_SYSTEM,
  model: "interpretModel",
  maxTokens: 12000,
  effort: "medium",
  noCall: "Το Claude δεν επέστρεψε έπιπλα (χωρίς tool call).",
  // The order of the pictures matters: questionOf calls the first one the plan and the second one
  // the view with the boxes.
  content: (request) => twoPictures(request.planImageBase64, request.imageBase64, questionOf(request)),
  clean: cleanNaming,
};

/**
 * The lines for rooms and hints depend on there being any. Inside the map over rooms, name is the
 * room's and hides the plan's.
 */
function questionOf({ name, title, gridStepM, candidates, rooms = [], hints }: NameFurnitureRequest): string {
  return lines(
    `Name the furniture of the floor plan «${title}» from "${name}". First image: the plan. Second image: the same view with the numbered boxes.`,
    gridLine(gridStepM),
    rooms.length > 0 &&
      `ROOMS (name at x, y): ${rooms.map(({ name, x, y }) => `«${name}» ${at([x, y], 1)}`).join("; ")}`,
    "NUMBERED OBJECTS (number | long side m × short side m | CAD block name when it is a block):",
    ...candidates.map(({ n, long, short, block }) => {
      // An object that isn't a CAD block gives a row of two columns; a block adds a third with its
      // name, cut to MAX_BLOCK_NAME characters.
      const size = `${fixed(long, 2)} × ${fixed(short, 2)}`;
      return [n, size, ...(block ? [block.slice(0, MAX_BLOCK_NAME)] : [])].join(" | ");
    }),
    hints && `KNOWN FACTS: ${hints}`,
    `Call submit_furniture with one entry in "items" for each of the ${candidates.length} numbers.`,
  );
}

export function cleanNaming(input: Fields, { candidates }: NameFurnitureRequest, model: string): FurnitureNaming {
  // The model may answer with a number that was never asked about; no box stands behind it, so the
  // loop below skips it.
  const listed = new Set<number | null>(candidates.map(({ n }) => n));
  // A second name for a number takes the first one's place.
  const names = new Map<number, FurnitureLabel>();
  for (const { n, is } of recordsIn(input.items)) {
    const [number, label] = [listedNumber(n), oneOf(FURNITURE_LABELS, is)];
    // A Map keeps a key where it was first set: 3 bed, 5 chair, 3 sofa ends as 3 sofa, 5 chair. A
    // label outside FURNITURE_LABELS doesn't overwrite an earlier good one.
    if (number !== null && listed.has(number) && label) names.set(number, label);
  }
  // Numbers that the model skipped are not filled in, so items can be shorter than candidates.
  return {
    items: [...names].map(([n, is]) => ({ n, is })),
    missing: readAll(input.missing, placedIn).slice(0, MAX_MISSING),
    notes: textIn(input.notes),
    model,
  };
}
