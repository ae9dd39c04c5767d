/*
 * Has the assistant compare a sheet's present model with its drawing, and turns the answer into
 * corrections. Walls, openings and stairs come from the assembled sheet, rooms from a separate
 * build of its floor. Both the pictures and the request number the parts alike, so that numbers in
 * the answer can be traced back to the same welded plan. The result isn't stored here: the caller
 * lays it over the corrections that the sheet has by the time it commits.
 */
import type { CheckPlanRequest } from "../../shared/ai/planReading";
import { buildBimFromPlans } from "../../shared/bim/assembly/buildBim";
import { defaultParams, plansFromFloors } from "../../shared/bim/params";
import { centreOf, pointInPolygon } from "../../shared/geometry/polygon";
import { distPointSeg } from "../../shared/geometry/segment";
import { dist, type Point } from "../../shared/geometry/vector";
import { firstNumbers, fixStepOf, withCheck } from "../../shared/plan3d/planCheck";
import { outlineOf } from "../../shared/plan3d/roomsToFurnish";
import type { Plan3DSheet, SheetFix } from "../../shared/plan3d/types";
import { toDrawing } from "../../shared/reading/plan/explicitPlan";
import type { FixStep, WeldedOpening, WeldedWall } from "../../shared/reading/plan/weldedPlan";
import type { AiWork } from "../account/runAiAction";
import { knowPlan } from "../building/buildModel";
import type { ModelOverlay } from "../plan2d/aiSheet/overlays";
import { planFrame } from "../plan2d/planFrame";
import { assemblyOf } from "./sheetCache";
import { sheetFrame } from "./sheetFrame";
import { numberedPictures } from "./sheetPictures";

/** What one look at the model over its drawing has found. */
export interface SheetCheck {
  /** Null when nothing has to change. */
  step: FixStep | null;
  /**
   * Filled from the answer even when there is no step.
   */
  notes: string;
  /** Lays it over the corrections that a sheet has. */
  over(fix: SheetFix | undefined): SheetFix;
}

/**
 * Names past the first 60, in the order of the floor's rooms, are left out of the question.
 */
const MOST_NAMES = 60;

/** Has the assistant compare the sheet's model, with all that the user has changed, with its drawing. */
export async function checkSheet(sheet: Plan3DSheet, round: number, ai: AiWork): Promise<SheetCheck | null> {
  const { welded, geo, floor } = assemblyOf(sheet);
  const { walls, openings, stairs, free } = welded;
  // Without walls no question is asked; recheckSheet turns this null into an error.
  if (walls.length === 0) return null;
  const isRead = sheet.mode === "claude";
  const rooms = await roomsOf(sheet);
  const names = namesOf(sheet, floor).slice(0, MOST_NAMES);
  // Walls count from 1, openings and stairs from the starts given here. The overlay and the
  // request repeat the same sums, so a change to one has to be made in the other.
  const first = firstNumbers(welded);

  const at = (p: Point) => toDrawing(p, geo);
  // The overlay lies on the drawing, so metres go back into its units: where toMeters is 0.001, a
  // wall of 0.25 m becomes 250.
  const size = (metres: number) => metres / geo.toMeters;
  const model: ModelOverlay = {
    rooms: rooms.map(({ polygon, area, at: middle }) => ({
      polygon: polygon.map(at),
      label: `${area.toFixed(1)} m²`,
      at: at(middle),
    })),
    walls: walls.map(({ a, b, thickness }, i) => ({ n: i + 1, a: at(a), b: at(b), thickness: size(thickness) })),
    openings: openings.map((opening, i) => {
      // An opening without an arc has no leaf, and spreading null adds no key.
      const leaf = leafOf(opening);
      return {
        n: first.opening + i,
        kind: opening.kind,
        a: at(opening.a),
        b: at(opening.b),
        thickness: size(walls[opening.wall].thickness),
        ...(leaf && { leaf: [at(leaf[0]), at(leaf[1])] as const }),
      };
    }),
    stairs: stairs.map(({ polygon }, i) => ({ n: first.stair + i, polygon: polygon.map(at) })),
    free: free.map(at),
  };
  // Names join these points only for a sheet read by sight, for the same reason as with the names
  // outside the rooms below.
  const around = [
    ...walls.flatMap(({ a, b }) => [a, b]),
    ...stairs.flatMap(({ polygon }) => polygon),
    ...rooms.flatMap(({ ring }) => ring),
    ...(isRead ? names.map(({ position }) => position) : []),
  ];
  const pictures = await numberedPictures(sheet, around, { model });
  const isInside = ({ position }: NamedPlace) => rooms.some(({ ring }) => pointInPolygon(position, ring));
  // Unlike the overlay, the request stays in local metres. An opening refers to its wall by index,
  // so index 0 is sent as wall 1.
  const request: CheckPlanRequest = {
    name: sheet.file,
    title: sheet.title,
    ...pictures,
    walls: walls.map((wall, i) => ({ n: i + 1, lengthM: lengthOf(wall), thickness: wall.thickness })),
    openings: openings.map(({ kind, a, b, wall, arc }, i) => ({
      n: first.opening + i,
      kind,
      width: dist(a, b),
      wall: wall + 1,
      swing: arc !== undefined,
    })),
    rooms: rooms.map(({ area, at: [x, y], ring }) => ({
      area,
      x,
      y,
      names: names.filter(({ position }) => pointInPolygon(position, ring)).map(({ name }) => name),
    })),
    // A drawing's own texts may stand anywhere.
    outside: isRead
      ? names.filter((name) => !isInside(name)).map(({ name, position: [x, y] }) => ({ name, x, y }))
      : [],
    freeEnds: free.map(([x, y]) => ({ x, y })),
    stairs: stairs.map(({ polygon, lines }, i) => {
      const [x, y] = centreOf(polygon);
      return { n: first.stair + i, x, y, steps: lines.length };
    }),
    source: sheet.mode,
    round,
  };
  const answer = await ai.ask(() => window.tirva.claude.checkPlan(request));
  // The numbers are looked up in the welded plan from the start of this call, the one that was
  // shown, even if the sheet has changed since.
  const step = answer.ok ? null : fixStepOf(answer, welded);
  return { step, notes: answer.notes, over: (fix) => withCheck(fix, step, answer, round) };
}

const lengthOf = ({ a, b }: WeldedWall): number => dist(a, b);

interface NamedPlace {
  name: string;
  position: Point;
}

/** The names of the plan's rooms, in local metres. */
function namesOf(sheet: Plan3DSheet, floor: ReturnType<typeof assemblyOf>["floor"]): NamedPlace[] {
  // Positions take two steps, from the floor's plan into the model and from there into the sheet's
  // metres. Names of a single character are dropped after trimming.
  const { toSheet } = sheetFrame(sheet, floor);
  const { toModel } = planFrame(floor);
  return floor.interpretation.rooms
    .filter(({ name }) => name.trim().length > 1)
    .map(({ name, position }) => ({ name: name.trim(), position: toSheet(toModel(position)) }));
}

/** The closed rooms of this floor's model, in local metres. */
async function roomsOf(sheet: Plan3DSheet) {
  const { floor } = assemblyOf(sheet);
  const plans = plansFromFloors([floor]);
  // Has to be awaited first, since the build after it runs synchronously.
  await knowPlan(plans[0]);
  // Only area, centroid and outlines are taken from the spaces, nothing measured upwards, so any
  // plain wall height will do.
  const { spaces } = buildBimFromPlans(plans, { ...defaultParams(), plan3d: { wallHeight: 1 } });
  const { toSheet } = sheetFrame(sheet, floor);
  return spaces.map((space) => ({
    area: space.area,
    at: toSheet(space.centroid),
    polygon: space.polygon.map(toSheet),
    ring: outlineOf(space).map(toSheet),
  }));
}

/** From its hinge to the end that is farther from the wall. */
function leafOf({ a, b, arc }: WeldedOpening): [Point, Point] | null {
  if (!arc) return null;
  const { center, p0, p1 } = arc;
  // One end of the arc lies near the wall, where the leaf is shut. For an opening from [0, 0] to
  // [1, 0] with ends [1, 0] and [0, 1], the distances are 0 and 1, so the leaf goes to [0, 1].
  return [center, distPointSeg(p0, a, b) > distPointSeg(p1, a, b) ? p0 : p1];
}
