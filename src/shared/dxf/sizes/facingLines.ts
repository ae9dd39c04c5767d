import { perRecord } from "../../perRecord";
import { type Drawn, placements, type StraightLine, straightLines } from "./placements";

/** Two parallel lines, in drawing units. */
export interface FacingLines {
  gap: number;
  /** Over which they face each other. */
  length: number;
}

/** Only the longest lines are asked for their partner, which is one of some more. */
const ASKED = 400;
const PARTNERS = 5 * ASKED;

interface Item {
  offset: number;
  from: number;
  to: number;
  /** By length, the longest first. */
  rank: number;
}

/** The nearest parallel line of each long one that it faces for a good part: in a plan mostly the faces of walls. */
export const facingLines = perRecord((drawn: Drawn): FacingLines[] => {
  const bundles = new Map<number, Item[]>();
  longestLines(drawn).forEach((line, rank) => {
    const { direction, ...item } = placeOf(line);
    const bundle = bundles.get(direction);
    if (bundle) bundle.push({ ...item, rank });
    else bundles.set(direction, [{ ...item, rank }]);
  });
  return [...bundles.values()].flatMap((bundle) => {
    bundle.sort((p, q) => p.offset - q.offset);
    return bundle.flatMap((item, i) => (item.rank < ASKED ? nearest(bundle, i) : []));
  });
});

function longestLines(drawn: Drawn): StraightLine[] {
  const lines = placements(drawn).flatMap(({ entities, counts }) =>
    [...counts.keys()].map((factor) => ({ factor, own: straightLines(entities) })),
  );
  const lengths = lines.flatMap(({ factor, own }) => own.map(({ length }) => length * factor));
  const shortest = Float64Array.from(lengths).sort()[Math.max(0, lengths.length - PARTNERS)];
  return lines
    .flatMap(({ factor, own }) =>
      own.flatMap(({ a, b, length }): StraightLine[] =>
        length * factor < shortest
          ? []
          : [{ a: [a[0] * factor, a[1] * factor], b: [b[0] * factor, b[1] * factor], length: length * factor }],
      ),
    )
    .sort((p, q) => q.length - p.length);
}

/** Directions are steps of a third of a degree; seen along them a line has an offset and two ends. */
function placeOf({ a, b }: StraightLine): { direction: number } & Omit<Item, "rank"> {
  let angle = Math.atan2(b[1] - a[1], b[0] - a[0]);
  if (angle < -1e-3) angle += Math.PI;
  if (angle > Math.PI - 1e-3) angle -= Math.PI;
  const direction = Math.round(angle * 180);
  const [cos, sin] = [Math.cos(direction / 180), Math.sin(direction / 180)];
  const [p, q] = [a, b].map(([x, y]) => x * cos + y * sin);
  const offset = ((a[1] + b[1]) * cos - (a[0] + b[0]) * sin) / 2;
  return { direction, offset, from: Math.min(p, q), to: Math.max(p, q) };
}

function nearest(bundle: readonly Item[], place: number): FacingLines[] {
  const item = bundle[place];
  const length = item.to - item.from;
  let found: FacingLines | null = null;
  for (const step of [1, -1]) {
    for (let i = place + step; i >= 0 && i < bundle.length; i += step) {
      const other = bundle[i];
      const gap = Math.abs(other.offset - item.offset);
      // Lines farther apart than half their length never face each other for long enough.
      if (2 * gap > length || (found && gap >= found.gap)) break;
      const common = Math.min(item.to, other.to) - Math.max(item.from, other.from);
      // The same line drawn twice, or two that only pass each other.
      const isSame = gap < 1e-4 * length;
      if (isSame || common < 0.5 * Math.min(length, other.to - other.from) || common < 2 * gap) continue;
      found = { gap, length: common };
      break;
    }
  }
  return found ? [found] : [];
}

/** Half of the lines, by their length, face each other at this distance at most. */
export function typicalGap(pairs: readonly FacingLines[]): number {
  let rest = pairs.reduce((sum, { length }) => sum + length, 0) / 2;
  for (const { gap, length } of pairs.toSorted((p, q) => p.gap - q.gap)) {
    rest -= length;
    if (rest <= 0) return gap;
  }
  return 0;
}
