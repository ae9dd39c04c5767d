import { angleDiff, segAngle } from "../../geometry/segment";
import { dist, norm, type Point, sub } from "../../geometry/vector";
import { BoxIndex, boxOfLine } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { along, wallDirection } from "./measures";

/** Radians. The ends of a very short piece may lie on a line that it does not follow. */
const ANGLE_TOL = Math.PI / 180;

/** A piece on the line of another, from and to in metres along it. */
interface Link {
  piece: number;
  from: number;
  to: number;
}

/**
 * Joins pieces of one line that continue or overlap each other, with the ids of them all. Both ends of a piece lie
 * within `offsetTol` metres of the longest one's line; no gap is wider than `gapTol`, which must stay well below the
 * width of a door. Every other segment comes back as it is.
 */
export function mergeCollinearSegments(
  segments: readonly PlanSegment[],
  offsetTol = 0.005,
  gapTol = 0.02,
): PlanSegment[] {
  const boxes = segments.map(({ a, b }) => boxOfLine(a, b));
  const index = new BoxIndex(boxes, Math.max(offsetTol, gapTol));
  const lengths = segments.map(({ a, b }) => dist(a, b));
  const angles = segments.map(segAngle);
  const taken = new Uint8Array(segments.length);

  const follow = (line: number): Link[] => {
    const { a, b } = segments[line];
    const [dx, dy] = norm(sub(b, a));
    const aside = ([x, y]: Point) => Math.abs(dx * (y - a[1]) - dy * (x - a[0]));
    const at = ([x, y]: Point) => dx * (x - a[0]) + dy * (y - a[1]);
    taken[line] = 1;
    const chain: Link[] = [{ piece: line, from: 0, to: lengths[line] }];
    let [first, last] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
    // The chain grows while it is walked.
    for (const link of chain) {
      // Its neighbours are known already: thousands of pieces may lie within one gap.
      if (link.from >= first && link.to <= last) continue;
      first = Math.min(first, link.from);
      last = Math.max(last, link.to);
      for (const piece of index.around(boxes[link.piece])) {
        if (taken[piece] || angleDiff(angles[line], angles[piece]) > ANGLE_TOL) continue;
        const other = segments[piece];
        if (aside(other.a) > offsetTol || aside(other.b) > offsetTol) continue;
        const start = at(other.a);
        const end = at(other.b);
        const from = Math.min(start, end);
        const to = Math.max(start, end);
        if (from > link.to + gapTol || to < link.from - gapTol) continue;
        taken[piece] = 1;
        chain.push({ piece, from, to });
      }
    }
    return chain;
  };

  // The longest piece knows the line's direction best. A joined segment takes the place of its first piece.
  const longestFirst = segments.map((_, i) => i).sort((i, j) => lengths[j] - lengths[i]);
  const result = new Array<PlanSegment | null>(segments.length).fill(null);
  for (const line of longestFirst) {
    if (taken[line]) continue;
    const chain = follow(line);
    if (chain.length === 1) {
      result[line] = segments[line];
      continue;
    }
    const pieces = chain.map((link) => link.piece).sort((i, j) => i - j);
    result[pieces[0]] = join(segments, line, chain, pieces);
  }
  return result.filter((segment) => segment !== null);
}

function join(segments: readonly PlanSegment[], line: number, chain: Link[], pieces: number[]): PlanSegment {
  const { a, b, layer } = segments[line];
  const direction = wallDirection({ start: a, end: b });
  return {
    a: along(
      a,
      direction,
      chain.reduce((from, link) => Math.min(from, link.from), 0),
    ),
    b: along(
      a,
      direction,
      chain.reduce((to, link) => Math.max(to, link.to), 0),
    ),
    ids: [...new Set(pieces.flatMap((piece) => segments[piece].ids))],
    layer,
  };
}
