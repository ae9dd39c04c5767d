import type { Point } from "./vector";

const TURN = 2 * Math.PI;

/**
 * The angle that an arc covers counter-clockwise from start to end: above 0 and at most a full turn, which is also
 * what equal angles mean, and angles that only rounding keeps from being equal.
 */
export function sweepAngle(start: number, end: number): number {
  const turns = (end - start) / TURN;
  if (Math.abs(turns - Math.round(turns)) < 1e-12) return TURN;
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
    if (bulge && (i < last || closed)) addArc(result, points[i], points[i === last ? 0 : i + 1], bulge);
  }
  return result;
}

/** Appends the points between a and b, without either. */
function addArc(result: Point[], a: Point, b: Point, bulge: number): void {
  const dx = b[0] - a[0];
  const dy = b[1] - a[1];
  if (dx === 0 && dy === 0) return;
  const angle = 4 * Math.atan(bulge);
  // The centre lies on the chord's perpendicular bisector; h is its distance in units of the chord.
  const h = (1 - bulge * bulge) / (4 * bulge);
  const cx = (a[0] + b[0]) / 2 - dy * h;
  const cy = (a[1] + b[1]) / 2 + dx * h;
  const rx = a[0] - cx;
  const ry = a[1] - cy;
  const chords = Math.max(2, Math.ceil(Math.abs(angle) / CHORD_ANGLE - 1e-9));
  for (let k = 1; k < chords; k++) {
    const cos = Math.cos((angle * k) / chords);
    const sin = Math.sin((angle * k) / chords);
    result.push([cx + rx * cos - ry * sin, cy + rx * sin + ry * cos]);
  }
}
