import { type BBox, bboxOfPoints } from "../../geometry/box";
import { ccw, type Ring } from "../../geometry/polygon";
import { distPointSeg } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { type Area, areasOf } from "../geometry/areas";
import { BitGrid } from "../geometry/bitGrid";
import type { GridFrame } from "../geometry/gridFrame";
import { traceOutlines } from "../geometry/outlines";
import { ball } from "../geometry/shapes";
import type { WallAxis } from "../walls/wallAxis";

type WallLine = Readonly<Pick<WallAxis, "start" | "end" | "thickness">>;

const MAX_CELLS = 4_000_000;
/** Square metres. */
const MIN_AREA = 4;

/**
 * The outline, along their outer faces, of walls that don't close into a loop; null when they enclose no building.
 * A morphological closing: each wall is fattened by `closing` metres, which bridges gaps of up to twice as much, and
 * what is then enclosed shrinks back from the outside. Courtyards stay filled.
 */
export function closedFootprint(walls: readonly WallLine[], closing = 1.6, cell = 0.1): Ring | null {
  const long = walls.filter((wall) => dist(wall.start, wall.end) > 0.05);
  if (long.length < 3) return null;
  const frame = frameRound(long, closing + 1, cell);
  const { x0, y0, width, height } = frame;
  if (width * height > MAX_CELLS || width < 3 || height < 3) return null;

  const fat = fatten(long, closing, frame);
  // The margin keeps the first cell free, so the first free area is the outside.
  const [outside] = areasOf(fat.inverted());
  const disk = ball(Math.hypot, (distance) => distance * cell <= closing);
  const inside = gridOf(outside, frame).dilate(disk).inverted();
  const areas = areasOf(inside);
  const size = Math.max(0, ...areas.map((area) => area.size));
  if (size * cell * cell < MIN_AREA) return null;
  const building = areas.find((area) => area.size === size) as Area;
  const [outline] = traceOutlines(gridOf(building, frame));
  const ring = simplify(
    everyCorner(outline).map(([x, y]): Point => [x0 + x * cell, y0 + y * cell]),
    0.12,
  );
  return ring.length < 3 ? null : ccw(ring);
}

function frameRound(walls: readonly WallLine[], margin: number, cell: number): GridFrame {
  const box = bboxOfPoints(walls.flatMap((wall) => [wall.start, wall.end])) as BBox;
  return {
    x0: box.minX - margin,
    y0: box.minY - margin,
    cell,
    width: Math.ceil((box.maxX - box.minX + 2 * margin) / cell),
    height: Math.ceil((box.maxY - box.minY + 2 * margin) / cell),
  };
}

/** Sets the cells whose centres lie within half a wall's thickness and `closing` of its axis. */
function fatten(walls: readonly WallLine[], closing: number, { x0, y0, cell, width, height }: GridFrame): BitGrid {
  const fat = new BitGrid(width, height);
  for (const { start, end, thickness } of walls) {
    const reach = thickness / 2 + closing;
    const firstColumn = Math.max(0, Math.floor((Math.min(start[0], end[0]) - reach - x0) / cell));
    const lastColumn = Math.min(width - 1, Math.floor((Math.max(start[0], end[0]) + reach - x0) / cell));
    const firstRow = Math.max(0, Math.floor((Math.min(start[1], end[1]) - reach - y0) / cell));
    const lastRow = Math.min(height - 1, Math.floor((Math.max(start[1], end[1]) + reach - y0) / cell));
    for (let row = firstRow; row <= lastRow; row++) {
      const isFat = (column: number) =>
        distPointSeg([x0 + (column + 0.5) * cell, y0 + (row + 0.5) * cell], start, end) <= reach;
      // What lies between two such cells of a row is fat, too.
      let from = firstColumn;
      while (from <= lastColumn && !isFat(from)) from++;
      let last = lastColumn;
      while (last > from && !isFat(last)) last--;
      if (from <= last) fat.fill({ y: row, from, to: last + 1 });
    }
  }
  return fat;
}

function gridOf(area: Area, { width, height }: GridFrame): BitGrid {
  const grid = new BitGrid(width, height);
  for (const run of area.runs) grid.fill(run);
  return grid;
}

/** Also the corners that an outline passes straight on. */
function everyCorner(outline: Ring): Ring {
  return outline.flatMap(([x, y], i) => {
    const [nextX, nextY] = outline[(i + 1) % outline.length];
    const steps = Math.abs(nextX - x) + Math.abs(nextY - y);
    return Array.from(
      { length: steps },
      (_, k): Point => [x + ((nextX - x) * k) / steps, y + ((nextY - y) * k) / steps],
    );
  });
}

/** Leaves out what lies within `tolerance` of the straight edges between the points that stay. */
export function simplify(ring: Ring, tolerance: number): Ring {
  if (ring.length < 5) return ring;
  const [a, b] = farthestApart(ring);
  const there = simplifyChain(ring.slice(a, b + 1), tolerance);
  const back = simplifyChain([...ring.slice(b), ...ring.slice(0, a + 1)], tolerance);
  return [...there.slice(0, -1), ...back.slice(0, -1)];
}

/** Good enough as anchors: of a long ring only some 64 points are compared with all later ones. */
function farthestApart(ring: Ring): [number, number] {
  let best: [number, number] = [0, 1];
  let longest = -1;
  const stride = Math.max(1, Math.floor(ring.length / 64));
  for (let i = 0; i < ring.length; i += stride) {
    for (let j = i + 1; j < ring.length; j++) {
      const distance = dist(ring[i], ring[j]);
      if (distance <= longest) continue;
      longest = distance;
      best = [i, j];
    }
  }
  return best;
}

function simplifyChain(chain: Ring, tolerance: number): Ring {
  const first = chain[0];
  const last = chain[chain.length - 1];
  let farthest = 0;
  let largest = tolerance;
  for (let i = 1; i < chain.length - 1; i++) {
    const distance = distPointSeg(chain[i], first, last);
    if (distance <= largest) continue;
    largest = distance;
    farthest = i;
  }
  if (farthest === 0) return [first, last];
  const before = simplifyChain(chain.slice(0, farthest + 1), tolerance);
  return [...before, ...simplifyChain(chain.slice(farthest), tolerance).slice(1)];
}
