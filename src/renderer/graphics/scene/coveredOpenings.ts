import { boxOfLine } from "../../../shared/bim/geometry/boxIndex";
import type { BimModel, Opening, Wall } from "../../../shared/bim/model";
import { modelIndex } from "../../../shared/bim/outside/modelIndex";
import { add, cross, dist, dot, mul, norm, type Point, sub } from "../../../shared/geometry/vector";

/** Sine of the angle up to which two walls run side by side (3°). */
const PARALLEL = 0.05;
/** Metres between the leaves of one wall. */
const CAVITY = 0.05;

/**
 * The openings of other walls that this one would close: real plans draw a wall as several leaves, or one of another
 * thickness on from the middle of a window. They are told as if they were this wall's own.
 */
export function coveredOpenings(wall: Wall, bim: BimModel): Opening[] {
  const { openingsOfWall, wallsNear } = modelIndex(bim);
  const along = norm(sub(wall.end, wall.start));
  const length = dist(wall.start, wall.end);
  const placeOf = (p: Point) => dot(sub(p, wall.start), along);
  return wallsNear(wall.storey, boxOfLine(wall.start, wall.end), CAVITY).flatMap((other) => {
    const openings = openingsOfWall.get(other.id);
    if (!openings || other.id === wall.id) return [];
    const otherAlong = norm(sub(other.end, other.start));
    if (Math.abs(cross(along, otherAlong)) > PARALLEL) return [];
    const reach = (wall.thickness + other.thickness) / 2 + CAVITY;
    return openings.flatMap((opening) => {
      const start = add(other.start, mul(otherAlong, opening.offset));
      if (Math.abs(cross(along, sub(start, wall.start))) > reach) return [];
      const ends = [placeOf(start), placeOf(add(start, mul(otherAlong, opening.width)))];
      const offset = Math.min(...ends);
      if (offset > length + wall.endExt || Math.max(...ends) < -wall.startExt) return [];
      return { ...opening, offset, sill: opening.sill + other.elevation - wall.elevation };
    });
  });
}
