import { ccw, cleanRing, pointInPolygon, type Ring } from "../../geometry/polygon";
import { distPointSeg } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import type { PlanAnalysis } from "../analysis/types";
import { distToRing } from "../geometry/ringEdges";
import { uncovered } from "../geometry/ringUnion";
import type { Railing, Slab } from "../model";
import { distToWall, midpoint } from "../walls/measures";
import { outlines } from "./outlines";
import { openAtStairs, type StairHead } from "./stairHeads";
import type { StoreyPlan } from "./storeys";
import { pathSegments } from "./wallRecord";

/**
 * Balcony slabs, with a railing along every edge that neither a wall, a parapet nor a drawn railing closes, but for where
 * stairs arrive. Above the ground the open sides of porches get one too.
 */
export function storeyBalconies(
  { storey, plan, isGround }: StoreyPlan,
  thickness: number,
  railingHeight: number,
  railingsBefore: number,
  heads: readonly StairHead[] = [],
): { slabs: Slab[]; railings: Railing[] } {
  const place = { storey: storey.index, elevation: storey.elevation };
  const slabs: Slab[] = [];
  const railings: Railing[] = [];
  const rail = (k: number | string, paths: Point[][]) => {
    for (const path of paths.flatMap((edge) => openAtStairs(edge, heads))) {
      const id = `RL${storey.index}-${k}-${railingsBefore + railings.length}`;
      railings.push({ ...place, id, path, closed: false, height: railingHeight });
    }
  };
  for (const [k, { points }] of plan.col.balconyPolys.entries()) {
    const ring = ccw(cleanRing(points));
    if (ring.length < 3) continue;
    for (const [i, polygon] of besideHouse(ring, outlines(plan)).entries()) {
      const id = `BL${storey.index}-${k}${i > 0 ? `-${i}` : ""}`;
      slabs.push({ ...place, id, polygon, thickness, kind: "balcony" });
      rail(k, freeEdges(polygon[0], plan));
    }
  }
  if (!isGround && storey.elevation > 0) {
    const rims = outlines(plan);
    const isOnRim = (a: Point, b: Point) => rims.some((ring) => distToRing(midpoint(a, b), ring) < 0.05);
    for (const [k, { polygon }] of plan.faceSpaces.entries()) rail(`S${k}`, freeEdges(polygon, plan, isOnRim));
  }
  return { slabs, railings };
}

/** Metres that the outline of a balcony may run on into the wall. */
const WALL = 0.4;

/** A balcony may be drawn as one ring round the house, which has a floor of its own. Areas, each with its holes. */
function besideHouse(ring: Ring, houses: readonly Ring[]): Ring[][] {
  const isRound = houses.some((house) => house.some((p) => pointInPolygon(p, ring) && distToRing(p, ring) > WALL));
  return isRound ? uncovered([ring], houses) : [[ring]];
}

/** Whether the plan draws a parapet or a railing at a place. */
export const isRailed = (p: Point, { col }: PlanAnalysis): boolean =>
  [...col.parapetPaths, ...col.railingPaths].flatMap(pathSegments).some(([a, b]) => distPointSeg(p, a, b) < 0.25);

/** Runs of open edges, from the ring's first vertex on. */
export function freeEdges(ring: Ring, plan: PlanAnalysis, counts = (_a: Point, _b: Point) => true): Point[][] {
  const runs: Point[][] = [];
  let run: Point[] = [];
  for (const [a, b] of pathSegments({ points: ring, closed: true })) {
    const middle = midpoint(a, b);
    const isFree =
      counts(a, b) &&
      plan.axes.every((wall) => distToWall(middle, wall) >= wall.thickness / 2 + 0.2) &&
      !isRailed(middle, plan);
    if (!isFree) {
      run = [];
      continue;
    }
    if (run.length === 0) {
      run = [a];
      runs.push(run);
    }
    run.push(b);
  }
  return runs;
}
