import type { Ring } from "../../geometry/polygon";
import type { Segment } from "../../geometry/segment";
import { ascend } from "./ascend";
import type { BitGrid, Run } from "./bitGrid";
import type { GridFrame } from "./gridFrame";

/** Sets the cells that lines run through. Half a cell a step leaves no hole. */
export function drawLines(grid: BitGrid, lines: readonly Segment[], { x0, y0, cell, width, height }: GridFrame): void {
  for (const { a, b } of lines) {
    const ax = (a[0] - x0) / cell;
    const ay = (a[1] - y0) / cell;
    const dx = (b[0] - x0) / cell - ax;
    const dy = (b[1] - y0) / cell - ay;
    const steps = Math.ceil(2 * Math.max(Math.abs(dx), Math.abs(dy))) + 1;
    // A damaged line may end beyond the moon.
    const first = Math.floor(steps * Math.max(0, entry(ax, dx, width), entry(ay, dy, height)));
    const last = Math.ceil(steps * Math.min(1, exit(ax, dx, width), exit(ay, dy, height)));
    for (let step = 0; step <= last - first; step++) {
      const i = first + step;
      const x = Math.round(ax + (dx * i) / steps);
      const y = Math.round(ay + (dy * i) / steps);
      if (x >= 0 && y >= 0 && x < width && y < height) grid.set(x, y);
    }
  }
}

/** Where on its way a line comes to the cells of a row, and where it leaves them: from 0, its start, to 1, its end. */
const entry = (start: number, way: number, cells: number): number =>
  way === 0 ? 0 : ((way > 0 ? -1 : cells) - start) / way;
const exit = (start: number, way: number, cells: number): number =>
  way === 0 ? 1 : ((way > 0 ? cells : -1) - start) / way;

/** Of a cell: what lies on its corner belongs to it. */
const NOISE = 0.001;

/** The cells whose corners lie in a ring, row by row. */
export function ringRuns(ring: Ring, { x0, y0, cell, width, height }: GridFrame): Run[] {
  const xs = ring.map(([x]) => (x - x0) / cell);
  const ys = ring.map(([, y]) => (y - y0) / cell);
  const first = Math.max(0, Math.ceil(Math.min(...ys) - NOISE));
  const last = Math.min(height - 1, Math.floor(Math.max(...ys) + NOISE));
  const runs: Run[] = [];
  const hits: number[] = [];
  for (let y = first; y <= last; y++) {
    const at = y + 1e-6;
    hits.length = 0;
    for (let i = 0; i < xs.length; i++) {
      const next = i + 1 < xs.length ? i + 1 : 0;
      if (ys[i] <= at === ys[next] <= at) continue;
      hits.push(xs[i] + ((xs[next] - xs[i]) * (at - ys[i])) / (ys[next] - ys[i]));
    }
    ascend(hits);
    for (let i = 0; i + 1 < hits.length; i += 2) {
      const from = Math.max(0, Math.ceil(hits[i] - NOISE));
      const to = Math.min(width, Math.floor(hits[i + 1] + NOISE) + 1);
      if (to > from) runs.push({ y, from, to });
    }
  }
  return runs;
}
