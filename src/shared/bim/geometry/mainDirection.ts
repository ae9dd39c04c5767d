import type { Segment } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";

const TURN = 2 * Math.PI;
/** Of directions a quarter turn apart only one is counted, so 90 bins are 1° wide. */
const BINS = 90;

/**
 * The direction in which most of a drawing runs, in (−π/4, π/4]: turned back by it, walls lie along x and y. Lines
 * count by their length, and lines across each other count together. A slanted fence or wing has no say: one degree
 * off, and no wall of the house would lie straight any more.
 */
export function dominantSegAngle(segments: readonly Readonly<Segment>[]): number {
  const lines = segments.flatMap(asDirection);
  if (lines.length === 0) return 0;
  let direction = heaviestBin(lines);
  for (const reach of [1.5, 0.5]) {
    const near = lines.filter((line) => turnBetween(line.direction, direction) <= (reach / BINS) * TURN);
    if (near.length > 0) direction = meanDirection(near);
  }
  const angle = direction / 4;
  // Rounding noise would take round coordinates away from a drawing that lies straight.
  if (Math.abs(angle) < 1e-9) return 0;
  return angle <= -Math.PI / 4 ? angle + Math.PI / 2 : angle;
}

interface Directed {
  length: number;
  /** Four times the line's angle, which is the same for lines across each other. */
  direction: number;
}

function asDirection({ a, b }: Readonly<Segment>): Directed[] {
  const dx = b[0] - a[0];
  const dy = b[1] - a[1];
  const length = Math.hypot(dx, dy);
  return length < 0.2 ? [] : [{ length, direction: 4 * Math.atan2(dy, dx) }];
}

function heaviestBin(lines: readonly Directed[]): number {
  const weights = new Float64Array(BINS);
  // Rounding puts the middle of a bin, not its edge, on the axes, where most drawings lie.
  for (const { length, direction } of lines) {
    weights[(Math.round((direction / TURN) * BINS) + 2 * BINS) % BINS] += length;
  }
  return (weights.indexOf(Math.max(...weights)) / BINS) * TURN;
}

/** The smaller turn between two directions. */
export function turnBetween(a: number, b: number): number {
  const turn = Math.abs(a - b) % TURN;
  return Math.min(turn, TURN - turn);
}

function meanDirection(lines: readonly Directed[]): number {
  let cosSum = 0;
  let sinSum = 0;
  for (const { length, direction } of lines) {
    cosSum += length * Math.cos(direction);
    sinSum += length * Math.sin(direction);
  }
  return Math.atan2(sinSum, cosSum);
}

/** Turns a point about the origin. */
export const rot = (p: Readonly<Point>, cos: number, sin: number): Point => [
  p[0] * cos - p[1] * sin,
  p[0] * sin + p[1] * cos,
];
