import type { Point } from "../geometry/vector";
import { COMPASS8, type Compass } from "./compass";

/** Unit vector in the drawing towards a compass direction. */
export function dirVector(direction: Compass, northAngleDeg: number): Point {
  const angle = ((COMPASS8.indexOf(direction) * 45 + northAngleDeg) * Math.PI) / 180;
  return [Math.sin(angle), Math.cos(angle)];
}
