import { type BBox, bboxGrown, bboxOfPoints, bboxOverlap } from "../geometry/box";
import { closestPointOnSeg } from "../geometry/segment";
import { add, dist, mul, type Point } from "../geometry/vector";
import { perRecord } from "../perRecord";
import { lengthOf, resample, thinned } from "./polylines";

/** A road by its middle line. */
export interface Road {
  line: Point[];
  width: number;
}

/** Of a road that is drawn with one line, metres. */
const USUAL_WIDTH = 5;
const NARROWEST = 3;
const WIDEST = 12;
/** Pavements beside a road have lines of their own. */
const PAVEMENT = 3;
const STEP = 2;
/** Kerbs of crossings and islands are shorter; they belong to no pair. */
const SHORTEST = 6;

/** Surveyors draw both kerbs of a road: it lies between them. A line without a partner is a road of its own. */
export function roadsBetween(lines: readonly Point[][]): Road[] {
  const drawn = lines
    .filter((points) => points.length >= 2)
    .map((points) => ({ points, box: boxOf(points), length: lengthOf(points) }));
  const pairs = drawn
    .filter(({ length }) => length >= SHORTEST)
    .flatMap((kerb) => {
      const places = thinned(resample(kerb.points, STEP), STEP / 2);
      const around = bboxGrown(kerb.box, WIDEST);
      return drawn
        .filter((other) => other !== kerb && other.length >= kerb.length && bboxOverlap(around, other.box))
        .flatMap((other) => between(places, other.points) ?? [])
        .sort((a, b) => a.width - b.width)
        .slice(0, MOST_BESIDE);
    })
    .sort((a, b) => a.width - b.width);
  const roads: Road[] = [];
  for (const pair of pairs) if (!isAlong(pair.line, roads, () => NARROWEST / 2)) roads.push(pair);
  const alone = drawn.filter(
    ({ points }) => !isAlong(resample(points, STEP), roads, ({ width }) => width / 2 + PAVEMENT),
  );
  return [...roads, ...alone.map(({ points }) => ({ line: points, width: USUAL_WIDTH }))];
}

/** Lines that may run beside one kerb: lanes, gutters and pavements. What has more is a hatch. */
const MOST_BESIDE = 8;

/** The road between a kerb, told by places along it, and a longer one that runs beside it; null when they don't. */
function between(places: readonly Point[], other: readonly Point[]): Road | null {
  const across = places.map((p) => ({ p, facing: nearestOn(other, p) }));
  const widths = across.map(({ p, facing }) => dist(p, facing)).sort((a, b) => a - b);
  const width = widths[Math.floor(widths.length / 2)];
  if (width < NARROWEST || width > WIDEST) return null;
  const beside = across.filter(({ p, facing }) => Math.abs(dist(p, facing) - width) < width / 4);
  if (beside.length < 2 || beside.length < 0.7 * places.length) return null;
  return { line: beside.map(({ p, facing }) => mul(add(p, facing), 0.5)), width };
}

function nearestOn(line: readonly Point[], p: Point): Point {
  let nearest = line[0];
  for (let i = 1; i < line.length; i++) {
    const { point } = closestPointOnSeg(p, line[i - 1], line[i]);
    if (dist(p, point) < dist(p, nearest)) nearest = point;
  }
  return nearest;
}

/** Whether most of a line runs within reach of the middle of known roads. */
function isAlong(line: readonly Point[], roads: readonly Road[], reach: (road: Road) => number): boolean {
  const around = bboxGrown(boxOf(line), WIDEST);
  const close = roads.filter((road) => bboxOverlap(around, boxOf(road.line)));
  const near = line.filter((p) => close.some((road) => dist(p, nearestOn(road.line, p)) < reach(road)));
  return near.length > line.length / 2;
}

const boxOf = perRecord((line: readonly Point[]) => bboxOfPoints(line) as BBox);
