import type { Segment } from "../../geometry/segment";
import { dist } from "../../geometry/vector";

/** Lines that lie on top of each other say nothing more, and a block in a block can make thousands of one. */
export function drawnOnce<Line extends Segment>(lines: readonly Line[], kindOf = (_: Line) => ""): Line[] {
  const known = new Set<string>();
  return lines.filter((line) => {
    const { a, b } = line;
    const key = `${a[0] < b[0] || (a[0] === b[0] && a[1] < b[1]) ? [a, b] : [b, a]} ${kindOf(line)}`;
    return !known.has(key) && known.add(key);
  });
}

/** In no plan do so many lines run through half a metre: they are a hatch, a logo or a damage. */
const CROWD = 400;
const CELL = 0.5;
/** A longer line is looked at in so many places only, metres apart. */
const MOST_PLACES = 200;

/** The lines (metres) without those that stand in a crowd: looking for walls compares each with all around it. */
export function withoutCrowds<Line extends Segment>(lines: Line[]): Line[] {
  if (lines.length < CROWD) return lines;
  const counts = new Map<number, number>();
  for (const line of lines) {
    const places = Math.min(MOST_PLACES, Math.ceil(dist(line.a, line.b) / CELL));
    for (let i = 0; i <= places; i++) {
      const cell = cellAt(line, i / Math.max(1, places));
      counts.set(cell, (counts.get(cell) ?? 0) + 1);
    }
  }
  const isCrowded = (line: Line) => (share: number) => (counts.get(cellAt(line, share)) ?? 0) >= CROWD;
  // A wall runs past a tiled floor or a basin, and out of their crowd.
  return lines.filter((line) => ALONG.filter(isCrowded(line)).length < MOST_CROWDED);
}

const ALONG = [0, 0.25, 0.5, 0.75, 1];
const MOST_CROWDED = 4;

const cellAt = ({ a, b }: Segment, share: number): number =>
  Math.floor((a[0] + share * (b[0] - a[0])) / CELL) * 2 ** 26 + Math.floor((a[1] + share * (b[1] - a[1])) / CELL);
