import { angleDiff, type Segment, segAngle } from "../../geometry/segment";
import { dist, norm, type Point, sub } from "../../geometry/vector";
import { BoxIndex, boxesOfLines } from "../geometry/boxIndex";
import type { PlanSegment } from "../plan/types";
import { along, wallDirection } from "./measures";

/** Radians. The ends of a very short piece may lie on a line that it does not follow. */
const ANGLE_TOL = Math.PI / 180;

/**
 * Joins pieces of one line that continue or overlap each other, with the ids of them all. Both ends of a piece lie
 * within `offsetTol` metres of the longest one's line; no gap is wider than `gapTol`, which must stay well below the
 * width of a door. Every other segment comes back as it is.
 */
export const mergeCollinearSegments = (
  segments: readonly PlanSegment[],
  offsetTol?: number,
  gapTol?: number,
): PlanSegment[] =>
  joinCollinear(
    segments,
    (line, pieces, { layer }) => ({ ...line, ids: [...new Set(pieces.flatMap(({ ids }) => ids))], layer }),
    offsetTol,
    gapTol,
  );

/** The same for lines of any kind. `join` makes one of several pieces, which it gets in their order. */
export function joinCollinear<Piece extends Readonly<Segment>>(
  segments: readonly Piece[],
  join: (line: Segment, pieces: Piece[], longest: Piece) => Piece,
  offsetTol = 0.005,
  gapTol = 0.02,
): Piece[] {
  const lines = new Lines(segments, offsetTol, gapTol);
  // A joined segment takes the place of its first piece.
  const result = new Array<Piece | null>(segments.length).fill(null);
  for (const line of lines.longestFirst()) {
    if (lines.isTaken(line)) continue;
    const chain = lines.follow(line);
    if (chain.length <= 1) {
      result[line] = segments[line];
      continue;
    }
    const pieces = chain.map((link) => link.piece).sort((i, j) => i - j);
    result[pieces[0]] = join(
      coveredBy(chain, segments[line]),
      pieces.map((piece) => segments[piece]),
      segments[line],
    );
  }
  return result.filter((segment) => segment !== null);
}

/** A piece on the line of another, from and to in metres along it. */
interface Link {
  piece: number;
  /** In the bundle of that line. */
  place: number;
  from: number;
  to: number;
}

/** Lines that run in nearly the same direction, by their places. */
interface Bundle {
  lines: number[];
  index: BoxIndex;
}

/** In half a turn. Each bundle also holds what its own lines may be joined with from the next ones. */
const BUNDLES = 60;

const bundleOf = (angle: number): number => (Math.floor((angle / Math.PI) * BUNDLES) + BUNDLES) % BUNDLES;

/** The lines that are still to be joined. */
class Lines {
  /** By direction: in a drawn tree thousands of pieces lie within one gap, but few follow each other. */
  private readonly bundles: (Bundle | undefined)[];
  /** Where each line stands in its own bundle. */
  private readonly places: Int32Array;
  private readonly lengths: number[];
  private readonly angles: number[];
  private readonly taken: Uint8Array;

  constructor(
    private readonly segments: readonly Readonly<Segment>[],
    private readonly offsetTol: number,
    private readonly gapTol: number,
  ) {
    this.lengths = segments.map(({ a, b }) => dist(a, b));
    this.angles = segments.map(segAngle);
    this.taken = new Uint8Array(segments.length);
    this.places = new Int32Array(segments.length);
    const lists: number[][] = Array.from({ length: BUNDLES }, () => []);
    this.angles.forEach((angle, line) => {
      const own = bundleOf(angle);
      this.places[line] = lists[own].push(line) - 1;
      for (const next of [bundleOf(angle - ANGLE_TOL), bundleOf(angle + ANGLE_TOL)]) {
        if (next !== own) lists[next].push(line);
      }
    });
    this.bundles = lists.map((lines) => {
      if (lines.length === 0) return undefined;
      const boxes = boxesOfLines(lines.map((line) => segments[line]));
      return { lines, index: new BoxIndex(boxes, Math.max(offsetTol, gapTol)) };
    });
  }

  /** The longest piece knows the line's direction best. */
  longestFirst(): number[] {
    const { lengths } = this;
    return lengths.map((_, i) => i).sort((i, j) => lengths[j] - lengths[i]);
  }

  isTaken(line: number): boolean {
    return this.taken[line] === 1;
  }

  /** Takes a line and the pieces that continue or overlap it. Nothing comes back for one that stands alone. */
  follow(line: number): Link[] {
    this.taken[line] = 1;
    const bundle = this.bundles[bundleOf(this.angles[line])];
    if (!bundle) return [];
    const { lines, index } = bundle;
    // Most do, and it shows without a look at the lines themselves, which lie all over the memory.
    const around = index.around(this.places[line]);
    if (!around.some((place) => this.mayFollow(line, lines[place]))) return [];
    const { segments, offsetTol, gapTol } = this;
    const { a, b } = segments[line];
    const [dx, dy] = norm(sub(b, a));
    const aside = (p: Readonly<Point>) => Math.abs(dx * (p[1] - a[1]) - dy * (p[0] - a[0]));
    const at = (p: Readonly<Point>) => dx * (p[0] - a[0]) + dy * (p[1] - a[1]);
    const chain: Link[] = [{ piece: line, place: this.places[line], from: 0, to: this.lengths[line] }];
    let [first, last] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
    // The chain grows while it is walked.
    for (const link of chain) {
      // Its neighbours are known already: thousands of pieces may lie within one gap.
      if (link.from >= first && link.to <= last) continue;
      first = Math.min(first, link.from);
      last = Math.max(last, link.to);
      for (const place of link.piece === line ? around : index.around(link.place)) {
        const piece = lines[place];
        if (!this.mayFollow(line, piece)) continue;
        const other = segments[piece];
        if (aside(other.a) > offsetTol || aside(other.b) > offsetTol) continue;
        const start = at(other.a);
        const end = at(other.b);
        const from = Math.min(start, end);
        const to = Math.max(start, end);
        if (from > link.to + gapTol || to < link.from - gapTol) continue;
        this.taken[piece] = 1;
        chain.push({ piece, place, from, to });
      }
    }
    return chain;
  }

  private mayFollow(line: number, piece: number): boolean {
    return this.taken[piece] === 0 && angleDiff(this.angles[line], this.angles[piece]) <= ANGLE_TOL;
  }
}

/** The stretch of a line that its pieces cover. */
function coveredBy(chain: readonly Link[], { a, b }: Readonly<Segment>): Segment {
  const direction = wallDirection({ start: a, end: b });
  const from = chain.reduce((least, link) => Math.min(least, link.from), 0);
  const to = chain.reduce((most, link) => Math.max(most, link.to), 0);
  return { a: along(a, direction, from), b: along(a, direction, to) };
}
