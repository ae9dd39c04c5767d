import { angleDiff, closestPointOnSeg, segAngle } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { networks, type Strip, THINNEST_WALL, wallStrips } from "../roles/wallStrips";
import { midpoint } from "./measures";

/** Metres. Shorter pairs of lines are steps, frames and furniture. */
const SHORTEST_FACE = 3;
/** Share of a face that runs along the other one. */
const FACING = 0.8;
/** Lines that end at walls: two for each of at least two walls. */
const FEWEST_ENDS = 4;

/**
 * The faces of walls that the drawing has on a layer that says nothing, such as the outer walls of a house of which only
 * the partitions have a layer of their own: those end at them. Beams and lintels only lie between the ends of walls.
 */
export function looseWalls(walls: readonly PlanSegment[], loose: readonly PlanSegment[]): PlanSegment[] {
  const long = loose.filter(({ a, b }) => dist(a, b) > SHORTEST_FACE);
  if (long.length < 2 || walls.length === 0) return [];
  const near = findByPlace(walls, ({ a, b }) => boxOfLine(a, b));
  const isWall = ({ faces: [i, j], length, thickness }: Strip) =>
    thickness >= THINNEST_WALL &&
    long[i].layer === long[j].layer &&
    length > FACING * Math.max(...[long[i], long[j]].map(({ a, b }) => dist(a, b)));
  const linesAt = (strip: Strip) => near(boxOfLine(strip.a, strip.b), strip.thickness / 2 + TOUCH);
  const isKnown = (strip: Strip) =>
    linesAt(strip).some((line) => runsAlong(line, strip) && isBetweenEnds(midpoint(line.a, line.b), strip));
  const endsAt = (strip: Strip) =>
    linesAt(strip).filter((line) => !runsAlong(line, strip) && [line.a, line.b].some((p) => isBetweenEnds(p, strip)));
  const found = networks(wallStrips(long).filter((strip) => isWall(strip) && !isKnown(strip))).filter(
    (group) => group.flatMap(endsAt).length >= FEWEST_ENDS,
  );
  const faces = new Set(found.flat().flatMap((strip) => strip.faces));
  return long.filter((_, i) => faces.has(i));
}

/** Metres. */
const TOUCH = 0.02;

const runsAlong = (line: PlanSegment, strip: Strip): boolean => angleDiff(segAngle(line), segAngle(strip)) < 0.5;

/** Whether a point lies in a wall, and not where that begins or ends. */
function isBetweenEnds(p: Point, { a, b, thickness, length }: Strip): boolean {
  const { point, t } = closestPointOnSeg(p, a, b);
  const fromEnd = Math.min(t, 1 - t) * length;
  return dist(p, point) < thickness / 2 + TOUCH && fromEnd > thickness + TOUCH;
}
