import { bboxOfPoints } from "../../geometry/box";
import { angleDiff, lineIntersect, projParam, segAngle } from "../../geometry/segment";
import { dot, type Point, perp, sub } from "../../geometry/vector";
import type { OpeningCluster } from "../plan/types";
import {
  type Axis,
  along,
  isNear,
  midpoint,
  pointBetween,
  stretchOn,
  wallAngle,
  wallLength,
  widestOffset,
} from "./measures";
import type { WallAxis } from "./wallAxis";
import { touches } from "./wallEnds";
import { WallIndex } from "./wallIndex";

/**
 * Gives a wall to glazing that stands between two walls without a wall line of its own: the window of a bay, a balcony
 * door set back between piers. The glazing is at least `minLen` metres long and ends at most `reach` from the faces of
 * both walls. The new walls come after the given ones; `added` counts them.
 */
export function wallsAcrossSymbols(
  input: readonly WallAxis[],
  symbols: readonly OpeningCluster[],
  { reach = 0.6, minLen = 0.5 } = {},
): { walls: WallAxis[]; added: number } {
  const walls = [...input];
  const index = new WallIndex(input);
  for (const { points } of symbols) {
    const line = middleLine(points);
    if (!line || line.length < minLen || line.depth > Math.max(0.35, 0.25 * line.length)) continue;
    // Also the neighbours of the walls at both ends.
    const around = index.near(reach + 1 + 3 * index.thickest, line.from, line.to);
    const wall = wallAlong(line, around, reach);
    if (!wall) continue;
    walls.push(wall);
    index.add(wall);
  }
  return { walls, added: walls.length - input.length };
}

/** A symbol as one line through the middle of its band. */
interface MiddleLine {
  from: Point;
  to: Point;
  /** Unit vector. */
  direction: Point;
  length: number;
  depth: number;
}

function middleLine(points: readonly Point[]): MiddleLine | null {
  const mean: Point = [average(points, 0), average(points, 1)];
  const direction = mainDirection(points.map((p) => sub(p, mean)));
  const toLeft = perp(direction);
  const band = bboxOfPoints(points.map((p) => [dot(sub(p, mean), direction), dot(sub(p, mean), toLeft)]));
  if (!band) return null;
  // Not through the mean point: one more line on one side would pull it over.
  const base = along(mean, toLeft, (band.minY + band.maxY) / 2);
  return {
    from: along(base, direction, band.minX),
    to: along(base, direction, band.maxX),
    direction,
    length: band.maxX - band.minX,
    depth: band.maxY - band.minY,
  };
}

const average = (points: readonly Point[], axis: 0 | 1): number =>
  points.reduce((sum, p) => sum + p[axis], 0) / points.length;

/** The direction in which points around the origin spread most. */
function mainDirection(points: readonly Point[]): Point {
  let xx = 0;
  let xy = 0;
  let yy = 0;
  for (const [x, y] of points) {
    xx += x * x;
    xy += x * y;
    yy += y * y;
  }
  const angle = Math.atan2(2 * xy, xx - yy) / 2;
  return [Math.cos(angle), Math.sin(angle)];
}

/** The wall from one neighbour's axis to the other's, if the line stands free between two real walls. */
function wallAlong(line: MiddleLine, walls: readonly WallAxis[], reach: number): WallAxis | null {
  const middle = midpoint(line.from, line.to);
  if (walls.some((wall) => isNear(middle, wall, wall.thickness / 2 + 0.25))) return null;
  const backward: Point = [-line.direction[0], -line.direction[1]];
  const before = firstHit(line.from, backward, walls, reach);
  const after = firstHit(line.to, line.direction, walls, reach);
  if (!before || !after || before.wall === after.wall) return null;
  if (!isReal(before.wall, walls) || !isReal(after.wall, walls)) return null;
  if (!isNearEnd(before) && !isNearEnd(after)) return null;

  const span = { start: before.point, end: after.point };
  const others = walls.filter((wall) => wall !== before.wall && wall !== after.wall);
  const sameLine = others.find((wall) => goesOn(wall, span) && widestOffset(span, wall) < 0.1);
  const thickness = sameLine?.thickness ?? Math.max(0.15, Math.min(before.wall.thickness, after.wall.thickness, 0.4));
  const inTheWay = others.filter((wall) => !goesOn(wall, span));
  if (isBlocked(before.point, after.point, thickness, inTheWay)) return null;
  return {
    start: before.point,
    end: after.point,
    thickness,
    ids: [],
    partition: false,
    startExt: 0,
    endExt: 0,
  };
}

interface Hit {
  wall: WallAxis;
  /** On the wall's axis. */
  point: Point;
  /** Metres from the wall's start. */
  position: number;
  distance: number;
}

/** The nearest wall across a line that leaves a symbol's end. */
function firstHit(from: Point, outward: Point, walls: readonly WallAxis[], reach: number): Hit | null {
  const ahead = along(from, outward, 1);
  const angle = segAngle({ a: from, b: ahead });
  let nearest: Hit | null = null;
  for (const wall of walls) {
    const between = angleDiff(angle, wallAngle(wall));
    const point = between >= Math.PI / 6 && lineIntersect(from, ahead, wall.start, wall.end);
    if (!point) continue;
    const position = projParam(wall.start, wall.end, point);
    const beyond = wall.thickness / 2 + 0.02;
    if (position < -beyond || position > wallLength(wall) + beyond) continue;
    const distance = dot(sub(point, from), outward);
    const toFace = distance - wall.thickness / 2 / Math.max(0.5, Math.sin(between));
    // A symbol may reach a little into the wall.
    if (toFace < -0.15 || toFace > reach) continue;
    if (!nearest || distance < nearest.distance) nearest = { wall, point, position, distance };
  }
  return nearest;
}

/** Long enough, or joined to another wall: not a loose scrap. */
const isReal = (wall: WallAxis, walls: readonly WallAxis[]): boolean =>
  wallLength(wall) >= 0.6 || walls.some((other) => other !== wall && touches(wall, other, 0.05));

const isNearEnd = ({ wall, position }: Hit): boolean =>
  position <= wall.thickness + 0.35 || position >= wallLength(wall) - wall.thickness - 0.35;

/** Whether a wall lies in line with the new one, beyond the walls at its ends. */
function goesOn(wall: WallAxis, span: Axis): boolean {
  if (angleDiff(wallAngle(wall), wallAngle(span)) > 0.1) return false;
  const [from, to] = stretchOn(span, wall);
  return to <= MAX_OVERLAP || from >= wallLength(span) - MAX_OVERLAP;
}

/** Metres by which a wall may pass the one across it: through the column where they meet. */
const MAX_OVERLAP = 0.3;

function isBlocked(from: Point, to: Point, thickness: number, others: readonly WallAxis[]): boolean {
  for (let eighth = 1; eighth < 8; eighth++) {
    const p = pointBetween(from, to, eighth / 8);
    if (others.some((wall) => isNear(p, wall, (wall.thickness + thickness) / 2 - 0.02))) return true;
  }
  return false;
}
