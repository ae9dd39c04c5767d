import { bboxCenter, bboxOfPoints } from "./box";
import { add, dist, mul, norm, type Point, sub } from "./vector";

/** A closed polygon; its first point is not repeated at the end. */
export type Ring = Point[];

/**
 * Sums over the ring's edges, relative to its first point: drawings in national grid coordinates
 * (y above 4 million) lose all their decimals when the raw products are summed.
 */
function moments(ring: readonly Point[]): { doubleArea: number; mx: number; my: number } {
  const [ox, oy] = ring[0];
  let doubleArea = 0;
  let mx = 0;
  let my = 0;
  for (let i = 1; i + 1 < ring.length; i++) {
    const ax = ring[i][0] - ox;
    const ay = ring[i][1] - oy;
    const bx = ring[i + 1][0] - ox;
    const by = ring[i + 1][1] - oy;
    const f = ax * by - bx * ay;
    doubleArea += f;
    mx += (ax + bx) * f;
    my += (ay + by) * f;
  }
  return { doubleArea, mx, my };
}

/** Signed area, positive for a counter-clockwise ring. */
export function polygonArea(ring: readonly Point[]): number {
  return ring.length < 3 ? 0 : moments(ring).doubleArea / 2;
}

/** Area centroid; the centre of the extent for a ring without area. */
export function polygonCentroid(ring: readonly Point[]): Point {
  const box = bboxOfPoints(ring);
  if (!box) return [0, 0];
  if (ring.length < 3) return bboxCenter(box);
  const { doubleArea, mx, my } = moments(ring);
  if (Math.abs(doubleArea / 2) < 1e-9) return bboxCenter(box);
  return [ring[0][0] + mx / (3 * doubleArea), ring[0][1] + my / (3 * doubleArea)];
}

/** Even-odd test; a point on the boundary may fall either way. */
export function pointInPolygon(p: Readonly<Point>, ring: readonly Point[]): boolean {
  const [x, y] = p;
  let inside = false;
  for (let i = 0, j = ring.length - 1; i < ring.length; j = i++) {
    const [xi, yi] = ring[i];
    const [xj, yj] = ring[j];
    if (yi > y !== yj > y && x < ((xj - xi) * (y - yi)) / (yj - yi) + xi) inside = !inside;
  }
  return inside;
}

/** The ring itself when it runs counter-clockwise, else a reversed copy. */
export const ccw = (ring: Ring): Ring => (polygonArea(ring) < 0 ? [...ring].reverse() : ring);

/** Drops points that repeat the one before them. */
export function cleanRing(ring: readonly Point[], tol = 1e-6): Ring {
  const kept: Ring = [];
  for (const p of ring) {
    if (kept.length === 0 || dist(p, kept[kept.length - 1]) > tol) kept.push(p);
  }
  if (kept.length > 1 && dist(kept[kept.length - 1], kept[0]) <= tol) kept.pop();
  return kept;
}

/** The mean of the points; the origin without any. */
export function centreOf(points: readonly Point[]): Point {
  let x = 0;
  let y = 0;
  for (const p of points) {
    x += p[0];
    y += p[1];
  }
  return [x / (points.length || 1), y / (points.length || 1)];
}

/** Every corner moved so much farther away from the mean of all. */
export function grownRing(ring: readonly Point[], by: number): Ring {
  const centre = centreOf(ring);
  return ring.map((p) => add(p, mul(norm(sub(p, centre)), by)));
}
