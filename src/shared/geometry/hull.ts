import { bboxOfPoints } from "./box";
import { type Point, rotate } from "./vector";

/** Counter-clockwise convex hull from the leftmost point on, without collinear points (monotone chain). */
export function convexHull(points: readonly Point[]): Point[] {
  const sorted = [...points].sort((p, q) => p[0] - q[0] || p[1] - q[1]);
  if (sorted.length < 3) return sorted;
  const lower = chain(sorted);
  const upper = chain(sorted.reverse());
  lower.pop();
  upper.pop();
  return [...lower, ...upper];
}

function chain(sorted: readonly Point[]): Point[] {
  const kept: Point[] = [];
  for (const p of sorted) {
    while (kept.length >= 2 && turn(kept[kept.length - 2], kept[kept.length - 1], p) <= 0) kept.pop();
    kept.push(p);
  }
  return kept;
}

const turn = (a: Point, b: Point, c: Point) => (b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]);

export interface OrientedBox {
  /** Counter-clockwise. */
  corners: [Point, Point, Point, Point];
  /** Radians, the direction along which `width` is measured. */
  angle: number;
  width: number;
  height: number;
}

/** The smallest enclosing rectangle; one of its sides lies on a hull edge. */
export function orientedBBox(points: readonly Point[]): OrientedBox {
  const hull = convexHull(points);
  if (hull.length < 3) return boxAt(points.length ? points : UNIT, 0);
  let best: OrientedBox | null = null;
  for (let i = 0; i < hull.length; i++) {
    const a = hull[i];
    const b = hull[(i + 1) % hull.length];
    const candidate = boxAt(hull, Math.atan2(b[1] - a[1], b[0] - a[0]));
    // Rounding noise must not choose between equal areas: the earlier edge stays.
    if (!best || candidate.width * candidate.height < best.width * best.height * (1 - 1e-9)) best = candidate;
  }
  return best as OrientedBox;
}

const UNIT: Point[] = [
  [0, 0],
  [1, 1],
];

/** The smallest enclosing rectangle that lies at an angle. */
export function boxAt(points: readonly Point[], angle: number): OrientedBox {
  const box = bboxOfPoints(angle === 0 ? points : points.map((p) => rotate(p, -angle)));
  if (!box) throw new Error("boxAt needs points");
  const { minX, minY, maxX, maxY } = box;
  const back = (x: number, y: number): Point => (angle === 0 ? [x, y] : rotate([x, y], angle));
  return {
    corners: [back(minX, minY), back(maxX, minY), back(maxX, maxY), back(minX, maxY)],
    angle,
    width: maxX - minX,
    height: maxY - minY,
  };
}
