import { convexHull } from "../../geometry/hull";
import { ccw as fixCcw, pointInPolygon, type Ring } from "../../geometry/polygon";
import { lineIntersect, segAngle } from "../../geometry/segment";
import { add, dist, dot, mul, type Point, round, sub } from "../../geometry/vector";
import { distToRing } from "../geometry/ringEdges";
import type { Stair, StairStep } from "../model";
import type { PlanSegment, StairCluster } from "../plan/types";
import { areFewSteps, breakOf, isTooShort, middleOf, usualRiser } from "./fewTreads";
import { extractFamily, flightsBesideString, type StairFamily, sideBySideFamilies } from "./treadFamily";

export { fixCcw };

export interface StairOptions {
  /** From this storey's floor to the next one's. */
  rise: number;
  riserMax: number;
  /** Climb the other way. */
  flip: boolean;
  /** Where one steps on. */
  foot?: Point;
  /** The part of the rise that this flight climbs, as fractions. */
  level?: [number, number];
  /** The outlines of the house: a few steps before them lead down from its door. */
  house?: readonly Ring[];
  /** Only what is drawn, as in a plan that is cut open. */
  asDrawn?: boolean;
}

/** One flight: `width` wide along `d`, climbing along `u` from the tread line at `origin`. */
export interface StairRun {
  origin: Point;
  d: Point;
  u: Point;
  runLen: number;
  width: number;
  nTread: number;
}

/** The stair drawn by a cluster of linework, or null when there are no treads in it. */
export function buildStair(
  cluster: StairCluster,
  id: string,
  storey: number,
  elevation: number,
  opts: StairOptions,
  warnings: string[],
): Stair | null {
  const base = { id, storey, totalRise: opts.rise, sourceIds: cluster.ids };
  const { segments } = cluster;
  const turning = opts.level
    ? null
    : (sideBySideFamilies(segments) ?? flightsBesideString(segments, opts.rise / opts.riserMax));
  if (turning) return { ...base, ...twoFlights(turning, cluster, id, elevation, opts, warnings) };
  const first = extractFamily(cluster.segments);
  if (!first) return null;
  const second = secondFamily(cluster, first);
  if (second) return { ...base, ...twoFlights([first, second], null, id, elevation, opts, warnings) };
  const known = { ...opts, foot: opts.foot ?? outerFoot(first, opts.house) };
  if (!opts.level) {
    const needed = Math.ceil(opts.rise / opts.riserMax - ROUNDING);
    const isPart = opts.asDrawn && isTooShort(first.runLen, needed);
    if (isPart || areFewSteps(first, needed)) return { ...base, ...fewSteps(first, elevation, known) };
    const whole = isTooShort(first.runLen, needed) && beyondBreak(first, segments, needed, opts);
    if (whole) return { ...base, ...oneFlight(whole.flight, id, elevation, { ...opts, foot: whole.foot }, warnings) };
  }
  return { ...base, ...oneFlight(first, id, elevation, known, warnings) };
}

type Flights = Pick<Stair, "polygon" | "steps" | "direction" | "riser" | "tread" | "width">;

/** As many risers as treads, and none to the next floor. Those outside lead up to the house. */
function fewSteps(
  family: StairFamily,
  elevation: number,
  { riserMax, flip, foot, house = [] }: StairOptions,
): Flights & Pick<Stair, "totalRise"> {
  const run = runFromFamily(family, startsAtMin(family, foot) !== flip);
  const totalRise = round(usualRiser(riserMax) * family.nTread, 3);
  return {
    ...flightOf(run, elevation - (isOutside(family, house) ? totalRise : 0), 0, totalRise, family.nTread),
    totalRise,
  };
}

const isOutside = (family: StairFamily, house: readonly Ring[]): boolean =>
  house.length > 0 && !house.some((ring) => pointInPolygon(middleOf(family), ring));

/** A stair before the house leads up to it; undefined for one indoors, or along a wall. */
function outerFoot(family: StairFamily, house: readonly Ring[] = []): Point | undefined {
  if (!isOutside(family, house)) return undefined;
  const fromHouse = ({ origin, d, width }: StairRun) =>
    Math.min(...house.map((ring) => distToRing(add(origin, mul(d, width / 2)), ring)));
  const [one, other] = [true, false].map((up) => runFromFamily(family, up));
  const further = fromHouse(one) - fromHouse(other);
  if (Math.abs(further) < 0.1) return undefined;
  return (further > 0 ? one : other).origin;
}

/** A flight that the plan breaks off, as it climbs on behind the break; null where the house has no room for it. */
function beyondBreak(
  family: StairFamily,
  segments: readonly PlanSegment[],
  needed: number,
  { house = [] }: StairOptions,
): { flight: StairFamily; foot: Point } | null {
  const end = breakOf(family, segments);
  if (end === undefined) return null;
  const { tMin, tMax, runLen, nTread } = family;
  const length = (runLen / (nTread - 1)) * (needed - 1);
  const isUp = end > (tMin + tMax) / 2;
  const flight: StairFamily = {
    ...family,
    ...(isUp ? { tMax: tMin + length } : { tMin: tMax - length }),
    ...{ runLen: length, nTread: needed },
  };
  const run = runFromFamily(flight, isUp);
  const corners = stretch(run, 0, length);
  return house.some((ring) => corners.every((p) => pointInPolygon(p, ring))) ? { flight, foot: run.origin } : null;
}

/** The other flight of an L; a few lines, or lines of quite another length, are none. */
function secondFamily(cluster: StairCluster, first: StairFamily): StairFamily | null {
  const treadAngle = segAngle({ a: [0, 0], b: first.d });
  const second = extractFamily(cluster.segments, first.used, treadAngle);
  if (!second || second.nTread < 4) return null;
  return second.width <= 2.5 * first.width && second.width >= 0.4 * first.width ? second : null;
}

function oneFlight(
  family: StairFamily,
  id: string,
  elevation: number,
  { rise, riserMax, flip, foot, level: [from, to] = [0, 1] }: StairOptions,
  warnings: string[],
): Flights {
  const run = runFromFamily(family, startsAtMin(family, foot) !== flip);
  const climb = rise * (to - from);
  return flightOf(run, elevation, rise * from, climb, risersFor(family.nTread, climb, riserMax, id, warnings));
}

function flightOf(run: StairRun, elevation: number, from: number, climb: number, risers: number): Flights {
  const depth = stepDepth(run, risers);
  return {
    polygon: stretch(run, 0, run.runLen + depth / 2),
    steps: stepsForRun(run, elevation, from, climb, risers),
    direction: run.u,
    riser: round(climb / risers, 3),
    tread: round(depth, 3),
    width: round(run.width, 2),
  };
}

function startsAtMin({ u, tMin, tMax }: StairFamily, foot: Point | undefined): boolean {
  if (!foot) return true;
  const position = dot(foot, u);
  return Math.abs(position - tMin) <= Math.abs(position - tMax);
}

/** `turning`: the linework of a stair whose flights lie side by side; null for an L. */
function twoFlights(
  [first, second]: [StairFamily, StairFamily],
  turning: StairCluster | null,
  id: string,
  elevation: number,
  { rise, riserMax, flip, foot }: StairOptions,
  warnings: string[],
): Flights {
  const [a, b] = connectedRuns(first, second, flip !== endsAt(foot, connectedRuns(first, second, false, foot)), foot);
  // The landing counts as a riser, half to each flight.
  const riseA = (rise * (a.nTread + 0.5)) / (a.nTread + b.nTread + 1);
  const riseB = rise - riseA;
  const risersA = risersFor(a.nTread, riseA, riserMax, `${id}A`, warnings);
  const risersB = risersFor(b.nTread, riseB, riserMax, `${id}B`, warnings);
  const steps = [...stepsForRun(a, elevation, 0, riseA, risersA), ...stepsForRun(b, elevation, riseA, riseB, risersB)];
  const landing = turning ? turningLanding(a, b, turning) : cornerLanding(a, b);
  if (landing.length >= 3) steps.push({ polygon: landing, elevation, height: riseA });
  return {
    polygon: convexHull(steps.flatMap((step) => step.polygon)),
    steps,
    direction: a.u,
    riser: round(rise / (risersA + risersB), 3),
    tread: round((stepDepth(a, risersA) + stepDepth(b, risersB)) / 2, 3),
    width: round((a.width + b.width) / 2, 2),
  };
}

/**
 * The two flights, each climbing such that the second begins where the first ends. Flights side by side may turn at either
 * end: away from where one steps on, if that is known.
 */
function connectedRuns(
  first: StairFamily,
  second: StairFamily,
  flip: boolean,
  foot: Point | undefined,
): [StairRun, StairRun] {
  let nearest = Number.POSITIVE_INFINITY;
  let closest = Number.POSITIVE_INFINITY;
  let ascending = [true, true];
  for (const [up1, up2] of [
    [true, true],
    [true, false],
    [false, true],
    [false, false],
  ]) {
    const [a, b] = [runFromFamily(first, up1), runFromFamily(second, up2)];
    const gap = dist(runEnd(a), b.origin);
    const way = foot ? dist(foot, a.origin) + dist(foot, runEnd(b)) : 0;
    // Rounding noise must not choose between equal gaps.
    const isNearer = gap < nearest - 1e-9;
    if (!isNearer && (gap > nearest + 1e-9 || way >= closest - 1e-9)) continue;
    nearest = gap;
    closest = way;
    ascending = [up1, up2];
  }
  const [up1, up2] = ascending;
  return flip
    ? [runFromFamily(second, !up2), runFromFamily(first, !up1)]
    : [runFromFamily(first, up1), runFromFamily(second, up2)];
}

/** Whether one steps on where the second flight ends. */
function endsAt(foot: Point | undefined, [first, second]: [StairRun, StairRun]): boolean {
  const middle = ({ d, width }: StairRun, tread: Point) => add(tread, mul(d, width / 2));
  return !!foot && dist(foot, middle(second, runEnd(second))) < dist(foot, middle(first, first.origin));
}

/** Between the end of one flight and the start of the next, out to the corner round which the stair turns. */
function cornerLanding(a: StairRun, b: StairRun): Point[] {
  const end = runEnd(a);
  const last: [Point, Point] = [end, add(end, mul(a.d, a.width))];
  const first: [Point, Point] = [b.origin, add(b.origin, mul(b.d, b.width))];
  return convexHull([...last, ...first, ...outerCorner(a, last, b, first)]);
}

/** Metres by which the flights may miss each other at a corner. */
const CORNER_GAP = 0.3;

/** Where the outer sides of both flights meet when they run on; nothing when the flights don't share a corner. */
function outerCorner(a: StairRun, last: [Point, Point], b: StairRun, first: [Point, Point]): Point[] {
  const [outerLast] = last.toSorted((p, q) => dot(p, b.u) - dot(q, b.u));
  const [outerFirst] = first.toSorted((p, q) => dot(q, a.u) - dot(p, a.u));
  const corner = lineIntersect(outerLast, add(outerLast, a.u), outerFirst, add(outerFirst, b.u));
  if (!corner) return [];
  const beyondLast = dot(sub(corner, outerLast), a.u);
  const beforeFirst = dot(sub(outerFirst, corner), b.u);
  const isShared = (distance: number, width: number) => distance > 0 && distance < width + CORNER_GAP;
  return isShared(beyondLast, b.width) && isShared(beforeFirst, a.width) ? [corner] : [];
}

/** Shallower linework beyond the last treads is a wall or a nosing, not the edge of a landing. */
const MIN_LANDING = 0.5;

/** Over the width of both flights, from the tread line where the stair turns to where its linework ends. */
function turningLanding(a: StairRun, b: StairRun, { points }: StairCluster): Point[] {
  const across = [a, b].flatMap(({ origin, d, width }) => [dot(origin, a.d), dot(origin, a.d) + dot(d, a.d) * width]);
  const from = Math.min(...across);
  const to = Math.max(...across);
  // Where the flights end at different lines, the landing reaches back to the nearer one and leaves no hole.
  const turn = Math.min(dot(runEnd(a), a.u), dot(b.origin, a.u));
  const beyond = points
    .filter((p) => dot(p, a.d) > from - 0.2 && dot(p, a.d) < to + 0.2)
    .map((p) => dot(p, a.u) - turn);
  const drawn = beyond.reduce((deepest, depth) => Math.max(deepest, depth), 0);
  const depth = drawn >= MIN_LANDING ? drawn : a.width;
  const corner = add(mul(a.d, from), mul(a.u, turn));
  return stretch({ origin: corner, d: a.d, u: a.u, width: to - from }, 0, depth);
}

export function runFromFamily(family: StairFamily, ascendTowardsMax: boolean): StairRun {
  const { d, u, tMin, tMax, wMin, runLen, width, nTread } = family;
  return {
    origin: add(mul(d, wMin), mul(u, ascendTowardsMax ? tMin : tMax)),
    d,
    u: ascendTowardsMax ? u : mul(u, -1),
    runLen,
    width,
    nTread,
  };
}

export const runEnd = ({ origin, u, runLen }: StairRun): Point => add(origin, mul(u, runLen));

/** One solid block a step, each from the storey's floor up. */
export function stepsForRun(
  run: StairRun,
  elevation: number,
  startHeight: number,
  rise: number,
  risers: number,
): StairStep[] {
  const depth = stepDepth(run, risers);
  return Array.from({ length: risers }, (_, k) => ({
    polygon: stretch(run, k * depth, (k + 1) * depth),
    elevation,
    height: startHeight + ((k + 1) * rise) / risers,
  }));
}

const stepDepth = (run: StairRun, risers: number): number => run.runLen / Math.max(1, risers - 1);

/** The part of a flight between two distances from its origin. */
function stretch({ origin, d, u, width }: Omit<StairRun, "runLen" | "nTread">, from: number, to: number): Point[] {
  const near = add(origin, mul(u, from));
  const far = add(origin, mul(u, to));
  const side = mul(d, width);
  return fixCcw([near, add(near, side), add(far, side), far]);
}

/** Keeps 15 risers of 0.18 m for a rise of 2.70 m. */
const ROUNDING = 1e-9;

/** As many risers as treads, or more where they would be too high. */
export function risersFor(nTread: number, rise: number, riserMax: number, id: string, warnings: string[]): number {
  if (!(riserMax > 0) || rise / nTread <= riserMax + ROUNDING) return nTread;
  const risers = Math.ceil(rise / riserMax - ROUNDING);
  warnings.push(
    `Κλίμακα ${id}: ${nTread} πατήματα δεν αρκούν για ύψος ${rise.toFixed(2)} m — υπολογίστηκαν ${risers} ρίχτια.`,
  );
  return risers;
}
