import { angleDiff, segAngle } from "../../geometry/segment";
import { add, dist, dot, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import type { PlanSegment } from "../plan/types";

/** The treads of one flight. Positions are measured along `d` and `u` from the model's origin, in metres. */
export interface StairFamily {
  /** Along the treads. */
  d: Point;
  /** To their left: the way in which they follow one another. */
  u: Point;
  tMin: number;
  tMax: number;
  wMin: number;
  wMax: number;
  width: number;
  nTread: number;
  runLen: number;
  /** All its lines, also those drawn twice. */
  used: Set<PlanSegment>;
}

const DEGREE = Math.PI / 180;

/**
 * The evenly spaced parallel lines among a stair's linework; null when there are no treads in it.
 * `minAngleFrom`: only lines more than 30° away from this direction.
 */
export function extractFamily(
  segs: readonly PlanSegment[],
  exclude: ReadonlySet<PlanSegment> = new Set(),
  minAngleFrom?: number,
): StairFamily | null {
  const lines = segs.filter(
    (seg) => !exclude.has(seg) && (minAngleFrom === undefined || angleDiff(segAngle(seg), minAngleFrom) > 30 * DEGREE),
  );
  const treads = parallelTreads(lines);
  return treads.length < 3 ? null : familyOf(treads, directionOf(treads[0]));
}

const directionOf = ({ a, b }: PlanSegment): Point => norm(sub(b, a));

/**
 * The two flights of a stair that turns back on itself: their treads are parallel, but lie side by side.
 * Null for any other stair.
 */
export function sideBySideFamilies(segs: readonly PlanSegment[]): [StairFamily, StairFamily] | null {
  const treads = parallelTreads(segs);
  if (treads.length < 8) return null;
  // Measured along one direction, whichever way each flight was drawn.
  const d = directionOf(treads[0]);
  const flights = sideBySideGroups(treads, d)
    .map((group) => familyOf(group, d))
    .filter((family) => family !== null && family.nTread >= 4);
  const [first, second, third] = flights;
  if (!first || !second || third) return null;
  const shared = Math.min(first.tMax, second.tMax) - Math.max(first.tMin, second.tMin);
  return shared >= Math.min(first.runLen, second.runLen) / 2 ? [first, second] : null;
}

/**
 * The same where each tread is one line over both flights, with the string between them drawn across. A wide straight
 * stair may have such a line too, to show the way up, but it has treads enough for its rise: `needed` of them.
 */
export function flightsBesideString(segs: readonly PlanSegment[], needed: number): [StairFamily, StairFamily] | null {
  const treads = extractFamily(segs);
  if (!treads || treads.width < MIN_DOUBLE_WIDTH || treads.nTread > 0.7 * needed) return null;
  const { d, wMin, wMax, runLen } = treads;
  const string = segs.find(({ a, b }) => {
    const share = (dot(a, d) - wMin) / (wMax - wMin);
    return Math.abs(dot(sub(b, a), d)) < 0.02 && dist(a, b) > runLen / 2 && share > 0.35 && share < 0.65;
  });
  if (!string) return null;
  const halves = [...treads.used].flatMap((tread): PlanSegment[] => {
    const share = dot(sub(string.a, tread.a), d) / dot(sub(tread.b, tread.a), d);
    const middle = add(tread.a, mul(sub(tread.b, tread.a), share));
    return [
      { ...tread, b: middle },
      { ...tread, a: middle },
    ];
  });
  return sideBySideFamilies(halves);
}

/** Metres. */
const MIN_DOUBLE_WIDTH = 1.6;

/** The lines of the most common direction that are about equally long. */
function parallelTreads(segs: readonly PlanSegment[]): PlanSegment[] {
  const pool = segs.filter(({ a, b }) => dist(a, b) > 0.3 && dist(a, b) < 4);
  const byAngle = new Map<number, PlanSegment[]>();
  for (const seg of pool) {
    const bin = Math.round(segAngle(seg) / (2 * DEGREE)) % 90;
    const others = byAngle.get(bin);
    if (others) others.push(seg);
    else byAngle.set(bin, [seg]);
  }
  const fullest = [...byAngle.values()].reduce((best, bin) => (bin.length > best.length ? bin : best), []);
  if (fullest.length < 3) return [];
  const angle = segAngle(fullest[0]);
  const parallel = pool.filter((seg) => angleDiff(segAngle(seg), angle) <= 4 * DEGREE);
  const lengths = parallel.map(({ a, b }) => dist(a, b)).sort((p, q) => p - q);
  const median = lengths[Math.floor(lengths.length / 2)];
  return parallel.filter(({ a, b }) => Math.abs(dist(a, b) - median) < Math.max(0.25, 0.35 * median));
}

function familyOf(treads: readonly PlanSegment[], d: Point): StairFamily | null {
  const u = perp(d);
  const position = ({ a, b }: PlanSegment) => dot(add(a, b), u) / 2;
  const inOrder = treads.toSorted((a, b) => position(a) - position(b));
  if (isHatch(inOrder.map(position))) return null;
  const distinct = withoutLandingEdges(withoutDoubles(inOrder, position), position);
  if (distinct.length < 3) return null;
  const tMin = position(distinct[0]);
  const tMax = position(distinct[distinct.length - 1]);
  const runLen = tMax - tMin;
  const spacing = runLen / (distinct.length - 1);
  if (runLen < 0.5 || spacing < 0.15 || spacing > DEEPEST_TREAD) return null;
  const ends = distinct.flatMap(({ a, b }) => [dot(a, d), dot(b, d)]);
  const wMin = Math.min(...ends);
  const wMax = Math.max(...ends);
  const width = Math.min(3, Math.max(0.6, wMax - wMin));
  return { d, u, tMin, tMax, wMin, wMax, width, nTread: distinct.length, runLen, used: new Set(treads) };
}

/** Lines closer than this are one tread, drawn with its nosing. */
const DOUBLE_LINE = 0.12;

function withoutDoubles(inOrder: readonly PlanSegment[], position: (tread: PlanSegment) => number): PlanSegment[] {
  const kept: PlanSegment[] = [];
  for (const tread of inOrder) {
    if (kept.length === 0 || position(tread) > position(kept[kept.length - 1]) + DOUBLE_LINE) kept.push(tread);
  }
  return kept;
}

/** Metres. */
const DEEPEST_TREAD = 0.5;

/** The line at the far side of a landing is as long as the treads, but no tread. */
function withoutLandingEdges(
  treads: readonly PlanSegment[],
  position: (tread: PlanSegment) => number,
): readonly PlanSegment[] {
  const isApart = (i: number) => position(treads[i]) - position(treads[i - 1]) > DEEPEST_TREAD + 1e-9;
  const last = treads.length - 1;
  if (treads.length < 5) return treads;
  return treads.slice(isApart(1) ? 1 : 0, isApart(last) ? last : undefined);
}

/** Double lines leave a wide gap to the next tread; in a hatch or a boarded floor nearly all gaps are narrow. */
function isHatch(positions: readonly number[]): boolean {
  const gaps = positions.slice(1).map((position, i) => position - positions[i]);
  const apart = gaps.filter((gap) => gap > 0.01);
  return apart.filter((gap) => gap <= DOUBLE_LINE).length > 0.75 * apart.length;
}

/** Treads of both flights may run up to the same string line, or a little into it. */
const STRING_OVERLAP = 0.02;

/** Groups whose stretches along the treads don't overlap. */
function sideBySideGroups(treads: readonly PlanSegment[], d: Point): PlanSegment[][] {
  const stretches = treads
    .map((tread) => ({ tread, from: dot(tread.a, d), to: dot(tread.b, d) }))
    .map(({ tread, from, to }) => ({ tread, from: Math.min(from, to), to: Math.max(from, to) }))
    .sort((a, b) => a.from - b.from);
  const groups: PlanSegment[][] = [];
  let reach = Number.NEGATIVE_INFINITY;
  for (const { tread, from, to } of stretches) {
    if (from >= reach - STRING_OVERLAP) groups.push([]);
    groups[groups.length - 1].push(tread);
    reach = Math.max(reach, to);
  }
  return groups;
}
