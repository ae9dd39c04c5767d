import { type BBox, bboxOfPoints } from "../../geometry/box";
import { distPointSeg, lineIntersect, segAngle } from "../../geometry/segment";
import { add, dist, dot, norm, type Point, perp, sub } from "../../geometry/vector";
import { clusterByBBox } from "../plan/cluster";
import { onPlanLayers } from "../plan/layerFilter";
import type { PlanSegment, StairCluster } from "../plan/types";
import { midpoint } from "../walls/measures";

const HATCHES = /hatch|διαγρ/i;

/** A line that may be a tread, in the frame of its family. */
interface Tread {
  segment: PlanSegment;
  length: number;
  /** Metres across the treads, the way one walks. */
  t: number;
  /** Metres along the treads, of the line's middle. */
  c: number;
}

/**
 * Finds stairs on layers that nobody gave a role: rows of equally long, evenly spaced parallel lines inside the
 * building. Flights side by side or around a corner make one stair. `others`: where else the line between them may be.
 */
export function looseStairs(
  segments: readonly PlanSegment[],
  inside: (p: Point) => boolean,
  others: readonly PlanSegment[] = [],
): StairCluster[] {
  const runs: PlanSegment[][] = [];
  const taken = new Set<PlanSegment>();
  for (const family of directionFamilies(segments.filter(onPlanLayers(HATCHES)).filter(hasTreadLength))) {
    const free = family.filter((segment) => !taken.has(segment));
    if (free.length < 4) continue;
    for (const run of findRuns(free)) {
      const { a, b } = run[Math.floor(run.length / 2)];
      if (!inside(midpoint(a, b))) continue;
      runs.push(run);
      for (const segment of run) taken.add(segment);
    }
  }
  return clusterByBBox(runs.map(endPoints), 0.6)
    .map((group) => group.map((run) => runs[run]))
    .filter(isStair)
    .map((flights) => {
      const strings = stringsOf(flights, [...segments, ...others]);
      const stair = toCluster([...flights.flat(), ...strings]);
      const foot = strings.length > 0 && footBefore(flights[0], others);
      return foot ? { ...stair, foot } : stair;
    });
}

/** One flight of five treads, or several with eight between them; or as many that reach over two flights side by side. */
const isStair = (flights: readonly PlanSegment[][]): boolean =>
  flights.some((run) => run.length >= (lengthOf(run[0]) > WIDEST_FLIGHT ? 8 : 5)) ||
  (flights.length >= 2 && flights.flat().length >= 8);

const lengthOf = ({ a, b }: PlanSegment): number => dist(a, b);

/** Metres. */
const WIDEST_FLIGHT = 1.8;
const WIDEST = 3.5;

/** The line that parts two flights side by side, where each tread is one line over both. */
function stringsOf([run, second]: readonly PlanSegment[][], lines: readonly PlanSegment[]): PlanSegment[] {
  if (second || lengthOf(run[0]) <= WIDEST_FLIGHT) return [];
  const along = norm(sub(run[0].b, run[0].a));
  const box = bboxOfPoints(endPoints(run)) as BBox;
  const isWithin = ([x, y]: Point) =>
    x > box.minX - BEYOND && x < box.maxX + BEYOND && y > box.minY - BEYOND && y < box.maxY + BEYOND;
  const isAcross = ({ a, b }: PlanSegment) => dist(a, b) > 1 && Math.abs(dot(sub(b, a), along)) < 0.02;
  return lines.filter((line) => isAcross(line) && isWithin(line.a) && isWithin(line.b));
}

/** Metres by which it may go on past the treads. */
const BEYOND = 0.3;

/** Where one steps on two flights side by side: not where they turn, before the nearer wall. */
function footBefore(run: readonly PlanSegment[], walls: readonly PlanSegment[]): Point | undefined {
  const ends = [run[0], run[run.length - 1]].map(({ a, b }) => midpoint(a, b));
  const ahead = ends.map((end, i) => {
    const way = norm(sub(end, ends[1 - i]));
    const reached = walls.flatMap(({ a, b }) => {
      const p = lineIntersect(end, add(end, way), a, b);
      return p && distPointSeg(p, a, b) < 0.01 ? dot(sub(p, end), way) : [];
    });
    return Math.min(FARTHEST_WALL, ...reached.filter((distance) => distance > SHALLOWEST_LANDING));
  });
  if (Math.abs(ahead[0] - ahead[1]) < 0.1) return undefined;
  return ahead[0] > ahead[1] ? ends[0] : ends[1];
}

/** Metres. */
const FARTHEST_WALL = 4;
const SHALLOWEST_LANDING = 0.5;

const toCluster = (segments: PlanSegment[]): StairCluster => ({
  segments,
  points: endPoints(segments),
  ids: [...new Set(segments.flatMap((segment) => segment.ids))],
});

const endPoints = (segments: readonly PlanSegment[]): Point[] => segments.flatMap(({ a, b }) => [a, b]);

function hasTreadLength({ a, b }: PlanSegment): boolean {
  const length = dist(a, b);
  return length >= 0.6 && length <= WIDEST;
}

/** Lines within 4° of each even degree that occurs, the largest family first. One line may sit in several. */
function directionFamilies(segments: readonly PlanSegment[]): PlanSegment[][] {
  const degrees = segments.map((segment) => (segAngle(segment) * 180) / Math.PI);
  const directions = new Set(degrees.map((degree) => (2 * Math.round(degree / 2)) % 180));
  const between = (a: number, b: number) => Math.min(Math.abs(a - b), 180 - Math.abs(a - b));
  return [...directions]
    .map((direction) => segments.filter((_, i) => between(degrees[i], direction) <= 4))
    .sort((a, b) => b.length - a.length);
}

/** Rows of at least four treads; a line belongs to one row at most. */
function findRuns(family: readonly PlanSegment[]): PlanSegment[][] {
  const treads = withoutRepeats(measure(family));
  const used = new Set<Tread>();
  const runs: PlanSegment[][] = [];
  treads.forEach((tread, first) => {
    const row = used.has(tread) ? [] : followTreads(treads, first, used);
    if (row.length < 4) return;
    for (const member of row) used.add(member);
    runs.push(row.map((member) => member.segment));
  });
  return runs;
}

/** The row that begins at one tread, or nothing when its pattern has more lines than treads: boards or a hatch. */
function followTreads(treads: readonly Tread[], first: number, used: ReadonlySet<Tread>): Tread[] {
  let last = treads[first];
  const row = [last];
  let step = 0;
  let steppedOver: Tread[] = [];
  for (let i = first + 1; i < treads.length && treads[i].t - last.t <= 0.42; i++) {
    const tread = treads[i];
    const ahead = tread.t - last.t;
    if (used.has(tread) || Math.abs(tread.length - last.length) > 0.15 || Math.abs(tread.c - last.c) > 0.2) continue;
    if (ahead < 0.18 || (step > 0 && Math.abs(ahead - step) > 0.06)) {
      steppedOver.push(tread);
      continue;
    }
    // A nosing lies close beside its tread.
    const isAlone = (line: Tread) => line.t - last.t > 0.05 && tread.t - line.t > 0.05;
    if (steppedOver.some(isAlone)) return [];
    if (step === 0) step = ahead;
    steppedOver = [];
    last = tread;
    row.push(tread);
  }
  return row;
}

function measure(family: readonly PlanSegment[]): Tread[] {
  const { a, b } = family[0];
  const direction = norm(sub(b, a));
  const walking = perp(direction);
  return family
    .map((segment) => {
      const middle = sub(midpoint(segment.a, segment.b), a);
      return { segment, length: dist(segment.a, segment.b), t: dot(middle, walking), c: dot(middle, direction) };
    })
    .sort((p, q) => p.t - q.t);
}

/** Drops lines drawn twice. */
function withoutRepeats(sorted: readonly Tread[]): Tread[] {
  const kept: Tread[] = [];
  for (const tread of sorted) if (!isRepeated(tread, kept)) kept.push(tread);
  return kept;
}

function isRepeated(tread: Tread, kept: readonly Tread[]): boolean {
  for (let i = kept.length - 1; i >= 0 && tread.t - kept[i].t < 0.03; i--) {
    if (Math.abs(tread.c - kept[i].c) < 0.1 && Math.abs(tread.length - kept[i].length) < 0.1) return true;
  }
  return false;
}
