import { add, dist, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import { perRecord } from "../../perRecord";
import { boxOfLine } from "../geometry/boxIndex";
import { ringEdges } from "../geometry/ringEdges";
import type { BimModel, Space } from "../model";
import { isOutdoors } from "../spaces";
import { isNear, pointBetween } from "../walls/measures";
import { modelIndex } from "./modelIndex";

/** What of a model tells where the house ends. */
type Surroundings = Pick<BimModel, "walls" | "openings" | "slabs" | "spaces">;

/** Metres between the places at which the sides of a room are looked at. */
const STEP = 0.5;

/** Whether a point lies in a room that walls close. */
export function isIndoors(p: Point, storey: number, bim: BimModel): boolean {
  const room = modelIndex(bim).roomAt(storey, p);
  return !!room && !isPorch(room, bim);
}

/** Whether a room is a balcony, or more than a fifth of its sides are open to the outside, also over a parapet. */
export const isPorch = perRecord((room: Space, bim: Surroundings): boolean => {
  if (isOutdoors(room, bim.slabs)) return true;
  const { wallsNear, roomAt } = modelIndex(bim);
  const isOpen = (p: Point, out: Point) =>
    !wallsNear(room.storey, boxOfLine(p), 0.1).some(
      (wall) => !wall.kind && isNear(p, wall, wall.thickness / 2 + 0.1),
    ) && !roomAt(room.storey, add(p, mul(out, 0.3)));
  const sides = ringEdges(room.polygon).flatMap(({ a, b }) => {
    const out = mul(perp(norm(sub(b, a))), -1);
    const count = Math.max(1, Math.round(dist(a, b) / STEP));
    return Array.from({ length: count }, (_, i) => isOpen(pointBetween(a, b, (i + 0.5) / count), out));
  });
  return sides.filter(Boolean).length > sides.length / 5;
});
