import type { Ring } from "../../geometry/polygon";
import type { PlanAnalysis } from "../analysis/types";
import { distToPolygon } from "../spaces";

/** The outlines of a plan's buildings; none when it has no outline. */
export const outlines = ({ slabRings, slabRing }: PlanAnalysis): Ring[] => slabRings ?? (slabRing ? [slabRing] : []);

/** Those and its balconies: all that one can stand on. */
export const floorsOf = (plan: PlanAnalysis): Ring[] => [
  ...outlines(plan),
  ...plan.col.balconyPolys.map(({ points }) => points),
];

/** Metres that a railing or a post may stand out beyond the floor that holds it. */
const OVERHANG = 0.3;

/** Whether all of what is drawn stands on a floor, and none of it in the garden. */
export function standsOnFloor(points: Ring, plan: PlanAnalysis): boolean {
  const floors = floorsOf(plan);
  return points.every((p) => floors.some((floor) => distToPolygon(p, floor) < OVERHANG));
}
