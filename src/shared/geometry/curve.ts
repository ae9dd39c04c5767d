import type { Point } from "./vector";

const TURN = 2 * Math.PI;

/** So far past a full turn, in turns, an angle that was written with few decimals may end. */
const ROUNDED_UP = 1e-5;

/**
 * The angle that an arc covers counter-clockwise from start to end: above 0 and at most a full turn, which is also
 * what equal angles mean, and angles that only rounding keeps from being equal.
 */
export function sweepAngle(start: number, end: number): number {
  const turns = (end - start) / TURN;
  if (Math.abs(turns - Math.round(turns)) < 1e-12 || (turns > 1 && turns < 1 + ROUNDED_UP)) return TURN;
  const sweep = (end - start) % TURN;
  return sweep > 0 ? sweep : sweep + TURN;
}

/** A circular arc as n spans (n + 1 points, both ends included), counter-clockwise from start to end angle. */
export function arcPoints(
  center: Readonly<Point>,
  radius: number,
  startAngle: number,
  endAngle: number,
  n: number,
): Point[] {
  const spans = Math.max(1, Math.ceil(n) || 1);
  const sweep = sweepAngle(startAngle, endAngle);
  const points: Point[] = [];
  for (let i = 0; i <= spans; i++) {
    const angle = startAngle + (sweep * i) / spans;
    points.push([center[0] + radius * Math.cos(angle), center[1] + radius * Math.sin(angle)]);
  }
  // A circle ends on its first point, without the rounding of another turn.
  if (sweep === TURN) points[spans] = [points[0][0], points[0][1]];
  return points;
}

/**
 * Part of an ellipse as chords, both ends included. `major` leads from the centre to the end of its longer axis, where
 * the parameter is 0; a negative sweep runs clockwise.
 */
export function ellipsePoints(
  center: Readonly<Point>,
  major: Readonly<Point>,
  ratio: number,
  start: number,
  sweep: number,
  chords: number,
): Point[] {
  return Array.from({ length: chords + 1 }, (_, i) => {
    const parameter = start + (sweep * i) / chords;
    const along = Math.cos(parameter);
    const across = ratio * Math.sin(parameter);
    return [center[0] + major[0] * along - major[1] * across, center[1] + major[1] * along + major[0] * across];
  });
}

/** Widest angle that one chord of a bulged segment spans: 16 chords to a full circle. */
const CHORD_ANGLE = TURN / 16;

/**
 * A polyline's vertices with its bulged segments drawn as chords. A bulge belongs to the segment that starts
 * at its vertex: the tangent of a quarter of the arc's angle, positive counter-clockwise.
 */
export function bulgePolyline(
  points: readonly Point[],
  bulges: readonly number[] | undefined,
  closed: boolean,
): Point[] {
  if (!bulges?.some((b) => b)) return [...points];
  const result: Point[] = [];
  const last = points.length - 1;
  for (let i = 0; i <= last; i++) {
    result.push(points[i]);
    const bulge = bulges[i];
    if (!bulge || (i === last && !closed)) continue;
    const chords = Math.max(2, Math.ceil(Math.abs(bulgeAngle(bulge)) / CHORD_ANGLE - 1e-9));
    result.push(...bulgePoints(points[i], points[i === last ? 0 : i + 1], bulge, chords));
  }
  return result;
}

/** The angle that a bulged segment covers, negative clockwise. */
export const bulgeAngle = (bulge: number): number => 4 * Math.atan(bulge);

/**
 * The points between the chords of a bulged segment, without its ends. They are counted from the segment's start: the
 * centre of a nearly straight one lies so far away that nothing is left of the decimals.
 */
export function bulgePoints(a: Readonly<Point>, b: Readonly<Point>, bulge: number, chords: number): Point[] {
  const dx = b[0] - a[0];
  const dy = b[1] - a[1];
  if (dx === 0 && dy === 0) return [];
  const half = bulgeAngle(bulge) / 2;
  const points: Point[] = [];
  for (let k = 1; k < chords; k++) {
    // The chord from the start to this point, by its share of the whole chord and its angle to it.
    const share = Math.sin((half * k) / chords) / Math.sin(half);
    const turn = (half * k) / chords - half;
    const along = share * Math.cos(turn);
    const across = share * Math.sin(turn);
    points.push([a[0] + dx * along - dy * across, a[1] + dy * along + dx * across]);
  }
  return points;
}
