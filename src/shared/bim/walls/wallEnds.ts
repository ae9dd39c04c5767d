import type { Point } from "../../geometry/vector";
import { type Axis, isNear, type Solid, wallDirection } from "./measures";
import type { WallIndex } from "./wallIndex";

export type WallEnd = "start" | "end";

/** The unit direction in which a wall leaves at this end. */
export function outwardAt(wall: Readonly<Axis>, end: WallEnd): Point {
  const [x, y] = wallDirection(wall);
  return end === "end" ? [x, y] : [-x, -y];
}

/** Whether no other wall's axis passes this end. */
export const isFreeEnd = <Wall extends Solid>(wall: Wall, end: WallEnd, walls: WallIndex<Wall>): boolean =>
  !walls.near(0.03, wall[end]).some((other) => other !== wall && isNear(wall[end], other, 0.03));

/** Whether the solid at this end comes within `margin` metres of the other wall's. */
export const endTouches = (wall: Solid, end: WallEnd, other: Solid, margin: number): boolean =>
  isNear(wall[end], other, (wall.thickness + other.thickness) / 2 + margin);

/** The same for either end. */
export const touches = (wall: Solid, other: Solid, margin: number): boolean =>
  endTouches(wall, "start", other, margin) || endTouches(wall, "end", other, margin);
