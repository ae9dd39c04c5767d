import type { Point } from "../../geometry/vector";
import type { ExplicitPlan, FurniturePiece } from "../../interpretation/record";
import type { CadArc, CadGeometry } from "./cadGeometry";
import type { PlanBase } from "./weldedPlan";

export type StatedPlan = Required<Pick<ExplicitPlan, "walls" | "openings" | "stairs">>;

/** The plan as the building model takes it, still in local metres. */
export const toExplicit = ({ walls, openings, stairs }: PlanBase): StatedPlan => ({
  walls: walls.map(({ a, b, thickness, exterior }) => ({ a, b, thickness, exterior })),
  openings: openings.map(({ kind, a, b, arc }) => ({
    kind,
    a,
    b,
    ...(kind === "door" && arc && { arc: { center: arc.center, radius: arc.radius, mid: middleOf(arc) } }),
  })),
  stairs: stairs.map(({ polygon, lines, foot, level }) => ({
    polygon,
    lines,
    ...(foot && { foot }),
    ...(level && { level }),
  })),
});

function middleOf({ center, radius, a0, a1 }: CadArc): Point {
  const angle = ((a0 + sweepOf(a0, a1) / 2) * Math.PI) / 180;
  return [center[0] + radius * Math.cos(angle), center[1] + radius * Math.sin(angle)];
}

/** Degrees, above 0 and at most a full turn. */
function sweepOf(a0: number, a1: number): number {
  const sweep = (a1 - a0) % 360;
  return sweep > 0 ? sweep : sweep + 360;
}

/** A point of the drawing that local metres were taken from, in its units. */
export const toDrawing = ([x, y]: Point, { origin, toMeters }: Pick<CadGeometry, "origin" | "toMeters">): Point => [
  origin[0] + x / toMeters,
  origin[1] + y / toMeters,
];

export const pieceInDrawing = (
  { center, size: [long, short], ...piece }: FurniturePiece,
  frame: Pick<CadGeometry, "origin" | "toMeters">,
): FurniturePiece => ({
  ...piece,
  center: toDrawing(center, frame),
  size: [long / frame.toMeters, short / frame.toMeters],
});

/** The plan in the units and in the frame of its drawing. */
export function inDrawingUnits(plan: StatedPlan, geo: Pick<CadGeometry, "origin" | "toMeters">): StatedPlan {
  const back = (p: Point) => toDrawing(p, geo);
  return {
    walls: plan.walls.map((wall) => ({ ...wall, a: back(wall.a), b: back(wall.b) })),
    openings: plan.openings.map(({ kind, a, b, arc }) => ({
      kind,
      a: back(a),
      b: back(b),
      ...(arc && { arc: { center: back(arc.center), radius: arc.radius / geo.toMeters, mid: back(arc.mid) } }),
    })),
    stairs: plan.stairs.map(({ polygon, lines, foot, level }) => ({
      polygon: polygon.map(back),
      lines: lines.map(([a, b]) => [back(a), back(b)]),
      ...(foot && { foot: back(foot) }),
      ...(level && { level }),
    })),
  };
}
