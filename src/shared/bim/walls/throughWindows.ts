/*
 * Tries each wall from 0.4 to 4 m long as the panes of a window in a thicker neighbour. The
 * neighbour must be nearly parallel, touch the panes and hold them within its width, and drawn
 * lines must cross its full thickness at two places. The panes then take on its line and
 * thickness, and a merge follows if any wall changed.
 */
import { angleDiff, type Segment } from "../../geometry/segment";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { offsetsFrom, onLineOf, stretchOn, wallAngle, wallLength, widestOffset } from "./measures";
import { mergeWalls } from "./mergeWalls";
import type { WallAxis } from "./wallAxis";
import { touches } from "./wallEnds";
import { WallIndex } from "./wallIndex";

/** Metres. */
const NARROWEST = 0.4;
const WIDEST = 4;
/** Of drawing noise. */
const EVEN = 0.03;

/**
 * Walls with the panes of windows as thick as the wall on whose line they lie, where these were taken for a thin wall:
 * both jambs are as wide as the thicker one.
 */
export function throughWindows(walls: readonly WallAxis[], lines: readonly Segment[]): WallAxis[] {
  const index = new WallIndex(walls);
  const linesNear = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  const whole = walls.map((panes) => {
    const length = wallLength(panes);
    if (length < NARROWEST || length > WIDEST) return panes;
    const isFramedBy = (wall: WallAxis) => {
      const half = wall.thickness / 2;
      const jambs = linesNear(boxOfLine(panes.start, panes.end), half).flatMap(({ a, b }) => {
        const across = { start: a, end: b };
        // Sorted, so that the direction in which a jamb was drawn doesn't matter.
        const [right, left] = offsetsFrom(wall, across).sort((p, q) => p - q);
        const [from, to] = stretchOn(panes, across);
        // For a wall of 0.25, the ends must lie within 3 cm of -0.125 and 0.125.
        const isJamb = Math.abs(right + half) < EVEN && Math.abs(left - half) < EVEN && to - from < EVEN;
        return isJamb && from > -EVEN && to < length + EVEN ? [from] : [];
      });
      // One jamb gives 0 and none gives minus infinity, so both fail.
      return Math.max(...jambs) - Math.min(...jambs) > NARROWEST;
    };
    const goesOnIn = (wall: WallAxis) =>
      wall.thickness > panes.thickness + EVEN &&
      angleDiff(wallAngle(wall), wallAngle(panes)) < 0.03 &&
      widestOffset(wall, panes) + panes.thickness / 2 < wall.thickness / 2 + EVEN / 2 &&
      touches(panes, wall, EVEN);
    const thicker = index.near(EVEN, panes.start, panes.end).filter(goesOnIn).filter(isFramedBy);
    const wall = thicker.sort((p, q) => q.thickness - p.thickness).at(0);
    if (!wall) return panes;
    return { ...panes, start: onLineOf(wall, panes.start), end: onLineOf(wall, panes.end), thickness: wall.thickness };
  });
  // Untouched walls are still the same records, so comparing identity shows whether a merge is
  // needed.
  return whole.some((wall, i) => wall !== walls[i]) ? mergeWalls(whole) : whole;
}
