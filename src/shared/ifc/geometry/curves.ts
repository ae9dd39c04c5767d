import { sweepAngle } from "../../geometry/curve";
import { arcThrough } from "../../geometry/meshGenerators";
import { invertRigid, matApply, type RigidMatrix } from "../../geometry/rigidMatrix";
import { add3, dist3, mul3, type Point3 } from "../../geometry/vector3";
import type { StepEntity } from "../step/stepModel";
import { isRef, type StepValue, unwrap } from "../step/stepValues";
import type { Evaluator } from "./evaluator";
import { axis2placement3d, dir3, point3, pointOf } from "./placements";

const CHORDS_OF_A_CIRCLE = 32;
const CHORDS_OF_AN_ARC = 12;

/** The points of a curve in metres, in the curve's own frame. */
export function curve3(geometry: Evaluator, e: StepEntity): Point3[] {
  const { m, scale, warnings } = geometry;
  switch (e.type) {
    case "IFCPOLYLINE":
      return m.refsOf(e.id).map((id) => pointOf(m, id, scale));
    case "IFCINDEXEDPOLYCURVE":
      return indexedPolyCurve(geometry, e);
    case "IFCCOMPOSITECURVE":
    case "IFCCOMPOSITECURVEONSURFACE":
      return compositeCurve(geometry, e);
    case "IFCTRIMMEDCURVE":
      return trimmedCurve(geometry, e);
    case "IFCCIRCLE":
    case "IFCELLIPSE":
      return arc(conic(geometry, e), 0, 2 * Math.PI, CHORDS_OF_A_CIRCLE).slice(0, -1);
    case "IFCLINE": {
      const { start, along } = line(geometry, e);
      return [start, add3(start, along)];
    }
    case "IFCBSPLINECURVE":
    case "IFCBSPLINECURVEWITHKNOTS":
    case "IFCRATIONALBSPLINECURVEWITHKNOTS":
      warnings.add("Καμπύλες B-spline προσεγγίζονται από το πολύγωνο ελέγχου.");
      return m.argRefs(e, 1).map((point) => point3(geometry, point));
    default:
      warnings.add(`Καμπύλη ${e.type} δεν υποστηρίζεται.`);
      return [];
  }
}

/** Adds points to a chain, without one that repeats the point before it. */
function append(chain: Point3[], points: readonly Point3[]): void {
  for (const point of points) {
    if (chain.length === 0 || dist3(point, chain[chain.length - 1]) > 1e-9) chain.push(point);
  }
}

/** The points of an IfcCartesianPointList. */
export function coordList({ m, scale, effort }: Evaluator, e: StepEntity | undefined): Point3[] {
  if (!e) return [];
  const width = e.type === "IFCCARTESIANPOINTLIST2D" ? 2 : 3;
  const numbers = m.rowsOf(e.id, 0, width);
  effort.spend(numbers.length / width);
  const points: Point3[] = [];
  for (let i = 0; i < numbers.length; i += width) {
    points.push([numbers[i] * scale, numbers[i + 1] * scale, width === 3 ? numbers[i + 2] * scale : 0]);
  }
  return points;
}

function indexedPolyCurve(geometry: Evaluator, e: StepEntity): Point3[] {
  const { m } = geometry;
  const points = coordList(geometry, m.argRef(e, 0));
  const segments = m.argList(e, 1);
  if (segments.length === 0) return points;
  const chain: Point3[] = [];
  for (const segment of segments) {
    const indices = unwrap(segment);
    if (!Array.isArray(indices)) continue;
    const at = indices.map((i) => points[(typeof i === "number" ? i : 1) - 1]).filter((point) => point !== undefined);
    const isArc = typeof segment === "object" && segment && "type" in segment && segment.type === "IFCARCINDEX";
    if (!isArc) append(chain, at);
    else if (at.length === 3) append(chain, arcThrough(at[0], at[1], at[2], CHORDS_OF_AN_ARC));
  }
  return chain;
}

/**
 * Segments join at their nearest ends: a clockwise arc comes as points that run counter-clockwise, and some programs
 * write a wrong sense.
 */
function compositeCurve(geometry: Evaluator, e: StepEntity): Point3[] {
  const { m } = geometry;
  const chain: Point3[] = [];
  let joined = 0;
  for (const segment of m.argRefs(e, 0)) {
    const points = geometry.curve3(m.argRef(segment, 2));
    if (points.length === 0) continue;
    if (m.argEnum(segment, 1) === "F") points.reverse();
    const [first, last] = [points[0], points[points.length - 1]];
    const gap = (end: Point3) => Math.min(dist3(end, first), dist3(end, last));
    // Which way the first segment runs only the second one tells.
    if (joined === 1 && gap(chain[0]) < gap(chain[chain.length - 1]) - JOINT) chain.reverse();
    if (joined > 0 && dist3(chain[chain.length - 1], last) < dist3(chain[chain.length - 1], first) - JOINT)
      points.reverse();
    append(chain, points);
    joined++;
  }
  return chain;
}

/** Metres by which an end must be nearer than the other one to be the joint. */
const JOINT = 1e-6;

interface Conic {
  frame: RigidMatrix;
  r1: number;
  r2: number;
}

function conic(geometry: Evaluator, e: StepEntity): Conic {
  const { m, scale } = geometry;
  const r1 = m.argNum(e, 1) * scale;
  const r2 = e.type === "IFCELLIPSE" ? m.argNum(e, 2) * scale : r1;
  return { frame: axis2placement3d(geometry, m.argRef(e, 0)), r1, r2 };
}

function arc({ frame, r1, r2 }: Conic, from: number, to: number, chords: number): Point3[] {
  return Array.from({ length: chords + 1 }, (_, i) => {
    const angle = from + ((to - from) * i) / chords;
    return matApply(frame, [r1 * Math.cos(angle), r2 * Math.sin(angle), 0]);
  });
}

function line(geometry: Evaluator, e: StepEntity): { start: Point3; along: Point3 } {
  const { m, scale } = geometry;
  const vector = m.argRef(e, 1);
  const direction = dir3(geometry, m.argRef(vector, 0)) ?? [1, 0, 0];
  return { start: point3(geometry, m.argRef(e, 0)), along: mul3(direction, m.argNum(vector, 1, 1) * scale) };
}

/** Part of a curve. An arc that runs clockwise comes as its points counter-clockwise. */
function trimmedCurve(geometry: Evaluator, e: StepEntity): Point3[] {
  const { m, angleScale } = geometry;
  const basis = m.argRef(e, 0);
  const trims = [trim(geometry, m.argList(e, 1)), trim(geometry, m.argList(e, 2))];
  const backwards = m.argEnum(e, 3) === "F";
  if (basis?.type === "IFCLINE") {
    const { start, along } = line(geometry, basis);
    const ends = trims.map(({ point, parameter }, i) => point ?? add3(start, mul3(along, parameter ?? i)));
    return backwards ? ends.reverse() : ends;
  }
  if (basis?.type !== "IFCCIRCLE" && basis?.type !== "IFCELLIPSE") return geometry.curve3(basis);
  const shape = conic(geometry, basis);
  const [first, second] = trims.map(({ point, parameter }, i) => {
    if (parameter !== undefined) return parameter * angleScale;
    if (!point) return i * 2 * Math.PI;
    const [x, y] = matApply(invertRigid(shape.frame), point);
    return Math.atan2(y / shape.r2, x / shape.r1);
  });
  const [from, to] = backwards ? [second, first] : [first, second];
  const sweep = sweepAngle(from, to);
  const chords = Math.max(2, Math.ceil((sweep / (2 * Math.PI)) * CHORDS_OF_A_CIRCLE - 1e-9));
  return arc(shape, from, from + sweep, chords);
}

/** A trim names its end as a point, as a parameter of the curve, or both. */
function trim(geometry: Evaluator, values: readonly StepValue[]): { point?: Point3; parameter?: number } {
  const found: { point?: Point3; parameter?: number } = {};
  for (const value of values) {
    const parameter = unwrap(value);
    if (isRef(value)) found.point = point3(geometry, geometry.m.get(value));
    else if (typeof parameter === "number") found.parameter = parameter;
  }
  return found;
}
