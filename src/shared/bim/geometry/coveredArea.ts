import { type BBox, bboxOfPoints } from "../../geometry/box";
import { polygonArea, type Ring } from "../../geometry/polygon";
import type { Segment } from "../../geometry/segment";
import { cross, sub } from "../../geometry/vector";
import { DisjointSets } from "./disjointSets";
import { ringEdges } from "./ringEdges";

/** Metres: edges that lie on each other to within this don't overlap. */
const TOUCH = 1e-6;

/** What several polygons, each an outline with its holes, cover together: spots under two of them count once. */
export function coveredArea(polygons: readonly (readonly Ring[])[]): number {
  const boxes = polygons.map(([outline]) => bboxOfPoints(outline));
  const groups = new DisjointSets(polygons.length);
  for (const [i, a] of boxes.entries()) {
    for (let k = 0; k < i; k++) if (overlap(a, boxes[k])) groups.join(i, k);
  }
  return groups
    .groups()
    .reduce(
      (sum, [first, ...others]) =>
        sum + (others.length === 0 ? areaOf(polygons[first]) : unionArea([first, ...others].map((i) => polygons[i]))),
      0,
    );
}

const overlap = (a: BBox | null, b: BBox | null): boolean =>
  !!a &&
  !!b &&
  a.minX < b.maxX - TOUCH &&
  b.minX < a.maxX - TOUCH &&
  a.minY < b.maxY - TOUCH &&
  b.minY < a.maxY - TOUCH;

const areaOf = ([outline, ...holes]: readonly Ring[]): number =>
  holes.reduce((area, hole) => area - Math.abs(polygonArea(hole)), Math.abs(polygonArea(outline)));

/** Floors lie beside each other; of a heap of more than this, the largest ones tell what it covers. */
const MOST = 300;

/**
 * Between two heights at which no edge ends or crosses another, the covered width changes evenly: each such band has
 * its width in the middle times its height.
 */
function unionArea(polygons: readonly (readonly Ring[])[]): number {
  const largest = polygons.length > MOST ? polygons.toSorted((p, q) => areaOf(q) - areaOf(p)).slice(0, MOST) : polygons;
  const edges = largest.map((rings) => rings.flatMap(ringEdges));
  const heights = [...new Set(turningHeights(edges.flat()))].sort((a, b) => a - b);
  return heights.slice(1).reduce((sum, top, i) => {
    const [height, middle] = [top - heights[i], (top + heights[i]) / 2];
    return sum + height * coveredLength(edges.flatMap((own) => insideAt(own, middle)));
  }, 0);
}

function turningHeights(edges: readonly Segment[]): number[] {
  const heights = edges.map(({ a }) => a[1]);
  for (const [i, { a, b }] of edges.entries()) {
    const along = sub(b, a);
    for (let k = 0; k < i; k++) {
      const other = edges[k];
      const across = cross(along, sub(other.b, other.a));
      if (across === 0) continue;
      const from = sub(other.a, a);
      const t = cross(from, sub(other.b, other.a)) / across;
      const s = cross(from, along) / across;
      if (t > 0 && t < 1 && s > 0 && s < 1) heights.push(a[1] + t * along[1]);
    }
  }
  return heights;
}

type Stretch = [from: number, to: number];

/** Where a polygon lies on a level line, by the even-odd rule. */
function insideAt(edges: readonly Segment[], y: number): Stretch[] {
  const crossings = edges
    .filter(({ a, b }) => a[1] > y !== b[1] > y)
    .map(({ a, b }) => a[0] + ((b[0] - a[0]) * (y - a[1])) / (b[1] - a[1]))
    .sort((p, q) => p - q);
  return crossings.flatMap((from, i): Stretch[] => (i % 2 === 0 ? [[from, crossings[i + 1]]] : []));
}

function coveredLength(stretches: Stretch[]): number {
  let length = 0;
  let reached = Number.NEGATIVE_INFINITY;
  for (const [from, to] of stretches.sort((p, q) => p[0] - q[0])) {
    length += Math.max(0, to - Math.max(from, reached));
    reached = Math.max(reached, to);
  }
  return length;
}
