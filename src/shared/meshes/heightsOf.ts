/*
 * Collects the z at which a vertical line through a plan point meets each triangle, in mesh order;
 * a shared edge can give one height twice.
 */
import type { Point } from "../geometry/vector";
import type { Triangles } from "./meshBuffers";

/** Where an upright line goes through a mesh. */
export function heightsOf({ positions: p, indices }: Triangles, [x, y]: Point): number[] {
  const heights: number[] = [];
  for (let i = 0; i + 2 < indices.length; i += 3) {
    const [a, b, c] = [3 * indices[i], 3 * indices[i + 1], 3 * indices[i + 2]];
    const [ux, uy, vx, vy] = [p[b] - p[a], p[b + 1] - p[a + 1], p[c] - p[a], p[c + 1] - p[a + 1]];
    // Zero for an upright triangle: s and t turn infinite or NaN and fail the test below.
    const area = ux * vy - uy * vx;
    const [dx, dy] = [x - p[a], y - p[a + 1]];
    const [s, t] = [(dx * vy - dy * vx) / area, (ux * dy - uy * dx) / area];
    if (s >= 0 && t >= 0 && s + t <= 1) heights.push(p[a + 2] + s * (p[b + 2] - p[a + 2]) + t * (p[c + 2] - p[a + 2]));
  }
  return heights;
}
