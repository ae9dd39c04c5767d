/*
 * Finds edges, nearest points and distances on a ring whose last point joins its first by the
 * modulo.
 */
import type { Ring } from "../../geometry/polygon";
import { closestPointOnSeg, distPointSeg, type Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";

export const ringEdges = (ring: Ring): Segment[] => ring.map((a, i) => ({ a, b: ring[(i + 1) % ring.length] }));

/**
 * An empty ring throws, as reduce has no initial value; on a tie the earlier edge wins.
 */
export const nearestOnRing = (p: Point, ring: Ring): Point =>
  ringEdges(ring)
    .map(({ a, b }) => closestPointOnSeg(p, a, b).point)
    .reduce((best, one) => (dist(p, one) < dist(p, best) ? one : best));

/** From either side. */
export const distToRing = (p: Point, ring: Ring): number =>
  ring.reduce(
    (least, a, i) => Math.min(least, distPointSeg(p, a, ring[(i + 1) % ring.length])),
    Number.POSITIVE_INFINITY,
  );
