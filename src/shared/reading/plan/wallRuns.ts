import { BoxIndex, boxesOfLines, boxOfLine } from "../../bim/geometry/boxIndex";
import type { Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { canon, lat, lineOf, parallel, pointAt, rounded, SIN2, stretchOf } from "./lineMath";

/** One straight piece of wall by its centre line, in local metres. */
export interface WallPiece extends Segment {
  thickness: number;
  /**
   * How it is known: "seen" was read and is drawn by two faces, "joined" is drawn and stands on others, "line" was read
   * and lies on a single line, "as-read" is drawn by nothing.
   */
  source: "seen" | "joined" | "line" | "as-read";
  /** Part of the building's outer walls. */
  envelope?: boolean;
  /** Of what is "joined": hardly anything but a wall. */
  sure?: boolean;
}

/** Pieces on one line, with the openings between them. What a run says of itself is what its longest piece says. */
export interface WallRun extends Segment {
  n: number;
  thickness: number;
  exterior: boolean;
  source: WallPiece["source"];
  /** Whether any piece is part of the outer walls. */
  envelope: boolean;
  /** The longest first. */
  pieces: WallPiece[];
  sure?: boolean;
}

/** Thinner walls are partitions. */
export const THINNEST_EXTERIOR = 0.16;
/** The widest opening within a run. */
const WIDEST_GAP = 3.2;
const SAME_THICKNESS = 0.02;
const ON_LINE = 0.03;

/** The runs that the pieces make, numbered from `firstN` on in reading order. */
export function toRuns(walls: readonly WallPiece[], firstN: number): WallRun[] {
  const longestFirst = [...walls].sort((p, q) => dist(q.a, q.b) - dist(p.a, p.b));
  const index = new BoxIndex(boxesOfLines(longestFirst), WIDEST_GAP + ON_LINE);
  const taken = new Set<number>();
  const runs = longestFirst.flatMap((piece, i) => {
    if (taken.has(i)) return [];
    taken.add(i);
    return [runFrom(piece, longestFirst, index, taken)];
  });
  const top = ({ a, b }: WallRun) => Math.max(a[1], b[1]);
  const left = ({ a, b }: WallRun) => Math.min(a[0], b[0]);
  return runs.sort((p, q) => top(q) - top(p) || left(p) - left(q)).map((run, i) => ({ ...run, n: firstN + i }));
}

function runFrom(first: WallPiece, walls: readonly WallPiece[], index: BoxIndex, taken: Set<number>): WallRun {
  const [a, b] = canon(first.a, first.b);
  const line = lineOf({ a, b });
  let [from, to] = [0, line.length];
  const pieces = [first];
  for (let grows = true; grows; ) {
    grows = false;
    for (const i of index.near(boxOfLine(pointAt(line, from), pointAt(line, to)))) {
      const piece = walls[i];
      if (taken.has(i) || !isOfOneRun(first, line.d, piece)) continue;
      if (Math.abs(lat(line, piece.a)) > ON_LINE || Math.abs(lat(line, piece.b)) > ON_LINE) continue;
      const [start, end] = stretchOf(line, piece);
      if (start - to > WIDEST_GAP || from - end > WIDEST_GAP) continue;
      taken.add(i);
      pieces.push(piece);
      from = Math.min(from, start);
      to = Math.max(to, end);
      grows = true;
    }
  }
  return {
    n: 0,
    a: rounded(pointAt(line, from)),
    b: rounded(pointAt(line, to)),
    thickness: first.thickness,
    exterior: first.thickness >= THINNEST_EXTERIOR,
    source: first.source,
    envelope: pieces.some(({ envelope }) => envelope),
    pieces,
  };
}

const isOfOneRun = (first: WallPiece, direction: Point, piece: WallPiece): boolean =>
  Math.abs(piece.thickness - first.thickness) <= SAME_THICKNESS &&
  (piece.source === "as-read") === (first.source === "as-read") &&
  parallel(direction, lineOf(piece).d, SIN2);
