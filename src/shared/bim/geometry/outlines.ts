import type { Ring } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import { BitGrid } from "./bitGrid";

/**
 * The outlines of a grid's areas as rings of cell corners, counter-clockwise round areas and clockwise round their
 * holes. Only corners where the outline turns are listed, and the one where it was begun.
 */
export function traceOutlines(grid: BitGrid): Ring[] {
  const walked = [EAST, NORTH, WEST, SOUTH].map(() => new BitGrid(grid.width, grid.height));
  const take = (x: number, y: number, side: number): boolean => {
    if (walked[side].has(x, y)) return false;
    walked[side].set(x, y);
    return true;
  };

  /** Takes an edge that leaves the corner. Where two areas touch there are two: that of the later cell goes first. */
  const leave = (x: number, y: number): number => {
    const southWest = grid.has(x - 1, y - 1);
    const southEast = grid.has(x, y - 1);
    const northWest = grid.has(x - 1, y);
    const northEast = grid.has(x, y);
    if (northEast && !southEast && take(x, y, EAST)) return EAST;
    if (northWest && !northEast && take(x - 1, y, NORTH)) return NORTH;
    if (southEast && !southWest && take(x, y - 1, SOUTH)) return SOUTH;
    if (southWest && !northWest && take(x - 1, y - 1, WEST)) return WEST;
    return NONE;
  };

  const walk = (startX: number, startY: number, first: number): Ring => {
    const ring: Ring = [[startX, startY]];
    let x = startX;
    let y = startY;
    let heading = first;
    for (;;) {
      x += STEP_X[heading];
      y += STEP_Y[heading];
      if (x === startX && y === startY) return ring;
      const next = leave(x, y);
      if (next !== heading) ring.push([x, y]);
      heading = next;
    }
  };

  // Every outline runs below some cell, also that of a hole.
  const rings: Ring[] = [];
  for (const { y, from, to } of grid.lowerRim().runs()) {
    for (let x = from; x < to; x++) {
      for (let first = leave(x, y); first !== NONE; first = leave(x, y)) rings.push(walk(x, y, first));
    }
  }
  return rings;
}

/** An edge is named by the way it runs with its area on the left: EAST is the lower side of a cell. */
const EAST = 0;
const NORTH = 1;
const WEST = 2;
const SOUTH = 3;
const NONE = -1;
const STEP_X = [1, 0, -1, 0];
const STEP_Y = [0, 1, 0, -1];

/** Leaves out what lies no farther than `tolerance` from the straight line between the points that stay. */
export function simplify(polyline: readonly Point[], tolerance: number): Point[] {
  const kept = new Uint8Array(polyline.length);
  kept[0] = 1;
  kept[polyline.length - 1] = 1;
  const ranges = [[0, polyline.length - 1]];
  for (let range = ranges.pop(); range; range = ranges.pop()) {
    const [from, to] = range;
    const farthest = farthestBetween(polyline, from, to, tolerance);
    if (farthest < 0) continue;
    kept[farthest] = 1;
    ranges.push([from, farthest], [farthest, to]);
  }
  return polyline.filter((_, i) => kept[i]);
}

/** The first of the points farthest from the line; -1 when all lie within the tolerance. */
function farthestBetween(polyline: readonly Point[], from: number, to: number, tolerance: number): number {
  const [ax, ay] = polyline[from];
  const dx = polyline[to][0] - ax;
  const dy = polyline[to][1] - ay;
  const length = Math.hypot(dx, dy);
  let farthest = -1;
  let largest = tolerance;
  for (let i = from + 1; i < to; i++) {
    const px = polyline[i][0] - ax;
    const py = polyline[i][1] - ay;
    const distance = length < 1e-12 ? Math.hypot(px, py) : Math.abs(dx * py - dy * px) / length;
    if (distance > largest) {
      largest = distance;
      farthest = i;
    }
  }
  return farthest;
}
