import { type BBox, bboxGrown } from "../geometry/box";

/** Nodes from (minX, minY) on, `cellSize` apart, that cover the box. */
export interface Grid extends BBox {
  cellSize: number;
  cols: number;
  rows: number;
}

/** A larger grid makes the project's file heavy. */
const MOST_NODES = 100_000;
/** Coarser cells would let the ground rise through the edge of a floor. */
const WIDEST_AT_HOUSE = 1;

/** `cells`: how many along the longer side, as long as they are 0.5 to 5 m wide. */
export function gridOver(
  extent: BBox,
  { margin, cells, hasHouse }: { margin: number; cells: number; hasHouse: boolean },
): Grid {
  const box = bboxGrown(extent, margin);
  const width = box.maxX - box.minX;
  const height = box.maxY - box.minY;
  const usual = Math.min(hasHouse ? WIDEST_AT_HOUSE : 5, Math.max(0.5, Math.max(width, height) / cells));
  const cellSize = Math.max(usual, Math.sqrt((width * height) / MOST_NODES));
  const nodes = (length: number) => Math.max(2, Math.ceil(length / cellSize) + 1);
  return { ...box, cellSize, cols: nodes(width), rows: nodes(height) };
}
