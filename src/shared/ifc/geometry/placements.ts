import { frame, IDENTITY, matMul, type RigidMatrix } from "../../geometry/rigidMatrix";
import type { Point } from "../../geometry/vector";
import { cross3, norm3, type Point3 } from "../../geometry/vector3";
import type { StepEntity, StepModel } from "../step/stepModel";
import type { Evaluator } from "./evaluator";

const PREFIXES: Readonly<Record<string, number>> = {
  EXA: 1e18,
  PETA: 1e15,
  TERA: 1e12,
  GIGA: 1e9,
  MEGA: 1e6,
  KILO: 1e3,
  HECTO: 100,
  DECA: 10,
  DECI: 0.1,
  CENTI: 0.01,
  MILLI: 1e-3,
  MICRO: 1e-6,
  NANO: 1e-9,
};

/** The file's length unit in metres and its angle unit in radians; the later one of a kind counts. */
export function readUnits(m: StepModel): { scale: number; angleScale: number } {
  const assignment = m.argRef(m.ofType("IFCPROJECT")[0], 8) ?? m.ofType("IFCUNITASSIGNMENT")[0];
  const units = { scale: 1, angleScale: 1 };
  for (const unit of m.argRefs(assignment, 0)) {
    const kind = m.argEnum(unit, 1);
    if (unit.type === "IFCSIUNIT") {
      if (kind === "LENGTHUNIT" && m.argEnum(unit, 3) === "METRE") units.scale = prefixOf(m, unit);
      if (kind === "PLANEANGLEUNIT" && m.argEnum(unit, 3) === "RADIAN") units.angleScale = 1;
    } else if (unit.type === "IFCCONVERSIONBASEDUNIT") {
      const factor = m.argRef(unit, 3);
      const value = m.argNum(factor, 0, 1);
      const base = m.argRef(factor, 1);
      if (kind === "LENGTHUNIT") units.scale = value * (m.argEnum(base, 3) === "METRE" ? prefixOf(m, base) : 1);
      if (kind === "PLANEANGLEUNIT") units.angleScale = value;
    }
  }
  return units;
}

function prefixOf(m: StepModel, unit: StepEntity | undefined): number {
  const prefix = m.argEnum(unit, 2);
  return Object.hasOwn(PREFIXES, prefix) ? PREFIXES[prefix] : 1;
}

/** In metres. Missing coordinates, and a missing point, count as 0. */
export function point3({ m, scale }: Evaluator, e: StepEntity | undefined): Point3 {
  return e ? pointOf(m, e.id, scale) : [0, 0, 0];
}

export function pointOf(m: StepModel, id: number, scale: number): Point3 {
  const [x = 0, y = 0, z = 0] = m.tripleOf(id);
  return [x * scale, y * scale, z * scale];
}

export function point2(geometry: Evaluator, e: StepEntity | undefined): Point {
  const [x, y] = point3(geometry, e);
  return [x, y];
}

/** As the file has it, of any length. */
export function dir3({ m }: Evaluator, e: StepEntity | undefined): Point3 | undefined {
  const [x = 0, y, z = 0] = e ? m.tripleOf(e.id) : [];
  return y === undefined ? undefined : [x, y, z];
}

const X_AXIS: Point3 = [1, 0, 0];
export const Z_AXIS: Point3 = [0, 0, 1];

/** An IfcAxis2Placement3D or 2D. */
export function axis2placement3d(geometry: Evaluator, e: StepEntity | undefined): RigidMatrix {
  if (!e) return IDENTITY;
  const { m } = geometry;
  const location = point3(geometry, m.argRef(e, 0));
  if (e.type === "IFCAXIS2PLACEMENT2D") {
    const [dx, dy] = dir3(geometry, m.argRef(e, 1)) ?? X_AXIS;
    return frame([location[0], location[1], 0], Z_AXIS, [dx, dy, 0]);
  }
  return frame(location, dir3(geometry, m.argRef(e, 1)), dir3(geometry, m.argRef(e, 2)));
}

/** Where an IfcObjectPlacement lies in the world. */
export function placement(geometry: Evaluator, e: StepEntity | undefined): RigidMatrix {
  const { m, placementCache } = geometry;
  const chain: StepEntity[] = [];
  let parent = e;
  while (parent && !placementCache.has(parent.id)) {
    // Until it is known, which it never is for a placement that stands on itself.
    placementCache.set(parent.id, IDENTITY);
    chain.push(parent);
    parent = parent.type === "IFCLOCALPLACEMENT" ? m.argRef(parent, 0) : undefined;
  }
  let world = (parent && placementCache.get(parent.id)) ?? IDENTITY;
  for (const link of chain.reverse()) {
    if (link.type === "IFCLOCALPLACEMENT") world = matMul(world, axis2placement3d(geometry, m.argRef(link, 1)));
    else if (link.type === "IFCGRIDPLACEMENT")
      geometry.warnings.add("IfcGridPlacement δεν υποστηρίζεται — στοιχείο στην αρχή των αξόνων.");
    placementCache.set(link.id, world);
  }
  return world;
}

/** An IfcCartesianTransformationOperator; a non-uniform one gives each axis a scale of its own. */
export function transformOperator(geometry: Evaluator, e: StepEntity | undefined): RigidMatrix {
  if (!e) return IDENTITY;
  const { m } = geometry;
  const axis1 = dir3(geometry, m.argRef(e, 0));
  const axis2 = dir3(geometry, m.argRef(e, 1));
  const origin = point3(geometry, m.argRef(e, 2));
  const scale = m.argNum(e, 3) || 1;
  if (!e.type.startsWith("IFCCARTESIANTRANSFORMATIONOPERATOR3D")) {
    const [ax, ay] = axis1 ?? X_AXIS;
    return frame([origin[0], origin[1], 0], Z_AXIS, [ax, ay, 0], scale);
  }
  const z = dir3(geometry, m.argRef(e, 4)) ?? Z_AXIS;
  const { r, t } = frame(origin, z, axis1 ?? (axis2 && cross3(norm3(axis2), norm3(z))));
  const uniform = e.type === "IFCCARTESIANTRANSFORMATIONOPERATOR3D";
  const scales = uniform ? [scale, scale, scale] : [scale, m.argNum(e, 5) || scale, m.argNum(e, 6) || scale];
  return { r: r.map((value, i) => value * scales[i % 3]), t };
}
