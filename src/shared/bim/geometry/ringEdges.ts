import type { Ring } from "../../geometry/polygon";
import { distPointSeg, type Segment } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";

export const ringEdges = (ring: Ring): Segment[] => ring.map((a, i) => ({ a, b: ring[(i + 1) % ring.length] }));

/** From either side. */
export const distToRing = (p: Point, ring: Ring): number =>
  ring.reduce(
    (least, a, i) => Math.min(least, distPointSeg(p, a, ring[(i + 1) % ring.length])),
    Number.POSITIVE_INFINITY,
  );
