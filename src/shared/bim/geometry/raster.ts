import type { BBox } from "../../geometry/box";
import { DisjointSets } from "./disjointSets";

/**
 * Work on areas instead of lines. A grid is a flat array of bytes, 0 or 1, row by row from the lowest y;
 * cell (x, y) is grid[y * width + x].
 */

/** Where a grid lies: its corner (x, y) is the point (x0 + x·cell, y0 + y·cell). */
export interface GridFrame {
  x0: number;
  y0: number;
  cell: number;
  width: number;
  height: number;
}

/** Lays a grid over a box grown by `margin`. Cells grow until there are no more than `maxCells` of them. */
export function fitGrid(box: BBox, margin: number, startCell: number, maxCells: number): GridFrame {
  const width = box.maxX - box.minX + 2 * margin;
  const height = box.maxY - box.minY + 2 * margin;
  let cell = startCell;
  while ((width / cell) * (height / cell) > maxCells) cell *= 1.25;
  return {
    x0: box.minX - margin,
    y0: box.minY - margin,
    cell,
    width: Math.ceil(width / cell) + 1,
    height: Math.ceil(height / cell) + 1,
  };
}

/** Sets every cell that has a set cell within r cells in both x and y. */
export const dilate = (grid: Uint8Array, width: number, height: number, r: number): Uint8Array<ArrayBuffer> =>
  spread(grid, width, height, r, 1);

/** Clears every cell that has a clear cell within r cells in both x and y; beyond the grid all counts as set. */
export const erode = (grid: Uint8Array, width: number, height: number, r: number): Uint8Array<ArrayBuffer> =>
  spread(grid, width, height, r, 0);

/**
 * Removes what is narrower than about 2r + 1 cells, whichever way it runs: the window is an octagon. Under a square one
 * a wall drawn at 45° would have to be half as thick again as one along the axes.
 */
export function open(grid: Uint8Array, width: number, height: number, r: number): Uint8Array<ArrayBuffer> {
  const square = Math.round(r * (Math.SQRT2 - 1));
  let result = erode(grid, width, height, square);
  for (let i = square; i < r; i++) result = spreadToSides(result, width, height, 0);
  for (let i = square; i < r; i++) result = spreadToSides(result, width, height, 1);
  return dilate(result, width, height, square);
}

/** Gives `value` to every cell that has it on one of its four sides. */
function spreadToSides(grid: Uint8Array, width: number, height: number, value: 0 | 1): Uint8Array<ArrayBuffer> {
  const result = new Uint8Array(grid);
  for (let y = 0; y < height; y++) {
    for (let x = 0, i = y * width; x < width; x++, i++) {
      if (grid[i] !== value) continue;
      if (x > 0) result[i - 1] = value;
      if (x < width - 1) result[i + 1] = value;
      if (y > 0) result[i - width] = value;
      if (y < height - 1) result[i + width] = value;
    }
  }
  return result;
}

/**
 * Gives `value` to every cell within r of one that has it: first along the columns, then along the rows. Only the rim
 * of an area has something to spread, so the cost hardly depends on r.
 */
function spread(grid: Uint8Array, width: number, height: number, r: number, value: 0 | 1): Uint8Array<ArrayBuffer> {
  const result = new Uint8Array(grid);
  if (r <= 0) return result;
  spreadColumns(grid, result, width, height, r, value);
  spreadRows(result, width, height, r, value);
  return result;
}

function spreadColumns(
  grid: Uint8Array,
  result: Uint8Array,
  width: number,
  height: number,
  r: number,
  value: 0 | 1,
): void {
  const size = width * height;
  const reach = r * width;
  for (let i = 0; i < size; i++) {
    if (grid[i] !== value) continue;
    if (i + width < size && grid[i + width] !== value) {
      for (let k = i + width; k <= i + reach && k < size; k += width) result[k] = value;
    }
    if (i >= width && grid[i - width] !== value) {
      for (let k = i - width; k >= i - reach && k >= 0; k -= width) result[k] = value;
    }
  }
}

/** In place: cells behind x are filled when a cell with the value comes, cells ahead as the walk reaches them. */
function spreadRows(grid: Uint8Array, width: number, height: number, r: number, value: 0 | 1): void {
  for (let y = 0; y < height; y++) {
    const row = y * width;
    let last = -r - 1;
    for (let x = 0; x < width; x++) {
      if (grid[row + x] === value) {
        for (let k = Math.max(0, x - r, last + r + 1); k < x; k++) grid[row + k] = value;
        last = x;
      } else if (x - last <= r) {
        grid[row + x] = value;
      }
    }
  }
}

/**
 * Numbers the areas of cells equal to `value`, joined side by side, from 1 in the order of their first cells;
 * all other cells are 0.
 */
export function label(
  grid: Uint8Array,
  width: number,
  height: number,
  value: 0 | 1,
): { labels: Int32Array<ArrayBuffer>; count: number } {
  const runs = findRuns(grid, width, height, value);
  const areas = new DisjointSets(runs.length);
  let below = 0;
  runs.forEach(({ start, end }, i) => {
    while (runs[below].end <= start - width) below++;
    for (let j = below; runs[j].start < end - width; j++) areas.join(i, j);
  });
  const labels = new Int32Array(width * height);
  const numbers: number[] = [];
  let count = 0;
  runs.forEach(({ start, end }, i) => {
    const first = areas.lowest(i);
    numbers[i] = first === i ? ++count : numbers[first];
    labels.fill(numbers[i], start, end);
  });
  return { labels, count };
}

/** Neighbouring cells of a row; `end` is the first index after them. */
interface Run {
  start: number;
  end: number;
}

function findRuns(grid: Uint8Array, width: number, height: number, value: 0 | 1): Run[] {
  const runs: Run[] = [];
  for (let y = 0; y < height; y++) {
    const rowEnd = (y + 1) * width;
    for (let i = y * width; i < rowEnd; i++) {
      if (grid[i] !== value) continue;
      const start = i;
      while (i < rowEnd && grid[i] === value) i++;
      runs.push({ start, end: i });
    }
  }
  return runs;
}

/**
 * How far each set cell lies from the nearest clear one, in cells, along rows, columns and diagonals. Beyond the grid
 * all counts as clear.
 */
export function distanceTransform(mask: Uint8Array, width: number, height: number): Float32Array<ArrayBuffer> {
  const distances = new Float32Array(width * height);
  // A set cell on the rim is 1 away from the outside whatever else is near: only the cells within need the passes.
  for (let i = 0; i < width; i++) distances[i] = mask[i];
  for (let i = width * (height - 1); i < width * height; i++) distances[i] = mask[i];
  for (let y = 1; y < height - 1; y++) {
    const last = (y + 1) * width - 1;
    distances[y * width] = mask[y * width];
    distances[last] = mask[last];
    for (let i = y * width + 1; i < last; i++) {
      if (mask[i]) distances[i] = wayOver(distances, i - 1, i - width);
    }
  }
  for (let y = height - 2; y > 0; y--) {
    for (let i = (y + 1) * width - 2; i > y * width; i--) {
      if (mask[i]) distances[i] = Math.min(distances[i], wayOver(distances, i + 1, i + width));
    }
  }
  return distances;
}

/** The shortest way to a clear cell over the neighbour in the row and the three in the next row. */
const wayOver = (distances: Float32Array, beside: number, next: number): number =>
  Math.min(
    Math.min(distances[beside], distances[next]) + 1,
    Math.min(distances[next - 1], distances[next + 1]) + Math.SQRT2,
  );
