import { polygonArea, type Ring } from "../../geometry/polygon";
import { add, dot, len, mul, norm, type Point } from "../../geometry/vector";

/**
 * Moves a ring's edges outward by `distance` (inward when it is negative), whichever way the ring runs. Corners are
 * mitred, one new vertex for each old one. A corner so sharp that its mitre would reach beyond `miterLimit` times
 * the distance keeps the capped point. Clean the ring of repeated points first.
 */
export function offsetPolygon(ring: Ring, distance: number, miterLimit = 4): Ring {
  if (ring.length < 3) return ring;
  const outward = polygonArea(ring) >= 0 ? 1 : -1;
  const normals = ring.map((p, i) => edgeNormal(p, ring[(i + 1) % ring.length], outward));
  return ring.map((p, i) => {
    const before = normals[(i || ring.length) - 1];
    const sum = add(before, normals[i]);
    // The ring doubles back on itself: there is no bisector.
    if (len(sum) < 1e-9) return add(p, mul(before, distance));
    const bisector = norm(sum);
    return add(p, mul(bisector, distance / Math.max(dot(bisector, before), 1 / miterLimit)));
  });
}

/** Unit normal to the right of a→b; [0, 0] for an edge without length. */
function edgeNormal(a: Point, b: Point, sign: number): Point {
  const dx = b[0] - a[0];
  const dy = b[1] - a[1];
  const scale = sign / (Math.hypot(dx, dy) || 1);
  return [dy * scale, -dx * scale];
}
