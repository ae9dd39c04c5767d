import type { Point } from "./vector";

/** Axis-aligned extent. An empty extent is null, and whatever takes one accepts null. */
export interface BBox {
  minX: number;
  minY: number;
  maxX: number;
  maxY: number;
}

export function bboxOfPoints(points: readonly Point[]): BBox | null {
  if (points.length === 0) return null;
  let [minX, minY] = points[0];
  let maxX = minX;
  let maxY = minY;
  for (const point of points) {
    const x = point[0];
    const y = point[1];
    if (x < minX) minX = x;
    if (x > maxX) maxX = x;
    if (y < minY) minY = y;
    if (y > maxY) maxY = y;
  }
  return { minX, minY, maxX, maxY };
}

export function bboxUnion(a: BBox | null, b: BBox | null): BBox | null {
  if (!a) return b;
  if (!b) return a;
  return {
    minX: Math.min(a.minX, b.minX),
    minY: Math.min(a.minY, b.minY),
    maxX: Math.max(a.maxX, b.maxX),
    maxY: Math.max(a.maxY, b.maxY),
  };
}

/** Where two extents overlap; null where they don't. */
export function bboxOverlap(a: BBox, b: BBox): BBox | null {
  const box = {
    minX: Math.max(a.minX, b.minX),
    minY: Math.max(a.minY, b.minY),
    maxX: Math.min(a.maxX, b.maxX),
    maxY: Math.min(a.maxY, b.maxY),
  };
  return box.minX <= box.maxX && box.minY <= box.maxY ? box : null;
}

export const bboxGrown = ({ minX, minY, maxX, maxY }: BBox, by: number): BBox => ({
  minX: minX - by,
  minY: minY - by,
  maxX: maxX + by,
  maxY: maxY + by,
});

export const isInBox = ([x, y]: Readonly<Point>, { minX, minY, maxX, maxY }: BBox): boolean =>
  x >= minX && x <= maxX && y >= minY && y <= maxY;

export const bboxCenter = (b: BBox): Point => [(b.minX + b.maxX) / 2, (b.minY + b.maxY) / 2];
export const bboxSize = (b: BBox): Point => [b.maxX - b.minX, b.maxY - b.minY];
