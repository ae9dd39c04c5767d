import { type BBox, bboxOfPoints } from "../../geometry/box";
import { type Segment, segAngle } from "../../geometry/segment";
import { add, dist, dot, mul, type Point, perp } from "../../geometry/vector";
import { boxOfLine, type Finder, findByPlace } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { midpoint } from "../walls/measures";
import { stepsRound } from "./stepsRound";

/** A stretch of a stair, in metres along its treads and across them. */
interface Eye {
  /** Along the treads. */
  u: Point;
  from: number;
  to: number;
  foot: number;
  head: number;
}

/** From a step before its first tread to a step beyond the last. */
interface Flight extends Eye {
  step: number;
  treads: PlanSegment[];
}

/**
 * Stairs drawn on the wall layer: rows of at least five lines, equally long and equally far apart as treads are, with what
 * breaks them off, the handrail between two of them, and the treads that lead to both.
 */
export function splitTreads(lines: readonly PlanSegment[]): { others: PlanSegment[]; treads: PlanSegment[] } {
  const flights = flightsAmong(lines);
  const flightsNear = findByPlace(flights, boxOf);
  const linesNear = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  const shared = flights.flatMap((flight) =>
    flightsNear(boxOf(flight), WIDEST_EYE).flatMap((other) => treadsToBoth(flight, other, linesNear)),
  );
  const across = flights.flatMap((flight) => stepsAcross(flight, linesNear));
  const treads = new Set([...flights.flatMap((flight) => flight.treads), ...shared, ...across, ...stepsRound(lines)]);
  const eyes = flights.flatMap((flight) =>
    flightsNear(boxOf(flight), WIDEST_EYE).flatMap((other) => eyeBetween(flight, other)),
  );
  const eyesNear = findByPlace(eyes, boxOf);
  const isOfStair = (line: PlanSegment) =>
    treads.has(line) ||
    eyesNear(boxOfLine(line.a, line.b), BESIDE).some((eye) => isWithin(line, eye)) ||
    flightsNear(boxOfLine(line.a, line.b), BESIDE).some((flight) => isAmidst(line, flight));
  return { others: lines.filter((line) => !isOfStair(line)), treads: lines.filter(isOfStair) };
}

interface Tread {
  line: PlanSegment;
  length: number;
  /** Across the treads. */
  offset: number;
  /** Along them. */
  start: number;
}

/** Metres. */
const [NARROWEST, WIDEST] = [0.6, 3.5];
const [SHALLOWEST, DEEPEST] = [0.17, 0.4];
/** Metres between the lengths, and the ends, of two treads that follow each other in size. */
const UNEQUAL = 0.04;
const FEWEST = 5;
/** Where a plan breaks a flight off, so many steps lie between two whole treads. */
const MOST_BROKEN = 4;

function flightsAmong(lines: readonly PlanSegment[]): Flight[] {
  const directions = new Map<number, Tread[]>();
  for (const line of lines) {
    const length = dist(line.a, line.b);
    if (length < NARROWEST || length > WIDEST) continue;
    const degrees = Math.round((segAngle(line) * 180) / Math.PI) % 180;
    const row = directions.get(degrees) ?? [];
    directions.set(degrees, row);
    row.push(treadOf(line));
  }
  return [...directions.values()]
    .flatMap((row) => groupsOfEqual(row, ({ length }) => length))
    .flatMap((row) => groupsOfEqual(row, ({ start }) => start))
    .flatMap(flightsIn);
}

function treadOf(line: PlanSegment): Tread {
  const u = directionOf(line);
  return {
    line,
    length: dist(line.a, line.b),
    offset: dot(line.a, perp(u)),
    start: Math.min(dot(line.a, u), dot(line.b, u)),
  };
}

function groupsOfEqual(row: readonly Tread[], sizeOf: (tread: Tread) => number): Tread[][] {
  const groups: Tread[][] = [];
  let last = Number.NEGATIVE_INFINITY;
  for (const tread of row.toSorted((p, q) => sizeOf(p) - sizeOf(q))) {
    if (sizeOf(tread) - last > UNEQUAL) groups.push([]);
    last = sizeOf(tread);
    groups[groups.length - 1].push(tread);
  }
  return groups.filter((group) => group.length >= FEWEST);
}

/** Runs of treads that are equally far apart, but for those that are broken off. */
function flightsIn(row: readonly Tread[]): Flight[] {
  const inOrder = row.toSorted((p, q) => p.offset - q.offset);
  const apart = inOrder.filter((one, i) => i === 0 || one.offset - inOrder[i - 1].offset > 0.01);
  const flights: Flight[] = [];
  let run = [apart[0]];
  let step = 0;
  const close = () => {
    if (run.length >= FEWEST) flights.push(flightOf(run, step));
  };
  for (const tread of apart.slice(1)) {
    const last = run[run.length - 1];
    const gap = tread.offset - last.offset;
    const steps = step > 0 ? Math.max(1, Math.round(gap / step)) : 1;
    const depth = gap / steps;
    const isTread = depth > SHALLOWEST && depth < DEEPEST && steps <= MOST_BROKEN;
    if (isTread && (step === 0 || Math.abs(depth - step) < 0.02)) {
      run.push(tread);
      step = depth;
      continue;
    }
    close();
    const begins = gap > SHALLOWEST && gap < DEEPEST;
    run = begins ? [last, tread] : [tread];
    step = begins ? gap : 0;
  }
  close();
  return flights;
}

function flightOf(run: readonly Tread[], lastStep: number): Flight {
  const [{ line, length, start, offset }] = run;
  const last = run[run.length - 1].offset;
  const step = (last - offset) / Math.round((last - offset) / lastStep);
  return {
    treads: run.map((tread) => tread.line),
    u: directionOf(line),
    from: start,
    to: start + length,
    foot: offset - step,
    head: last + step,
    step,
  };
}

function directionOf(line: PlanSegment): Point {
  const angle = segAngle(line);
  return [Math.cos(angle), Math.sin(angle)];
}

const boxOf = ({ u, from, to, foot, head }: Eye): BBox | null =>
  bboxOfPoints([from, to].flatMap((t) => [foot, head].map((s) => add(mul(u, t), mul(perp(u), s)))));

/** Metres between two flights; what is thicker is a wall. */
const WIDEST_EYE = 0.2;
/** Metres by which lines miss each other. */
const BESIDE = 0.03;

/** What lies between a flight and the next one beside it. */
function eyeBetween(flight: Flight, other: Flight): Eye[] {
  const width = other.from - flight.to;
  const foot = Math.max(flight.foot, other.foot);
  const head = Math.min(flight.head, other.head);
  const isBeside = dot(flight.u, other.u) > 0.999 && width > 0 && width < WIDEST_EYE && head > foot;
  return isBeside ? [{ u: flight.u, from: flight.to, to: other.from, foot, head }] : [];
}

/** Metres by which a tread may reach over the strings beside the others. */
const STRING = 0.15;

/** The treads before or behind two flights that are as wide as both. */
function treadsToBoth(flight: Flight, other: Flight, linesNear: Finder<PlanSegment>): PlanSegment[] {
  const width = other.from - flight.to;
  if (dot(flight.u, other.u) < 0.999 || width < 0 || width > WIDEST_EYE) return [];
  const { u, from, step } = flight;
  const isTread = (line: PlanSegment, offset: number) => {
    const [start, end] = [dot(line.a, u), dot(line.b, u)].sort((p, q) => p - q);
    return (
      [line.a, line.b].every((p) => Math.abs(dot(p, perp(u)) - offset) < BESIDE) &&
      Math.max(Math.abs(start - from), Math.abs(end - other.to)) < STRING
    );
  };
  const found: PlanSegment[] = [];
  for (const [end, way] of [
    ["foot", -step],
    ["head", step],
  ] as const) {
    if (Math.abs(flight[end] - other[end]) > BESIDE) continue;
    for (let offset = flight[end]; ; offset += way) {
      const at = { u, from, to: other.to, foot: offset, head: offset };
      const treads = linesNear(boxOf(at), BESIDE).filter((line) => isTread(line, offset));
      if (treads.length === 0) break;
      found.push(...treads);
    }
  }
  return found;
}

/** Steps as deep as the others that run on over the next flight, which is dashed or left out. A single one may be a wall. */
function stepsAcross(flight: Flight, linesNear: Finder<PlanSegment>): PlanSegment[] {
  const { u, from, to, foot, head, step } = flight;
  const linesAt = (offset: number) =>
    linesNear(boxOf({ u, from, to, foot: offset, head: offset }), SAME_STEP).filter((line) => {
      const [start, end] = [dot(line.a, u), dot(line.b, u)].sort((p, q) => p - q);
      const isAt = [line.a, line.b].every((p) => Math.abs(dot(p, perp(u)) - offset) < SAME_STEP);
      return isAt && start < from + BESIDE && end > to - BESIDE && end - start < WIDEST;
    });
  return [
    [linesAt(head), linesAt(head + step)],
    [linesAt(foot), linesAt(foot - step)],
  ].flatMap(([first, second]) => (first.length > 0 && second.length > 0 ? [...first, ...second] : []));
}

/** Metres by which such steps may differ in depth: most walls are thicker, or thinner. */
const SAME_STEP = 0.015;

/**
 * Whether a line lies neither along the sides of a flight nor at its ends, but for a little all in it. The way that one
 * walks may go on beyond its last tread.
 */
function isAmidst({ a, b }: PlanSegment, flight: Flight): boolean {
  const { u, from, to } = flight;
  const middle = midpoint(a, b);
  const isWay = [a, b].every((p) => dot(p, u) > from + STRING && dot(p, u) < to - STRING);
  return isWithin({ a: middle, b: middle }, flight, -BESIDE) && (isWay || isWithin({ a, b }, flight, STRING));
}

const isWithin = ({ a, b }: Segment, { u, from, to, foot, head }: Eye, reach = BESIDE): boolean =>
  [a, b].every((p) => {
    const [along, across] = [dot(p, u), dot(p, perp(u))];
    return along > from - reach && along < to + reach && across > foot - reach && across < head + reach;
  });
