import { polygonArea, type Ring } from "../../geometry/polygon";
import { closestPointOnSeg } from "../../geometry/segment";
import { cross, dist, type Point, sub } from "../../geometry/vector";
import { BoxIndex, boxOfLine } from "./boxIndex";

/** A segment of the arrangement; `ref` says whose it is. */
export interface PlanarSegment<Ref> {
  a: Point;
  b: Point;
  ref: Ref;
}

export interface PlanarFace<Ref> {
  /** Counter-clockwise. */
  ring: Ring;
  area: number;
  /** Whose segments bound the face, each once. */
  refs: Ref[];
}

export interface PlanFaces<Ref> {
  faces: PlanarFace<Ref>[];
  /** The outline of the largest connected part, counter-clockwise. */
  outer: Ring | null;
  outerRefs: Set<Ref>;
}

/**
 * The rooms between wall axes, and their outline: segments are split where they cross or touch (`tol` metres apart
 * still touches), loose ends are dropped, and every face of what remains is walked.
 */
export function polygonize<Ref>(segments: readonly PlanarSegment<Ref>[], tol = 0.03): PlanFaces<Ref> {
  const { nodes, edges } = buildEdges(segments, splitParameters(segments, tol), tol);
  const leaving = sortByDirection(nodes, dropLooseEnds(edges));
  const result: PlanFaces<Ref> = { faces: [], outer: null, outerRefs: new Set() };
  let outerArea = -MIN_AREA;
  for (const halfEdges of leaving.values()) {
    for (const first of halfEdges) {
      if (first.walked) continue;
      const { ring, refs } = walkFace(first, leaving, nodes);
      const area = polygonArea(ring);
      if (area > MIN_AREA) result.faces.push({ ring, area, refs: [...refs] });
      else if (area < outerArea) {
        outerArea = area;
        result.outer = ring.reverse();
        result.outerRefs = refs;
      }
    }
  }
  return result;
}

/** Square metres; what is smaller is a fold, not a face. */
const MIN_AREA = 1e-6;

/** Where the lines p1→p2 and p3→p4 cross, as a share of each; null when they are parallel. */
export function segSegIntersect(p1: Point, p2: Point, p3: Point, p4: Point): { t: number; u: number } | null {
  const d1 = sub(p2, p1);
  const d2 = sub(p4, p3);
  const denominator = cross(d1, d2);
  if (Math.abs(denominator) < 1e-12) return null;
  const between = sub(p3, p1);
  return { t: cross(between, d2) / denominator, u: cross(between, d1) / denominator };
}

/** For each segment, the shares of its length at which it is cut. */
function splitParameters(segments: readonly PlanarSegment<unknown>[], tol: number): number[][] {
  const splits = segments.map(() => [0, 1]);
  const lengths = segments.map((s) => dist(s.a, s.b));
  const boxes = segments.map((s) => boxOfLine(s.a, s.b));
  const index = new BoxIndex(boxes, 1);
  for (let i = 0; i < segments.length; i++) {
    if (lengths[i] <= 1e-9) continue;
    // Two segments that each reach `tol` beyond their ends meet only if their boxes are no farther apart than that.
    for (const j of index.near(boxes[i], 2 * tol)) {
      if (j <= i || lengths[j] <= 1e-9) continue;
      const crossing = segSegIntersect(segments[i].a, segments[i].b, segments[j].a, segments[j].b);
      if (crossing && isNearSegment(crossing.t, tol / lengths[i]) && isNearSegment(crossing.u, tol / lengths[j])) {
        splits[i].push(clampToSegment(crossing.t));
        splits[j].push(clampToSegment(crossing.u));
      } else {
        splitAtEnds(segments[i], segments[j], splits[i], tol);
        splitAtEnds(segments[j], segments[i], splits[j], tol);
      }
    }
  }
  return splits;
}

const isNearSegment = (t: number, reach: number): boolean => t > -reach && t < 1 + reach;

const clampToSegment = (t: number): number => Math.min(1, Math.max(0, t));

function splitAtEnds(s: PlanarSegment<unknown>, other: PlanarSegment<unknown>, splits: number[], tol: number): void {
  for (const end of [other.a, other.b]) {
    const { point, t } = closestPointOnSeg(end, s.a, s.b);
    if (dist(end, point) <= tol) splits.push(t);
  }
}

interface Edge<Ref> {
  from: number;
  to: number;
  refs: Set<Ref>;
}

function buildEdges<Ref>(segments: readonly PlanarSegment<Ref>[], splits: number[][], tol: number) {
  const nodes = new NodeSet(tol);
  const edges = new Map<string, Edge<Ref>>();
  segments.forEach(({ a, b, ref }, i) => {
    const cuts = new Set(splits[i].map((t) => Math.round(t * 1e6) / 1e6));
    const path = [...cuts].sort((t, u) => t - u).map((t) => nodes.at(pointAlong(a, b, t)));
    for (let k = 1; k < path.length; k++) {
      const from = path[k - 1];
      const to = path[k];
      if (from === to) continue;
      const key = from < to ? `${from} ${to}` : `${to} ${from}`;
      const known = edges.get(key);
      // Walls drawn over each other share their edge.
      if (known) known.refs.add(ref);
      else edges.set(key, { from, to, refs: new Set([ref]) });
    }
  });
  return { nodes: nodes.points, edges: [...edges.values()] };
}

const pointAlong = (a: Point, b: Point, t: number): Point => [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t];

/** Points numbered in the order they come; one within `tol` of earlier ones takes the lowest of their numbers. */
class NodeSet {
  readonly points: Point[] = [];
  private readonly cells = new Map<number, number[]>();

  constructor(private readonly tol: number) {}

  at(p: Point): number {
    const column = Math.floor(p[0] / this.tol);
    const row = Math.floor(p[1] / this.tol);
    let lowest = this.points.length;
    for (let dx = -1; dx <= 1; dx++) {
      for (let dy = -1; dy <= 1; dy++) {
        for (const node of this.cells.get(cellKey(column + dx, row + dy)) ?? []) {
          if (node < lowest && dist(p, this.points[node]) <= this.tol) lowest = node;
        }
      }
    }
    if (lowest === this.points.length) {
      this.points.push(p);
      const key = cellKey(column, row);
      const cell = this.cells.get(key);
      if (cell) cell.push(lowest);
      else this.cells.set(key, [lowest]);
    }
    return lowest;
  }
}

/** Two cells may share a key: that only costs a distance test. */
const cellKey = (column: number, row: number): number => Math.imul(column, 73856093) ^ Math.imul(row, 19349663);

/** Removes edges with a free end until none is left. */
function dropLooseEnds<Ref>(edges: Edge<Ref>[]): Edge<Ref>[] {
  const degree = new Map<number, number>();
  const count = (node: number, change: number) => degree.set(node, (degree.get(node) ?? 0) + change);
  for (const { from, to } of edges) {
    count(from, 1);
    count(to, 1);
  }
  let kept = edges;
  for (;;) {
    const closed = kept.filter(({ from, to }) => {
      if (degree.get(from) !== 1 && degree.get(to) !== 1) return true;
      count(from, -1);
      count(to, -1);
      return false;
    });
    if (closed.length === kept.length) return kept;
    kept = closed;
  }
}

/** One direction of an edge. */
interface HalfEdge<Ref> {
  from: number;
  to: number;
  angle: number;
  refs: Set<Ref>;
  walked: boolean;
}

/** What leaves each node, counter-clockwise. */
function sortByDirection<Ref>(nodes: Point[], edges: Edge<Ref>[]): Map<number, HalfEdge<Ref>[]> {
  const leaving = new Map<number, HalfEdge<Ref>[]>();
  const leave = (from: number, to: number, refs: Set<Ref>) => {
    const [dx, dy] = sub(nodes[to], nodes[from]);
    const halfEdge = { from, to, angle: Math.atan2(dy, dx), refs, walked: false };
    const others = leaving.get(from);
    if (others) others.push(halfEdge);
    else leaving.set(from, [halfEdge]);
  };
  for (const { from, to, refs } of edges) {
    leave(from, to, refs);
    leave(to, from, refs);
  }
  for (const halfEdges of leaving.values()) halfEdges.sort((e, f) => e.angle - f.angle);
  return leaving;
}

/** Follows the face on the left: at each node, leave by the next edge clockwise from the one arrived on. */
function walkFace<Ref>(first: HalfEdge<Ref>, leaving: Map<number, HalfEdge<Ref>[]>, nodes: Point[]) {
  const ring: Ring = [];
  const refs = new Set<Ref>();
  let edge = first;
  do {
    edge.walked = true;
    ring.push(nodes[edge.from]);
    for (const ref of edge.refs) refs.add(ref);
    const onward = leaving.get(edge.to) as HalfEdge<Ref>[];
    const back = onward.findIndex((candidate) => candidate.to === edge.from);
    edge = onward[(back || onward.length) - 1];
  } while (edge !== first);
  return { ring, refs };
}
