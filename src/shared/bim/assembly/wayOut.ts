import { pointInPolygon } from "../../geometry/polygon";
import { mul, type Point, perp } from "../../geometry/vector";
import type { PlanAnalysis } from "../analysis/types";
import type { PlacedOpening } from "../openings/placeOpenings";
import { along, wallDirection } from "../walls/measures";
import { floorsOf } from "./outlines";

export interface WayOut {
  /** On the outer face of the wall. */
  foot: Point;
  before: Point;
  out: Point;
}

/** Where an opening leads out of the house, and to no balcony. */
export function wayOut({ wallIndex, offset, width }: PlacedOpening, plan: PlanAnalysis): WayOut | null {
  const wall = plan.axes[wallIndex];
  const middle = along(wall.start, wallDirection(wall), offset + width / 2);
  const floors = floorsOf(plan);
  const sides = [1, -1].map((side): WayOut => {
    const out = mul(perp(wallDirection(wall)), side);
    const foot = along(middle, out, wall.thickness / 2);
    return { foot, before: along(foot, out, 0.3), out };
  });
  return sides.find(({ before }) => !floors.some((floor) => pointInPolygon(before, floor))) ?? null;
}
