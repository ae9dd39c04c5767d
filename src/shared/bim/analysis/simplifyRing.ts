import type { Ring } from "../../geometry/polygon";
import { cross, sub } from "../../geometry/vector";

/** Drops the vertices at which a ring hardly turns; `tol` is in square metres. */
export function simplifyRing(ring: Ring, tol = 0.0001): Ring {
  if (ring.length < 4) return ring;
  const corners = ring.filter((p, i) => {
    const before = ring[(i || ring.length) - 1];
    const after = ring[(i + 1) % ring.length];
    return Math.abs(cross(sub(p, before), sub(after, p))) > tol;
  });
  return corners.length < 3 ? ring : corners;
}
