import { bboxOfPoints } from "../../geometry/box";
import { pointInPolygon, polygonArea, type Ring } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { along } from "./measures";
import { mergeWalls } from "./mergeWalls";
import type { WallAxis } from "./wallAxis";
import { outwardAt } from "./wallEnds";

/** Square metres; a larger outline is no column. */
const MAX_AREA = 4;

export const isColumnSized = (ring: Ring): boolean => Math.abs(polygonArea(ring)) < MAX_AREA;

/** Metres between a wall's end and the column that it stops at. */
const REACH = 0.05;
const STEP = 0.01;

/** A test whether a point lies in a column. */
export function columnTest(rings: readonly Ring[]): (p: Readonly<Point>) => boolean {
  const columns = rings.filter(isColumnSized);
  if (columns.length === 0) return () => false;
  const near = findByPlace(columns, bboxOfPoints);
  return (p) => near(boxOfLine(p)).some((ring) => pointInPolygon(p, ring));
}

/**
 * Runs the walls that stop at a column through to its far side, and joins those that meet there. Where columns are
 * drawn on a layer of their own, the lines of the walls stop at them, in the middle of a wall and at its corners.
 */
export function throughColumns(input: readonly WallAxis[], inColumn: (p: Point) => boolean): WallAxis[] {
  let reached = false;
  const walls = input.map((wall) => {
    const start = farSide(wall, "start", inColumn);
    const end = farSide(wall, "end", inColumn);
    if (start === wall.start && end === wall.end) return wall;
    reached = true;
    return { ...wall, start, end };
  });
  return reached ? mergeWalls(walls) : walls;
}

function farSide(wall: WallAxis, end: "start" | "end", inColumn: (p: Point) => boolean): Point {
  const outward = outwardAt(wall, end);
  let t = REACH;
  while (inColumn(along(wall[end], outward, t))) t += STEP;
  return t === REACH ? wall[end] : along(wall[end], outward, t);
}
