import { distPointSeg, type Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import type { Opening } from "../model";
import { type Axis, along, wallDirection } from "../walls/measures";

type Place = Pick<Opening, "offset" | "width" | "center">;

/** The stretch of its wall that an opening takes up. */
export function spanOf({ offset, width }: Pick<Place, "offset" | "width">, wall: Readonly<Axis>): Segment {
  const direction = wallDirection(wall);
  return { a: along(wall.start, direction, offset), b: along(wall.start, direction, offset + width) };
}

/**
 * The one opening that a place means: the nearest by its stretch. The middle of a door's swing is a place of that door,
 * too: clicks land there, and corrections are stored with it.
 */
export function openingAt<Own extends Place>(
  openings: readonly Own[],
  wallOf: (opening: Own) => Readonly<Axis> | undefined,
  place: Readonly<Point>,
  reach: number,
): Own | undefined {
  const p: Point = [place[0], place[1]];
  let found: Own | undefined;
  let least = reach;
  for (const opening of openings) {
    const wall = wallOf(opening);
    if (!wall) continue;
    const { a, b } = spanOf(opening, wall);
    const away = Math.min(distPointSeg(p, a, b), dist(opening.center, p));
    if (away < least) [found, least] = [opening, away];
  }
  return found;
}
