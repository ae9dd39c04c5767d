/*
 * Asks the model which numbered pieces of a CAD file form which drawing, and makes a consistent
 * map of the answer. The question lists the pieces with their sizes and texts beside a picture
 * that carries the same numbers. Cleaning trusts no number by itself: it has to be one of the
 * request's pieces, and it ends up in one place at most. Drawings claim their pieces in the order
 * of the answer, and the ignored list gets what they left over, so the drawings must be read
 * first.
 */
import type { MappedDrawing, MapSheetsRequest, SheetMap } from "../../shared/ai/planReading";
import { FOLDER_SHEET_KINDS } from "../../shared/interpretation/sheetKinds";
import { COMPASS8 } from "../../shared/scene/compass";
import { type Fields, listIn, numberIn, oneOf, recordsIn, shareIn, storeyIn, textIn, wordsIn } from "./clean";
import { imageBlock, textBlock } from "./messages";
import { fixed, lines } from "./planText";
import { choice, flag, integer, listOf, number, orNull, record, text } from "./schema";
import type { ToolOperation } from "./toolOperation";

/**
 * Keeps the line of a piece short: texts after the fourteenth, in the order of the request, aren't
 * sent.
 */
const MAX_TEXTS = 14;

/**
 * These words explain the kinds, while the schema takes its choices from FOLDER_SHEET_KINDS. A new
 * kind has to be added in both places, or the model can choose something that nobody explained to
 * it.
 */
const SHEET_KINDS_HELP = `- plan: the floor plan of a storey (walls, doors, room names)
- elevation: a facade seen from outside
- section: a cut through the building (slabs, stairs in profile, level marks)
- site: a topographic survey, a plot plan or a coverage diagram (plot boundary, neighbouring buildings, roads,
  contours, coordinates)
- roofplan: the plan of the roof or terrace
- structural: formwork, foundations, reinforcement
- detail: an enlarged construction detail
- other: anything else`;

/**
 * Some of these rules are enforced afterwards and some aren't. cleanSheetMap sees to it that no
 * piece stands twice, but it doesn't count the plans marked "use" for a storey and adds no piece
 * that the answer forgot; those two rest on this text.
 */
const SHEETMAP_SYSTEM = `You are an architect who opens a CAD file of a Greek building project. One file often holds a
whole set of drawings side by side: plans of several storeys, elevations, sections and the survey, with a sheet
border, a title block, legends and tables. You see the whole file as one picture. The application has boxed and
numbered the connected pieces of linework in it. Small loose bits (a title under a plan, a north arrow) have no number
and follow the drawing next to them. You answer through the tool "submit_sheet_map".

Say which pieces make which drawing, and what each drawing is. Judge by what is drawn, not by how many entities a
piece has. The kinds:
${SHEET_KINDS_HELP}

Rules:
- A drawing may consist of several pieces. Two drawings never share an entry.
- A piece drawn inside another drawing's area belongs to it. The building's outline, labels and vertex marks inside a
  plot boundary go to the one entry of the survey; a stair, a table of areas or furniture inside a plan go to that
  plan.
- A piece that frames others (the sheet's border, usually with the title block) is ignored, and so are legends, tables
  and general notes.
- Every numbered piece stands exactly once in your answer.
- A plan's storey comes from its title: ground floor 0, first or typical floor 1, basement -1. The plan of a roof or
  terrace is a roofplan. Without a title judge by what it shows: an entrance and the plot mean the ground floor,
  bedrooms and balconies an upper floor.
- "use" is true for exactly one architectural plan of each storey (no structural, electrical or furniture variants, no
  duplicates), for the survey, and for elevations and sections.
- Check the scale: compare written dimensions with the measured lengths listed beside them, look for a stated scale,
  and remember that doors are about 0.9 m wide and houses about 8 to 20 m. Give metersPerUnit only when the
  application's guess is wrong, or when the drawing was laid out on paper at a scale.
- All text in Greek, and short.`;

/**
 * The scale is metres per drawing unit, not the ratio on the sheet. At 1:500 a millimetre on paper
 * is 500 mm in reality, hence the 0.5 in the description. Optional fields are for what can't be
 * read from each drawing, and leaving out metersPerUnit means that the application's guess stands.
 */
const SHEETMAP_TOOL = {
  name: "submit_sheet_map",
  description: "Which numbered pieces of the CAD file make which drawing, what each drawing is, and at what scale.",
  input_schema: record({
    drawings: listOf(
      record({
        pieces: listOf(
          integer(),
          "every piece of the drawing, with its detached parts: a dimension chain, a title, level marks, a balcony",
          { minItems: 1 },
        ),
        kind: choice(FOLDER_SHEET_KINDS),
        storey: orNull(integer("plans only: 0 ground floor, 1 first floor, -1 basement; null otherwise")),
        title: text("in Greek, as written on the drawing, or short"),
        "facing?": orNull(choice(COMPASS8, "elevations: the side shown, when stated or derivable")),
        "metersPerUnit?": number(
          "metres per drawing unit: 0.001 for mm, 0.01 for cm, 1 for m; a sheet laid out on paper at a scale, such as a survey in mm at 1:500, gives 0.5. Leave it out when the application's guess is right.",
        ),
        "scaleNote?": text("in Greek: where the scale came from"),
        use: flag(
          "true when the model is to be built from it: one architectural plan per storey, the survey or site plan, the elevations and sections",
        ),
        confidence: number(undefined, { minimum: 0, maximum: 1 }),
        "note?": text("one phrase in Greek, when needed"),
      }),
      "one entry per separate drawing",
    ),
    ignored: listOf(
      integer(),
      "sheet border, title block, legends, tables of coordinates or areas, general notes, logos",
    ),
    notes: text("Στα ελληνικά, 1 έως 3 προτάσεις: τι περιέχει το αρχείο."),
  }),
};

/**
 * No cutOff sentence is given, so an answer that reaches its limit before the call ends in noCall.
 * A call that did come is cleaned even when the answer was cut off, because wantsWholeAnswer isn't
 * set.
 */
export const mapSheets: ToolOperation<MapSheetsRequest, SheetMap> = {
  tool: SHEETMAP_TOOL,
  system: SHEETMAP_SYSTEM,
  model: "interpretModel",
  maxTokens: 10000,
  effort: "medium",
  noCall: "Το Claude δεν επέστρεψε χάρτη σχεδίων (χωρίς tool call).",
  content: (request) => [imageBlock(request.imageBase64), textBlock(questionOf(request))],
  clean: cleanSheetMap,
};

/**
 * Lists the pieces in the columns that the heading names and ends with all their numbers, so that
 * the model can check its answer for completeness.
 */
function questionOf({ file, extentUnits, unitGuess, pieces, hints }: MapSheetsRequest): string {
  const size = ([width, height]: readonly [number, number]) => `${fixed(width, 1)} × ${fixed(height, 1)}`;
  // A piece without texts gets "-", which keeps the dimensions behind it in their column. Missing
  // dimensions are simply dropped, as they come last. The filter compares with undefined and the
  // empty text, so a count of 0 entities stays: number 3 without texts or dimensions ends in "0 |
  // -".
  return lines(
    `CAD FILE "${file}" (image above): extent ${size(extentUnits)} drawing units; the app's guess of the units: ${unitGuess}.`,
    "PIECES (number | size in drawing units | entities | texts inside | dimension texts vs measured length):",
    ...pieces.map(({ n, sizeUnits, entities, texts, dimensions }) =>
      [n, size(sizeUnits), entities, texts.slice(0, MAX_TEXTS).join(" / ") || "-", dimensions]
        .filter((part) => part !== undefined && part !== "")
        .join(" | "),
    ),
    hints && `USER HINTS: ${hints}`,
    `Call submit_sheet_map. Every piece number (${pieces.map(({ n }) => n).join(", ")}) must appear exactly once.`,
  );
}

/**
 * Throws when no drawing keeps a piece, so whoever gets a map can count on at least one drawing
 * with at least one piece.
 */
export function cleanSheetMap(input: Fields, { pieces }: MapSheetsRequest, model: string): SheetMap {
  const listed = new Set(pieces.map(({ n }) => n));
  // Accepts numbers that were written as text, rounds them and drops repeated and unknown ones.
  // With pieces 3 and 4 listed, the entries 3, "3", 4.2 and 9 give 3 and 4. Blank text is turned
  // into NaN on purpose: Number("") is 0 and could pass for a piece with that number.
  const numbersIn = (value: unknown) => {
    const numbers = listIn(value).map((n) => (typeof n === "number" || textIn(n).trim() ? Math.round(Number(n)) : NaN));
    return [...new Set(numbers)].filter((n) => listed.has(n));
  };
  // Shared by all drawings and by the ignored list below. The map fills it as it goes, so the
  // first drawing to name a piece keeps it.
  const taken = new Set<number>();
  const drawings = recordsIn(input.drawings).map((fields): MappedDrawing => {
    // Drawings that claim 1, 2 and 2, 3 end up with 1, 2 and 3. The filter has to run before the
    // numbers are added, or a drawing would lose its own pieces.
    const own = numbersIn(fields.pieces).filter((n) => !taken.has(n));
    for (const n of own) taken.add(n);
    // A scale outside the range between 0.00001 and 1000 is left out like a missing one, and the
    // drawing has no metersPerUnit at all. Zero and negative numbers fall out with it, so a reader
    // of the map can divide by the value.
    const perUnit = numberIn(fields.metersPerUnit);
    const [scaleNote, note] = [wordsIn(fields.scaleNote), wordsIn(fields.note)];
    return {
      pieces: own,
      kind: oneOf(FOLDER_SHEET_KINDS, fields.kind) ?? "other",
      storey: storeyIn(fields.storey),
      title: textIn(fields.title).trim() || "Σχέδιο",
      facing: oneOf(COMPASS8, fields.facing) ?? null,
      ...(perUnit !== undefined && perUnit > 1e-5 && perUnit < 1000 && { metersPerUnit: perUnit }),
      ...(scaleNote && { scaleNote }),
      use: Boolean(fields.use),
      confidence: shareIn(fields.confidence, 0.5),
      ...(note && { note }),
    };
  });
  // A drawing can be empty because it named unknown numbers only, or because earlier ones had
  // claimed all of its pieces. It has claimed nothing itself, so dropping it loses no piece.
  const found = drawings.filter((drawing) => drawing.pieces.length > 0);
  if (found.length === 0) throw new Error("Το Claude δεν αναγνώρισε κανένα σχέδιο στο αρχείο.");
  // A piece that stands both in a drawing and among the ignored ones counts for the drawing.
  return {
    drawings: found,
    ignored: numbersIn(input.ignored).filter((n) => !taken.has(n)),
    notes: textIn(input.notes),
    model,
  };
}
