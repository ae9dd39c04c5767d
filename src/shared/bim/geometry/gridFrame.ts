import type { BBox } from "../../geometry/box";

/** Where a grid of square cells lies: the corner (x, y) of its cells is the point (x0 + x·cell, y0 + y·cell). */
export interface GridFrame {
  x0: number;
  y0: number;
  cell: number;
  width: number;
  height: number;
}

/**
 * Something narrower counts for so many cells: beside a line that leads to a damaged point far away, its rows alone
 * would fill the memory.
 */
const NARROWEST = 100;

/** Lays a grid over a box grown by `margin`. Cells grow until there are no more than `maxCells` of them. */
export function fitGrid(box: BBox, margin: number, startCell: number, maxCells: number): GridFrame {
  const width = box.maxX - box.minX + 2 * margin;
  const height = box.maxY - box.minY + 2 * margin;
  let cell = startCell;
  while (Math.max(NARROWEST, width / cell) * Math.max(NARROWEST, height / cell) > maxCells) cell *= 1.25;
  return {
    x0: box.minX - margin,
    y0: box.minY - margin,
    cell,
    width: Math.ceil(width / cell) + 1,
    height: Math.ceil(height / cell) + 1,
  };
}
