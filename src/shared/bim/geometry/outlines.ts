import type { Ring } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";

/**
 * The outlines of a grid's set cells as rings of cell corners, counter-clockwise round areas and clockwise round
 * their holes. Only corners where the outline turns are listed, and the one where it was begun.
 */
export function traceOutlines(grid: Uint8Array, width: number, height: number): Ring[] {
  const walked = new Uint8Array(grid.length);
  const isSet = (x: number, y: number) => x >= 0 && y >= 0 && x < width && y < height && grid[y * width + x] === 1;

  /** Takes an edge that leaves the corner; where two areas touch there are two, and the one of the later cell goes first. */
  const leave = (x: number, y: number): number => {
    const southWest = isSet(x - 1, y - 1);
    const southEast = isSet(x, y - 1);
    const northWest = isSet(x - 1, y);
    const northEast = isSet(x, y);
    if (northEast && !southEast && take(x, y, EAST)) return EAST;
    if (northWest && !northEast && take(x - 1, y, NORTH)) return NORTH;
    if (southEast && !southWest && take(x, y - 1, SOUTH)) return SOUTH;
    if (southWest && !northWest && take(x - 1, y - 1, WEST)) return WEST;
    return NONE;
  };
  const take = (x: number, y: number, side: number): boolean => {
    const bit = 1 << side;
    const cell = y * width + x;
    if (walked[cell] & bit) return false;
    walked[cell] |= bit;
    return true;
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

  const rings: Ring[] = [];
  const walkAllFrom = (x: number, y: number) => {
    for (let first = leave(x, y); first !== NONE; first = leave(x, y)) rings.push(walk(x, y, first));
  };
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (grid[y * width + x] === 0) continue;
      if (!isSet(x, y - 1)) walkAllFrom(x, y);
      if (!isSet(x + 1, y)) walkAllFrom(x + 1, y);
      if (!isSet(x, y + 1)) walkAllFrom(x + 1, y + 1);
      if (!isSet(x - 1, y)) walkAllFrom(x, y + 1);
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
