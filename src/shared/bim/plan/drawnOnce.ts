import type { Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";

/** Lines that lie on top of each other say nothing more, and a block in a block can make thousands of one. */
export function drawnOnce<Line extends Segment>(lines: readonly Line[], kindOf = (_: Line) => ""): Line[] {
  const known = new Map<number, Line[]>();
  return lines.filter((line) => {
    const key = placeKey(line);
    const near = known.get(key);
    if (!near) known.set(key, [line]);
    else if (near.some((other) => liesOn(line, other) && kindOf(line) === kindOf(other))) return false;
    else near.push(line);
    return true;
  });
}

/** Lines in one place share a small whole number, whichever way they run: text of their ends takes far longer. */
const placeKey = ({ a, b }: Segment): number => (12_497 * (a[0] + b[0]) + 15_683_119 * (a[1] + b[1])) & 0x3fffffff;

const liesOn = ({ a, b }: Segment, other: Segment): boolean =>
  (isSame(a, other.a) && isSame(b, other.b)) || (isSame(a, other.b) && isSame(b, other.a));

const isSame = (p: Readonly<Point>, q: Readonly<Point>): boolean => p[0] === q[0] && p[1] === q[1];

/** In no plan do so many lines run through half a metre: they are a hatch, a logo or a damage. */
const CROWD = 400;
const CELL = 0.5;
/** A longer line is looked at in so many places only, metres apart. */
const MOST_PLACES = 200;

/** The lines (metres) without those that stand in a crowd: looking for walls compares each with all around it. */
export function withoutCrowds<Line extends Segment>(lines: Line[]): Line[] {
  const crowds = crowdsOf(lines);
  if (!crowds) return lines;
  // Many are a crowd only since they lie on one another.
  const once = drawnOnce(lines);
  const isCrowded = once.length < lines.length ? crowdsOf(once) : crowds;
  // A wall runs past a tiled floor or a basin, and out of their crowd.
  return isCrowded
    ? once.filter((line) => ALONG.filter((share) => isCrowded(line, share)).length < MOST_CROWDED)
    : once;
}

const ALONG = [0, 0.25, 0.5, 0.75, 1];
const MOST_CROWDED = 4;

/** Tells whether a line stands in a crowd at that share of its length; null without any crowd. */
function crowdsOf(lines: readonly Segment[]): ((line: Segment, share: number) => boolean) | null {
  if (lines.length < CROWD) return null;
  const counts = new Map<number, number>();
  let most = 0;
  for (const line of lines) {
    const places = Math.max(1, Math.min(MOST_PLACES, Math.ceil(dist(line.a, line.b) / CELL)));
    for (let i = 0; i <= places; i++) {
      const cell = cellAt(line, i / places);
      const count = (counts.get(cell) ?? 0) + 1;
      counts.set(cell, count);
      if (count > most) most = count;
    }
  }
  return most < CROWD ? null : (line, share) => (counts.get(cellAt(line, share)) ?? 0) >= CROWD;
}

/** Cells that lie a multiple of 16 km apart count as one: small whole numbers are found fastest. */
const cellAt = ({ a, b }: Segment, share: number): number =>
  cellOf(a[0] + share * (b[0] - a[0])) * 0x8000 + cellOf(a[1] + share * (b[1] - a[1]));

const cellOf = (metres: number): number => Math.floor(metres / CELL) & 0x7fff;
