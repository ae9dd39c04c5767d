/*
 * Extends wall axes whose ends hang free until they meet the axis of a wall ahead, and returns
 * altered copies. For each end, isAttached tells whether it already touches a wall; if not,
 * meetingAhead looks for the nearest crossing and the end moves there. Both search one WallIndex,
 * which must hear of each move before the next lookup.
 */
import { along, isNear, wallDirection, wallLength } from "../bim/walls/measures";
import type { WallAxis } from "../bim/walls/wallAxis";
import { outwardAt, type WallEnd } from "../bim/walls/wallEnds";
import { WallIndex } from "../bim/walls/wallIndex";
import { lineIntersect, projParam } from "../geometry/segment";
import { dist, dot, type Point, sub } from "../geometry/vector";

/** Metres. */
const SHORTEST_WALL = 0.3;
const SHORTEST_OTHER = 0.2;
/** By which the wall beyond may fall short of the corner. */
const SHORT_OF_CORNER = 0.35;
const TOUCHING = 0.12;

/** A wall that ran over its doorway may be what the next one was missing. */
const PASSES = 3;

/** Runs walls that stop short of the next one, as beside a door in a corner, over up to `maxGap` metres to its axis. */
export function closeDoorwayGaps(input: readonly WallAxis[], maxGap = 1.25): WallAxis[] {
  const walls = input.map((wall) => ({ ...wall }));
  const index = new WallIndex(walls);
  for (let pass = 0, moved = true; moved && pass < PASSES; pass++) {
    moved = false;
    for (const wall of walls) {
      if (wallLength(wall) < SHORTEST_WALL) continue;
      for (const end of ["start", "end"] as const) {
        const meeting = isAttached(wall, end, index) ? null : meetingAhead(wall, end, index, maxGap);
        if (!meeting) continue;
        // Puts a new point on the copy instead of changing the old one, which the caller's wall
        // still shares.
        wall[end] = meeting;
        index.moved(wall);
        moved = true;
      }
    }
  }
  return walls;
}

function isAttached(wall: WallAxis, end: WallEnd, index: WallIndex<WallAxis>): boolean {
  const p = wall[end];
  // An end at the face of a wall is half that wall's thickness from its axis, so the thickest one
  // sets how far to look.
  return index.near(Math.max(TOUCHING, index.thickest / 2 + 0.1), p).some((other) => {
    if (other === wall) return false;
    if (dist(p, other.start) <= TOUCHING || dist(p, other.end) <= TOUCHING) return true;
    const position = projParam(other.start, other.end, p);
    return position > 0 && position < wallLength(other) && isNear(p, other, other.thickness / 2 + 0.1);
  });
}

function meetingAhead(wall: WallAxis, end: WallEnd, index: WallIndex<WallAxis>, maxGap: number): Point | null {
  const from = wall[end];
  const outward = outwardAt(wall, end);
  let nearest: { point: Point; ahead: number } | null = null;
  for (const other of index.near(SHORT_OF_CORNER, from, along(from, outward, maxGap))) {
    const length = wallLength(other);
    // Walls within about 32° of parallel are passed over: a slight turn would shift their crossing
    // far.
    if (other === wall || length < SHORTEST_OTHER || Math.abs(dot(wallDirection(other), outward)) > 0.85) continue;
    const point = lineIntersect(wall.start, wall.end, other.start, other.end);
    if (!point) continue;
    const position = projParam(other.start, other.end, point);
    const ahead = dot(sub(point, from), outward);
    // A wall ending at (3, 0) towards +x, with another from (4, 0.2) to (4, 5), gives the point
    // (4, 0): position -0.2 and ahead 1 both pass.
    if (position < -SHORT_OF_CORNER || position > length + SHORT_OF_CORNER || ahead < 0.05 || ahead > maxGap) continue;
    if (!nearest || ahead < nearest.ahead) nearest = { point, ahead };
  }
  return nearest?.point ?? null;
}
