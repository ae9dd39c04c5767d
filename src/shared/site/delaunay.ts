import { type BBox, bboxOfPoints, bboxSize } from "../geometry/box";
import type { Point } from "../geometry/vector";
import type { HeightSample } from "./types";

/** A triangulated surface. */
export interface Tin {
  points: HeightSample[];
  /** Three indices of points for each triangle, counter-clockwise. */
  triangles: Uint32Array;
}

export interface Circle {
  cx: number;
  cy: number;
  /** The radius squared. */
  r2: number;
}

/** The circle through three points of a list; null when they lie on one line. */
export function circumcircle(points: readonly Point[], a: number, b: number, c: number): Circle | null {
  const [ax, ay] = points[a];
  // Counted from the first corner: far from the origin the squares would lose their last digits.
  const bx = points[b][0] - ax;
  const by = points[b][1] - ay;
  const cx = points[c][0] - ax;
  const cy = points[c][1] - ay;
  const d = 2 * (bx * cy - by * cx);
  if (Math.abs(d) < 1e-12) return null;
  const b2 = bx * bx + by * by;
  const c2 = cx * cx + cy * cy;
  const ux = (cy * b2 - by * c2) / d;
  const uy = (bx * c2 - cx * b2) / d;
  return { cx: ax + ux, cy: ay + uy, r2: ux * ux + uy * uy };
}

/** One sample for each place of a grid of `eps`: where the first one lies, as high as all of them on average. */
export function dedupePoints(samples: readonly HeightSample[], eps = 0.05): HeightSample[] {
  const kept: HeightSample[] = [];
  const counts: number[] = [];
  const places = new Map<number, number>();
  const place = (value: number) => Math.round(value / eps);
  const start = samples.find(isFinitePoint);
  for (const sample of samples) {
    if (!start || !isFinitePoint(sample)) continue;
    // Counted from the first one, so that a pair fits into one number.
    const key = (place(sample.x) - place(start.x)) * 2 ** 26 + place(sample.y) - place(start.y);
    const known = places.get(key);
    if (known === undefined) {
      places.set(key, kept.length);
      kept.push({ ...sample });
      counts.push(1);
    } else kept[known].z += (sample.z - kept[known].z) / ++counts[known];
  }
  return kept;
}

const isFinitePoint = ({ x, y, z }: HeightSample) => Number.isFinite(x + y + z);

/** A point so little outside a circle counts as inside, so that points of a regular grid agree on their triangles. */
const ON_CIRCLE = 1 + 1e-10;

/**
 * Delaunay triangulation by insertion (Bowyer and Watson). The points come along the longer side of the survey: a
 * triangle whose circle ends before the next point is final and no longer searched.
 */
export function delaunay(samples: readonly HeightSample[]): Tin {
  const points = dedupePoints(samples);
  const count = points.length;
  if (count < 3) return { points, triangles: new Uint32Array() };
  const places = withFarCorners(points);
  const [width, depth] = bboxSize(bboxOfPoints(places.slice(0, count)) as BBox);
  const isWide = width >= depth;
  const final: number[] = [];
  // The triangles that are still searched, three numbers each: their corners, and their circles' centre and reach.
  let open = 0;
  const corners = new Uint32Array(6 * places.length);
  const circles = new Float64Array(6 * places.length);

  const add = (a: number, b: number, c: number) => {
    const circle = circumcircle(places, a, b, c);
    if (!circle) return;
    const t = 3 * open++;
    const turnsLeft = isCcw(places[a], places[b], places[c]);
    corners[t] = a;
    corners[t + 1] = turnsLeft ? b : c;
    corners[t + 2] = turnsLeft ? c : b;
    circles[t] = circle.cx;
    circles[t + 1] = circle.cy;
    circles[t + 2] = circle.r2 * ON_CIRCLE;
  };
  const finish = (t: number) => {
    const [a, b, c] = [corners[t], corners[t + 1], corners[t + 2]];
    if (a < count && b < count && c < count) final.push(a, b, c);
  };
  /** The edges around the triangles that a point replaces, two ends each. */
  const rim: number[] = [];
  /** The triangles that share an edge run along it in opposite directions. */
  const addEdge = (from: number, to: number) => {
    for (let i = rim.length - 2; i >= 0; i -= 2) {
      if (rim[i] !== to || rim[i + 1] !== from) continue;
      rim[i + 1] = rim[rim.length - 1];
      rim[i] = rim[rim.length - 2];
      rim.length -= 2;
      return;
    }
    rim.push(from, to);
  };
  /** Puts the last one in its place. */
  const remove = (t: number) => {
    open--;
    for (let i = 0; i < 3; i++) {
      corners[t + i] = corners[3 * open + i];
      circles[t + i] = circles[3 * open + i];
    }
  };

  add(count, count + 1, count + 2);
  for (const p of inOrder(places, count, isWide ? 0 : 1)) {
    const [x, y] = places[p];
    for (let t = 3 * (open - 1); t >= 0; t -= 3) {
      const dx = x - circles[t];
      const dy = y - circles[t + 1];
      const ahead = isWide ? dx : dy;
      const reach = circles[t + 2];
      if (dx * dx + dy * dy <= reach) {
        addEdge(corners[t], corners[t + 1]);
        addEdge(corners[t + 1], corners[t + 2]);
        addEdge(corners[t + 2], corners[t]);
        remove(t);
      } else if (ahead > 0 && ahead * ahead > reach) {
        finish(t);
        remove(t);
      }
    }
    for (let i = 0; i < rim.length; i += 2) add(rim[i], rim[i + 1], p);
    rim.length = 0;
  }
  for (let t = 0; t < 3 * open; t += 3) finish(t);
  return { points, triangles: Uint32Array.from(final) };
}

const inOrder = (places: readonly Point[], count: number, along: 0 | 1): Uint32Array =>
  Uint32Array.from({ length: count }, (_, i) => i).sort(
    (p, q) => places[p][along] - places[q][along] || places[p][1 - along] - places[q][1 - along],
  );

const isCcw = (a: Point, b: Point, c: Point) => (b[0] - a[0]) * (c[1] - a[1]) >= (b[1] - a[1]) * (c[0] - a[0]);

/** The places of the samples, counted from their middle, and behind them a triangle far around them all. */
function withFarCorners(points: readonly HeightSample[]): Point[] {
  const places = points.map(({ x, y }): Point => [x, y]);
  const { minX, minY, maxX, maxY } = bboxOfPoints(places) ?? { minX: 0, minY: 0, maxX: 0, maxY: 0 };
  const far = 20 * Math.max(maxX - minX || 1, maxY - minY || 1);
  const middle: Point = [(minX + maxX) / 2, (minY + maxY) / 2];
  return [...places.map(([x, y]): Point => [x - middle[0], y - middle[1]]), [-far, -far], [0, far], [far, -far]];
}
