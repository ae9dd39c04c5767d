import type { Ring } from "../../../shared/geometry/polygon";
import { add, dot, mul, type Point, sub } from "../../../shared/geometry/vector";
import { edgeInfo, ringCentroid } from "../scene/solids";

export interface Edge extends ReturnType<typeof edgeInfo> {
  start: Point;
  end: Point;
  /** Unit normal away from the middle of the polygon. */
  outward: Point;
}

export function edgesOf(ring: Ring, centre = ringCentroid(ring)): Edge[] {
  return ring.map((start, i) => edgeBetween(start, ring[(i + 1) % ring.length], centre));
}

export function edgeBetween(start: Point, end: Point, centre: Point): Edge {
  const edge = edgeInfo(start, end);
  const isOutward = dot(sub(edge.midpoint, centre), edge.normal) > 0;
  return { ...edge, start, end, outward: isOutward ? edge.normal : mul(edge.normal, -1) };
}

/** The point at a distance along an edge and beside it. */
export function pointOn({ start, angle, outward }: Edge, along: number, out = 0): Point {
  return add(start, add([along * Math.cos(angle), along * Math.sin(angle)], mul(outward, out)));
}

/** A stretch of an edge, as distances from its start. */
export type Stretch = readonly [from: number, to: number];

/** What is left of an edge between the cuts; nothing shorter than 5 cm. */
export function stretchesBetween(cuts: readonly Stretch[], length: number): Stretch[] {
  const stretches: Stretch[] = [];
  let from = 0;
  for (const [start, end] of [...cuts.toSorted((a, b) => a[0] - b[0]), [length, length]]) {
    if (start > from + 0.05) stretches.push([from, start]);
    from = Math.max(from, end);
  }
  return stretches;
}
