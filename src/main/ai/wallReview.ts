/*
 * Has the assistant check a traced wall model against its floor plan and turns the answer into
 * changes for that model. The request numbers the walls and proposals; questionOf lists them, the
 * tool brings back a verdict for each number, and cleanWallReview joins these to the same request
 * again. One map holds the verdicts for both lists, so a number must not occur in both. Nothing is
 * kept between two reviews.
 */
import type { ReviewWallsRequest } from "../../shared/ai/planReading";
import { REVIEW_KINDS, type ReviewKind, type WallReview } from "../../shared/reading/plan/planTrace";
import { type Fields, listedNumber, oneOf, readAll, recordsIn, textIn } from "./clean";
import { fixed, gridLine, lines, twoPictures } from "./planText";
import { choice, integer, listOf, record, text } from "./schema";
import type { ToolOperation } from "./toolOperation";
import { WALL, wallIn } from "./tracedWall";

/**
 * Counts the walls that could be read, since the cut comes after readAll.
 */
const MAX_MISSING = 40;

/** What a verdict means, as the assistant is told. */
const MEANINGS: Readonly<Record<ReviewKind, string>> = {
  wall: "a wall or partition of the building",
  furniture: "wardrobe, kitchen counter, shelf, bed, bench, appliance, sanitary fixture",
  stair: "a flight, a landing edge, a handrail",
  opening: "the frame, sill or glazing lines of a window or door, not the wall around it",
  outside:
    "garden or boundary wall, planter, balcony or terrace edge, pergola, paving: anything beyond the outer walls",
  nothing: "no object: the empty strip between two things, a dimension or projection line, a line through open floor",
  unsure: "the picture does not tell",
};
/**
 * MEANINGS is a full record over ReviewKind, so a new kind doesn't compile until it has a meaning
 * here.
 */
const KINDS_HELP = REVIEW_KINDS.map((kind) => `"${kind}": ${MEANINGS[kind]}`).join("; ");

/**
 * The colours named here must stay those of COLOURS and the "blue" in questionOf, and the tool's
 * name that of REVIEW_TOOL: they are written out by hand in each place.
 */
const REVIEW_SYSTEM = `You are an architect. You check the wall model of a floor plan against the plan that it was
built from. You get two pictures of the same view with the same metric grid: first the plan alone, then the plan in
grey with numbered bars over it. You answer through the tool "submit_wall_review".

The bars:
- RED: a wall of the model that lies exactly on two lines of the drawing.
- PURPLE: a wall of the model that lies on one line only.
- ORANGE: a wall of the model where a first reading put it, with no lines of the drawing under it.
- BLUE: a candidate of the software: two parallel lines as far apart as walls are thick, touching a wall. Many are
  real walls that the first reading missed: partitions of bathrooms and corridors, the walls around a stair, pieces of
  wall between windows. Others are furniture, stair flights, window sills or the empty strip between two things.

FOR EVERY NUMBER: find the bar in the second picture, look at the same place in the first, and say what is DRAWN there.
- A wall separates rooms from each other or from the outside, runs from wall to wall, lines up with other walls, and
  holds the plan's doors and windows. In the first picture it is the double line, often heavier, that encloses the
  room.
- Furniture stands inside a room against a wall and has an outline of its own: a wardrobe with doors or hangers, a
  counter with a sink or hob, a bed with pillows.
- A stair flight is a row of equal treads.
- Say "unsure" only when the picture really doesn't tell.

TWO BARS OVER ONE SPOT are two guesses at one thing. At most one of them is "wall": the one whose thickness fits the
drawn wall. A blue bar along a purple or orange one is usually the better fit, since it sits on both faces: then the
blue one is "wall" and the other "nothing".

MISSING WALLS. Go around the building's outline and then room by room, and list every wall of the building that has no
bar over it, not even a blue one: its centre line in grid metres with its thickness. A gap where a door or window sits
is no missing wall.`;

/**
 * cleanWallReview reads these field names straight from the answer, so both must change together.
 * The notes are asked for in Greek: what was corrected and what stays uncertain.
 */
const REVIEW_TOOL = {
  name: "submit_wall_review",
  description: "What each numbered bar lies on, and any wall of the building without a bar.",
  input_schema: record({
    bars: listOf(
      record({ n: integer(), is: choice(REVIEW_KINDS, KINDS_HELP) }),
      "one entry for every number of the message's lists, in order",
    ),
    missing: listOf(WALL, "walls of the building that have no bar at all, as centre lines in grid metres"),
    notes: text("Στα ελληνικά, σύντομα: τι διορθώθηκε και τι μένει αβέβαιο."),
  }),
};

/**
 * clean needs the request that content was built from, because the verdicts mean nothing without
 * its numbers.
 */
export const reviewWalls: ToolOperation<ReviewWallsRequest, WallReview> = {
  tool: REVIEW_TOOL,
  system: REVIEW_SYSTEM,
  model: "interpretModel",
  maxTokens: 12000,
  effort: "high",
  noCall: "Το Claude δεν επέστρεψε έλεγχο τοίχων (χωρίς tool call).",
  // The plan goes first and the bars second; the system text and the question both refer to the
  // pictures by that order.
  content: (request) => twoPictures(request.planImageBase64, request.imageBase64, questionOf(request)),
  clean: cleanWallReview,
};

/**
 * These are words for the question only. The picture arrives finished in the request, so its bars
 * must already have these colours.
 */
const COLOURS = { drawn: "red", line: "purple", "as-read": "orange" } as const;

/**
 * With 12 walls and 5 proposals the last line asks for 17 entries, which tells the assistant when
 * its list is complete.
 */
function questionOf({ name, title, gridStepM, walls, proposals, hints }: ReviewWallsRequest): string {
  // The order of the columns is the one that both headings below announce.
  const bar = (n: number, colour: string, lengthM: number, thickness: number) =>
    [n, colour, fixed(lengthM, 1), fixed(thickness, 2)].join(" | ");
  return lines(
    `Check the walls of the floor plan «${title}» from "${name}". First image: the plan. Second image: the same view with the numbered bars.`,
    gridLine(gridStepM),
    "WALLS IN THE MODEL (number | colour | length m | thickness m):",
    ...walls.map(({ n, kind, lengthM, thickness }) => bar(n, COLOURS[kind], lengthM, thickness)),
    ...(proposals.length > 0
      ? [
          "CANDIDATES (number | blue | length m | thickness m):",
          ...proposals.map(({ n, lengthM, thickness }) => bar(n, "blue", lengthM, thickness)),
        ]
      : ["There are no blue candidates in this plan."]),
    hints && `KNOWN FACTS: ${hints}`,
    `Call submit_wall_review with one entry in "bars" for each of the ${walls.length + proposals.length} numbers.`,
  );
}

/**
 * "unsure" is left out on purpose of the rule that a wall of the model stays when in doubt. The
 * type admits undefined so that a number without a verdict can be looked up too, and it stays as
 * well.
 */
const NO_WALL: readonly (ReviewKind | undefined)[] = ["furniture", "stair", "opening", "outside", "nothing"];

/**
 * Walls and proposals are filtered from the request, so a number that the assistant made up never
 * reaches `wrong` or `accept`, though it does show in `verdicts`. With walls 1 and 2 and a sure
 * proposal 3, the verdicts 1 "furniture" and 3 "unsure" give wrong [1] and accept [3]; wall 2,
 * without a verdict, stays.
 */
export function cleanWallReview(input: Fields, request: ReviewWallsRequest, model: string): WallReview {
  // A second verdict for a number takes the first one's place.
  const verdicts = new Map<number, ReviewKind>();
  for (const { n, is } of recordsIn(input.bars)) {
    // An entry without a readable number or a known kind is dropped. The number is compared with
    // null because 0 would fail a plain truth test.
    const [number, kind] = [listedNumber(n), oneOf(REVIEW_KINDS, is)];
    if (number !== null && kind) verdicts.set(number, kind);
  }
  // A drawn envelope wall called "outside" stays, but called "furniture" it goes; a wall on one
  // line only goes in both cases.
  const isWrong = ({ n, kind, envelope }: ReviewWallsRequest["walls"][number]) => {
    const verdict = verdicts.get(n);
    // Two drawn lines on the envelope are the outer wall, whatever lies beyond it.
    return NO_WALL.includes(verdict) && !(verdict === "outside" && kind === "drawn" && envelope);
  };
  // No verdict counts as "unsure", and then only a sure proposal is taken. Any other verdict but
  // "wall" turns down even a sure one.
  const isAccepted = ({ n, sure }: ReviewWallsRequest["proposals"][number]) => {
    const verdict = verdicts.get(n) ?? "unsure";
    return verdict === "wall" || (sure && verdict === "unsure");
  };
  // `wrong` and `accept` keep the request's order. `verdicts` keeps the order in which numbers
  // were first mentioned, since a Map leaves a key in its place when its value is replaced.
  return {
    wrong: request.walls.filter(isWrong).map(({ n }) => n),
    accept: request.proposals.filter(isAccepted).map(({ n }) => n),
    missing: readAll(input.missing, wallIn).slice(0, MAX_MISSING),
    verdicts: [...verdicts].map(([n, is]) => ({ n, is })),
    notes: textIn(input.notes),
    model,
  };
}
