/*
 * Defines the operation that has Claude redraw a floor plan as wall centre lines, openings, rooms,
 * stairs, balconies and columns in metres. A request with `cad` gets a prompt built around a
 * metric grid and the drawing's own texts; one without it gets a prompt that first fixes the scale
 * from written dimensions. Both share `WHAT_TO_READ` and the same tool, so `cleanTrace` handles
 * either answer alike. It drops unusable entries singly, but rejects the whole trace when too few
 * walls remain.
 */
import type { TracePlanRequest } from "../../shared/ai/planReading";
import type { Point } from "../../shared/geometry/vector";
import type { PlanTrace, ReadOpening } from "../../shared/reading/plan/planTrace";
import { type Fields, listIn, numberIn, pointIn, readAll, shareIn, textIn } from "./clean";
import { type Block, imageBlock, type MediaBlock, pdfBlock, textBlock } from "./messages";
import { at, fixed, lines } from "./planText";
import { choice, listOf, number, record, type Schema, text } from "./schema";
import type { ToolOperation } from "./toolOperation";
import { WALL, wallIn } from "./tracedWall";

/**
 * Limits how many texts of a CAD drawing go into the message; the rest are cut from the end of the
 * list.
 */
const MAX_TEXTS = 160;
/**
 * Three straight walls are the fewest that can close a room.
 */
const FEWEST_WALLS = 3;

/** What holds for every plan, whether it comes from a CAD drawing or from paper. */
const WHAT_TO_READ = `EVERY ENCLOSED SPACE HAS A NAME, because rooms are furnished by their names. Use the printed
ones (Greek, upper case) at the room's centre, one name for each enclosed room. Name a space without a label by what
it evidently is, in Greek upper case: ΚΛΙΜΑΚΟΣΤΑΣΙΟ for a stairwell with its landing, ΑΝΕΛΚΥΣΤΗΡΑΣ for a lift, ΦΡΕΑΤΙΟ
for a shaft or duct, ΑΠΟΘΗΚΗ for a storeroom, ΔΙΑΔΡΟΜΟΣ for a corridor.

DOOR OR WINDOW. A swing arc, or a gap with a leaf line, is a door. Thin parallel lines inside a wall, or a gap in an
exterior wall, are a window. An exterior opening that leads onto a balcony or terrace is a door, also when it is drawn
with glazing lines. Greek plans may tag openings, often in a circle or beside a small table of width and height: Θ is
a door, Π is a window.

STAIRS are always answered; an empty list means that the plan has none. Give each flight as the outline that its
treads cover, corners in order, and the flights of one staircase in the order in which they are climbed, without the
landings. Give the foot of a flight when the plan shows the direction. A stair may be drawn as a symbol without
treads: an outline, a centre line between the flights, a small circle where the climb starts, an arrowhead where it
ends. It is a stair all the same: for two flights side by side give the two rectangles on either side of the centre
line and leave the landing out.

BALCONIES AND TERRACES are always answered; an empty list means that there are none. A balcony is the thin outline 0.4
to 2 m outside an exterior wall, often with small dimensions of its own and reached through a door. One that goes
around a corner is one L-shaped outline.`;

/**
 * For plans with `cad`. The origin is that of the printed grid, so coordinates fit the texts that
 * `questionOf` lists. The prompt promises that walls are matched to CAD lines afterwards;
 * `cleanTrace` doesn't do this, so its coordinates are still the model's rough readings, good to
 * about 20 cm at best.
 */
const CAD_PLAN_SYSTEM = `You are an architect. You read a floor plan that was drawn in CAD, so that a 3D model can be
built from it. You get it as a picture with a metric grid. It comes without layers, and its colours mean nothing
reliable. You answer through the tool "submit_plan_trace".

WHAT HAPPENS WITH YOUR ANSWER. The system matches every wall that you give to the CAD lines of its two faces and takes
its exact position and thickness from them, and every door's width and swing from its arc. So coordinates need to be
right only to about 20 cm. Your judgement of WHAT IS A WALL decides the model: a wall that you miss doesn't exist, and
a furniture edge, stair tread, dimension line, hatch, axis or balcony railing that you report as a wall becomes one.

COORDINATES are metres, read off the grid's numbers: the origin is the lower left, x goes to the right, y up.

Work in this order:
1. The exterior walls around the outline, each as ONE straight centre line between two corners, midway between the
   wall's faces. Then every interior wall and partition, each ending on the centre line of the wall that it meets.
   Walls run on through their doors and windows. Thickness as drawn: exterior masonry is usually 0.20 to 0.30 m,
   partitions 0.08 to 0.15 m. "exterior" is true for the building's outer envelope.
2. Every door and window, at its centre on the centre line of its wall, with its clear width.
3. The rooms. Their names are among the texts that the message lists with exact positions. Dimension numbers, areas,
   level marks and the directions of stairs (ΑΝΟΔΟΣ, ΚΑΘΟΔΟΣ, UP, DN) are no rooms.
4. The stairs.
5. The balconies and terraces, and free-standing columns with their centre and size.

${WHAT_TO_READ}

LEAVE OUT furniture, sanitary fixtures, kitchen counters, dimensions, axes, hatches, text, north arrows, the sheet's
border, the plot's outline, garden walls, pools, trees and cars.

widthM and depthM are the size of the building's outline between its outer faces. scaleEvidence says how you confirmed
the scale: a dimension text against the grid. notes say in Greek what was unclear. Before you answer, count the rooms:
the walls must close every one of them.`;

/**
 * For a PDF page or a picture without a grid. Here the origin is the lower-left corner of the
 * building's outer outline, not of the drawing area, so coordinates from the two prompts don't
 * share a frame.
 */
const TRACE_SYSTEM = `You are an architect. A floor plan exists only as a PDF page or as a picture, and you redraw it
so that a 3D model can be built from it. You answer through the tool "submit_plan_trace".

COORDINATES are metres. The origin is the lower-left corner of the building's outer outline (outer faces of its
walls), x goes to the right and y up, as the plan is shown.

FIX THE SCALE FIRST, from what is written: overall dimension chains before anything else, then the dimensions of
rooms, then a stated scale with the page's size. scaleEvidence says which of them you used.

THEN GO WALL BY WALL. First the exterior walls around the outline; their centre line lies half a thickness inside the
outer face. Then the interior walls. Each wall is a straight centre line that ends on the centre line of the wall it
meets, so that the rooms close. Put every door and window at its centre on the centre line of its wall, with its clear
width, and every room's name at the room's centre.

${WHAT_TO_READ}

BE FAITHFUL. Draw what is there. Keep right angles and alignments. Trust printed dimensions more than what you measure
on the picture. Invent no wall and no opening, and say in the notes what was unclear. The trace is approximate, and
the user is told so.`;

/**
 * Corners are [x, y] pairs here, not objects with x and y as in the stairs of a plan check.
 * `outlineIn` reads them by index and depends on this shape.
 */
const OUTLINE = listOf(listOf(number(), undefined, { minItems: 2, maxItems: 2 }), "corners in order", { minItems: 3 });
const placed = (fields: Record<string, Schema>) => record({ ...fields, x: number(), y: number() });

/**
 * The property names must stay in step with `cleanTrace`, which reads the keys ending in a
 * question mark without that mark. The schema asks for stairs and balconies even when there are
 * none, so that the model has to look for them and answer with an empty list.
 */
const TRACE_TOOL = {
  name: "submit_plan_trace",
  description: "The plan redrawn as wall centre lines, openings and room labels, in metres.",
  input_schema: record({
    widthM: number("overall width of the building's outline along x, metres"),
    depthM: number("overall depth of the building's outline along y, metres"),
    scaleEvidence: text(
      "Στα ελληνικά: ποιες διαστάσεις ή ποια κλίμακα χρησιμοποιήθηκαν, π.χ. «αλυσίδες διαστάσεων 12,40 × 9,80» ή «κλίμακα 1:50 σε σελίδα A3».",
    ),
    walls: listOf(
      WALL,
      "every wall as ONE straight centre line; L and T shapes are split into straight pieces. Walls run through door and window openings and are not broken at them.",
    ),
    openings: listOf(
      record({
        kind: choice(["door", "window"]),
        x: number("centre of the opening, on the wall's centre line"),
        y: number(),
        width: number("clear width, metres"),
      }),
    ),
    rooms: listOf(placed({ name: text() })),
    stairs: listOf(
      record({
        polygon: OUTLINE,
        "footX?": number(
          "where one steps onto this flight going up, the middle of that end. For the first flight it is the end with the circle of the stair's arrow, or the one away from the arrowhead. Leave it out when the plan doesn't show the direction.",
        ),
        "footY?": number(),
      }),
      "always answer; an empty list means that the plan has no stair. Each flight is the outline of its run (the rectangle that its treads cover), the flights of one staircase in climbing order, without landings. A stair drawn only as a symbol (outline, centre line, circle at the foot, arrowhead at the head, no treads) is a stair too, flight by flight.",
    ),
    balconies: listOf(
      record({ polygon: OUTLINE }),
      "always answer; an empty list means none. Balconies, terraces and verandas outside the exterior walls, as outlines of their slabs: the thin outline 0.4 to 2 m outside an exterior wall, often with small dimensions of its own and usually in front of a door. An L-shaped balcony around a corner is one outline.",
    ),
    "columns?": listOf(
      placed({ width: number(), depth: number() }),
      "free-standing columns or pillars, not those inside walls: centre and size",
    ),
    confidence: number(undefined, { minimum: 0, maximum: 1 }),
    notes: text("Στα ελληνικά: τι διαβάστηκε καθαρά, τι εκτιμήθηκε, τι δεν φαινόταν."),
  }),
};

export const tracePlan: ToolOperation<TracePlanRequest, PlanTrace> = {
  tool: TRACE_TOOL,
  // Picked for each request by the same test on `cad` as in `questionOf`; if the two differed, the
  // prompt would speak of a grid that the message doesn't explain, or the reverse.
  system: ({ cad }) => (cad ? CAD_PLAN_SYSTEM : TRACE_SYSTEM),
  model: "interpretModel",
  maxTokens: 20000,
  effort: "high",
  noCall: "Το Claude δεν επέστρεψε ιχνογράφηση (χωρίς tool call).",
  cutOff: "Η ιχνογράφηση κόπηκε (πολύ μεγάλη κάτοψη για μία απάντηση).",
  // The source goes before the question, whose CAD wording refers to the "image above".
  content: (request): Block[] => [sourceOf(request), textBlock(questionOf(request))],
  clean: cleanTrace,
};

/**
 * A PDF wins when both sources are given, and an image without a media type is taken for a JPEG.
 * With neither there is nothing to trace, so this throws while the message is being built, before
 * there is an answer to clean.
 */
function sourceOf({ name, pdfBase64, imageBase64, mediaType }: TracePlanRequest): MediaBlock {
  if (pdfBase64) return pdfBlock(name, pdfBase64);
  if (imageBase64) return imageBlock(imageBase64, mediaType || "image/jpeg");
  throw new Error("Δεν δόθηκε PDF ή εικόνα για ιχνογράφηση.");
}

function questionOf({ name, title, pdfBase64, page, cad, hints }: TracePlanRequest): string {
  const known = hints && `KNOWN FACTS: ${hints}`;
  if (!cad) {
    // The page is named just for a PDF, since a picture has no others to ignore. With page 3 the
    // sentence ends in "it is on PAGE 3 of the PDF".
    const where = pdfBase64 && page ? ` — it is on PAGE ${page} of the PDF (ignore the other pages)` : "";
    return lines(`Trace the floor plan «${title}» from "${name}"${where}.`, known, "Call submit_plan_trace.");
  }
  // Texts carry two decimals, finer than the model could read off the grid: a label at x 3.2, y
  // 1.5 becomes «WC» (3.20, 1.50). Of 200 texts the last 40 would not be sent.
  const texts = cad.texts.slice(0, MAX_TEXTS).map(({ text, x, y }) => `«${text}» ${at([x, y], 2)}`);
  return lines(
    `Read the floor plan «${title}» from the CAD drawing "${name}" (image above).`,
    `GRID: the blue grid and the numbers on all four edges are METRES in the plan's own frame (origin at the lower-left corner of the image's drawing area, x to the right, y up); grid lines every ${cad.gridStepM} m. The drawing spans ${fixed(cad.widthM, 2)} × ${fixed(cad.depthM, 2)} m including dimensions and labels. Give every coordinate in these metres, read off the grid.`,
    texts.length > 0 &&
      `TEXTS OF THE DRAWING with their grid coordinates (exact, from the CAD file): ${texts.join("; ")}`,
    known,
    "Call submit_plan_trace.",
  );
}

/**
 * The request isn't needed, because a trace is built from nothing and has no listed numbers to
 * check against. Entries for which a reader returns null are left out.
 */
export function cleanTrace(input: Fields, _request: TracePlanRequest, model: string): PlanTrace {
  // Walls are counted after cleaning, so three walls of which one has an unreadable end are too
  // few. This check comes first because openings and rooms mean nothing without walls.
  const walls = readAll(input.walls, wallIn);
  if (walls.length < FEWEST_WALLS) {
    throw new Error("Η ιχνογράφηση δεν έδωσε τοίχους — το σχέδιο ίσως δεν είναι κάτοψη ή δεν διαβάζεται.");
  }
  // A width or depth of 0 means that the answer gave no readable number, not that the building has
  // no size.
  return {
    widthM: numberIn(input.widthM) ?? 0,
    depthM: numberIn(input.depthM) ?? 0,
    walls,
    openings: readAll(input.openings, openingIn),
    rooms: readAll(input.rooms, ({ name, x, y }) => {
      const position = pointIn(x, y);
      // Trimming serves just to reject blank names; the name is stored with its spaces, so " WC "
      // stays " WC ".
      return position && textIn(name).trim() ? { name: textIn(name), position } : null;
    }),
    stairs: readAll(input.stairs, ({ polygon, footX, footY }) => {
      const outline = outlineIn(polygon);
      // The foot needs both footX and footY. With one of them missing the direction counts as
      // unknown, and the flight is kept without a foot.
      const foot = pointIn(footX, footY);
      // The `foot` key is left out altogether rather than set to undefined. A null outline passes
      // through `&&` and drops the flight.
      return outline && (foot ? { polygon: outline, foot } : { polygon: outline });
    }),
    balconies: readAll(input.balconies, ({ polygon }) => {
      const outline = outlineIn(polygon);
      return outline && { polygon: outline };
    }),
    columns: readAll(input.columns, ({ x, y, width, depth }) => {
      const position = pointIn(x, y);
      // One bad side rejects the column; no usual size is put in its place.
      return position && isColumnSide(width) && isColumnSide(depth) ? { position, width, depth } : null;
    }),
    scaleEvidence: textIn(input.scaleEvidence),
    confidence: shareIn(input.confidence, 0.4),
    notes: textIn(input.notes),
    model,
  };
}

/**
 * Differs from the opening of a plan check in two ways: a kind other than "door" falls back to
 * window, and the width has no range here, it just has to be a number. A door without a width is
 * dropped, since there is no default to draw it with.
 */
function openingIn({ kind, x, y, width }: Fields): ReadOpening | null {
  const position = pointIn(x, y);
  const wide = numberIn(width);
  return position && wide !== undefined ? { kind: kind === "door" ? "door" : "window", position, width: wide } : null;
}

function outlineIn(polygon: unknown): Point[] | null {
  // A corner that isn't a readable pair is skipped and its neighbours are joined directly, so [[0,
  // 0], [1, 0], [1, 3], ["1", 2]] becomes a triangle of the first three.
  const points = listIn(polygon)
    .map((point) => pointIn(listIn(point)[0], listIn(point)[1]))
    .filter((point) => point !== null);
  return points.length < 3 ? null : points;
}

/**
 * Both limits are exclusive: a side of 0.3 m passes, while 0.1 and 2 don't. A value that is no
 * number counts as 0 and fails the first test, so the cast in the second is reached just by values
 * that `numberIn` could read. The type guard lets the caller store the sides without converting
 * them.
 */
const isColumnSide = (metres: unknown): metres is number => (numberIn(metres) ?? 0) > 0.1 && (metres as number) < 2;
