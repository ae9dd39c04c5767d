import { distPointSeg, segAngle } from "../../geometry/segment";
import { dist, norm, type Point, sub } from "../../geometry/vector";

/** What the wall passes ask of an axis. */
export interface Axis {
  start: Point;
  end: Point;
}

export const wallLength = (wall: Readonly<Axis>): number => dist(wall.start, wall.end);
export const wallDirection = (wall: Readonly<Axis>): Point => norm(sub(wall.end, wall.start));
/** Undirected, in [0, π). */
export const wallAngle = (wall: Readonly<Axis>): number => segAngle({ a: wall.start, b: wall.end });
export const wallMiddle = (wall: Readonly<Axis>): Point => midpoint(wall.start, wall.end);
export const distToWall = (p: Point, wall: Readonly<Axis>): number => distPointSeg(p, wall.start, wall.end);

export const midpoint = (a: Readonly<Point>, b: Readonly<Point>): Point => [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2];
/** The point `t` metres from `origin` along a unit direction. */
export const along = (origin: Readonly<Point>, direction: Readonly<Point>, t: number): Point => [
  origin[0] + direction[0] * t,
  origin[1] + direction[1] * t,
];

/** Entity ids of both lists, each once, in order of first appearance. */
export const unionIds = (a: readonly number[], b: readonly number[]): number[] => [...new Set([...a, ...b])];
