import { bboxOfPoints } from "../../geometry/box";
import { cross, dist, dot, norm, type Point, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { OpeningCluster } from "../plan/types";
import type { Stretch } from "./measures";

/** The stretch of a line, `length` metres from `from` on, along which a symbol's points lie within `band` of it. */
export function symbolStretch(
  points: readonly Point[],
  from: Point,
  direction: Point,
  length: number,
  band: number,
): Stretch | null {
  let first = Number.POSITIVE_INFINITY;
  let last = Number.NEGATIVE_INFINITY;
  let count = 0;
  for (const point of points) {
    const offset = sub(point, from);
    if (Math.abs(cross(direction, offset)) >= band) continue;
    const position = dot(offset, direction);
    first = Math.min(first, position);
    last = Math.max(last, position);
    count++;
  }
  const start = Math.max(0, first);
  const end = Math.min(length, last);
  return count >= 2 && end > start ? [start, end] : null;
}

/** A test whether opening symbols, at most `band` metres beside it, cover most of the stretch between two points. */
export function symbolCover(symbols: readonly OpeningCluster[], band = 0.45): (from: Point, to: Point) => boolean {
  const near = findByPlace(symbols, ({ points }) => bboxOfPoints(points));
  return (from, to) => {
    const length = dist(from, to);
    if (length < 1e-6) return false;
    const direction = norm(sub(to, from));
    const stretches = near(boxOfLine(from, to), band)
      .map(({ points }) => symbolStretch(points, from, direction, length, band))
      .filter((stretch) => stretch !== null);
    return unionLength(stretches) >= 0.6 * length;
  };
}

/** Length that the stretches cover together. */
export function unionLength(stretches: readonly Stretch[]): number {
  let covered = 0;
  let reached = Number.NEGATIVE_INFINITY;
  for (const [from, to] of [...stretches].sort((a, b) => a[0] - b[0])) {
    covered += Math.max(0, to - Math.max(from, reached));
    reached = Math.max(reached, to);
  }
  return covered;
}
