import { boxOfLine, findByPlace } from "../bim/geometry/boxIndex";
import { type BBox, bboxGrown, bboxOfPoints, bboxOverlap } from "../geometry/box";
import { closestPointOnSeg, type Segment } from "../geometry/segment";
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
/** So many places tell how a line runs, however long it is. */
const MOST_PLACES = 1000;
/** Kerbs of crossings and islands are shorter; they belong to no pair. */
const SHORTEST = 6;
/** Lines that may run beside one kerb: lanes, gutters and pavements. What has more is a hatch. */
const MOST_BESIDE = 8;
/** So many are looked at to find them, the nearest first. */
const MOST_TRIED = 20;
/** Of more lines than this, those that run less than `DENSE` metres beside one another count as one. */
const MANY = 1000;
const DENSE = 0.25;

/** Surveyors draw both kerbs of a road: it lies between them. A line without a partner is a road of its own. */
export function roadsBetween(lines: readonly Point[][]): Road[] {
  const drawn = (lines.length > MANY ? onePerPlace(lines) : lines)
    .filter((points) => points.length >= 2)
    .map((points) => ({ points, places: placesAlong(points), length: lengthOf(points) }));
  const near = findByPlace(drawn, ({ points }) => boxOf(points));
  const pairs = drawn
    .filter(({ length }) => length >= SHORTEST)
    .flatMap((kerb) => {
      const middle = kerb.places[Math.floor(kerb.places.length / 2)];
      const found: Road[] = [];
      const beside = near(boxOf(kerb.points), WIDEST)
        .filter((other) => other !== kerb && other.length >= kerb.length)
        .map(({ points }) => ({ points, away: awayFrom(points, middle) }))
        .filter(({ away }) => away > 0.75 * NARROWEST && away < REACH)
        .sort((a, b) => a.away - b.away)
        .slice(0, MOST_TRIED);
      for (const { points } of beside) {
        const road = found.length < MOST_BESIDE && between(kerb.places, points);
        if (road) found.push(road);
      }
      return found;
    })
    .sort((a, b) => a.width - b.width);
  const roads: Road[] = [];
  for (const pair of pairs) if (!isAlong(pair.line, roads, () => NARROWEST / 2)) roads.push(pair);
  const alone = drawn.filter(({ places }) => !isAlong(places, roads, ({ width }) => width / 2 + PAVEMENT));
  return [...roads, ...alone.map(({ points }) => ({ line: points, width: USUAL_WIDTH }))];
}

function onePerPlace(lines: readonly Point[][]): Point[][] {
  const placeOf = (line: readonly Point[]) =>
    [line[0], line[line.length >> 1], line[line.length - 1]].flat().map((value) => Math.round(value / DENSE));
  return [...new Map(lines.map((line) => [placeOf(line).join(" "), line])).values()];
}

function placesAlong(line: readonly Point[]): Point[] {
  const step = Math.max(STEP, lengthOf(line) / MOST_PLACES);
  return thinned(resample(line, step), step / 2);
}

/** The road between a kerb, told by places along it, and a longer one that runs beside it; null when they don't. */
function between(places: readonly Point[], other: readonly Point[]): Road | null {
  const across = places.map((p) => {
    const facing = nearestOn(other, p);
    return { p, facing, away: facing ? dist(p, facing) : REACH };
  });
  const widths = across.map(({ away }) => away).sort((a, b) => a - b);
  const width = widths[Math.floor(widths.length / 2)];
  if (width < NARROWEST || width > WIDEST) return null;
  const middles = across.flatMap(({ p, facing, away }) =>
    facing && Math.abs(away - width) < width / 4 ? [mul(add(p, facing), 0.5)] : [],
  );
  return middles.length < 2 || middles.length < 0.7 * places.length ? null : { line: middles, width };
}

/** Nothing further away lies on the other side of a road, metres. */
const REACH = 1.25 * WIDEST;

/** The pieces of a line by their places: a kerb may have tens of thousands. */
const piecesOf = perRecord((line: readonly Point[]) =>
  findByPlace(
    line.slice(1).map((b, i): Segment => ({ a: line[i], b })),
    ({ a, b }) => boxOfLine(a, b),
  ),
);

function nearestOn(line: readonly Point[], p: Point): Point | null {
  let nearest: Point | null = null;
  let least = REACH;
  for (const { a, b } of piecesOf(line)(boxOfLine(p), REACH)) {
    const { point } = closestPointOnSeg(p, a, b);
    const away = dist(p, point);
    if (away >= least) continue;
    least = away;
    nearest = point;
  }
  return nearest;
}

function awayFrom(line: readonly Point[], p: Point): number {
  const nearest = nearestOn(line, p);
  return nearest ? dist(p, nearest) : REACH;
}

/** Whether most of a line runs within reach of the middle of known roads. */
function isAlong(line: readonly Point[], roads: readonly Road[], reach: (road: Road) => number): boolean {
  const around = bboxGrown(boxOf(line), WIDEST);
  const close = roads.filter((road) => bboxOverlap(around, boxOf(road.line)));
  const near = line.filter((p) => close.some((road) => awayFrom(road.line, p) < reach(road)));
  return near.length > line.length / 2;
}

const boxOf = perRecord((line: readonly Point[]) => bboxOfPoints(line) as BBox);
