import { arcPoints, bulgePolyline, ellipsePoints, sweepAngle } from "../geometry/curve";
import { cleanRing, type Ring } from "../geometry/polygon";
import type { Point } from "../geometry/vector";
import type { DxfRecords } from "./records";

/** Type flag of a boundary path that is one polyline; the others are lists of edges. */
const POLYLINE_PATH = 2;
/** That of a path round a text, which the hatch leaves free. */
const TEXT_BOX = 8;
/** Chords of an arc. */
const CHORDS = 24;

/** The boundary rings of the current record, a hatch. */
export function readHatchLoops(record: DxfRecords): Ring[] {
  const rings: Ring[] = [];
  const boundary = new Boundary(record);
  const pathCount = boundary.seek(91) ? boundary.value : 0;
  for (let path = 0; path < pathCount && boundary.seek(92); path++) {
    const flags = boundary.value;
    const points = flags & POLYLINE_PATH ? boundary.polyline() : boundary.edges();
    const ring = cleanRing(points, 1e-9);
    if (ring.length >= 3 && !(flags & TEXT_BOX)) rings.push(ring);
  }
  return rings;
}

/** A walk through the pairs of a hatch, whose codes mean different things in different places. */
class Boundary {
  private at = -1;

  constructor(private readonly record: DxfRecords) {}

  /** Value of the pair that the walk stands on. */
  get value(): number {
    return this.record.numberAt(this.at);
  }

  /** Goes on to the next pair with that code; to the end without one. */
  seek(code: number): boolean {
    do this.at++;
    while (this.at < this.record.length && this.record.codeAt(this.at) !== code);
    return this.at < this.record.length;
  }

  polyline(): Point[] {
    const { record } = this;
    const start = this.at;
    const count = this.seek(93) ? this.value : 0;
    const hasBulges = this.lastBetween(start, this.at, 72, 0) !== 0;
    const points: Point[] = [];
    const bulges: number[] = [];
    while (points.length < count && !this.endsAt(this.at + 1)) {
      this.at++;
      if (record.codeAt(this.at) !== 10) continue;
      const x = this.value;
      const y = this.valueAfter(20);
      points.push([x, y]);
      bulges.push(hasBulges ? this.valueAfter(42) : 0);
    }
    return bulgePolyline(points, bulges, true);
  }

  edges(): Point[] {
    const points: Point[] = [];
    const count = this.seek(93) ? this.value : 0;
    for (let edge = 0; edge < count && this.seek(72); edge++) {
      const type = this.value;
      const start = this.at + 1;
      let end = start;
      while (!this.endsAt(end) && this.record.codeAt(end) !== 72) end++;
      const value: EdgeValue = (code, fallback = 0) => this.lastBetween(start, end, code, fallback);
      for (const p of EDGES.get(type)?.(value) ?? []) points.push(p);
      this.at = end - 1;
    }
    return points;
  }

  /** Where a path's own pairs are over: its source objects or the next path follow. */
  private endsAt(i: number): boolean {
    const code = this.record.codeAt(i);
    return i >= this.record.length || code === 97 || code === 92;
  }

  /** Takes the next pair when it has that code. */
  private valueAfter(code: number): number {
    if (this.record.codeAt(this.at + 1) !== code) return 0;
    this.at++;
    return this.value;
  }

  private lastBetween(start: number, end: number, code: number, fallback: number): number {
    for (let i = end - 1; i >= start; i--) if (this.record.codeAt(i) === code) return this.record.numberAt(i);
    return fallback;
  }
}

type EdgeValue = (code: number, fallback?: number) => number;

/** The points of an edge by its type; spline edges add none. */
const EDGES: ReadonlyMap<number, (value: EdgeValue) => Point[]> = new Map([
  [1, lineEdge],
  [2, arcEdge],
  [3, ellipseEdge],
]);

function lineEdge(value: EdgeValue): Point[] {
  return [
    [value(10), value(20)],
    [value(11), value(21)],
  ];
}

/** A clockwise edge stores its angles negated. */
function arcEdge(value: EdgeValue): Point[] {
  const center: Point = [value(10), value(20)];
  const start = radians(value(50));
  const end = radians(value(51, 360));
  return value(73, 1) !== 0
    ? arcPoints(center, value(40), start, end, CHORDS)
    : arcPoints(center, value(40), -end, -start, CHORDS).reverse();
}

function ellipseEdge(value: EdgeValue): Point[] {
  const start = radians(value(50));
  const sweep = sweepAngle(start, radians(value(51, 360)));
  const direction = value(73, 1) !== 0 ? 1 : -1;
  const center: Point = [value(10), value(20)];
  const major: Point = [value(11, 1), value(21)];
  return ellipsePoints(center, major, value(40, 1), direction * start, direction * sweep, CHORDS);
}

const radians = (degrees: number) => (degrees * Math.PI) / 180;
