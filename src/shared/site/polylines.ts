import { type BBox, bboxOfPoints, bboxOverlap } from "../geometry/box";
import { add, dist, mul, type Point, sub } from "../geometry/vector";

/** The same line with pieces of at most `step`; its own vertices stay. */
export function resample(points: readonly Point[], step: number): Point[] {
  const dense: Point[] = [];
  for (let i = 1; i < points.length; i++) {
    const [a, b] = [points[i - 1], points[i]];
    const pieces = Math.max(1, Math.ceil(dist(a, b) / step));
    for (let k = 0; k < pieces; k++) dense.push(add(a, mul(sub(b, a), k / pieces)));
  }
  return [...dense, ...points.slice(-1)];
}

/** No line of a survey runs on for so long without a vertex, metres. */
const LEAP = 10_000;

/** The same line without the vertices that a slip left at the origin, thousands of kilometres from all others. */
export function withoutSlips(points: readonly Point[]): Point[] {
  const parts: Point[][] = [];
  for (const [i, p] of points.entries()) {
    if (i > 0 && dist(p, points[i - 1]) < LEAP) parts[parts.length - 1].push(p);
    else parts.push([p]);
  }
  if (parts.length < 2) return [...points];
  const longest = parts.reduce((a, b) => (b.length > a.length ? b : a));
  return parts.filter(([start]) => longest.some((p) => dist(p, start) < LEAP)).flat();
}

/** The stretches of a line whose pieces come to a box. */
export function stretchesAt(points: readonly Point[], box: BBox): Point[][] {
  const stretches: Point[][] = [];
  let last = Number.NaN;
  for (let i = 1; i < points.length; i++) {
    const piece = [points[i - 1], points[i]];
    if (!bboxOverlap(bboxOfPoints(piece) as BBox, box)) continue;
    if (last === i - 1) stretches[stretches.length - 1].push(points[i]);
    else stretches.push(piece);
    last = i;
  }
  return stretches;
}

/** The same line without the vertices that lie nearer than this to the one before; its ends stay. */
export function thinned(points: readonly Point[], least: number): Point[] {
  let last = points[0];
  return points.filter((p, i) => {
    if (i > 0 && i < points.length - 1 && dist(p, last) < least) return false;
    last = p;
    return true;
  });
}

export const lengthOf = (line: readonly Point[]) => line.reduce((sum, p, i) => sum + (i ? dist(line[i - 1], p) : 0), 0);
