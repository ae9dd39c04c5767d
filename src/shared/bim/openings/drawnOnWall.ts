import { angleDiff, type Segment } from "../../geometry/segment";
import {
  along,
  isNear,
  offsetsFrom,
  type Stretch,
  stretchOn,
  wallAngle,
  wallDirection,
  wallLength,
} from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import type { WallIndex } from "../walls/wallIndex";
import type { PlacedOpening } from "./placeOpenings";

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

/** The lines along a face of a wall. */
export function facesOf(wall: WallAxis, lines: readonly Segment[], aside: number): Stretch[] {
  return lines.flatMap(({ a, b }): Stretch[] => {
    const axis = { start: a, end: b };
    return offsetsFrom(wall, axis).every((offset) => Math.abs(offset - aside) < EVEN) ? [stretchOn(wall, axis)] : [];
  });
}

/** What neither other walls nor openings take up of a wall. */
export function freeStretches(
  wall: WallAxis,
  walls: WallIndex<WallAxis>,
  openings: readonly PlacedOpening[],
): Stretch[] {
  const half = wall.thickness / 2;
  const across = walls.near(walls.thickest, wall.start, wall.end).flatMap((other): Stretch[] => {
    const isPost = wallLength(other) < other.thickness;
    if (isPost || angleDiff(wallAngle(other), wallAngle(wall)) < Math.PI / 4) return [];
    const offsets = offsetsFrom(wall, other);
    if (Math.min(...offsets) > half + EVEN || Math.max(...offsets) < -half - EVEN) return [];
    const [from, to] = stretchOn(wall, other);
    return [[from - other.thickness / 2, to + other.thickness / 2]];
  });
  const taken = [...across, ...openings.map(({ offset, width }): Stretch => [offset, offset + width])];
  const free: Stretch[] = [];
  // A wall that ends in the open says nothing of where a door begins.
  let last = Number.NEGATIVE_INFINITY;
  for (const [from, to] of taken.sort((p, q) => p[0] - q[0])) {
    if (from > last) free.push([last, from]);
    last = Math.max(last, to);
  }
  return [...free, [last, Number.POSITIVE_INFINITY]];
}
