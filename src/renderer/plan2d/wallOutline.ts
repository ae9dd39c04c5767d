import type { Wall } from "../../shared/bim/model";
import { wallPolygon } from "../../shared/bim/walls/wallAxis";
import { type BBox, bboxOfPoints } from "../../shared/geometry/box";
import type { Segment } from "../../shared/geometry/segment";
import { add, cross, mul, norm, type Point, perp, sub } from "../../shared/geometry/vector";
import { boxesMeet } from "./patches";

export interface DrawnWall {
  isExterior: boolean;
  /** A plan looks down on it, and cuts through the others. */
  isLow: boolean;
  /** Its four corners, counter-clockwise. */
  body: readonly Point[];
  /** Its share of the line around all walls together: walls that meet look like one. */
  outline: Segment[];
}

export function outlineWalls(walls: readonly Wall[]): DrawnWall[] {
  const bodies = walls.map((wall, index) => {
    const body = wallPolygon(wall);
    return { index, body, box: bboxOfPoints(body) as BBox };
  });
  return walls.map(({ isExterior, kind }, index) => {
    const { body, box } = bodies[index];
    const others = bodies.filter((other) => other.index !== index && boxesMeet(other.box, box));
    const outline = edgesOf(body).flatMap((edge) => {
      const covered = others.flatMap((other) => {
        const behind = stretchInside(shifted(edge, ASIDE), other.body);
        // Where two edges lie on each other, the first wall has the line.
        return other.index < index ? [behind, stretchInside(shifted(edge, -ASIDE), other.body)] : [behind];
      });
      return without(edge, covered);
    });
    return { isExterior, isLow: kind === "parapet", body, outline };
  });
}

/** Metres beside a line at which one sees what lies there. Models are rounded to millimetres. */
const ASIDE = 0.002;

/** To the right: out of a body whose edge it is. */
function shifted({ a, b }: Segment, distance: number): Segment {
  const away = mul(perp(norm(sub(b, a))), -distance);
  return { a: add(a, away), b: add(b, away) };
}

const edgesOf = (ring: readonly Point[]): Segment[] => ring.map((a, i) => ({ a, b: ring[(i + 1) % ring.length] }));

/** As shares of a line, from its start; nothing when the first isn't less. */
type Stretch = [from: number, to: number];

function without({ a, b }: Segment, covered: readonly Stretch[]): Segment[] {
  const at = (t: number): Point => [a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t];
  const sorted = covered.filter(([from, to]) => from < to).sort((p, q) => p[0] - q[0]);
  const left: Segment[] = [];
  let reached = 0;
  for (const [from, to] of [...sorted, [1, 1]]) {
    if (from > reached) left.push({ a: at(reached), b: at(from) });
    reached = Math.max(reached, to);
  }
  return left;
}

/** Where a line runs inside a convex ring. */
function stretchInside({ a, b }: Segment, ring: readonly Point[]): Stretch {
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
