import { midpoint } from "../../bim/walls/measures";
import { distPointSeg, type Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { clip, lat, lengthOf, lineOf, parallel, SIN4, stretchOf } from "./lineMath";

/** Metres beside an opening's stretch of its wall in which a place still means it. */
const REACH = 0.15;
/** Nearer stretches are equally near: the place lies on them. */
const ON_WALL = 0.05;

/** The one opening that a place means: the nearest by its stretch, and of those that it lies on the one around it. */
export function openingOn<Opening extends Segment>(
  openings: readonly Opening[],
  place: Point,
  reach = REACH,
): Opening | undefined {
  let found: Opening | undefined;
  let [least, nearest] = [reach, Number.POSITIVE_INFINITY];
  for (const opening of openings) {
    const away = Math.max(ON_WALL, distPointSeg(place, opening.a, opening.b));
    const fromMiddle = dist(place, midpoint(opening.a, opening.b));
    if (away > least || (away === least && fromMiddle >= nearest)) continue;
    [found, least, nearest] = [opening, away, fromMiddle];
  }
  return found;
}

/** How much of another opening lies within this one, metres. */
function sharedLength(opening: Segment, other: Segment): number {
  const line = lineOf(opening);
  if (!parallel(line.d, lineOf(other).d, SIN4) || Math.abs(lat(line, other.a)) > REACH) return 0;
  return Math.max(0, lengthOf(clip(stretchOf(line, other), 0, line.length)));
}

/** Metres that neighbours may share. */
const TOUCH = 0.01;

/** Whether two openings can't stand side by side. */
export const isInTheWay = (opening: Segment, other: Segment): boolean => sharedLength(opening, other) > TOUCH;

/** Whether two openings were said of one place: the shorter one lies mostly within the other. */
export const isSamePlace = (opening: Segment, other: Segment): boolean =>
  sharedLength(opening, other) > Math.min(dist(opening.a, opening.b), dist(other.a, other.b)) / 2;
