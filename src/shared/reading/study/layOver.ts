import { analyzePlan } from "../../bim/analysis/analyzePlan";
import { dominantSegAngle, rot } from "../../bim/geometry/mainDirection";
import { collect } from "../../bim/plan/collect";
import { wallPolygon } from "../../bim/walls/wallAxis";
import type { DxfModel } from "../../dxf/model";
import { firstFrom } from "../../firstFrom";
import { type BBox, bboxOfPoints } from "../../geometry/box";
import type { Segment } from "../../geometry/segment";
import { dist, type Point, round } from "../../geometry/vector";
import type { Interpretation } from "../../interpretation/record";
import { perRecord } from "../../perRecord";
import { copiedBy, type Marks, marksOf } from "./drawnOver";

/** What two storeys of a house have in common: lines of walls and stairs, in metres. */
export interface PlanLines {
  walls: Segment[];
  /** Round each stair or shaft. */
  stairs: BBox[];
  /** Round the walls. */
  bbox: BBox | null;
  marks: Marks;
}

/** The longest lines tell enough. */
const MOST_LINES = 500;
const SHORTEST = 0.5;

export const planLines = perRecord((dxf: DxfModel, interp: Interpretation): PlanLines => {
  const { wallSegments, partitionSegments, glazing, plan, stairs } = collect(dxf, interp);
  // A plan that is known gives the axes of its walls, which no other storey draws.
  const lines: Segment[] = plan ? [] : [...wallSegments, ...partitionSegments, ...glazing];
  const isLong = ({ a, b }: Segment) => dist(a, b) >= SHORTEST;
  const walls = (lines.some(isLong) ? lines : foundFaces(dxf, interp))
    .filter(isLong)
    .sort((p, q) => dist(q.a, q.b) - dist(p.a, p.b))
    .slice(0, MOST_LINES)
    .map(({ a, b }) => ({ a, b }));
  return {
    walls,
    stairs: stairs.flatMap(({ points }) => bboxOfPoints(points) ?? []),
    bbox: bboxOfPoints(walls.flatMap(({ a, b }) => [a, b])),
    marks: marksOf(dxf, interp.units.toMeters),
  };
});

/** The faces of the walls that are found where their layers hold none, or only the bricks. */
const foundFaces = (dxf: DxfModel, interp: Interpretation): Segment[] =>
  analyzePlan({ id: "tmp", dxf, interp }).axes.flatMap((wall) => {
    const [a, b, c, d] = wallPolygon(wall);
    return [
      { a, b },
      { a: c, b: d },
    ];
  });

export type Turn = (p: Point) => Point;

/** The same plan, turned or mirrored. */
export const turnedLines = perRecord(({ walls, stairs, bbox }: PlanLines, turn: Turn): PlanLines => {
  const turned = ({ minX, minY, maxX, maxY }: BBox) => bboxOfPoints([turn([minX, minY]), turn([maxX, maxY])]);
  return {
    walls: walls.map(({ a, b }) => ({ a: turn(a), b: turn(b) })),
    stairs: stairs.flatMap((stair) => turned(stair) ?? []),
    bbox: bbox && turned(bbox),
    marks: new Map(),
  };
});

/** Metres between the same wall's lines on two storeys. */
const SAME = 0.06;
/** So many shifts along each axis are tried together. */
const MOST_SHIFTS = 12;
/** What lies over each other as it is drawn stays, though another shift may cover a little more. */
const AS_DRAWN = 0.85;
/** The same for what lies straight beside, above or below: whoever copies a plan to draw the next storey moves it so. */
const STRAIGHT = 0.85;
/** Metres of wall that a stair over a stair is worth. */
const STAIR = 8;

/** The shift in metres that lays one storey over another; null where nothing tells it. */
export const layOver = perRecord(
  (under: PlanLines, over: PlanLines): Point | null => copiedBy(under.marks, over.marks) ?? layWallsOver(under, over),
);

/** The shift that lays the walls and stairs of one storey over those of another. */
function layWallsOver(under: PlanLines, over: PlanLines): Point | null {
  const angle = dominantSegAngle(under.walls);
  const [below, above] = [under, over].map((plan) => upright(plan, angle));
  const shifts = ([0, 1] as const).map((axis) => likelyShifts(below.lines[axis], above.lines[axis]));
  if (shifts.some((list) => list.length === 0)) return null;
  // What faces each other across is the same for all shifts along.
  const [columns, rows] = ([0, 1] as const).map((axis) =>
    [0, ...shifts[axis]].map((across) => ({
      across,
      facing: facingLines(below.lines[axis], above.lines[axis], across),
    })),
  );
  const covered = (column: (typeof columns)[number], row: (typeof rows)[number]) =>
    coveredLength(column.facing, row.across) +
    coveredLength(row.facing, column.across) +
    STAIR *
      below.stairs.filter((stair) =>
        above.stairs.some((other) => dist(stair, [other[0] + column.across, other[1] + row.across]) < 0.3),
      ).length;
  let best: Point = [0, 0];
  let most = covered(columns[0], rows[0]) / AS_DRAWN;
  for (const column of columns) {
    for (const row of rows) {
      const isStraight = column.across === 0 || row.across === 0;
      const length = covered(column, row) / (isStraight ? STRAIGHT : 1);
      if (length > most) [best, most] = [[column.across, row.across], length];
    }
  }
  const [dx, dy] = rot(best, Math.cos(angle), Math.sin(angle));
  return most > 0 ? [round(dx, 3), round(dy, 3)] : null;
}

/** A line across the axis that it is listed under: at `at` on that axis, from `from` to `to` on the other one. */
interface AcrossLine {
  at: number;
  from: number;
  to: number;
}

/** The lines along y by their x, those along x by their y, each from the lowest up, and the middles of the stairs. */
const upright = perRecord(({ walls, stairs }: PlanLines, angle: number) => {
  const turn = (p: Point) => rot(p, Math.cos(-angle), Math.sin(-angle));
  const lines: [AcrossLine[], AcrossLine[]] = [[], []];
  for (const wall of walls) {
    const [a, b] = [turn(wall.a), turn(wall.b)];
    for (const axis of [0, 1] as const) {
      if (Math.abs(b[axis] - a[axis]) > SAME) continue;
      const [from, to] = [a[1 - axis], b[1 - axis]].sort((p, q) => p - q);
      lines[axis].push({ at: (a[axis] + b[axis]) / 2, from, to });
    }
  }
  for (const list of lines) list.sort((p, q) => p.at - q.at);
  const middles = stairs.map(({ minX, minY, maxX, maxY }) => turn([(minX + maxX) / 2, (minY + maxY) / 2]));
  return { lines, stairs: middles };
});

/** More bins than this are kilometres: no storeys of one house. */
const MOST_BINS = 100_000;

/** The shifts along one axis that lay most lines over each other. Both lists are in order. */
function likelyShifts(below: readonly AcrossLine[], above: readonly AcrossLine[]): number[] {
  if (below.length === 0 || above.length === 0) return [];
  const first = Math.round((below[0].at - above[above.length - 1].at) / SAME);
  const count = Math.round((below[below.length - 1].at - above[0].at) / SAME) - first + 1;
  if (count > MOST_BINS) return [];
  const lengths = new Float64Array(count);
  const sums = new Float64Array(count);
  for (const line of below) {
    for (const other of above) {
      const shift = line.at - other.at;
      const length = Math.min(line.to - line.from, other.to - other.from);
      const bin = Math.round(shift / SAME) - first;
      lengths[bin] += length;
      sums[bin] += length * shift;
    }
  }
  const bins: number[] = [];
  lengths.forEach((length, bin) => {
    if (length > 0) bins.push(bin);
  });
  return bins
    .sort((p, q) => lengths[q] - lengths[p])
    .slice(0, MOST_SHIFTS)
    .map((bin) => sums[bin] / lengths[bin]);
}

const placeOf = ({ at }: AcrossLine): number => at;

/** A line above, and those below that it lies on or would lie on if it went on. */
interface FacingLines {
  line: AcrossLine;
  below: readonly AcrossLine[];
}

/** The lines that face each other once those above are shifted across. */
const facingLines = (below: readonly AcrossLine[], above: readonly AcrossLine[], across: number): FacingLines[] =>
  above.flatMap((line) => {
    const from = firstFrom(below, line.at + across - SAME, placeOf);
    let to = from;
    while (to < below.length && below[to].at <= line.at + across + SAME) to++;
    return to > from ? [{ line, below: below.slice(from, to) }] : [];
  });

/** How much of the lines above lies on lines below, once they are shifted along, too. */
function coveredLength(facing: readonly FacingLines[], along: number): number {
  let length = 0;
  for (const { line, below } of facing) {
    let most = 0;
    for (const { from, to } of below) {
      const shared = Math.min(to, line.to + along) - Math.max(from, line.from + along);
      if (shared > most) most = shared;
    }
    length += most;
  }
  return length;
}

/** How much of each plan's walls lies on walls of the other once they are laid over each other, from 0 to 1. */
export const sharedWalls = perRecord((under: PlanLines, over: PlanLines): [number, number] => {
  const shift = layOver(under, over);
  if (!shift) return [0, 0];
  const angle = dominantSegAngle(under.walls);
  const [below, above] = [under, over].map((plan) => upright(plan, angle).lines);
  const [dx, dy] = rot(shift, Math.cos(-angle), Math.sin(-angle));
  return [shareOn(above, below, [-dx, -dy]), shareOn(below, above, [dx, dy])];
});

type PerAxis = readonly [readonly AcrossLine[], readonly AcrossLine[]];

/** The share of some lines that lies on others, once they are shifted. */
function shareOn(others: PerAxis, lines: PerAxis, [dx, dy]: Point): number {
  const total = lines.flat().reduce((sum, { from, to }) => sum + to - from, 0);
  return total > 0 ? (lengthOn(others[0], lines[0], [dx, dy]) + lengthOn(others[1], lines[1], [dy, dx])) / total : 0;
}

/** Metres that a wall drawn again may lie beside the first one, and run past its ends. */
const BESIDE = 0.08;

/** Like `coveredLength`, but a wall may lie on several pieces of one that doors interrupt. */
function lengthOn(others: readonly AcrossLine[], lines: readonly AcrossLine[], [across, along]: Point): number {
  let length = 0;
  for (const line of lines) {
    const [at, from, to] = [line.at + across, line.from + along, line.to + along];
    const pieces: [number, number][] = [];
    for (let i = firstFrom(others, at - BESIDE, placeOf); i < others.length && others[i].at <= at + BESIDE; i++) {
      pieces.push([Math.max(others[i].from - BESIDE, from), Math.min(others[i].to + BESIDE, to)]);
    }
    pieces.sort((p, q) => p[0] - q[0]);
    let end = Number.NEGATIVE_INFINITY;
    for (const [start, stop] of pieces) {
      length += Math.max(0, stop - Math.max(start, end));
      end = Math.max(end, stop);
    }
  }
  return length;
}

/** How much of the larger plan the two have in common once they are laid over each other, from 0 to 1. */
export function coverage(under: PlanLines, over: PlanLines): number {
  const shift = layOver(under, over);
  const [a, b] = [under.bbox, over.bbox];
  if (!shift || !a || !b) return 0;
  const shared = (axis: "X" | "Y", by: number) =>
    Math.max(0, Math.min(a[`max${axis}`], b[`max${axis}`] + by) - Math.max(a[`min${axis}`], b[`min${axis}`] + by));
  const area = ({ minX, minY, maxX, maxY }: BBox) => (maxX - minX) * (maxY - minY);
  return (shared("X", shift[0]) * shared("Y", shift[1])) / Math.max(area(a), area(b));
}
