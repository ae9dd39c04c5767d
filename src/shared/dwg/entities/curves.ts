/*
 * Reads the own data of lines, arcs, circles, points, ellipses and splines from the bit stream of
 * an entity. Each call to the stream moves it on, so the order of the calls is the format: values
 * that aren't kept must still be read, and the properties of an object literal can't change
 * places. The fields then go to finish, which adds the common ones and the handles. splineData
 * needs just a stream and a context, so it also works without an entity.
 */
import { type BitReader, DwgParseError, type Point3 } from "../bits";
import type { ReadContext } from "../context";
import type {
  ArcRecord,
  CircleRecord,
  EllipseRecord,
  LineRecord,
  PointRecord,
  SplineFields,
  SplineRecord,
} from "../document";
import { times } from "../times";
import { type EntitySource, finish } from "./source";

export function readLine(source: EntitySource): LineRecord {
  const { data } = source;
  const isFlat = data.B() === 1;
  const x1 = data.RD();
  const x2 = data.DD(x1);
  const y1 = data.RD();
  const y2 = data.DD(y1);
  const z1 = isFlat ? 0 : data.RD();
  const z2 = isFlat ? 0 : data.DD(z1);
  return finish(source, "LINE", { p1: [x1, y1, z1], p2: [x2, y2, z2] });
}

export function readArc(source: EntitySource): ArcRecord {
  const { data } = source;
  const c = data.BD3();
  const r = data.BD();
  data.BT();
  return finish(source, "ARC", { c, r, ext: data.BE(), a0: data.BD(), a1: data.BD() });
}

export function readCircle(source: EntitySource): CircleRecord {
  const { data } = source;
  const c = data.BD3();
  const r = data.BD();
  data.BT();
  return finish(source, "CIRCLE", { c, r, ext: data.BE() });
}

export const readPoint = (source: EntitySource): PointRecord => finish(source, "POINT", { p: source.data.BD3() });

export function readEllipse(source: EntitySource): EllipseRecord {
  const { data } = source;
  return finish(source, "ELLIPSE", {
    c: data.BD3(),
    major: data.BD3(),
    ext: data.BD3(),
    ratio: data.BD(),
    a0: data.BD(),
    a1: data.BD(),
  });
}

export const readSpline = (source: EntitySource): SplineRecord =>
  finish(source, "SPLINE", splineData(source.data, source.ctx));

const MOST_POINTS = 100_000;
/** How a spline is given: by its control points, or by the points that it passes through. */
const BY_CONTROL = 1;
const BY_FIT = 2;
const NO_KNOT_PARAMETER = 15;

export function splineData(data: BitReader, ctx: ReadContext): SplineFields {
  let scenario = data.BL();
  // The 2013 format adds two numbers, and either may overrule the scenario. Both are read in any
  // case, and the second wins: 1, 1, 15 switches to fit points and then back to control points.
  if (ctx.r2013) {
    if (data.BL() & 1) scenario = BY_FIT;
    if (data.BL() === NO_KNOT_PARAMETER) scenario = BY_CONTROL;
  }
  const degree = data.BL();
  let [closed, rational, weighted] = [false, false, false];
  let [knotCount, controlCount, fitCount] = [0, 0, 0];
  if (scenario & BY_FIT) {
    data.BD();
    data.BD3();
    data.BD3();
    fitCount = data.BL();
  }
  if (scenario & BY_CONTROL) {
    rational = data.B() === 1;
    closed = data.B() === 1;
    data.B();
    data.BD();
    data.BD();
    knotCount = data.BL();
    controlCount = data.BL();
    weighted = data.B() === 1;
  }
  // Tested before any list is read, so that a damaged count throws instead of filling the memory.
  if (Math.max(knotCount, controlCount, fitCount) > MOST_POINTS) throw new DwgParseError("spline size");

  const knots = times(knotCount, () => data.BD());
  const weights: number[] = [];
  const ctrl = times(controlCount, (): Point3 => {
    const point = data.BD3();
    // A weight follows its own point, so both lists grow in one pass.
    if (weighted) weights.push(data.BD());
    return point;
  });
  const fit = times(fitCount, () => data.BD3());
  // A rational spline that stores no weights gets an empty list here, not null.
  return { degree, closed, knots, ctrl, weights: rational || weighted ? weights : null, fit };
}
