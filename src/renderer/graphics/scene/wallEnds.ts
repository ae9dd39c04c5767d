import type { BimModel, Wall } from "../../../shared/bim/model";
import { add, cross, dot, len, mul, norm, type Point, perp, sub } from "../../../shared/geometry/vector";
import { modelIndex } from "./modelIndex";

/** How far a wall's solid runs beyond the ends of its axis. */
export interface WallEnds {
  start: number;
  end: number;
}

/** Walls that share a corner would end in each other's faces and flicker: each stays a little behind. */
const TUCK = 0.004;

/** Of the other wall, beyond the one that runs into it. */
const REST = 0.02;

/**
 * The ends of a wall as they are drawn. One that runs into the side of another wall stops at that wall's axis: seen
 * from the front its long faces are thinner than a pixel, and would shine through the thin rest of the other wall.
 */
export function drawnEnds(wall: Wall, bim: BimModel): WallEnds {
  const neighbours = modelIndex(bim).wallsOfStorey.get(wall.storey) ?? [];
  const direction = norm(sub(wall.end, wall.start));
  const extension = (at: Point, outward: Point, length: number) => {
    if (length <= 0) return length;
    const half = mul(perp(outward), wall.thickness / 2);
    const tip = add(at, mul(outward, length));
    const corners = [add(tip, half), sub(tip, half)];
    const isBuried = neighbours.some((other) => other !== wall && holds(other, wall, corners));
    return isBuried ? 0 : length - TUCK;
  };
  return {
    start: extension(wall.start, mul(direction, -1), wall.startExt),
    end: extension(wall.end, direction, wall.endExt),
  };
}

/** Whether the corners lie in the other wall with some of it left on both sides. */
function holds(other: Wall, wall: Wall, corners: readonly Point[]): boolean {
  if (other.elevation > wall.elevation + TUCK) return false;
  if (other.elevation + other.height < wall.elevation + wall.height - TUCK) return false;
  const axis = sub(other.end, other.start);
  const length = len(axis);
  const direction = norm(axis);
  return corners.every((corner) => {
    const offset = sub(corner, other.start);
    const along = dot(offset, direction);
    return (
      Math.abs(cross(direction, offset)) < other.thickness / 2 + TUCK &&
      along > REST - other.startExt &&
      along < length + other.endExt - REST
    );
  });
}
