import type { Point } from "../../geometry/vector";
import { type Axis, distToWall, wallDirection } from "./measures";

export type WallEnd = "start" | "end";

/** No other wall's axis passes this end. */
export const isFreeEnd = (wall: Axis, end: WallEnd, walls: readonly Axis[]): boolean =>
  !walls.some((other) => other !== wall && distToWall(wall[end], other) <= 0.03);

/** The unit direction in which a wall leaves at this end. */
export function outwardAt(wall: Axis, end: WallEnd): Point {
  const [x, y] = wallDirection(wall);
  return end === "end" ? [x, y] : [-x, -y];
}
