import { cross, dist, dot, norm, type Point, sub } from "./vector";

export interface Segment {
  a: Point;
  b: Point;
}

/** Undirected direction angle in [0, π): both directions of a line give one angle. */
export function segAngle(s: Readonly<Segment>): number {
  let angle = Math.atan2(s.b[1] - s.a[1], s.b[0] - s.a[0]);
  if (angle < 0) angle += Math.PI;
  return angle >= Math.PI - 1e-12 ? 0 : angle;
}

/** Difference of two undirected angles, in [0, π/2]. */
export function angleDiff(a: number, b: number): number {
  const d = Math.abs(a - b) % Math.PI;
  return d > Math.PI / 2 ? Math.PI - d : d;
}

/** Distance of p from the line a→b, positive on its left. */
export const lineSignedDist = (a: Point, b: Point, p: Point): number => cross(norm(sub(b, a)), sub(p, a));

/** Distance from a, along a→b, of p's projection on the line. */
export const projParam = (a: Point, b: Point, p: Point): number => dot(norm(sub(b, a)), sub(p, a));

export function closestPointOnSeg(p: Point, a: Point, b: Point): { point: Point; t: number } {
  const dx = b[0] - a[0];
  const dy = b[1] - a[1];
  const squared = dx * dx + dy * dy;
  if (squared < 1e-9) return { point: [a[0], a[1]], t: 0 };
  const t = Math.min(1, Math.max(0, ((p[0] - a[0]) * dx + (p[1] - a[1]) * dy) / squared));
  return { point: [a[0] + dx * t, a[1] + dy * t], t };
}

export const distPointSeg = (p: Point, a: Point, b: Point): number => dist(p, closestPointOnSeg(p, a, b).point);

/** Whether a line leads from p to q, or back, and misses both by less than this. */
export const joins = ({ a, b }: Readonly<Segment>, p: Point, q: Point, miss: number): boolean =>
  Math.max(dist(a, p), dist(b, q)) < miss || Math.max(dist(a, q), dist(b, p)) < miss;

/** Crossing of the infinite lines p1p2 and p3p4; null when they are parallel. */
export function lineIntersect(p1: Point, p2: Point, p3: Point, p4: Point): Point | null {
  const d1 = sub(p2, p1);
  const d2 = sub(p4, p3);
  const denominator = cross(d1, d2);
  if (Math.abs(denominator) < 1e-12) return null;
  const t = cross(sub(p3, p1), d2) / denominator;
  return [p1[0] + d1[0] * t, p1[1] + d1[1] * t];
}
