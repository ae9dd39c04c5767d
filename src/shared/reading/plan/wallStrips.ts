import { BoxIndex, boxesOfLines, boxOfLine } from "../../bim/geometry/boxIndex";
import type { Stretch } from "../../bim/walls/measures";
import { joinCollinear } from "../../bim/walls/mergeSegments";
import type { Segment } from "../../geometry/segment";
import { dist, norm, sub } from "../../geometry/vector";
import { perRecord } from "../../perRecord";
import type { CadGeometry } from "./cadGeometry";
import {
  along,
  canon,
  clip,
  type Line,
  lat,
  lengthOf,
  parallel,
  pointAt,
  SIN_FACE,
  SIN2,
  stretchOf,
  unionLen,
} from "./lineMath";

/** A straight line of the drawing that may be the face of a wall. */
export interface WallLine extends Segment, Line {
  len: number;
  /** One of a family of evenly spaced lines: a tread, a hatch, a slat. Never a wall's face. */
  pattern: boolean;
}

/** Two lines that face each other like the faces of a wall. `a` and `b` are the ends of its centre line. */
export interface WallStrip extends Segment, Line {
  /** Thickness. */
  t: number;
  len: number;
  /** The faces, as places in the list of lines, the lower first. */
  i: number;
  j: number;
  /** Nothing much is drawn between the faces. */
  solid: boolean;
}

/** All lengths are metres. Blocks below this diagonal are furniture. */
const SMALLEST_PLAN_BLOCK = 4.5;
const SHORTEST_LINE = 0.1;

/** The lines worth pairing: without furniture, pieces of one line joined. */
export function linesOf({ segs }: CadGeometry): WallLine[] {
  const drawn: Segment[] = segs.filter(({ blk }) => blk === undefined || blk >= SMALLEST_PLAN_BLOCK);
  const lines: WallLine[] = [];
  for (const piece of joinCollinear(drawn, (line) => line)) {
    const [a, b] = canon(piece.a, piece.b);
    const len = dist(a, b);
    if (len >= SHORTEST_LINE) lines.push({ a, b, len, d: norm(sub(b, a)), pattern: false });
  }
  return lines;
}

/** Answers, in ascending order, the lines that may come within `cell` metres of a line, itself among them. */
export function gridOf(lines: readonly WallLine[], cell: number): (i: number, reach?: number) => number[] {
  const index = new BoxIndex(boxesOfLines(lines), cell);
  return (i, reach) => index.around(i, reach);
}

/** A family has at least this many lines, this far apart and this much alike. */
const SMALLEST_FAMILY = 4;
const CLOSEST = 0.02;
const WIDEST_STEP = 0.42;
const FAMILY_REACH = 1.35;
/** So many lines alike beside each other are a hatch, however they are spaced. */
const HATCH = 100;

/** Marks the lines of all families and answers how many. */
export function markPatterns(lines: WallLine[], near = gridOf(lines, FAMILY_REACH)): number {
  let marked = 0;
  lines.forEach((line, i) => {
    const offsets = [0];
    for (const j of near(i)) {
      const offset = j === i ? null : offsetInFamily(line, lines[j]);
      if (offset !== null) offsets.push(offset);
    }
    if (offsets.length < HATCH && !isEvenlySpaced(offsets)) return;
    line.pattern = true;
    marked++;
  });
  return marked;
}

/** How far the other line lies from this one; null when it can be none of its family. */
function offsetInFamily(line: WallLine, other: WallLine): number | null {
  if (other.len < 0.75 * line.len || other.len > 1.34 * line.len || !parallel(line.d, other.d, SIN2)) return null;
  const offset = (lat(line, other.a) + lat(line, other.b)) / 2;
  if (Math.abs(offset) > FAMILY_REACH) return null;
  const beside = lengthOf(clip(stretchOf(line, other), 0, line.len));
  return beside >= 0.7 * Math.min(line.len, other.len) ? offset : null;
}

/** Whether the line at offset 0 has neighbours at one distance after another. */
function isEvenlySpaced(offsets: number[]): boolean {
  if (offsets.length < SMALLEST_FAMILY) return false;
  offsets.sort((a, b) => a - b);
  const self = offsets.indexOf(0);
  return [-1, 1].some((side) => {
    const gap = Math.abs(offsets[self + side] - offsets[self]);
    if (!(gap >= CLOSEST && gap <= WIDEST_STEP)) return false;
    const tolerance = Math.max(0.015, 0.1 * gap);
    let members = 1;
    for (const step of [-1, 1]) {
      for (let k = self; Math.abs(Math.abs(offsets[k + step] - offsets[k]) - gap) <= tolerance; k += step) members++;
    }
    return members >= SMALLEST_FAMILY;
  });
}

const THINNEST = 0.05;
const THICKEST = 0.75;
const SHORTEST_STRIP = 0.25;
/** How much farther apart two faces may be at one end than at the other. */
const TAPER = 0.2;
/** Thinner ones have no room for anything between their faces. */
const ALWAYS_SOLID = 0.12;

export interface WallStrips {
  strips: readonly WallStrip[];
  lines: readonly WallLine[];
  patternLines: number;
  /** As `gridOf` answers it. */
  near: (i: number, reach: number) => number[];
}

/** Every pair of lines that could be the two faces of one wall. Remembered for each drawing. */
export const wallStrips: (geo: CadGeometry) => WallStrips = perRecord((geo: CadGeometry) => {
  const lines = linesOf(geo);
  const near = gridOf(lines, FAMILY_REACH);
  const patternLines = markPatterns(lines, near);
  const strips: WallStrip[] = [];
  lines.forEach((line, i) => {
    if (line.pattern) return;
    const around = near(i, THICKEST);
    for (const j of around) {
      if (j <= i || lines[j].pattern) continue;
      const strip = stripBetween(line, lines[j], i, j);
      if (!strip) continue;
      strip.solid = strip.t < ALWAYS_SOLID || isOpenInside(strip, lines, around);
      strips.push(strip);
    }
  });
  return { strips, lines, patternLines, near };
});

const stripIndex = perRecord(({ strips }: WallStrips) => new BoxIndex(boxesOfLines(strips), 1));

/** The places of the strips that come within `reach` metres of a line, in ascending order. */
export const stripsNear = (found: WallStrips, { a, b }: Readonly<Segment>, reach: number): number[] =>
  stripIndex(found).near(boxOfLine(a, b), reach);

function stripBetween(line: WallLine, other: WallLine, i: number, j: number): WallStrip | null {
  if (!parallel(line.d, other.d, SIN_FACE)) return null;
  const offsetA = lat(line, other.a);
  const offsetB = lat(line, other.b);
  if (Math.abs(offsetA - offsetB) > TAPER || offsetA * offsetB <= 0) return null;
  const offset = (offsetA + offsetB) / 2;
  const t = Math.abs(offset);
  if (t < THINNEST || t > THICKEST) return null;
  const alongA = along(line, other.a);
  const alongB = along(line, other.b);
  const from = Math.max(Math.min(alongA, alongB), 0);
  const to = Math.min(Math.max(alongA, alongB), line.len);
  if (to - from < SHORTEST_STRIP) return null;
  const a = pointAt(line, from, offset / 2);
  const b = pointAt(line, to, offset / 2);
  return { a, b, t, len: to - from, d: line.d, i, j, solid: true };
}

/** Whether lines run through less than half of the body between the faces. */
function isOpenInside(strip: WallStrip, lines: readonly WallLine[], around: readonly number[]): boolean {
  const reach = strip.t / 2 - 0.035;
  const inside: Stretch[] = [];
  for (const k of around) {
    const line = lines[k];
    if (k === strip.j || !parallel(strip.d, line.d, SIN2)) continue;
    if (Math.abs(lat(strip, line.a) + lat(strip, line.b)) > 2 * reach) continue;
    inside.push(clip(stretchOf(strip, line), 0, strip.len));
  }
  return inside.length === 0 || unionLen(inside) < strip.len / 2;
}
