import { dot, type Point } from "../../geometry/vector";
import { along, wallAngle, wallLength, wallMiddle } from "./measures";
import type { WallAxis } from "./wallAxis";

/** Metres that the ends of a wall may be off. */
const SLACK = 0.01;

/**
 * Walls that run along the plan's main directions but for a hair, which is the raster's and not the drawing's: going on
 * in their line over a few metres of openings, they would miss the next wall.
 */
export function squared(walls: readonly WallAxis[], mainAngle: number): WallAxis[] {
  return walls.map((wall) => {
    const turns = Math.round((wallAngle(wall) - mainAngle) / (Math.PI / 2));
    const angle = mainAngle + (turns * Math.PI) / 2;
    const off = Math.abs(Math.sin(wallAngle(wall) - angle)) * (wallLength(wall) / 2);
    if (off < 1e-9 || off > SLACK) return wall;
    const direction: Point = [Math.cos(angle), Math.sin(angle)];
    const middle = wallMiddle(wall);
    const onLine = (p: Point) => along(middle, direction, dot([p[0] - middle[0], p[1] - middle[1]], direction));
    return { ...wall, start: onLine(wall.start), end: onLine(wall.end) };
  });
}
