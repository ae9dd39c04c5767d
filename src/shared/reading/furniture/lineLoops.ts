import type { Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";

/** Metres between ends that meet. */
const MEET = 0.02;
const LONGEST_LOOP = 64;

/** Closed figures that were drawn as single lines: the places of their lines, and their corners. */
export function lineLoops(lines: readonly Segment[]): { lines: number[]; ring: Point[] }[] {
  const ends = new EndIndex(lines);
  const used = new Set<number>();
  const loops: { lines: number[]; ring: Point[] }[] = [];
  lines.forEach(({ a, b }, first) => {
    if (used.has(first)) return;
    const walked = [first];
    const path = [a, b];
    while (walked.length <= LONGEST_LOOP) {
      const tip = path[path.length - 1];
      if (path.length > 3 && dist(tip, a) <= MEET) {
        path.pop();
        for (const line of walked) used.add(line);
        loops.push({ lines: walked, ring: path });
        return;
      }
      // At a fork nothing tells which way the figure goes.
      const next = ends.at(tip).filter((line) => !walked.includes(line) && !used.has(line));
      if (next.length !== 1) return;
      walked.push(next[0]);
      const line = lines[next[0]];
      path.push(dist(line.a, tip) <= dist(line.b, tip) ? line.b : line.a);
    }
  });
  return loops;
}

/** Finds lines by their ends. */
class EndIndex {
  private readonly cells = new Map<number, number[]>();

  constructor(private readonly lines: readonly Segment[]) {
    lines.forEach(({ a, b }, i) => {
      for (const key of new Set([keyOf(a), keyOf(b)])) {
        const cell = this.cells.get(key);
        if (cell) cell.push(i);
        else this.cells.set(key, [i]);
      }
    });
  }

  at(p: Point): number[] {
    const found = new Set<number>();
    for (let dx = -1; dx <= 1; dx++) {
      for (let dy = -1; dy <= 1; dy++) {
        for (const i of this.cells.get(keyOf(p, dx, dy)) ?? []) {
          const { a, b } = this.lines[i];
          if (dist(a, p) <= MEET || dist(b, p) <= MEET) found.add(i);
        }
      }
    }
    return [...found];
  }
}

const keyOf = ([x, y]: Point, dx = 0, dy = 0): number => cellKey(Math.floor(x / MEET) + dx, Math.floor(y / MEET) + dy);

/** One number for a cell, for grids of up to 67 million columns. */
export const cellKey = (column: number, row: number): number => column * 2 ** 26 + row;
