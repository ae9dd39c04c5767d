import { DisjointSets } from "../../bim/geometry/disjointSets";
import type { Segment } from "../../geometry/segment";
import { dist } from "../../geometry/vector";
import { cellKey } from "./lineLoops";

/** Metres. Strokes in one cell or in neighbouring ones belong together. */
const CELL = 0.06;
const SAMPLE_STEP = 0.042;

/** Groups strokes that nearly touch, as places in the list. */
export function strokeClusters(items: readonly (readonly Segment[])[]): number[][] {
  const sets = new DisjointSets(items.length);
  // All items in one cell are one group, so a cell needs to know only one of them.
  const cells = new Map<number, number>();
  items.forEach((segs, i) => {
    const own: number[] = [];
    for (const { a, b } of segs) {
      const steps = Math.max(1, Math.ceil(dist(a, b) / SAMPLE_STEP));
      for (let k = 0; k <= steps; k++) {
        const column = Math.floor((a[0] + ((b[0] - a[0]) * k) / steps) / CELL);
        const row = Math.floor((a[1] + ((b[1] - a[1]) * k) / steps) / CELL);
        for (let dx = -1; dx <= 1; dx++) {
          for (let dy = -1; dy <= 1; dy++) {
            const other = cells.get(cellKey(column + dx, row + dy));
            if (other !== undefined) sets.join(other, i);
          }
        }
        own.push(cellKey(column, row));
      }
    }
    for (const key of own) cells.set(key, i);
  });
  return sets.groups();
}
