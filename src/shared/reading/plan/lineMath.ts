import type { Stretch } from "../../bim/walls/measures";
import type { Segment } from "../../geometry/segment";
import { cross, dist, dot, norm, type Point, round, sub } from "../../geometry/vector";

/** A point on a line and the line's unit direction. */
export interface Line {
  a: Point;
  d: Point;
}

/** The line from `a` to `b`, with its length. */
export const lineOf = ({ a, b }: Readonly<Segment>): Line & { length: number } => ({
  a,
  d: norm(sub(b, a)),
  length: dist(a, b),
});

/** The sine of the widest angle between directions that count as parallel. */
export const sineOf = (degrees: number): number => Math.sin((degrees * Math.PI) / 180);

/** Lines of one family, and lines inside a wall. */
export const SIN2 = sineOf(2);
/** A wall that was read by sight, against what the drawing shows. */
export const SIN4 = sineOf(4.5);
/** The two faces of one wall: those of old masonry are not drawn exactly parallel. */
export const SIN_FACE = sineOf(3.5);

export const parallel = (d1: Readonly<Point>, d2: Readonly<Point>, sine: number): boolean =>
  Math.abs(cross(d1, d2)) <= sine;

/** How far p lies to the left of the line. */
export const lat = ({ a, d }: Line, p: Readonly<Point>): number => (p[1] - a[1]) * d[0] - (p[0] - a[0]) * d[1];

/** How far along the line p lies, from the line's point. */
export const along = ({ a, d }: Line, p: Readonly<Point>): number => dot([p[0] - a[0], p[1] - a[1]], d);

/** The point so far along the line, and so far to its left. */
export const pointAt = ({ a, d }: Line, u: number, v = 0): Point => [
  a[0] + d[0] * u - d[1] * v,
  a[1] + d[1] * u + d[0] * v,
];

/** The stretch of a line that a segment lies beside. */
export function stretchOf(line: Line, { a, b }: Readonly<Segment>): Stretch {
  const ua = along(line, a);
  const ub = along(line, b);
  return ua < ub ? [ua, ub] : [ub, ua];
}

export const clip = ([from, to]: Stretch, min: number, max: number): Stretch => [
  Math.max(from, min),
  Math.min(to, max),
];

/** Negative for an interval that was clipped away. */
export const lengthOf = ([from, to]: Stretch): number => to - from;

/** The total length that the stretches cover together. */
export function unionLen(stretches: readonly Stretch[]): number {
  let total = 0;
  let end = Number.NEGATIVE_INFINITY;
  for (const [from, to] of stretches.filter((i) => lengthOf(i) > 0).sort((p, q) => p[0] - q[0])) {
    if (to <= end) continue;
    total += to - Math.max(from, end);
    end = to;
  }
  return total;
}

/** The ends in the order in which the segment runs to +x, or to +y when it stands upright. */
export function canon(a: Point, b: Point): [Point, Point] {
  const dx = b[0] - a[0];
  const isForward = Math.abs(dx) > 1e-9 ? dx > 0 : b[1] >= a[1];
  return isForward ? [a, b] : [b, a];
}

/** Tenths of a millimetre: ends that meet are the same point. */
export const rounded = ([x, y]: Readonly<Point>): Point => [round(x), round(y)];
