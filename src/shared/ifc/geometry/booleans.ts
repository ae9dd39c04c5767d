import { TooMuchWork } from "../../effort";
import { dedupeRing, extrude } from "../../geometry/meshGenerators";
import { IDENTITY, invertRigid, matApply, matMul, type RigidMatrix, translation } from "../../geometry/rigidMatrix";
import { type Box3, EMPTY_MESH, hasTriangles, meshBounds, type TriMesh, transformMesh } from "../../geometry/triMesh";
import type { Point3 } from "../../geometry/vector3";
import { messageOf } from "../../text/messageOf";
import { isA, type StepEntity } from "../step/stepModel";
import { isEnum } from "../step/stepValues";
import type { BooleanKind, Evaluator } from "./evaluator";
import { axis2placement3d, Z_AXIS } from "./placements";

const HALF_SPACES = ["IFCHALFSPACESOLID", "IFCBOXEDHALFSPACE", "IFCPOLYGONALBOUNDEDHALFSPACE"];

/** Whatever can't be done leaves the first operand as it is: an element is never lost. */
export function booleanItem(geometry: Evaluator, e: StepEntity): TriMesh | undefined {
  const { m, booleans, csg, warnings } = geometry;
  booleans.total++;
  const op = operation(m.argEnum(e, 0));
  const a = geometry.item(m.argRef(e, 1));
  if (!hasTriangles(a)) {
    booleans.skipped++;
    return a;
  }
  if (!csg) {
    booleans.skipped++;
    warnings.add("Boolean (clipping) γεωμετρία: χωρίς CSG χρησιμοποιείται ο πρώτος τελεστέος χωρίς αποκοπή.");
    return a;
  }
  const second = m.argRef(e, 2);
  let b: TriMesh | undefined;
  if (isA(second, HALF_SPACES)) {
    const half = halfSpace(geometry, second, a);
    if (half === "unknown" || half === "elsewhere") {
      booleans.solved++;
      return half === "elsewhere" && op === "intersection" ? EMPTY_MESH : a;
    }
    b = half;
  } else b = geometry.item(second);
  if (!hasTriangles(b)) {
    booleans.skipped++;
    return a;
  }
  try {
    const result = csg(a, b, op);
    if (result) {
      booleans.solved++;
      return result;
    }
  } catch (error) {
    if (error instanceof TooMuchWork) throw error;
    warnings.add(`CSG απέτυχε σε ${e.type} #${e.id}: ${messageOf(error)}`);
  }
  booleans.failed++;
  return a;
}

const operation = (name: string): BooleanKind =>
  name === "UNION" ? "union" : name === "INTERSECTION" ? "intersection" : "difference";

/**
 * A solid that stands for a half space around an operand. "elsewhere" when the half space doesn't reach the operand,
 * "unknown" when its surface is no plane.
 */
function halfSpace(geometry: Evaluator, e: StepEntity, operand: TriMesh): TriMesh | "elsewhere" | "unknown" {
  const { m, csg, warnings } = geometry;
  const surface = m.argRef(e, 0);
  if (surface?.type !== "IFCPLANE") {
    warnings.add(`Ημίχωρος με επιφάνεια ${surface?.type ?? "?"}: μόνο επίπεδα υποστηρίζονται.`);
    return "unknown";
  }
  const bounds = meshBounds(operand);
  if (!bounds) return "elsewhere";
  const flag = m.arg(e, 1);
  // The material lies below the plane when the flag is true.
  const below = (isEnum(flag) ? flag.enum : String(flag)).toUpperCase() === "T";
  const plane = axis2placement3d(geometry, m.argRef(surface, 0));
  const { min, max } = boundsIn(plane, bounds);
  const pad = Math.max(0.5, 0.1 * Math.max(max[0] - min[0], max[1] - min[1], max[2] - min[2]));
  const [z0, z1] = below ? [min[2] - pad, 0] : [0, max[2] + pad];
  if (z1 - z0 <= 1e-6) return "elsewhere";
  const outer = rectangle(min[0] - pad, min[1] - pad, max[0] + pad, max[1] + pad);
  const slab = transformMesh(extrude({ outer, holes: [] }, Z_AXIS, z1 - z0), matMul(plane, translation([0, 0, z0])));
  if (e.type !== "IFCPOLYGONALBOUNDEDHALFSPACE") return slab;

  const boundary = dedupeRing(geometry.curve2(m.argRef(e, 3)));
  if (boundary.length < 3) return slab;
  const position = m.argRef(e, 2) ? axis2placement3d(geometry, m.argRef(e, 2)) : IDENTITY;
  const height = boundsIn(position, bounds);
  const [bottom, top] = [height.min[2] - pad, height.max[2] + pad];
  const prism = transformMesh(
    extrude({ outer: boundary, holes: [] }, Z_AXIS, top - bottom),
    matMul(position, translation([0, 0, bottom])),
  );
  try {
    const common = csg?.(prism, slab, "intersection");
    if (common) return hasTriangles(common) ? common : "elsewhere";
  } catch {
    // The prism alone cuts too much rather than nothing.
  }
  return prism;
}

/** The extent of a box, seen from another frame. */
function boundsIn(frame: RigidMatrix, { min, max }: Box3): Box3 {
  const back = invertRigid(frame);
  const corners = [min, max].flatMap(([x]) =>
    [min, max].flatMap(([, y]) => [min, max].map(([, , z]) => matApply(back, [x, y, z]))),
  );
  const along = (pick: (...values: number[]) => number): Point3 =>
    [0, 1, 2].map((axis) => pick(...corners.map((corner) => corner[axis]))) as Point3;
  return { min: along(Math.min), max: along(Math.max) };
}

const rectangle = (x0: number, y0: number, x1: number, y1: number): [number, number][] => [
  [x0, y0],
  [x1, y0],
  [x1, y1],
  [x0, y1],
];
