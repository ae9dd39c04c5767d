import { angleDiff, distPointSeg, type Segment, segAngle } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";

/** Two lines that face each other at the distance of a wall's faces, with nothing nearer beside either of them. */
export interface Strip extends Segment {
  thickness: number;
  length: number;
  /** The faces, as places in the list of lines. */
  faces: [number, number];
}

const THINNEST = 0.04;
/** Metres. Two bricks with their joint. */
export const THICKEST = 0.52;
/** Metres over which two lines must face each other. */
const SHORTEST = 0.25;

/** What lies more densely is a hatch: so many lines are looked at for the other face of one, and so many pairs compared. */
const MOST_LOOKED_AT = 2000;
const MOST_BESIDE = 1000;

interface Item {
  line: number;
  offset: number;
  from: number;
  to: number;
}

interface Pair {
  low: Item;
  high: Item;
  from: number;
  to: number;
  gap: number;
}

/** All strips among lines (metres). */
export function wallStrips(lines: readonly Segment[]): Strip[] {
  return bundlesOf(lines).flatMap((bundle) => stripsOf(lines, bundle));
}

/** Radians. The faces of a wall are seldom drawn quite parallel. */
const ASKEW = Math.PI / 180;

/** The places of lines that run alike, the longest first: it knows their direction best. */
function bundlesOf(lines: readonly Segment[]): number[][] {
  const long = [...lines.keys()].filter((i) => length(lines[i]) >= SHORTEST);
  const bundles: { angle: number; places: number[] }[] = [];
  for (const i of long.sort((p, q) => length(lines[q]) - length(lines[p]))) {
    const angle = segAngle(lines[i]);
    const bundle = bundles.find((other) => angleDiff(other.angle, angle) < ASKEW);
    if (bundle) bundle.places.push(i);
    else bundles.push({ angle, places: [i] });
  }
  return bundles.map(({ places }) => places);
}

function stripsOf(lines: readonly Segment[], bundle: readonly number[]): Strip[] {
  // Near their own place, so that a drawing in survey coordinates loses no digits.
  const [longest] = bundle;
  const [x0, y0] = lines[longest].a;
  const angle = segAngle(lines[longest]);
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const items = bundle.map((line): Item => {
    const [p, q] = [lines[line].a, lines[line].b].map(([x, y]) => (x - x0) * cos + (y - y0) * sin);
    const { a, b } = lines[line];
    const offset = ((a[1] + b[1] - 2 * y0) * cos - (a[0] + b[0] - 2 * x0) * sin) / 2;
    return { line, offset, from: Math.min(p, q), to: Math.max(p, q) };
  });
  items.sort((p, q) => p.offset - q.offset);
  // Thousands of lines may lie on one another: those too near for a wall's other face are never looked at.
  let above = 0;
  const pairs = items.flatMap((low, i) => {
    while (above < items.length && items[above].offset - low.offset < THINNEST) above++;
    return pairsAbove(items, i, above);
  });
  const beside = new Map<Item, Pair[]>();
  for (const pair of pairs) {
    for (const item of [pair.low, pair.high]) {
      const own = beside.get(item);
      if (!own) beside.set(item, [pair]);
      else if (own.length < MOST_BESIDE) own.push(pair);
    }
  }
  /** Plaster, a sill or a footing just beside its face hides no wall. */
  const hides = (other: Pair, pair: Pair) =>
    (other.gap >= THINNEST_WALL || pair.gap < THINNEST_WALL) &&
    other.gap < pair.gap - 0.02 &&
    overlap(pair, other) > 0.5 * (pair.to - pair.from);
  const isNearest = (pair: Pair) =>
    [pair.low, pair.high].every((item) => !beside.get(item)?.some((other) => hides(other, pair)));
  /** The strip on a line's other side, when it is as wide. */
  const next = (pair: Pair, item: Item) =>
    beside
      .get(item)
      ?.find(
        (other) =>
          (item === pair.high ? other.low : other.high) === item &&
          Math.abs(other.gap - pair.gap) < 0.03 &&
          overlap(pair, other) > 0.5 * (pair.to - pair.from),
      );
  /** Treads, tiles and sidings follow each other at one distance. */
  const isInRow = (pair: Pair) => {
    const above = next(pair, pair.high);
    const below = next(pair, pair.low);
    return Boolean((above && (below || next(above, above.high))) || (below && next(below, below.low)));
  };
  return pairs
    .filter((pair) => isNearest(pair) && !isInRow(pair))
    .map(({ low, high, from, to, gap }) => {
      const offset = (low.offset + high.offset) / 2;
      const at = (t: number): Point => [x0 + t * cos - offset * sin, y0 + t * sin + offset * cos];
      return { a: at(from), b: at(to), thickness: gap, length: to - from, faces: [low.line, high.line] };
    });
}

const length = ({ a, b }: Segment) => dist(a, b);

const overlap = (p: { from: number; to: number }, q: { from: number; to: number }) =>
  Math.min(p.to, q.to) - Math.max(p.from, q.from);

/** What a line sees first on its upper side, piece by piece, from the first one on that is far enough from it. */
function pairsAbove(items: readonly Item[], i: number, above: number): Pair[] {
  const low = items[i];
  const pairs: Pair[] = [];
  let open: { from: number; to: number }[] = [{ from: low.from, to: low.to }];
  const last = Math.min(items.length, above + MOST_LOOKED_AT);
  for (let j = above; j < last && open.length > 0; j++) {
    const high = items[j];
    const gap = high.offset - low.offset;
    if (gap > THICKEST) break;
    const left: typeof open = [];
    for (const free of open) {
      const from = Math.max(free.from, high.from);
      const to = Math.min(free.to, high.to);
      if (to - from < SHORTEST) {
        left.push(free);
        continue;
      }
      pairs.push({ low, high, from, to, gap });
      if (from - free.from >= SHORTEST) left.push({ from: free.from, to: from });
      if (free.to - to >= SHORTEST) left.push({ from: to, to: free.to });
    }
    open = left;
  }
  return pairs;
}

/** Strips that hang together: they meet, or go on in line beyond an opening. */
export function networks(
  strips: readonly Strip[],
  areLinked = (p: Strip, q: Strip) => meets(p, q) || goesOn(p, q),
): Strip[][] {
  const parent = strips.map((_, i) => i);
  const root = (i: number): number => {
    while (parent[i] !== i) {
      parent[i] = parent[parent[i]];
      i = parent[i];
    }
    return i;
  };
  const places = new Map(strips.map((strip, i) => [strip, i]));
  const near = findByPlace(strips, ({ a, b }) => boxOfLine(a, b));
  strips.forEach((strip, i) => {
    for (const other of near(boxOfLine(strip.a, strip.b), WIDEST_OPENING)) {
      const j = places.get(other) ?? i;
      if (j <= i || root(i) === root(j)) continue;
      if (areLinked(strip, other)) parent[root(j)] = root(i);
    }
  });
  const groups = new Map<number, Strip[]>();
  strips.forEach((strip, i) => {
    const group = groups.get(root(i));
    if (group) group.push(strip);
    else groups.set(root(i), [strip]);
  });
  return [...groups.values()];
}

export const WIDEST_OPENING = 3;

const meets = (p: Strip, q: Strip): boolean => {
  const reach = (p.thickness + q.thickness) / 2 + 0.08;
  return [p.a, p.b].some((end) => distToStrip(end, q) < reach) || [q.a, q.b].some((end) => distToStrip(end, p) < reach);
};

export const distToStrip = (p: Point, { a, b }: Strip): number => distPointSeg(p, a, b);

export function goesOn(p: Strip, q: Strip): boolean {
  if (Math.abs(p.thickness - q.thickness) > 0.06) return false;
  const u: Point = [(p.b[0] - p.a[0]) / p.length, (p.b[1] - p.a[1]) / p.length];
  const aside = (r: Point) => Math.abs((r[0] - p.a[0]) * u[1] - (r[1] - p.a[1]) * u[0]);
  return aside(q.a) < 0.06 && aside(q.b) < 0.06;
}

export const stripsLength = (strips: readonly Strip[]): number => strips.reduce((sum, { length }) => sum + length, 0);

/** Thinner ones are panes, boards and frames. */
export const THINNEST_WALL = 0.07;

/** A test for the few thicknesses that most of a plan's walls share. */
export function commonThicknesses(strips: readonly Strip[]): (strip: Strip) => boolean {
  const lengths = new Map<number, number>();
  const walls = strips.filter(({ thickness }) => thickness >= THINNEST_WALL);
  for (const { thickness, length } of walls) {
    const centimetres = Math.round(thickness * 100);
    lengths.set(centimetres, (lengths.get(centimetres) ?? 0) + length);
  }
  const around = (centimetres: number) =>
    [-1, 0, 1].reduce((sum, step) => sum + (lengths.get(centimetres + step) ?? 0), 0);
  const least = 0.05 * stripsLength(walls);
  return ({ thickness }) => thickness >= THINNEST_WALL && around(Math.round(thickness * 100)) >= least;
}
