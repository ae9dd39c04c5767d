import { firstFrom } from "../../firstFrom";
import type { Segment } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import { runsAlong } from "../geometry/axisLines";

/** A drawn line that runs along an axis: from `from` to `to`, at `at` across it. */
interface Run {
  from: number;
  to: number;
  at: number;
}

/**
 * Tells a slanted wall from a straight one with a small step. The raster smooths a step of a few centimetres into a
 * slanted outline; the lines that were drawn under it say what it was.
 */
export class SteppedLines {
  /** By axis: lines along x, lines along y. Each sorted by where they lie across it. */
  private readonly runs: [Run[], Run[]];

  constructor(
    drawn: readonly Segment[],
    private readonly cell: number,
  ) {
    this.runs = [runsOf(drawn, 0, 2 * cell), runsOf(drawn, 1, 2 * cell)];
  }

  /** The straight pieces that the outline edge a→b stands for; none when it is truly slanted. */
  under(a: Point, b: Point): Segment[] {
    const axis = Math.abs(b[0] - a[0]) >= Math.abs(b[1] - a[1]) ? 0 : 1;
    const across = 1 - axis;
    const slope = (b[across] - a[across]) / (b[axis] - a[axis]);
    if (Math.atan(Math.abs(slope)) > 0.27) return [];

    const start = Math.min(a[axis], b[axis]);
    const end = Math.max(a[axis], b[axis]);
    const candidates: (Run & { score: number })[] = [];
    const reach = 3 * this.cell;
    const highest = Math.max(a[across], b[across]) + reach;
    const runs = this.runs[axis];
    for (
      let i = firstFrom(runs, Math.min(a[across], b[across]) - reach, ({ at }) => at);
      i < runs.length && runs[i].at <= highest;
      i++
    ) {
      const from = Math.max(start, runs[i].from);
      const to = Math.min(end, runs[i].to);
      if (to - from < 1.5 * this.cell) continue;
      const score = Math.abs(runs[i].at - (a[across] + slope * ((from + to) / 2 - a[axis])));
      if (score <= reach) candidates.push({ from, to, at: runs[i].at, score });
    }
    const taken = this.nearestWithoutOverlap(candidates);
    const covered = taken.reduce((sum, { from, to }) => sum + to - from, 0);
    return covered < 0.6 * (end - start) ? [] : taken.map((run) => asSegment(run, axis));
  }

  private nearestWithoutOverlap(candidates: (Run & { score: number })[]): Run[] {
    const taken: Run[] = [];
    for (const run of candidates.sort((p, q) => p.score - q.score)) {
      if (taken.every((other) => Math.min(run.to, other.to) - Math.max(run.from, other.from) <= this.cell)) {
        taken.push(run);
      }
    }
    return taken;
  }
}

function runsOf(drawn: readonly Segment[], axis: 0 | 1, minLength: number): Run[] {
  const across = 1 - axis;
  const runs: Run[] = [];
  for (const { a, b } of drawn) {
    const length = Math.hypot(b[0] - a[0], b[1] - a[1]);
    if (length < minLength || !runsAlong(b[across] - a[across], length)) continue;
    runs.push({
      from: Math.min(a[axis], b[axis]),
      to: Math.max(a[axis], b[axis]),
      at: (a[across] + b[across]) / 2,
    });
  }
  return runs.sort((p, q) => p.at - q.at);
}

const asSegment = ({ from, to, at }: Run, axis: 0 | 1): Segment =>
  axis === 0 ? { a: [from, at], b: [to, at] } : { a: [at, from], b: [at, to] };
