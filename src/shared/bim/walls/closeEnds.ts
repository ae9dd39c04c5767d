import type { Segment } from "../../geometry/segment";
import { cross, dist, dot, type Point, sub } from "../../geometry/vector";
import { BoxIndex, boxOfLine } from "../geometry/boxIndex";
import { DisjointSets } from "../geometry/disjointSets";

/** Where a face line stops. */
interface FaceEnd {
  at: Point;
  /** Unit vector, onward from the line. */
  onward: Point;
  /** Of the line. */
  length: number;
}

/** Metres. */
const MAX_THICKNESS = 0.75;
/** From here on two ends may be the jambs of a small opening: only long lines are taken for the faces of a wall. */
const SURE_THICKNESS = 0.45;
/** One face may stop before the other: at a splayed jamb, or where a wall meets a column. */
const MAX_STAGGER = 0.15;

/**
 * The lines across the ends of walls, where their faces stop side by side. Many drawings have them on the layer of the
 * openings; without them the area between the faces is open to the rooms. A longer row of ends belongs to stairs.
 */
export function closingLines(faces: readonly Readonly<Segment>[]): Segment[] {
  const ends = faces.flatMap(endsOf);
  const boxes = ends.map(({ at }) => boxOfLine(at));
  const index = new BoxIndex(boxes, MAX_THICKNESS);
  const rows = new DisjointSets(ends.length);
  const corners: Segment[] = [];
  ends.forEach((end, i) => {
    for (const j of index.near(boxes[i])) {
      const other = ends[j];
      const turn = dot(end.onward, other.onward);
      if (turn >= 0.999) {
        if (j > i && stopTogether(end, other)) rows.join(i, j);
      } else if (Math.abs(turn) < 0.05 && pointsAt(end, other)) corners.push({ a: end.at, b: other.at });
    }
  });
  return [...rows.groups().flatMap((row) => acrossRow(row.map((i) => ends[i]))), ...corners];
}

function endsOf({ a, b }: Readonly<Segment>): FaceEnd[] {
  const length = dist(a, b);
  if (length < 0.01) return [];
  const onward: Point = [(b[0] - a[0]) / length, (b[1] - a[1]) / length];
  return [
    { at: b, onward, length },
    { at: a, onward: [-onward[0], -onward[1]], length },
  ];
}

/** Of two ends that point the same way. */
function stopTogether({ at, onward, length }: FaceEnd, other: FaceEnd): boolean {
  const offset = sub(other.at, at);
  if (Math.abs(dot(offset, onward)) > MAX_STAGGER) return false;
  const width = Math.abs(cross(onward, offset));
  return width < SURE_THICKNESS || (width <= MAX_THICKNESS && Math.min(length, other.length) > 1.2 * width);
}

/** Run on, the face would meet the end of one across: an opening begins right in the corner of a room. */
function pointsAt({ at, onward }: FaceEnd, across: FaceEnd): boolean {
  const offset = sub(across.at, at);
  const ahead = dot(offset, onward);
  return ahead > 0.03 && ahead < SURE_THICKNESS && Math.abs(cross(onward, offset)) < 0.03;
}

function acrossRow(row: readonly FaceEnd[]): Segment[] {
  const [{ at, onward }] = row;
  const across = (end: FaceEnd) => cross(onward, sub(end.at, at));
  const sorted = [...row].sort((a, b) => across(a) - across(b));
  const a = sorted[0].at;
  const b = sorted[sorted.length - 1].at;
  const width = dist(a, b);
  return width > 0.03 && width <= MAX_THICKNESS ? [{ a, b }] : [];
}
