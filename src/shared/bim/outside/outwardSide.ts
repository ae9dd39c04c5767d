import { bboxCenter } from "../../geometry/box";
import { add, dot, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import type { BimModel, Wall } from "../model";
import { midpoint, pointBetween } from "../walls/measures";
import { modelIndex } from "./modelIndex";

/** How far from its face a wall is asked for the room beside it. */
const REACH = 0.2;

/** Where an outer wall looks out of the house; a unit vector of the plan. */
export function outwardOf(wall: Wall, bim: BimModel): Point {
  const left = perp(norm(sub(wall.end, wall.start)));
  return isLeftOutward(wall, bim) ? left : mul(left, -1);
}

/**
 * Whether a wall's outer side is the one on the left of its direction. Its rooms tell; the building's centre does where
 * they don't: it lies on the outer side of the walls in the corner of an L.
 */
export function isLeftOutward(wall: Wall, bim: BimModel): boolean {
  const left = perp(norm(sub(wall.end, wall.start)));
  // A parapet of the roof stands over the rooms of the storey below it.
  for (const storey of [wall.storey, wall.storey - 1]) {
    const rooms = roomsBeside(wall, left, storey, bim) - roomsBeside(wall, mul(left, -1), storey, bim);
    if (rooms !== 0) return rooms < 0;
  }
  return dot(sub(bboxCenter(bim.bbox), midpoint(wall.start, wall.end)), left) < 0;
}

/** At how many of three places along the wall a room of the storey lies on that side. */
function roomsBeside({ start, end, thickness }: Wall, side: Point, storey: number, bim: BimModel): number {
  const away = mul(side, thickness / 2 + REACH);
  const { roomAt } = modelIndex(bim);
  return [0.25, 0.5, 0.75].filter((t) => roomAt(storey, add(pointBetween(start, end, t), away))).length;
}
