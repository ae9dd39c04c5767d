import { ccw, cleanRing, type Ring } from "./polygon";
import { cross, type Point, sub } from "./vector";

/** Whether a ring has no corner that points inward. */
function isConvex(ring: Ring): boolean {
  const turns = ring.map((p, i) => {
    const [next, after] = [ring[(i + 1) % ring.length], ring[(i + 2) % ring.length]];
    return cross(sub(next, p), sub(after, next));
  });
  return turns.every((turn) => turn > -1e-9) || turns.every((turn) => turn < 1e-9);
}

/** What two rings share; one of them has to be convex, or the answer is the first. */
export function clipRing(ring: Ring, other: Ring): Ring {
  const [subject, convex] = isConvex(other) ? [ring, other] : isConvex(ring) ? [other, ring] : [ring, null];
  if (!convex) return subject;
  const edges = ccw(convex);
  let left = subject;
  edges.forEach((a, i) => {
    left = leftOf(left, a, edges[(i + 1) % edges.length]);
  });
  return cleanRing(left);
}

/** The part of a ring on the left of the line a→b. */
function leftOf(ring: Ring, a: Point, b: Point): Ring {
  const along = sub(b, a);
  const sides = ring.map((p) => cross(along, sub(p, a)));
  return ring.flatMap((p, i) => {
    const next = (i + 1) % ring.length;
    const [side, other] = [sides[i], sides[next]];
    const kept: Ring = side >= 0 ? [p] : [];
    if (side * other < 0) {
      const t = side / (side - other);
      kept.push([p[0] + t * (ring[next][0] - p[0]), p[1] + t * (ring[next][1] - p[1])]);
    }
    return kept;
  });
}
