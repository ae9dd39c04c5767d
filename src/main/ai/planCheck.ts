/*
 * Defines the operation in which Claude compares a finished model with its floor plan and answers
 * with things to remove or add. `checkPlan` ties together the prompt, the tool schema, the message
 * and the cleaning of the answer. Existing walls, openings and stairs are known by the numbers in
 * the request: `questionOf` writes them into the message, and `cleanPlanCheck` accepts a removal
 * just for a number from the same list. Additions come as coordinates in grid metres and are
 * checked for size before they count.
 */
import type { CheckPlanRequest, PlanCheck } from "../../shared/ai/planReading";
import { dist, type Point } from "../../shared/geometry/vector";
import type { ReadOpening, TraceWall } from "../../shared/reading/plan/planTrace";
import { type Fields, listedNumber, listIn, numberIn, pointIn, readAll, recordsIn } from "./clean";
import { at, fixed, gridLine, lines, twoPictures } from "./planText";
import { choice, flag, integer, listOf, number, record, text } from "./schema";
import type { ToolOperation } from "./toolOperation";
import { WALL } from "./tracedWall";

/**
 * These caps are applied after cleaning, so entries that were rejected don't use up places.
 */
const MAX_WALLS = 40;
const MAX_OPENINGS = 60;
const MAX_STAIRS = 12;

/**
 * The colours and rings described here have to match how the second picture is drawn, and the tool
 * name has to match `CHECK_TOOL`. There is no way to answer "change this piece": a correction is a
 * removal by number plus an addition, which is why the prompt asks for both when a door is in the
 * wrong wall.
 */
const CHECK_SYSTEM = `You are an architect. A model was built from a floor plan, and you check it against that plan before
it is shown to the client as a furnished 3D floor plan. You get two pictures of the same view with the same metric
grid: first the plan alone, then the plan in grey with the model over it. You answer through the tool
"submit_plan_check".

In the second picture:
- every wall is a RED band with its number; the band runs on through its doors and windows;
- every door or open doorway is an ORANGE piece with its number; a dark line shows to which side the leaf opens, when
  that is known;
- every window is a LIGHT-BLUE piece with its number;
- every closed room is GREEN with its area in m²; parts of the building that stay white are enclosed by no walls, so a
  wall is missing or too short there;
- every stair is a PURPLE area with its number;
- a MAGENTA ring marks a wall end that touches no other wall.
The numbers are those of the lists in the message.

Check in this order, and look up each place in the first picture:
1. ROOMS. Every room of the plan must be a green area of its own. Where two rooms share one area, or a room stays
   white, find what is missing between them: usually a short wall, a wall that stops short of the next one, or a door
   in the wrong wall. Spaces that the plan draws as one (a living room open to its kitchen, a corridor open to a hall)
   are rightly one area.
2. WALLS. Remove a red band where the plan has no wall of the building: a wardrobe, a kitchen counter, a stair flight,
   the edge of a balcony, a window sill, a dimension line. Add a wall of the plan that has no band, as its centre line
   with its thickness, from the wall that it starts at to the wall that it ends at. Never add a wall across a doorway:
   the wall runs through it already.
3. DOORS AND WINDOWS. Every door of the plan (a swing arc with its leaf, or a leaf line in a gap) must be an orange
   piece at that place, in the wall that the arc is hinged on. Every window (thin parallel lines in an outer wall,
   often tagged) must be a light-blue piece. Remove a piece where the plan shows solid wall. Remove a door that stands
   in the wrong wall, and add it in the right one. Remove a door that is shown as a window, or a window that is shown
   as a door, and add it again as what it is.
4. STAIRS. Every stair of the plan (a row of treads, inside the building or at its entrances) must be a purple area
   over its treads. Remove a purple area that lies over anything else: a wardrobe, hatching, a pergola.

Give coordinates in grid metres, read off the numbers at the edges. Report only what the plan shows. Leave alone what
is right to a few centimetres. When the model is right, answer ok true with empty lists.`;

/**
 * The property names are the ones that `cleanPlanCheck` reads. Renaming one in a single place
 * raises no error: a list that is missing counts as empty, and the model may then pass as right.
 * `ok` is asked for, but the result's own `ok` is worked out from the lists.
 */
const CHECK_TOOL = {
  name: "submit_plan_check",
  description:
    "What is wrong in the model compared with the plan: walls, openings and stairs to remove or to add. Empty lists when the model is right.",
  input_schema: record({
    ok: flag("true when nothing has to change"),
    remove_walls: listOf(integer(), "numbers of red bands that are no walls of the building"),
    add_walls: listOf(
      WALL,
      "walls of the plan without a red band, as centre lines in grid metres from the wall they start at to the wall they end at",
    ),
    remove_openings: listOf(integer(), "numbers, as listed, of openings that the plan doesn't have there"),
    add_openings: listOf(
      record({
        kind: choice(["door", "window"]),
        x: number("centre of the opening, on the centre line of its wall"),
        y: number(),
        width: number("metres"),
      }),
      "doors and windows that the model lacks, or has in the wrong wall (the wrong one is then removed as well)",
    ),
    remove_stairs: listOf(integer(), "numbers, as listed, of purple areas that are no stairs"),
    add_stairs: listOf(
      record({ points: listOf(record({ x: number(), y: number() }), undefined, { minItems: 3, maxItems: 10 }) }),
      "stairs of the plan (a row of treads, often with an arrow) without a purple area: the outline of the flight, corner by corner",
    ),
    notes: text("Στα ελληνικά, 1 έως 4 προτάσεις: τι διορθώθηκε και τι μένει αβέβαιο."),
  }),
};

export const checkPlan: ToolOperation<CheckPlanRequest, PlanCheck> = {
  tool: CHECK_TOOL,
  system: CHECK_SYSTEM,
  model: "interpretModel",
  maxTokens: 24000,
  effort: "high",
  noCall: "Το Claude δεν επέστρεψε έλεγχο (χωρίς tool call).",
  cutOff: "Ο έλεγχος του μοντέλου κόπηκε (όριο απάντησης).",
  // The plan has to come first and the marked view second, since the prompt tells them apart by
  // that order.
  content: (request) => twoPictures(request.planImageBase64, request.imageBase64, questionOf(request)),
  clean: cleanPlanCheck,
};

function questionOf(request: CheckPlanRequest): string {
  const { name, title, round = 1, walls, openings, rooms, outside, freeEnds, stairs, source, hints } = request;
  const look = round > 1 ? " (second look: the corrections of the first check are already in it)" : "";
  // `lines` drops whatever is falsy, so the `&&` entries below vanish when their list is empty or
  // the fact is absent. Openings, rooms and stairs instead say outright that there are none, so
  // that an empty model isn't taken for an omission in the message.
  return lines(
    `Check the model of the floor plan «${title}» from "${name}"${look}. First image: the plan. Second image: the same view with the model over it.`,
    gridLine(request.gridStepM),
    "WALLS (number | length m | thickness m):",
    ...walls.map(({ n, lengthM, thickness }) => `${n} | ${fixed(lengthM, 1)} | ${fixed(thickness, 2)}`),
    ...(openings.length > 0
      ? ["OPENINGS (number | kind | width m | in wall | leaf direction known):", ...openings.map(openingLine)]
      : ["The model has no openings."]),
    ...(rooms.length > 0
      ? ["CLOSED ROOMS OF THE MODEL (area m² at x, y: room names of the plan inside it):", ...rooms.map(roomLine)]
      : ["The model has NO closed room."]),
    outside.length > 0 &&
      `ROOM NAMES OF THE PLAN INSIDE NO CLOSED ROOM: ${outside.map(({ name, x, y }) => `«${name}» ${at([x, y], 1)}`).join("; ")}`,
    freeEnds.length > 0 &&
      `WALL ENDS THAT TOUCH NOTHING (magenta rings): ${freeEnds.map(({ x, y }) => at([x, y], 1)).join("; ")}`,
    stairs.length > 0
      ? `STAIRS (number | at x, y | steps): ${stairs.map(({ n, x, y, steps }) => `${n} | ${at([x, y], 1)} | ${steps}`).join("; ")}`
      : "The model has no stairs.",
    source === "layers" &&
      "The walls of this model were taken from the wall layers of the CAD drawing, so they sit exactly on its lines; its doors, windows and stairs were guessed from the drawing and are where mistakes are most likely.",
    hints && `KNOWN FACTS: ${hints}`,
    "Call submit_plan_check.",
  );
}

/**
 * A window has no leaf, so it gets a dash. Door 2, 0.9 m wide in wall 5 with a known swing, reads
 * "2 | door | 0.90 | 5 | yes".
 */
function openingLine({ n, kind, width, wall, swing }: CheckPlanRequest["openings"][number]): string {
  const leaf = kind === "window" ? "-" : swing ? "yes" : "no: a plain doorway";
  return [n, kind, fixed(width, 2), wall, leaf].join(" | ");
}

function roomLine({ area, x, y, names }: CheckPlanRequest["rooms"][number]): string {
  const inside = names.length > 0 ? names.map((name) => `«${name}»`).join(", ") : "no name";
  return `${fixed(area, 1)} at ${at([x, y], 1)}: ${inside}`;
}

/**
 * Turns the raw tool input into a `PlanCheck` without throwing for bad entries: they are dropped
 * one by one and the rest is kept. `changes` must hold nothing but the lists, because `ok` is true
 * exactly when all its values are empty. Lists are judged after cleaning, so an answer whose sole
 * change is an unlisted number ends as ok.
 */
export function cleanPlanCheck(input: Fields, request: CheckPlanRequest, model: string): PlanCheck {
  const changes = {
    removeWalls: numbersOf(input.remove_walls, request.walls),
    addWalls: readAll(input.add_walls, addedWall).slice(0, MAX_WALLS),
    removeOpenings: numbersOf(input.remove_openings, request.openings),
    addOpenings: readAll(input.add_openings, addedOpening).slice(0, MAX_OPENINGS),
    removeStairs: numbersOf(input.remove_stairs, request.stairs),
    addStairs: readAll(input.add_stairs, addedStair).slice(0, MAX_STAIRS),
  };
  // The model's own `ok` may contradict its lists.
  const ok = Object.values(changes).every((list) => list.length === 0);
  return { ok, ...changes, notes: typeof input.notes === "string" ? input.notes : "", model };
}

/** Each number once, and only those that the request listed. */
function numbersOf(value: unknown, listed: readonly { n: number }[]): number[] {
  // null is in the type because `listedNumber` may return it for an entry that is no number.
  const known = new Set<number | null>(listed.map(({ n }) => n));
  // Entries are converted before the set removes repeats, so 3 and "3" would count as one. With
  // walls 1 to 5 listed, [3, 3, "4", 999] gives [3, 4], in the order of the answer.
  return [...new Set(listIn(value).map(listedNumber))].filter((n) => n !== null && known.has(n)) as number[];
}

function addedWall(fields: Fields): TraceWall | null {
  const [a, b] = [pointIn(fields.x1, fields.y1), pointIn(fields.x2, fields.y2)];
  // Both ends must be readable and at least 0.15 m apart.
  if (!a || !b || dist(a, b) < 0.15) return null;
  // `||` rather than `??` makes a thickness of 0 count as missing, so it becomes 0.1. Other
  // numbers are pulled into 0.05 to 0.8 m: 1.2 becomes 0.8 and 0.02 becomes 0.05.
  const thickness = Math.min(0.8, Math.max(0.05, numberIn(fields.thickness) || 0.1));
  return { a, b, thickness, exterior: fields.exterior === true };
}

/**
 * A width outside 0.4 to 6 m, both limits included, rejects the opening instead of being clamped.
 * Any kind other than "window" counts as a door, the opposite of the fallback in a trace.
 */
function addedOpening({ kind, x, y, width }: Fields): ReadOpening | null {
  const position = pointIn(x, y);
  const wide = numberIn(width);
  if (!position || wide === undefined || wide < 0.4 || wide > 6) return null;
  return { kind: kind === "window" ? "window" : "door", position, width: wide };
}

/**
 * Unreadable corners are left out and the others joined in order, so four corners with one bad
 * still make an outline of three. Below three there is no area, and the stair is dropped.
 */
function addedStair({ points }: Fields): Point[] | null {
  const outline = recordsIn(points)
    .map(({ x, y }) => pointIn(x, y))
    .filter((point) => point !== null);
  return outline.length < 3 ? null : outline;
}
