import { angleDiff, lineIntersect, projParam } from "../../geometry/segment";
import { dot, type Point, sub } from "../../geometry/vector";
import { isNear, wallAngle, wallLength } from "./measures";
import type { WallAxis } from "./wallAxis";
import { outwardAt, type WallEnd } from "./wallEnds";
import { WallIndex } from "./wallIndex";

interface Meeting {
  other: WallAxis;
  point: Point;
  /** How far the wall's end stops short of the point; negative when it runs past it. */
  ahead: number;
  /** Metres from the other wall's start. */
  position: number;
}

/** Radians (8°): flatter meetings are no corners. */
const MIN_ANGLE = (8 * Math.PI) / 180;

/**
 * Runs every wall end that belongs to a corner or a T onto the axis of the wall it meets, and extends its solid by
 * half that wall's thickness so that the corner is filled. Walls are joined one after another: the later ones see the
 * ends already moved.
 */
export function joinWalls(input: readonly WallAxis[], tol = 0.08): WallAxis[] {
  const walls = input.map((wall) => ({ ...wall }));
  const index = new WallIndex(walls);
  // The ends only move along their own lines.
  const angles = new Map(walls.map((wall) => [wall, wallAngle(wall)]));
  const isCrossing = (a: WallAxis, b: WallAxis) =>
    angleDiff(angles.get(a) as number, angles.get(b) as number) >= MIN_ANGLE;
  for (const wall of walls) {
    for (const end of ["start", "end"] as const) {
      const around = index.near(wall.thickness + 2 * (index.thickest + tol), wall[end]);
      const crossing = around.filter((other) => other !== wall && isCrossing(wall, other));
      const meeting = nearestMeeting(wall, end, crossing, tol);
      if (!meeting) continue;
      const { other, point, position } = meeting;
      if (position > wallLength(other) + 0.01) other.end = point;
      else if (position < -0.01) other.start = point;
      const extension = end === "start" ? "startExt" : "endExt";
      wall[end] = point;
      wall[extension] = Math.max(wall[extension], other.thickness / 2);
      index.moved(wall);
      index.moved(other);
    }
  }
  return walls;
}

function nearestMeeting(wall: WallAxis, end: WallEnd, others: readonly WallAxis[], tol: number): Meeting | null {
  const length = wallLength(wall);
  const outward = outwardAt(wall, end);
  let nearest: Meeting | null = null;
  for (const other of others) {
    const reach = (wall.thickness + other.thickness) / 2 + tol;
    if (!isNear(wall[end], other, 2 * reach + other.thickness)) continue;
    const point = lineIntersect(wall.start, wall.end, other.start, other.end);
    if (!point) continue;
    const ahead = dot(sub(point, wall[end]), outward);
    // What stands out farther behind the other wall is the nib of a door.
    if (ahead > reach || ahead < -(other.thickness / 2 + tol)) continue;
    // The wall must keep its far end, and its direction.
    if (length + ahead < Math.max(0.1, 0.4 * length)) continue;
    const position = projParam(other.start, other.end, point);
    if (position < -reach || position > wallLength(other) + reach) continue;
    if (!nearest || Math.abs(ahead) < Math.abs(nearest.ahead)) nearest = { other, point, ahead, position };
  }
  return nearest;
}
