import { add, dist, mul, norm, type Point, perp, sub } from "../../geometry/vector";

/** One wall of a plan, in model metres. Its direction runs from `start` to `end`; offsets count along it. */
export interface WallAxis {
  start: Point;
  end: Point;
  /** Between the two faces. */
  thickness: number;
  /** Source entities, each once; empty for walls that no line carries. */
  ids: number[];
  partition: boolean;
  /** How far the solid reaches beyond `start`, to fill a corner. */
  startExt: number;
  endExt: number;
}

/** Metres. */
export const THICKEST_PARTITION = 0.13;

/** What a wall of a plan and one of the building model have in common. */
export type WallSolid = Omit<WallAxis, "ids" | "partition">;

/** The four corners of a wall's solid, counter-clockwise from the start of its right face. */
export function wallPolygon(wall: Readonly<WallSolid>): [Point, Point, Point, Point] {
  const direction = norm(sub(wall.end, wall.start));
  const toLeft = mul(perp(direction), wall.thickness / 2);
  const start = sub(wall.start, mul(direction, wall.startExt));
  const end = add(wall.end, mul(direction, wall.endExt));
  return [sub(start, toLeft), sub(end, toLeft), add(end, toLeft), add(start, toLeft)];
}

/** The solid with `by` metres more on all four sides. */
export const grown = <Wall extends WallSolid>(wall: Wall, by: number): Wall => ({
  ...wall,
  thickness: wall.thickness + 2 * by,
  startExt: wall.startExt + by,
  endExt: wall.endExt + by,
});

/** Takes out what is too short for a wall: piers, which stand as columns, and scraps, which go. */
export function splitShortWalls(walls: readonly WallAxis[]): { walls: WallAxis[]; piers: WallAxis[] } {
  const kept: WallAxis[] = [];
  const piers: WallAxis[] = [];
  for (const wall of walls) {
    const length = dist(wall.start, wall.end);
    const { thickness } = wall;
    if (length >= 1.2 * thickness || length >= 0.8) kept.push(wall);
    else if (length >= 0.6 * thickness && thickness <= 0.6) piers.push(wall);
  }
  return { walls: kept, piers };
}
