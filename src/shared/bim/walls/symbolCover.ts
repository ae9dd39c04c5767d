import { bboxOfPoints } from "../../geometry/box";
import { dist, norm, type Point, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { OpeningCluster } from "../plan/types";
import type { Stretch } from "./measures";

/** The stretch of a line, `length` metres from `from` on, along which a symbol's points lie within `band` of it. */
export function symbolStretch(
  points: readonly Point[],
  [x, y]: Point,
  [dx, dy]: Point,
  length: number,
  band: number,
): Stretch | null {
  let first = Number.POSITIVE_INFINITY;
  let last = Number.NEGATIVE_INFINITY;
  let count = 0;
  // A symbol can have thousands of points, and every gap asks for them: vectors would cost more than the sums.
  for (const point of points) {
    const along = point[0] - x;
    const up = point[1] - y;
    if (Math.abs(dx * up - dy * along) >= band) continue;
    const position = along * dx + up * dy;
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
