import { midpoint } from "../../bim/walls/measures";
import { pointInPolygon } from "../../geometry/polygon";
import { distPointSeg, type Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { addedRuns, freshRun } from "./addedWalls";
import type { CadGeometry } from "./cadGeometry";
import { continuousWalls, type GapOpening, openingSigns } from "./continuousWalls";
import { segsInside } from "./openingsOnWalls";
import { PlacedWalls } from "./placedWalls";
import { doorsFromArcs, listedOpenings, placeOpenings } from "./placeOpenings";
import type { PlanTrace, ReadOpening } from "./planTrace";
import { type PlanStair, stairRoutes, stairTreads } from "./stairFlights";
import type { WallPiece, WallRun } from "./wallRuns";
import { connectorWalls, freeEnds, weldEnds } from "./weldEnds";
import type { FixStep, PlanBase, PlanFix, WeldedPlan, WeldedWall } from "./weldedPlan";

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
  const steps = fix?.steps ?? [];
  const listed = steps.reduce(correctOpenings, read);
  const signs = openingSigns(listed, geo);
  const stats = { bridged: 0, passages: 0, windowsFromLines: 0, added: 0 };
  let walls: WeldedWall[] = [];
  let gaps: GapOpening[] = [];
  let pieces: WallPiece[] = runs.flatMap((run) => run.pieces);
  const addRun = (run: WallRun) => {
    const found = continuousWalls(run, geo, signs);
    walls.push(...found.walls);
    gaps.push(...found.openings);
    stats.bridged += found.bridged;
    for (const { from } of found.openings) stats[from === "gap" ? "passages" : "windowsFromLines"]++;
  };
  runs.forEach(addRun);
  const given = new Set((base?.walls ?? []).map((wall) => ({ ...wall })));
  walls.push(...given);

  let last = runs.reduce((most, { n }) => Math.max(most, n), 0);
  for (const { removeWalls, addWalls } of steps) {
    if (removeWalls.length > 0) {
      const stays = (wall: Segment & { thickness: number }) => !isStruck(wall, removeWalls);
      walls = walls.filter(stays);
      pieces = pieces.filter(stays);
      const placed = new PlacedWalls(walls);
      gaps = gaps.filter(({ a }) => placed.nearest(a, 0.1) !== null);
    }
    for (const run of addedRuns(geo, addWalls, stairs ?? [])) {
      const fresh = freshRun(run, walls, last + 1);
      if (!fresh) continue;
      addRun(fresh);
      pieces.push(...fresh.pieces);
      last++;
      stats.added++;
    }
  }

  const placed = new PlacedWalls(walls);
  const welded = weldEnds(placed, given, signs);
  const removed = steps.flatMap(({ removeWalls }) => removeWalls);
  // A joint that was struck is made anew from the same two walls: it must be struck again.
  const connectors = connectorWalls(placed, given).filter(
    (wall) => !removed.some((p) => dist(p, midpoint(wall.a, wall.b)) <= wall.thickness / 2 + STRUCK),
  );
  for (const connector of connectors) placed.add(connector);
  const free = freeEnds(placed, given);

  const { openings: loose, windowsOnCad } = listedOpenings(listed, placed, geo);
  const doors = base ? [] : doorsFromArcs(loose, placed, pieces, geo);
  const { openings, lost } = placeOpenings(placed, base?.openings ?? null, [...loose, ...doors], gaps, steps);
  return {
    walls,
    openings,
    stairs: weldStairs(base, stairs ?? [], steps, geo),
    runs,
    free,
    stats: {
      ...stats,
      doorsFromArcs: doors.length,
      welded,
      connectors: connectors.length,
      freeEnds: free.length,
      lostOpenings: lost,
      windowsOnCad,
    },
  };
}

/** Metres beside a wall in which a point still strikes it. */
const STRUCK = 0.08;

export const isStruck = ({ a, b, thickness }: Segment & { thickness: number }, points: readonly Point[]): boolean =>
  points.some((p) => distPointSeg(p, a, b) <= thickness / 2 + STRUCK);

const correctOpenings = (listed: ReadOpening[], { removeOpenings, addOpenings }: FixStep): ReadOpening[] => [
  ...listed.filter(
    ({ position, width }) => !removeOpenings.some((p) => dist(p, position) <= Math.max(0.6, width / 2 + 0.2)),
  ),
  ...addOpenings,
];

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
