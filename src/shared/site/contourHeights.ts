import type { Point } from "../geometry/vector";

/** A contour, or what may be one; `z` is null while its height isn't known. */
export interface DrawnContour {
  id: number;
  layer: string;
  points: Point[];
  z: number | null;
}

/** Contour intervals that are in use, metres. */
const INTERVALS = [50, 20, 10, 5, 2.5, 2, 1, 0.5, 0.25, 0.2, 0.1];

export const isMultiple = (z: number, interval: number): boolean =>
  Math.abs(z / interval - Math.round(z / interval)) < 0.01;

/** The widest interval that most of the different heights keep; 0 when they keep none. */
export function intervalOf(heights: readonly number[]): number {
  const levels = [...new Set(heights)];
  return INTERVALS.find((interval) => levels.filter((z) => isMultiple(z, interval)).length > levels.length / 2) ?? 0;
}

/** Straight lines that are laid across the survey each way. */
const TRANSECTS = 80;
/** Crossings nearer to each other than this are one line drawn twice, metres. */
const SAME_LINE = 0.05;
/** Heights in metres are compared in whole millimetres. */
const exact = (z: number) => Math.round(z * 1000);

/**
 * Surveyors label only some contours. Along any line across the drawing the heights between two labelled ones rise or
 * fall in equal steps, so the others can be counted. Contours on which most of these lines don't agree stay unknown.
 */
export function countHeights(contours: readonly DrawnContour[]): DrawnContour[] {
  const known = contours.map(({ z }) => z);
  const transects = crossings(contours);
  const step = commonStep(transects, known);
  if (step === 0) return [...contours];
  for (let isNew = true; isNew; ) {
    isNew = false;
    for (const [i, votes] of countVotes(transects, known, step)) {
      const [z, most] = [...votes].reduce((best, vote) => (vote[1] > best[1] ? vote : best));
      const all = [...votes.values()].reduce((sum, count) => sum + count, 0);
      if (most < 0.6 * all) continue;
      known[i] = z / 1000;
      isNew = true;
    }
  }
  return contours.map((contour, i) => ({ ...contour, z: known[i] }));
}

/** For each transect the contours that it crosses, in order. */
function crossings(contours: readonly DrawnContour[]): number[][] {
  return [0, 1].flatMap((axis) => {
    const across = 1 - axis;
    const all = contours.flatMap(({ points }) => points.map((p) => p[axis]));
    const start = all.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
    const step = (all.reduce((a, b) => Math.max(a, b), Number.NEGATIVE_INFINITY) - start) / (TRANSECTS + 1);
    const met: { at: number; contour: number }[][] = Array.from({ length: TRANSECTS }, () => []);
    for (const [contour, { points }] of contours.entries()) {
      for (let i = 1; i < points.length; i++) {
        const [a, b] = points[i - 1][axis] < points[i][axis] ? [points[i - 1], points[i]] : [points[i], points[i - 1]];
        const first = Math.max(1, Math.ceil((a[axis] - start) / step));
        for (let line = first; line <= TRANSECTS && start + line * step < b[axis]; line++) {
          const share = (start + line * step - a[axis]) / (b[axis] - a[axis]);
          met[line - 1].push({ at: a[across] + share * (b[across] - a[across]), contour });
        }
      }
    }
    return met.map((line) => {
      line.sort((p, q) => p.at - q.at);
      return line.filter(({ at }, i) => i === 0 || at - line[i - 1].at > SAME_LINE).map(({ contour }) => contour);
    });
  });
}

/** The unknown contours between two known ones of different height. */
function* runs(transects: readonly number[][], known: readonly (number | null)[]) {
  for (const line of transects) {
    let last = -1;
    for (const [i, contour] of line.entries()) {
      const to = known[contour];
      if (to === null) continue;
      const from = last < 0 ? null : known[line[last]];
      if (from !== null && from !== to) yield { from, to, between: line.slice(last + 1, i) };
      last = i;
    }
  }
}

/** The difference in height that most neighbours have, millimetres; 0 when no two are known. */
function commonStep(transects: readonly number[][], known: readonly (number | null)[]): number {
  const counts = new Map<number, number>();
  for (const { from, to, between } of runs(transects, known)) {
    const step = Math.abs(to - from) / (between.length + 1);
    if (INTERVALS.some((interval) => exact(interval) === exact(step)))
      counts.set(exact(step), (counts.get(exact(step)) ?? 0) + 1);
  }
  return [...counts].reduce((best, entry) => (entry[1] > best[1] ? entry : best), [0, 0])[0];
}

/** For each unknown contour how many transects give it which height, millimetres. */
function countVotes(transects: readonly number[][], known: readonly (number | null)[], step: number) {
  const votes = new Map<number, Map<number, number>>();
  for (const { from, to, between } of runs(transects, known)) {
    if (exact(Math.abs(to - from) / (between.length + 1)) !== step) continue;
    for (const [i, contour] of between.entries()) {
      const z = exact(from) + Math.sign(to - from) * step * (i + 1);
      const heights = votes.get(contour) ?? new Map<number, number>();
      heights.set(z, (heights.get(z) ?? 0) + 1);
      votes.set(contour, heights);
    }
  }
  return votes;
}
