import type { Segment } from "../../geometry/segment";
import { along, isNear, offsetsFrom, stretchOn, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import type { WallIndex } from "../walls/wallIndex";

/** Metres of drawing noise. */
export const EVEN = 0.03;

/** Where lines run across a wall from face to face, in ascending order. What closes its end marks nothing. */
export function marksAcross(wall: WallAxis, lines: readonly Segment[], walls: WallIndex<WallAxis>): number[] {
  const half = wall.thickness / 2;
  const direction = wallDirection(wall);
  const goesOn = (at: number) =>
    [-1, 1].every((side) => {
      const p = along(wall.start, direction, at + side * (half + EVEN));
      return walls.near(walls.thickest / 2, p).some((other) => isNear(p, other, other.thickness / 2));
    });
  const places = lines.flatMap((line): number[] => {
    const axis = { start: line.a, end: line.b };
    const offsets = offsetsFrom(wall, axis).sort((p, q) => p - q);
    const [from, to] = stretchOn(wall, axis);
    const isAcross = Math.abs(offsets[0] + half) < EVEN && Math.abs(offsets[1] - half) < EVEN && to - from < EVEN;
    return isAcross && goesOn(from) ? [(from + to) / 2] : [];
  });
  return places.sort((p, q) => p - q).filter((at, i, all) => i === 0 || at - all[i - 1] > EVEN);
}
