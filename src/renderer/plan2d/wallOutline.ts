import type { Wall } from "../../shared/bim/model";
import { wallPolygon } from "../../shared/bim/walls/wallAxis";
import { type BBox, bboxOfPoints } from "../../shared/geometry/box";
import type { Segment } from "../../shared/geometry/segment";
import { cross, norm, type Point, sub } from "../../shared/geometry/vector";
import { boxesMeet } from "./patches";

export interface DrawnWall {
  isExterior: boolean;
  /** Its four corners, counter-clockwise. */
  body: readonly Point[];
  /** The parts of its outline that have no other wall behind them: walls that meet look like one. */
  outline: Segment[];
}

/** Metres. Walls that only touch share a line, which belongs to neither's outline. */
const BEHIND = 0.002;

export function outlineWalls(walls: readonly Wall[]): DrawnWall[] {
  const bodies = walls.map((wall) => {
    const body = wallPolygon(wall);
    return { body, box: bboxOfPoints(body) as BBox };
  });
  return walls.map(({ isExterior }, i) => {
    const { body, box } = bodies[i];
    const others = bodies.filter((other, k) => k !== i && boxesMeet(other.box, box)).map((other) => other.body);
    return { isExterior, body, outline: edgesOf(body).flatMap((edge) => openParts(edge, others)) };
  });
}

const edgesOf = (ring: readonly Point[]): Segment[] => ring.map((a, i) => ({ a, b: ring[(i + 1) % ring.length] }));

/** What is left of an edge without the stretches that have a wall behind them. */
function openParts({ a, b }: Segment, others: readonly (readonly Point[])[]): Segment[] {
  const [ux, uy] = norm(sub(b, a));
  const behind = ([x, y]: Point): Point => [x + uy * BEHIND, y - ux * BEHIND];
  const covered = others
    .map((other) => stretchInside(behind(a), behind(b), other))
    .filter(([from, to]) => from < to)
    .sort((p, q) => p[0] - q[0]);
  const at = (t: number): Point => [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t];
  const parts: Segment[] = [];
  let reached = 0;
  for (const [from, to] of [...covered, [1, 1]]) {
    if (from > reached) parts.push({ a: at(reached), b: at(from) });
    reached = Math.max(reached, to);
  }
  return parts;
}

/** From where to where, as shares of a→b, the line runs inside a convex ring; nowhere when the first isn't less. */
function stretchInside(a: Point, b: Point, ring: readonly Point[]): [number, number] {
  let from = 0;
  let to = 1;
  for (const edge of edgesOf(ring)) {
    const along = sub(edge.b, edge.a);
    const start = cross(along, sub(a, edge.a));
    const end = cross(along, sub(b, edge.a));
    if (start <= 0 && end <= 0) return [1, 0];
    // Left of all edges is inside.
    if (start < 0) from = Math.max(from, start / (start - end));
    else if (end < 0) to = Math.min(to, start / (start - end));
  }
  return [from, to];
}
