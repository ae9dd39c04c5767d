/*
 * Turns the bits of a hatch into its fill, its plane and its boundary loops, with curves replaced
 * by points. hatchLoops passes over the gradient where there is one, then hatchBody reads the
 * fixed fields and hands the paths to readLoops, which goes to polylinePath or edgePath. The
 * reader's position is the state they share: fields without use must still be read, in their order
 * and with the right code, or the later ones are misread. Where the end is known, it also decides
 * between the two readings of spline edges.
 */
import { bulgeAngle, bulgePoints, ellipsePoints, sweepAngle } from "../geometry/curve";
import { dist } from "../geometry/vector";
import { type BitReader, DwgParseError, type Point2 } from "./bits";
import { type StringSource, str } from "./context";
import type { HatchFields } from "./document";
import { times } from "./times";

/**
 * Reads a hatch whose data end at `end`. Spline edges carry fit data from AutoCAD 2010 on; in older files some do and
 * some don't: there the reading that ends with the data is the right one.
 */
export function hatchLoops(data: BitReader, strings: StringSource, r2004: boolean, end?: number): HatchFields {
  // The gradient lies before the body, so it has to be consumed first.
  if (r2004) hatchGradient(data, strings);
  return hatchBody(data, strings, end);
}

export function hatchGradient(data: BitReader, strings: StringSource): void {
  data.BL();
  data.BL();
  data.BD();
  data.BD();
  data.BL();
  data.BD();
  // The number of colour stops is read from the data; a wrong count would leave the reader inside
  // the list.
  for (let left = data.BL(); left > 0; left--) {
    data.BD();
    data.BS();
    data.BL();
    data.RC();
  }
  // Read though its value is dropped, so that the next text hatchBody takes is the pattern's name.
  str(strings);
}

export function hatchBody(data: BitReader, strings: StringSource, end?: number): HatchFields {
  const elev = data.BD();
  const ext = data.BD3();
  const pattern = str(strings);
  const solid = data.B() === 1;
  data.B();
  // Both readings begin here, behind the fields that don't depend on fit data.
  const start = data.p;
  const read = (hasFitData: boolean) => {
    data.p = start;
    return readLoops(data, solid, hasFitData);
  };
  // Without an `end` there is nothing to check against, and fit data are taken to be present.
  return { solid, pattern, elev, ext, loops: end === undefined ? read(true) : readUpTo(end, data, read) };
}

/**
 * Tries the reading with fit data and accepts it only if it stops exactly at `end`. A wrong guess
 * may also run into an unknown edge or past the data, so an error there just leads to the other
 * reading; an error in that second one reaches the caller.
 */
function readUpTo(end: number, data: BitReader, read: (hasFitData: boolean) => Point2[][]): Point2[][] {
  try {
    const loops = read(true);
    if (data.p === end) return loops;
  } catch {}
  return read(false);
}

/** Flags of a boundary path. */
const POLYLINE = 2;
/**
 * However many paths carry this flag, it adds one single BD behind the pattern.
 */
const DERIVED = 4;
/** Left free round a text, which may stand anywhere by now. */
const TEXT_BOX = 8;

function readLoops(data: BitReader, solid: boolean, hasFitData: boolean): Point2[][] {
  const loops: Point2[][] = [];
  let isDerived = false;
  for (let left = data.BL(); left > 0; left--) {
    const flags = data.BL();
    if (flags & DERIVED) isDerived = true;
    const loop = flags & POLYLINE ? polylinePath(data) : edgePath(data, hasFitData);
    // The number of the path's source objects, passed over.
    data.BL();
    // Tested only after the path has been read whole, as a dropped path takes up bits too. Two
    // points enclose no area.
    if (loop.length >= 3 && !(flags & TEXT_BOX)) loops.push(loop);
  }
  data.BS();
  data.BS();
  if (!solid) skipPattern(data);
  if (isDerived) data.BD();
  // The seed points aren't kept, but without reading them the position would fall short of `end`
  // and readUpTo would reject a right reading.
  for (let left = data.BL(); left > 0; left--) data.RD2();
  return loops;
}

function skipPattern(data: BitReader): void {
  data.BD();
  data.BD();
  data.B();
  // Each pattern line has its own count of dashes: one with three dashes takes a BD, two BD2, the
  // count and three more BD.
  for (let lines = data.BS(); lines > 0; lines--) {
    data.BD();
    data.BD2();
    data.BD2();
    for (let dashes = data.BS(); dashes > 0; dashes--) data.BD();
  }
}

function polylinePath(data: BitReader): Point2[] {
  const hasBulges = data.B() === 1;
  const closed = data.B() === 1;
  // The point is read before its bulge, as both alternate in the data; without bulges the points
  // follow one another directly.
  const vertices = times(data.BL(), () => ({ point: data.RD2(), bulge: hasBulges ? data.BD() : 0 }));
  // Slicing instead of indexing leaves the loop empty when there are no vertices; the segments
  // then number 0 or -1 and none is drawn.
  const loop = vertices.slice(0, 1).map(({ point }) => point);
  const segments = closed ? vertices.length : vertices.length - 1;
  for (let i = 0; i < segments; i++) {
    // The remainder leads a closed polyline's last vertex back to the first: four vertices give
    // four segments and five points, the last equal to the first. `slice(1)` leaves out the start,
    // which is already in the loop.
    const end = vertices[(i + 1) % vertices.length].point;
    for (const point of bulgeSegment(vertices[i].point, end, vertices[i].bulge).slice(1)) loop.push(point);
  }
  return loop;
}

function edgePath(data: BitReader, hasFitData: boolean): Point2[] {
  const loop: Point2[] = [];
  for (let left = data.BL(); left > 0; left--) {
    for (const point of readEdge(data, loop.length === 0, hasFitData)) loop.push(point);
  }
  return loop;
}

function readEdge(data: BitReader, isFirst: boolean, hasFitData: boolean): Point2[] {
  const type = data.RC();
  if (type === 1) {
    // Both ends are read even when the start is left out, as it repeats the end of the edge
    // before.
    const ends = [data.RD2(), data.RD2()];
    return isFirst ? ends : ends.slice(1);
  }
  if (type === 2) return arcEdge(data);
  if (type === 3) return ellipseEdge(data);
  if (type === 4) return splineEdge(data, hasFitData);
  // The length of an unknown edge can't be told, so nothing behind it could be read.
  throw new DwgParseError(`hatch edge ${type}`);
}

const TURN = 2 * Math.PI;
/** Chords of a full circle. */
const CHORDS = 48;
const ELLIPSE_CHORDS = 32;

/** Rounding may leave a full circle a little past its turn. */
const chordsOf = (angle: number, least: number): number =>
  Math.max(least, Math.ceil((Math.abs(angle) / TURN) * CHORDS - 1e-9));

function arcEdge(data: BitReader): Point2[] {
  const center = data.RD2();
  const radius = data.BD();
  const { start, sweep } = edgeAngles(data);
  const chords = chordsOf(sweep, 4);
  // One point more than chords, so that both ends are included: a quarter turn has 12 chords and
  // 13 points.
  return times(chords + 1, (i) => polar(center, radius, start + (sweep * i) / chords));
}

function ellipseEdge(data: BitReader): Point2[] {
  const center = data.RD2();
  const major = data.RD2();
  const ratio = data.BD();
  const { start, sweep } = edgeAngles(data);
  return ellipsePoints(center, major, ratio, start, sweep, ELLIPSE_CHORDS);
}

/** A clockwise edge stores its angles negated. */
function edgeAngles(data: BitReader): { start: number; sweep: number } {
  const start = data.BD();
  // The direction follows both angles, so the sweep is worked out first and turned round
  // afterwards: 0 to π/2 clockwise becomes a start of 0 and a sweep of -π/2.
  const sweep = sweepAngle(start, data.BD());
  return data.B() ? { start, sweep } : { start: 0 - start, sweep: -sweep };
}

/** Only its control points are kept. */
function splineEdge(data: BitReader, hasFitData: boolean): Point2[] {
  data.BL();
  const isRational = data.B() === 1;
  data.B();
  const knotCount = data.BL();
  // Both counts stand ahead of both lists, and the knots come before the control points.
  const controlCount = data.BL();
  for (let left = knotCount; left > 0; left--) data.BD();
  const points = times(controlCount, () => {
    const point = data.RD2();
    // Only a rational spline has a weight behind each point.
    if (isRational) data.BD();
    return point;
  });
  // Where the file has no fit data, even reading a count of zero would shift all that follows.
  const fitCount = hasFitData ? data.BL() : 0;
  // Their tangents at both ends follow the points.
  if (fitCount > 0) for (let left = fitCount + 2; left > 0; left--) data.RD2();
  return points;
}

/** The points of a polyline's segment from `a` to `b`, both included; a positive bulge runs counter-clockwise. */
export function bulgeSegment(a: Point2, b: Point2, bulge: number): Point2[] {
  // A flat or zero-length segment has no usable arc; it still returns two points, so callers can
  // drop the first.
  if (Math.abs(bulge) < 1e-9 || dist(a, b) < 1e-12) return [a, b];
  // bulgePoints supplies the points between the ends. At least two chords keep a slight bend
  // visible, and a bulge of 1 gives 24.
  return [a, ...bulgePoints(a, b, bulge, chordsOf(bulgeAngle(bulge), 2)), b];
}

const polar = ([x, y]: Point2, radius: number, angle: number): Point2 => [
  x + radius * Math.cos(angle),
  y + radius * Math.sin(angle),
];
