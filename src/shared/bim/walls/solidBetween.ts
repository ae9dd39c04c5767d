import { dist, type Point } from "../../geometry/vector";

/** Metres. */
const STEP = 0.03;

/** Whether the drawing has wall all the way between two points. */
export function isSolidBetween(a: Point, b: Point, inBody: (p: Point) => boolean): boolean {
  const steps = Math.ceil(dist(a, b) / STEP);
  for (let i = 1; i < steps; i++) {
    if (!inBody([a[0] + ((b[0] - a[0]) * i) / steps, a[1] + ((b[1] - a[1]) * i) / steps])) return false;
  }
  return true;
}
