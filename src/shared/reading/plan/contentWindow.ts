import type { BBox } from "../../geometry/box";
import type { CadGeometry } from "./cadGeometry";

const FEWEST_SEGMENTS = 20;
/** The grid has cells of one metre. */
const MOST_CELLS = 400_000;
/** Metres between the samples of a line. */
const SAMPLE_STEP = 0.4;
/** Metres of linework in a cell of a building. */
const DENSE = 1.6;
/** Cells by which dense ones reach for each other. */
const REACH = 2;
/** A building that takes more of the drawing needs no window. */
const LARGEST_SHARE = 0.75;

/**
 * The part of a plan that holds the building, where the drawing also shows its plot, the street or the neighbours; null
 * when the building fills the drawing.
 */
export function contentWindow(geo: CadGeometry, marginM = 1.5): BBox | null {
  const { segs, widthM, depthM } = geo;
  if (segs.length < FEWEST_SEGMENTS) return null;
  const columns = Math.max(1, Math.ceil(widthM));
  const rows = Math.max(1, Math.ceil(depthM));
  if (columns * rows > MOST_CELLS) return null;
  const lengths = lengthPerCell(geo, columns, rows);
  const patch = heaviestPatch(lengths, columns, rows);
  if (!patch) return null;
  const window = {
    minX: Math.max(0, patch.minX - marginM),
    minY: Math.max(0, patch.minY - marginM),
    maxX: Math.min(widthM, patch.maxX + 1 + marginM),
    maxY: Math.min(depthM, patch.maxY + 1 + marginM),
  };
  const area = (window.maxX - window.minX) * (window.maxY - window.minY);
  return area < LARGEST_SHARE * Math.max(1e-9, widthM * depthM) ? window : null;
}

function lengthPerCell({ segs }: CadGeometry, columns: number, rows: number): Float32Array {
  const lengths = new Float32Array(columns * rows);
  const cellAt = (value: number, count: number) => Math.min(count - 1, Math.max(0, Math.floor(value)));
  for (const { a, b } of segs) {
    const length = Math.hypot(b[0] - a[0], b[1] - a[1]);
    const samples = Math.max(1, Math.ceil(length / SAMPLE_STEP));
    for (let k = 0; k < samples; k++) {
      const t = (k + 0.5) / samples;
      const column = cellAt(a[0] + (b[0] - a[0]) * t, columns);
      const row = cellAt(a[1] + (b[1] - a[1]) * t, rows);
      lengths[row * columns + column] += length / samples;
    }
  }
  return lengths;
}

/** The cells, not metres, that the heaviest patch of dense cells spans. */
function heaviestPatch(lengths: Float32Array, columns: number, rows: number): BBox | null {
  /** 1 near dense cells, 0 elsewhere and where a patch was already counted. */
  const open = new Uint8Array(lengths.length);
  for (let cell = 0; cell < lengths.length; cell++) {
    if (lengths[cell] < DENSE) continue;
    const column = cell % columns;
    const row = (cell - column) / columns;
    for (let y = Math.max(0, row - REACH); y <= Math.min(rows - 1, row + REACH); y++) {
      open.fill(1, y * columns + Math.max(0, column - REACH), y * columns + Math.min(columns, column + REACH + 1));
    }
  }
  let best: BBox | null = null;
  let heaviest = 0;
  const stack: number[] = [];
  const visit = (cell: number) => {
    if (!open[cell]) return;
    open[cell] = 0;
    stack.push(cell);
  };
  for (let start = 0; start < open.length; start++) {
    visit(start);
    let weight = 0;
    const box = { minX: columns, minY: rows, maxX: -1, maxY: -1 };
    while (stack.length > 0) {
      const cell = stack.pop()!;
      const column = cell % columns;
      const row = (cell - column) / columns;
      if (lengths[cell] >= DENSE) {
        weight += lengths[cell];
        box.minX = Math.min(box.minX, column);
        box.minY = Math.min(box.minY, row);
        box.maxX = Math.max(box.maxX, column);
        box.maxY = Math.max(box.maxY, row);
      }
      if (column > 0) visit(cell - 1);
      if (column < columns - 1) visit(cell + 1);
      if (row > 0) visit(cell - columns);
      if (row < rows - 1) visit(cell + columns);
    }
    if (weight > heaviest) {
      heaviest = weight;
      best = box;
    }
  }
  return best;
}
