import { analyzePlan } from "../../bim/analysis/analyzePlan";
import type { FaceSpace } from "../../bim/analysis/types";
import { looseStairs } from "../../bim/stairs/looseStairs";
import type { DxfModel } from "../../dxf/model";
import { convexHull } from "../../geometry/hull";
import { pointInPolygon } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import type { Interpretation } from "../../interpretation/record";
import { freshRun } from "./addedWalls";
import { type CadGeometry, cadGeometry } from "./cadGeometry";
import { inDrawingUnits, toExplicit } from "./explicitPlan";
import { foundOpenings } from "./foundOpenings";
import { likelyWalls } from "./likelyWalls";
import { lineOf, pointAt } from "./lineMath";
import type { PlanStair } from "./stairFlights";
import { wallNetwork } from "./wallNetwork";
import type { WallRun } from "./wallRuns";
import { wallStrips } from "./wallStrips";
import type { WeldedPlan } from "./weldedPlan";
import { weldPlan } from "./weldPlan";

/**
 * The interpretation with a plan of its own where the roles of the layers give no rooms, but the drawing's lines do. The
 * user's word comes first: once a layer's role was set by hand the layers count, and another unit makes the plan anew.
 */
export function withFoundPlan(dxf: DxfModel, interpretation: Interpretation): Interpretation {
  const { plan: known, ...rest } = interpretation;
  if (known && !known.found) return interpretation;
  const byLayers: Interpretation = known ? rest : interpretation;
  if (byLayers.layers.some(({ confidence }) => confidence === 1) || roomsOf(dxf, byLayers).length > 0) return byLayers;
  const { toMeters } = byLayers.units;
  const geo = cadGeometry(dxf, toMeters);
  const welded = findPlan(geo);
  const statement = (plan: WeldedPlan): Interpretation => ({
    ...byLayers,
    plan: { ...inDrawingUnits(toExplicit(plan), geo), found: true },
  });
  const rooms = roomsOf(dxf, statement(welded)).map(({ polygon }) =>
    polygon.map(([x, y]): Point => [x - geo.origin[0] * toMeters, y - geo.origin[1] * toMeters]),
  );
  return isHouse(rooms, geo) ? statement(withInnerDoors(welded, rooms)) : byLayers;
}

/** Square metres. */
const SMALLEST_ROOM = 2;

const roomsOf = (dxf: DxfModel, interp: Interpretation): FaceSpace[] =>
  analyzePlan({ id: "found", dxf, interp }).faceSpaces.filter(({ area }) => area >= SMALLEST_ROOM);

/** Elevations, sections and diagrams have closed shapes too, but no doors that swing into them. */
const isHouse = (rooms: readonly Point[][], { doorArcs }: CadGeometry): boolean =>
  doorArcs.some(({ p0, p1 }) => rooms.some((room) => pointInPolygon(p0, room) || pointInPolygon(p1, room)));

/** The plan that the lines alone give, in local metres. */
export function findPlan(geo: CadGeometry): WeldedPlan {
  const runs = withoutLayers(wallNetwork(geo, { walls: likelyWalls(wallStrips(geo)) }).runs);
  const bare = weldPlan(runs, { openings: [] }, geo, null, null);
  const openings = foundOpenings(bare, geo);
  const plan = openings.length > 0 ? weldPlan(runs, { openings }, geo, null, null) : bare;
  return { ...plan, stairs: findStairs(geo) };
}

/** A wall's single layers run within its body: only what reaches beyond it is a wall of its own. */
function withoutLayers(runs: readonly WallRun[]): WallRun[] {
  const whole: WallRun[] = [];
  for (const run of runs.toSorted((p, q) => q.thickness - p.thickness)) {
    const rest = freshRun(run, whole, run.n);
    if (rest) whole.push(rest);
  }
  return whole;
}

const findStairs = ({ segs }: CadGeometry): PlanStair[] =>
  looseStairs(
    segs.map(({ a, b, id }) => ({ a, b, ids: [id], layer: "" })),
    () => true,
  ).map(({ points, segments }) => ({ polygon: convexHull(points), lines: segments.map(({ a, b }) => [a, b]) }));

/** Between two rooms stands no window, whatever lines run through the gap. */
const withInnerDoors = (plan: WeldedPlan, rooms: readonly Point[][]): WeldedPlan => ({
  ...plan,
  openings: plan.openings.map((opening) => {
    const line = lineOf(opening);
    const aside = plan.walls[opening.wall].thickness / 2 + 0.25;
    const isInside = [-aside, aside].every((side) => {
      const p = pointAt(line, line.length / 2, side);
      return rooms.some((room) => pointInPolygon(p, room));
    });
    return opening.kind === "window" && isInside ? { ...opening, kind: "door" } : opening;
  }),
});
