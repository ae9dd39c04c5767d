import type { Segment } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";

/**
 * The direction in which most of a drawing runs, in (−π/4, π/4]: turned back by it, walls lie along x and y.
 * Lines count by their length, and lines across each other count together.
 */
export function dominantSegAngle(segments: readonly Readonly<Segment>[]): number {
  let cosSum = 0;
  let sinSum = 0;
  for (const { a, b } of segments) {
    const dx = b[0] - a[0];
    const dy = b[1] - a[1];
    const length = Math.hypot(dx, dy);
    if (length < 0.2) continue;
    const angle = Math.atan2(dy, dx);
    cosSum += length * Math.cos(4 * angle);
    sinSum += length * Math.sin(4 * angle);
  }
  if (cosSum === 0 && sinSum === 0) return 0;
  const angle = Math.atan2(sinSum, cosSum) / 4;
  return angle <= -Math.PI / 4 ? angle + Math.PI / 2 : angle;
}

/** Turns a point about the origin. */
export const rot = (p: Readonly<Point>, cos: number, sin: number): Point => [
  p[0] * cos - p[1] * sin,
  p[0] * sin + p[1] * cos,
];
