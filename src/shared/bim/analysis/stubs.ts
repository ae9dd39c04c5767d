import { angleDiff, lineSignedDist } from "../../geometry/segment";
import {
  along,
  offsetsFrom,
  onLineOf,
  stretchOn,
  wallAngle,
  wallDirection,
  wallLength,
  wallMiddle,
} from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";
import { WallIndex } from "../walls/wallIndex";

/** Metres. */
const LONGEST_NIB = 0.6;
const WIDEST_DOOR = 3;

/**
 * What stands between a door and a column is often shorter than the wall is thick, and was read across it: such a
 * nib gets the axis and the thickness of its wall.
 */
export function turnNibs(walls: readonly WallAxis[]): WallAxis[] {
  const index = new WallIndex(walls);
  return walls.map((nib) => {
    const length = wallLength(nib);
    if (length > LONGEST_NIB || length < nib.thickness) return nib;
    const wall = wallAcross(nib, index);
    if (!wall) return nib;
    const direction = wallDirection(wall);
    const center = onLineOf(wall, wallMiddle(nib));
    const [start, end] = [-1, 1].map((side) => along(center, direction, (side * nib.thickness) / 2));
    return { ...nib, start, end, thickness: wall.thickness };
  });
}

/** The wall in whose line a nib stands that was read across it. */
function wallAcross(nib: WallAxis, walls: WallIndex<WallAxis>): WallAxis | undefined {
  const middle = wallMiddle(nib);
  return walls.near(WIDEST_DOOR, middle).find((other) => {
    const isAcross = angleDiff(wallAngle(nib), wallAngle(other)) > 1.5;
    if (!isAcross || Math.abs(other.thickness - wallLength(nib)) > 0.03 || wallLength(other) <= nib.thickness)
      return false;
    return Math.abs(lineSignedDist(other.start, other.end, middle)) < 0.03;
  });
}

/**
 * Puts a stub thicker than it is long onto the thinner wall that it is flush with: a jamb or a pilaster read together
 * with what stands behind it. Later stubs see those already moved.
 */
export function snapStubs(input: readonly WallAxis[]): WallAxis[] {
  const walls = input.map((wall) => ({ ...wall }));
  const index = new WallIndex(walls);
  for (const stub of walls) {
    const wall = wallLength(stub) <= 1.25 * stub.thickness ? flushWall(stub, index) : null;
    if (!wall) continue;
    stub.start = onLineOf(wall, stub.start);
    stub.end = onLineOf(wall, stub.end);
    stub.thickness = wall.thickness;
    index.moved(stub);
  }
  return walls;
}

/** Metres between a wall and a stub that is its end. */
const AT_END = 0.02;

/** The nearest thinner wall along whose line the stub stands, one face in line with one of its faces. */
function flushWall(stub: WallAxis, walls: WallIndex<WallAxis>): WallAxis | null {
  const angle = wallAngle(stub);
  let nearest: WallAxis | null = null;
  let smallestGap = 4;
  for (const wall of walls.near(smallestGap + stub.thickness, stub.start, stub.end)) {
    const length = wallLength(wall);
    if (wall.thickness * 1.1 > stub.thickness || length < 0.2 || angleDiff(angle, wallAngle(wall)) > 0.035) continue;
    const [startOffset, endOffset] = offsetsFrom(wall, stub);
    if (Math.abs(startOffset - endOffset) > 0.02) continue;
    const faceOffset = (stub.thickness - wall.thickness) / 2;
    if (Math.abs(Math.abs(startOffset + endOffset) / 2 - faceOffset) > 0.03) continue;
    const [from, to] = stretchOn(wall, stub);
    const gap = Math.max(0, from - length, -to);
    // What hangs at the end of a wall is as flat as a switch board.
    if (wall.thickness * 1.6 > stub.thickness && (gap > AT_END || wallAcross(stub, walls))) continue;
    if (gap < smallestGap || (!nearest && gap === smallestGap)) {
      nearest = wall;
      smallestGap = gap;
    }
  }
  return nearest;
}
