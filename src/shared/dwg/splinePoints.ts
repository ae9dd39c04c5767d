import type { Point3 } from "./bits";

const MOST_SAMPLES = 600;
const LEAST_SAMPLES = 16;
const SAMPLES_PER_SPAN = 10;
/** Higher than any program makes them. */
const HIGHEST_DEGREE = 25;

/** Points along a B-spline; its fit or control points where its knots are of no use. */
export function splinePoints(
  degree: number,
  knots: readonly number[],
  ctrl: readonly Point3[],
  weights: readonly number[] | null,
  fit: readonly Point3[],
): readonly Point3[] {
  const n = ctrl.length;
  const isDegree = degree >= 1 && degree <= HIGHEST_DEGREE && degree < n;
  const isUsable = isDegree && knots.length === n + degree + 1 && knots[n] > knots[degree];
  if (!isUsable) return fit.length >= 2 ? fit : ctrl;

  const start = knots[degree];
  const end = knots[n];
  const spans = Math.max(1, n - degree);
  const samples = Math.min(MOST_SAMPLES, Math.max(LEAST_SAMPLES, SAMPLES_PER_SPAN * spans));
  const points: Point3[] = [];
  let span = degree;
  for (let s = 0; s <= samples; s++) {
    // The last sample stays just inside the last span.
    const u = s < samples ? start + ((end - start) * s) / samples : end - 1e-12 * Math.max(1, Math.abs(end));
    while (span < n - 1 && knots[span + 1] <= u) span++;
    points.push(pointAt(u, span, degree, knots, ctrl, weights));
  }
  return points;
}

/** De Boor's algorithm on points multiplied by their weights. */
function pointAt(
  u: number,
  span: number,
  degree: number,
  knots: readonly number[],
  ctrl: readonly Point3[],
  weights: readonly number[] | null,
): Point3 {
  const first = span - degree;
  const d = Array.from({ length: degree + 1 }, (_, j) => {
    const [x, y, z] = ctrl[first + j];
    const w = weights?.[first + j] ?? 1;
    return [x * w, y * w, z * w, w];
  });
  for (let r = 1; r <= degree; r++) {
    for (let j = degree; j >= r; j--) {
      const i = first + j;
      const width = knots[i + degree - r + 1] - knots[i];
      const share = width > 0 ? (u - knots[i]) / width : 0;
      d[j] = d[j].map((value, axis) => (1 - share) * d[j - 1][axis] + share * value);
    }
  }
  const [x, y, z, w] = d[degree];
  return [x / (w || 1), y / (w || 1), z / (w || 1)];
}
