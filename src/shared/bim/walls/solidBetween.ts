import { dist, type Point } from "../../geometry/vector";
import { pointBetween } from "./measures";

/** Metres. */
const STEP = 0.03;

/** Whether the drawing has wall all the way between two points. */
export function isSolidBetween(a: Point, b: Point, inBody: (p: Point) => boolean): boolean {
  const steps = Math.ceil(dist(a, b) / STEP);
  for (let i = 1; i < steps; i++) {
    if (!inBody(pointBetween(a, b, i / steps))) return false;
  }
  return true;
}
