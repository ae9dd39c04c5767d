import { pointInPolygon } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import type { CadGeometry } from "./cadGeometry";
import { segsInside } from "./openingsOnWalls";
import type { PlanTrace } from "./planTrace";
import { type PlanStair, stairRoutes, stairTreads } from "./stairFlights";
import { withUserOpenings } from "./userOpenings";
import type { WallRun } from "./wallRuns";
import type { FixStep, PlanBase, PlanFix, WeldedPlan } from "./weldedPlan";
import { Welding } from "./welding";

/**
 * Joins the runs of a plan into walls that hold together, and puts its openings and stairs into them. A base is a plan
 * that stands already and is only corrected. Every call starts anew from what it is given and changes none of it.
 */
export function weldPlan(
  runs: readonly WallRun[],
  { openings: read }: Pick<PlanTrace, "openings">,
  geo: CadGeometry,
  fix: PlanFix | null,
  stairs: PlanTrace["stairs"] | null,
  base: PlanBase | null = null,
): WeldedPlan {
  const { choice, steps = [], own } = fix ?? {};
  const plan = new Welding(geo, stairs ?? [], base);
  const later = [...steps.flatMap(({ addOpenings }) => addOpenings), ...(own?.add ?? [])];
  plan.read(runs, read, later);
  if (choice) plan.choose(choice);
  for (const step of steps) plan.correct(step);
  const { placed, openings, free, stats, unplaced } = plan;
  return {
    walls: placed.walls,
    openings: own ? withUserOpenings(openings, placed, own) : openings,
    stairs: weldStairs(base, stairs ?? [], steps, geo),
    runs,
    free,
    stats: { ...stats, freeEnds: free.length, lostOpenings: unplaced.length },
  };
}

function weldStairs(
  base: PlanBase | null,
  read: PlanTrace["stairs"],
  steps: readonly FixStep[],
  geo: CadGeometry,
): PlanStair[] {
  const withTreads = (polygon: Point[]) => ({ polygon, lines: stairTreads(polygon, segsInside(polygon, geo)) });
  const isFlight = ({ length }: Point[]) => length >= 3;
  let flights: PlanStair[] = base
    ? base.stairs.map((stair) => ({ ...stair }))
    : read
        .filter(({ polygon }) => isFlight(polygon))
        .map(({ polygon, foot }) => ({ ...withTreads(polygon), ...(foot && { foot }) }));
  for (const { addStairs = [], removeStairs = [] } of steps) {
    flights = flights.filter(({ polygon }) => !removeStairs.some((p) => pointInPolygon(p, polygon)));
    flights.push(...addStairs.filter(isFlight).map(withTreads));
  }
  if (base) return flights;
  const routes = stairRoutes(flights);
  return flights.map((flight, i) => ({ ...flight, ...routes[i] }));
}
