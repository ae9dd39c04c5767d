/*
 * Asks the model to describe an accepted image and turns the answer into a room sheet for an
 * interior view or into texts per facade for any other. The camera type picks the side once per
 * step: tool, system prompt, question and cleaning have to agree on it. The question carries the
 * camera's view, the user's notes and the existing record, and the model does the merging of
 * furniture. Cleaning then falls back to the existing record field by field, so that a partial
 * answer doesn't wipe what was known.
 */
import type { ExtractedSheet, ExtractSheetRequest } from "../../shared/ai/images";
import { COMPASS8 } from "../../shared/scene/compass";
import type { FacadeSheets, RoomSheet, SheetItem } from "../../shared/scene/sheetRecord";
import { FACADES } from "../../shared/scene/viewGeometry";
import { type Fields, known, numberIn, oneOf, readAll, recordsIn, textIn, wordsIn } from "./clean";
import { imageBlock, textBlock } from "./messages";
import { lines } from "./planText";
import { choice, integer, listOf, number, orNull, record, text } from "./schema";
import type { ToolOperation } from "./toolOperation";

/** A furnished room has 15 to 25 pieces of about 150 tokens each, and the model thinks before it writes. */
const SHEET_MAX_TOKENS = 8000;

/**
 * This list binds the schema that the model sees. itemIn doesn't check against it and keeps
 * whatever string comes as the kind, so code that reads a sheet can't count on one of these words.
 */
const ITEM_KINDS = [
  ...["bed", "sofa", "armchair", "table", "desk", "chair", "wardrobe", "kitchen", "fridge", "wc", "basin", "bath"],
  ...["shower", "tree", "fireplace", "hood", "tv", "lamp", "plant", "artwork", "generic"],
];

/**
 * The mark {subject} is filled in by replace with a plain string, which changes the first
 * occurrence and no other. A second {subject} in this text would reach the model unfilled.
 */
const ROLE = `You document an accepted AI image of an architectural project, so that later images of the same {subject} match it. Be concrete and visual: names, colours, materials, finishes, and positions relative to walls and openings, with the compass orientations that you are given. Write English, and compactly.`;

/**
 * The numbers asked for here are described again in the fields of ROOM. Both must keep the same
 * meaning: along runs from the left end as seen when facing the wall, and offset is measured to
 * the back of the piece. A change in one place alone gives the model two contradicting rules.
 */
const ROOM_SYSTEM = `${ROLE.replace("{subject}", "room")}

- List EVERY piece of furniture and EVERY fixture once, with its placement in words and in numbers: the orientation of
  its wall from the list of visible walls, the position along that wall from 0 to 1 (from the left end as one sees it
  when facing the wall), the offset in metres from the wall's face to the piece's BACK (0 for a piece that stands
  against the wall), and width, depth and height in metres, estimated from the size of the room and the lengths of its
  walls. The application places 3D placeholders from these numbers.
- Built-in features (a fireplace, a kitchen run, a television) are items too.
- MERGE with the existing sheet. Items that aren't visible here stay, visible ones are updated (the same name is the
  same item), and nothing is there twice.
- The materials text names floor, walls, ceiling, joinery with window frames, and the cladding of feature walls
  explicitly.

Always call submit_sheet.`;

/**
 * The second rule matches cleanSheet, which starts from the existing descriptions and overwrites
 * those that come back with words. A facade that the model leaves out therefore keeps its old
 * text.
 */
const FACADES_SYSTEM = `${ROLE.replace("{subject}", "building")}

- Describe each visible facade: materials, colours, joinery, shading, the landscaping in front of it, the sky and the
  time of day.
- Of the existing descriptions update only those of the facades that are visible here.

Always call submit_sheet.`;

/**
 * The question marks belong to record, not to the answer: "material?" is sent as material and left
 * out of the required names, and itemIn reads it without the mark. wall and fromNote are required
 * but may be null, so the model has to say that there is none instead of skipping the field.
 */
const ROOM = record({
  items: listOf(
    record({
      name: text('a specific name, such as "three-seat sofa in light grey linen"'),
      placement: text("where it stands, in words, relative to walls and openings"),
      "material?": text(),
      kind: choice(ITEM_KINDS),
      wall: orNull(choice(COMPASS8, "the wall it stands against or is nearest to, from the list of visible walls")),
      along: number(
        "0 to 1 along that wall from its left end, as seen from inside facing it: 0 the left corner, 0.5 the centre",
      ),
      offset: number(
        "metres from the wall's face to the item's BACK: 0 for a piece against the wall, more for one that stands free",
      ),
      width: number("size along the wall, metres"),
      depth: number("size across the wall, metres"),
      "height?": number("metres"),
      fromNote: orNull(integer("number of the user note that it realises; null when there is none")),
      "promptFragment?": text("the sentences of the prompt that produced it, word for word; empty when there are none"),
    }),
  ),
  "materials?": text("floor, walls, ceiling and joinery, in concrete phrases"),
  "palette?": text(),
  "lighting?": text("natural and artificial light: fixtures, warmth, time of day"),
});

/**
 * One description serves all facades. Its last clause is what keeps the model from inventing text
 * for sides that the image doesn't show, which would replace good descriptions.
 */
const FACADE =
  "materials, colours, openings and joinery, the landscaping right in front of it, sky and time of day; only when this facade is visible";

/**
 * Each name gets a question mark, so record finds no required field and leaves the required list
 * out altogether. An answer with a single facade fits the schema.
 */
const FACADE_FIELDS = record(Object.fromEntries(FACADES.map((facade) => [`${facade}?`, text(FACADE)])));

/** One part only: asked for both, the model fills a sheet with furniture that an exterior view has no use for. */
export const sheetToolFor = (interior: boolean) => ({
  name: "submit_sheet",
  description:
    "A structured record of what the image establishes for the project: furniture with its positions, materials, palette and lighting, or for exteriors a description of each facade.",
  input_schema: record(interior ? { room: ROOM } : { facades: FACADE_FIELDS }),
});

/**
 * The tool, the system prompt, the question and cleanSheet all ask this one test. If they
 * disagreed, the model would fill facades while the cleaner looked for a room, and the result
 * would hold nothing but the model's name.
 */
const isInterior = ({ cameraType }: ExtractSheetRequest) => cameraType === "interior";

/**
 * The whole answer is wanted because a list of items replaces the old one. A call cut off after 6
 * of 20 pieces would otherwise count as a complete sheet and drop the other 14; instead
 * runToolOperation throws the cutOff sentence before cleanSheet runs.
 */
export const extractSheet: ToolOperation<ExtractSheetRequest, ExtractedSheet> = {
  tool: (request) => sheetToolFor(isInterior(request)),
  system: (request) => (isInterior(request) ? ROOM_SYSTEM : FACADES_SYSTEM),
  model: "model",
  maxTokens: SHEET_MAX_TOKENS,
  noCall: "Το Claude δεν επέστρεψε δελτίο.",
  cutOff:
    "Το δελτίο δεν ολοκληρώθηκε (η απάντηση του μοντέλου έφτασε στο όριό της). Το προηγούμενο δελτίο έμεινε όπως ήταν. Δοκίμασε ξανά.",
  wantsWholeAnswer: true,
  content: (request) => [imageBlock(request.imageBase64), textBlock(questionOf(request))],
  clean: cleanSheet,
};

/**
 * Writes the text that goes below the image. The default for notes covers undefined only; a null
 * would fail at notes.length.
 */
export function questionOf(request: ExtractSheetRequest): string {
  const { cameraName, cameraType, room, roomFunction, view, notes = [], prompt, existing, existingFacades } = request;
  const interior = isInterior(request);
  // Room 2 with the function kitchen gives ", room 2 = kitchen". Without a room the function is
  // dropped too, since it has nothing to stand for.
  const where = room ? `, room ${room}${roomFunction ? ` = ${roomFunction}` : ""}` : "";
  // The share is a fraction and is written as a whole percentage: orientation N, share 0.424 and
  // the openings window and door give "N (42 %, window/door)". These orientations are the list
  // from which the system prompt lets the model choose an item's wall.
  const walls = view.walls.map(({ orientation, share, openings }) => {
    const holes = openings.length > 0 ? `, ${openings.join("/")}` : "";
    return `${orientation} (${Math.round(share * 100)} %${holes})`;
  });
  const seen = interior
    ? `visible walls: ${walls.join(", ")}`
    : `visible facades: ${view.facades.map(({ facade }) => facade).join(", ")}`;
  // Parts that don't apply are handed over as false, undefined or an empty text. The facades need
  // the extra count of keys because an empty object is truthy and would print a heading above
  // "{}".
  return lines(
    `Camera "${cameraName}" (${cameraType})${where}. View: bearing ${view.bearing}°; ${seen}.`,
    notes.length > 0 &&
      `USER NOTES of this ${interior ? "room" : "side"} (each visible one must become an item with fromNote = its number, name/material/placement describing how THIS image rendered it):`,
    ...notes.map(({ n, text, kind, placement }) => `#${n} «${text}» (${kind})${placement ? ` — ${placement}` : ""}`),
    prompt &&
      `PROMPT THAT PRODUCED THE IMAGE (copy the sentence of each item into promptFragment verbatim):\n"${prompt}"`,
    existing && `EXISTING ROOM SHEET (merge into it):\n${JSON.stringify(existing)}`,
    existingFacades &&
      Object.keys(existingFacades).length > 0 &&
      `EXISTING FACADES:\n${JSON.stringify(existingFacades)}`,
  );
}

/**
 * Reads the part that the tool for this kind of camera asked for. When that part is missing, the
 * result has neither room nor facades, which differs from an empty sheet: a caller can tell that
 * the answer said nothing about it.
 */
export function cleanSheet(input: Fields, request: ExtractSheetRequest, model: string): ExtractedSheet {
  if (isInterior(request)) {
    const [room] = recordsIn([input.room]);
    return room ? { model, room: roomIn(room, request) } : { model };
  }
  const [given] = recordsIn([input.facades]);
  if (!given) return { model };
  // The old texts come first and the new ones go over them, facade by facade. The spread makes a
  // new object, so the request's own record isn't changed, and it gives an empty one when there
  // was none.
  const facades: FacadeSheets = { ...request.existingFacades };
  for (const facade of FACADES) {
    const words = wordsIn(given[facade]);
    if (words) facades[facade] = words;
  }
  return { model, facades };
}

/**
 * Builds a complete sheet from a partial answer. The images that the sheet came from are carried
 * over as they were, the time is set anew, and the camera's name stands in for a missing or empty
 * room.
 */
function roomIn(fields: Fields, { room, cameraName, existing }: ExtractSheetRequest): RoomSheet {
  // A string wins even when it is empty, so the model can clear a text. Any other type, or a
  // missing field, keeps the old text, and without an old sheet that is an empty one.
  const textOr = (value: unknown, old = "") => (typeof value === "string" ? value : old);
  return {
    room: room || cameraName,
    // An empty list empties the sheet; an answer without one doesn't speak of furniture.
    items: Array.isArray(fields.items) ? readAll(fields.items, itemIn) : (existing?.items ?? []),
    materials: textOr(fields.materials, existing?.materials),
    palette: textOr(fields.palette, existing?.palette),
    lighting: textOr(fields.lighting, existing?.lighting),
    fromImageIds: existing?.fromImageIds ?? [],
    updatedAt: new Date().toISOString(),
  };
}

/**
 * The name is the one field that an item can't do without, because the merge recognises pieces by
 * it. A wall that isn't one of the eight directions becomes null, and an empty material counts as
 * none.
 */
function itemIn(fields: Fields): SheetItem | null {
  const { name, kind } = fields;
  if (typeof name !== "string") return null;
  // A missing or null number becomes 0, which the test below reads as "realises no note"; negative
  // numbers go the same way.
  const note = numberIn(fields.fromNote) ?? 0;
  return {
    name,
    placement: textIn(fields.placement),
    wall: oneOf(COMPASS8, fields.wall) ?? null,
    ...known({
      material: textIn(fields.material) || undefined,
      kind: typeof kind === "string" ? kind : undefined,
      along: numberIn(fields.along),
      offset: numberIn(fields.offset),
      width: numberIn(fields.width),
      depth: numberIn(fields.depth),
      height: numberIn(fields.height),
      fromNote: note > 0 ? Math.round(note) : undefined,
      promptFragment: wordsIn(fields.promptFragment),
    }),
  };
}
