import { angleDiff, distPointSeg, lineSignedDist, projParam, segAngle } from "../../geometry/segment";
import { dist, norm, type Point, sub } from "../../geometry/vector";

/** What the wall passes ask of a wall, whatever else it carries. */
export interface Axis {
  start: Point;
  end: Point;
}

export interface Solid extends Axis {
  thickness: number;
}

export const wallLength = (wall: Readonly<Axis>): number => dist(wall.start, wall.end);
export const wallDirection = (wall: Readonly<Axis>): Point => norm(sub(wall.end, wall.start));
/** Undirected, in [0, π). */
export const wallAngle = (wall: Readonly<Axis>): number => segAngle({ a: wall.start, b: wall.end });
export const wallMiddle = (wall: Readonly<Axis>): Point => midpoint(wall.start, wall.end);
export const distToWall = (p: Point, wall: Readonly<Axis>): number => distPointSeg(p, wall.start, wall.end);

/** Whether a point lies within `reach` metres of a wall's axis. Most walls are ruled out by their boxes. */
export function isNear(p: Readonly<Point>, { start, end }: Readonly<Axis>, reach: number): boolean {
  if (p[0] < Math.min(start[0], end[0]) - reach || p[0] > Math.max(start[0], end[0]) + reach) return false;
  if (p[1] < Math.min(start[1], end[1]) - reach || p[1] > Math.max(start[1], end[1]) + reach) return false;
  return distPointSeg([p[0], p[1]], start, end) <= reach;
}

/** How far the ends of another wall lie from this wall's line, positive on its left. */
export const offsetsFrom = ({ start, end }: Readonly<Axis>, other: Readonly<Axis>): [number, number] => [
  lineSignedDist(start, end, other.start),
  lineSignedDist(start, end, other.end),
];

/** The larger of both offsets. */
export function widestOffset(wall: Readonly<Axis>, other: Readonly<Axis>): number {
  const [start, end] = offsetsFrom(wall, other);
  return Math.max(Math.abs(start), Math.abs(end));
}

/** Metres along a line, the smaller position first. */
export type Stretch = [from: number, to: number];

/** Where another wall lies along this one, from its start. */
export function stretchOn({ start, end }: Readonly<Axis>, other: Readonly<Axis>): Stretch {
  const a = projParam(start, end, other.start);
  const b = projParam(start, end, other.end);
  return a <= b ? [a, b] : [b, a];
}

/** How far two walls of one line may differ: metres, and radians. */
export interface LineTolerances {
  thickness: number;
  angle: number;
  axis: number;
}

/** Whether another wall is as thick as this one and stands on its line. */
export const isOfOneLine = (wall: Readonly<Solid>, other: Readonly<Solid>, tol: LineTolerances): boolean =>
  Math.abs(wall.thickness - other.thickness) <= tol.thickness &&
  angleDiff(wallAngle(wall), wallAngle(other)) <= tol.angle &&
  widestOffset(wall, other) <= tol.axis;

/** Whether two roughly parallel walls were drawn the same way. */
export const runAlike = (a: Readonly<Axis>, b: Readonly<Axis>): boolean =>
  projParam(a.start, a.end, b.start) < projParam(a.start, a.end, b.end);

/** The point of a wall's line, also beyond its ends, that is nearest to `p`. */
export const onLineOf = ({ start, end }: Readonly<Axis>, p: Point): Point =>
  along(start, wallDirection({ start, end }), projParam(start, end, p));

/** The point at a share of the way from `a` to `b`. */
export const pointBetween = (a: Readonly<Point>, b: Readonly<Point>, share: number): Point => [
  a[0] + (b[0] - a[0]) * share,
  a[1] + (b[1] - a[1]) * share,
];

export const midpoint = (a: Readonly<Point>, b: Readonly<Point>): Point => [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2];

/** The point `t` metres from `origin` in a unit direction. */
export const along = (origin: Readonly<Point>, direction: Readonly<Point>, t: number): Point => [
  origin[0] + direction[0] * t,
  origin[1] + direction[1] * t,
];

/** The ids of both lists, each once, in order of first appearance. */
export const unionIds = (a: readonly number[], b: readonly number[]): number[] => [...new Set([...a, ...b])];

/** Places along both faces of a wall, `away` metres from them. */
export function placesBeside(wall: Readonly<Solid>, away: number): Point[] {
  const [dx, dy] = wallDirection(wall);
  const reach = wall.thickness / 2 + away;
  return [0.1, 0.3, 0.5, 0.7, 0.9].flatMap((share) => {
    const [x, y] = pointBetween(wall.start, wall.end, share);
    return [reach, -reach].map((side): Point => [x - dy * side, y + dx * side]);
  });
}
