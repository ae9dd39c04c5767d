import { BufferAttribute, BufferGeometry } from "three";
import { ADDITION, Brush, Evaluator, INTERSECTION, SUBTRACTION } from "three-bvh-csg";
import { cutByConvex } from "../../shared/geometry/convexCut";
import { translation } from "../../shared/geometry/rigidMatrix";
import {
  facingOutward,
  grown,
  hasTriangles,
  separateParts,
  type TriMesh,
  transformMesh,
} from "../../shared/geometry/triMesh";
import { mul3, type Point3 } from "../../shared/geometry/vector3";
import type { BooleanKind } from "../../shared/ifc/geometry/evaluator";

/** Larger ones would hold an import up. */
const MOST_TRIANGLES = 60_000;

const OPERATIONS = { union: ADDITION, difference: SUBTRACTION, intersection: INTERSECTION };

/** The types lack this switch. */
type Splitting = Evaluator & { useCDTClipping: boolean };
let evaluator: Splitting | undefined;

/**
 * Joins two solids, cuts the second out of the first, or keeps what they share; both in metres in one frame. Null when
 * it can't be done or nothing is left; only an intersection may be empty.
 */
export function csgBoolean(a: TriMesh, b: TriMesh, op: BooleanKind): TriMesh | null {
  if (!hasTriangles(a)) return null;
  if (!hasTriangles(b)) return op === "intersection" ? b : a;
  if (Math.max(a.indices.length, b.indices.length) > 3 * MOST_TRIANGLES) return null;
  // The library reckons with 32-bit floats, which have no decimals left in national grid coordinates.
  const origin = a.positions.slice(0, 3) as Point3;
  const [first, second] = [a, b].map((mesh) => facingOutward(transformMesh(mesh, translation(mul3(origin, -1)))));
  const sound = Math.max(openness(first), openness(second)) < OPEN;
  let best = op === "union" || !sound ? undefined : cutByParts(first, second, op);
  if (best && openness(best) < OPEN) return answer(best, op, origin);
  for (const attempt of ATTEMPTS) {
    const result = evaluate(first, grown(second, op === "difference" ? attempt.grow : 0), op, attempt.exact);
    if (!best || openness(result) < openness(best)) best = result;
    // Surfaces that aren't closed to begin with tell nothing.
    if (!sound || openness(best) < OPEN) break;
  }
  return answer(best!, op, origin);
}

function answer(result: TriMesh, op: BooleanKind, origin: Point3): TriMesh | null {
  return hasTriangles(result) || op === "intersection" ? transformMesh(result, translation(origin)) : null;
}

/** Without the library, for a second operand that is convex or, as the openings of a wall, made of convex parts. */
function cutByParts(a: TriMesh, b: TriMesh, op: "difference" | "intersection"): TriMesh | undefined {
  const keep = op === "difference" ? "outside" : "inside";
  const whole = cutByConvex(a, b, keep);
  if (whole || op === "intersection") return whole;
  let left: TriMesh | undefined = a;
  for (const part of separateParts(b)) left &&= cutByConvex(left, part, keep);
  return left;
}

/**
 * Where faces of both solids lie in one plane, or nearly so, the library keeps films of what is cut away, or loses
 * faces, which leaves a gap. A second solid that is larger by a hair's breadth helps, as does another way of splitting.
 */
const ATTEMPTS = [
  { exact: true, grow: 1e-4 },
  { exact: false, grow: 1e-4 },
  { exact: true, grow: 0 },
];

/** Share of its surface that a mesh may lack. */
const OPEN = 1e-4;

/** 0 for a closed mesh, whose faces look as much one way as the other. */
function openness({ positions: p, indices }: TriMesh): number {
  const sum = [0, 0, 0];
  let area = 0;
  for (let i = 0; i + 2 < indices.length; i += 3) {
    const [a, b, c] = [3 * indices[i], 3 * indices[i + 1], 3 * indices[i + 2]];
    const [ux, uy, uz] = [p[b] - p[a], p[b + 1] - p[a + 1], p[b + 2] - p[a + 2]];
    const [vx, vy, vz] = [p[c] - p[a], p[c + 1] - p[a + 1], p[c + 2] - p[a + 2]];
    const [x, y, z] = [uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx];
    sum[0] += x;
    sum[1] += y;
    sum[2] += z;
    area += Math.hypot(x, y, z);
  }
  return area ? Math.hypot(...sum) / area : 0;
}

function evaluate(a: TriMesh, b: TriMesh, op: BooleanKind, exact: boolean): TriMesh {
  const operands = [brushOf(a), brushOf(b)];
  const result = new Brush();
  try {
    evaluator ??= plainEvaluator();
    evaluator.useCDTClipping = exact;
    quietly(() => evaluator?.evaluate(operands[0], operands[1], OPERATIONS[op], result));
    return fromGeometry(result.geometry);
  } finally {
    for (const brush of [...operands, result]) brush.geometry.dispose();
  }
}

function plainEvaluator(): Splitting {
  const made = new Evaluator() as Splitting;
  made.attributes = ["position"];
  made.useGroups = false;
  return made;
}

/** The library's search tree prints that an option has a new name, for each operand anew. */
function quietly(work: () => void): void {
  const { warn } = console;
  console.warn = () => {};
  try {
    work();
  } finally {
    console.warn = warn;
  }
}

function brushOf(mesh: TriMesh): Brush {
  const brush = new Brush(toGeometry(mesh));
  brush.updateMatrixWorld();
  return brush;
}

export function toGeometry({ positions, indices }: TriMesh): BufferGeometry {
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new BufferAttribute(new Float32Array(positions), 3));
  geometry.setIndex(new BufferAttribute(new Uint32Array(indices), 1));
  return geometry;
}

/** Without the triangles that lost a corner. */
export function fromGeometry(geometry: BufferGeometry): TriMesh {
  const position = geometry.getAttribute("position");
  const corners = geometry.getIndex()?.array ?? Array.from({ length: position?.count ?? 0 }, (_, i) => i);
  const indices: number[] = [];
  for (let i = 0; i + 2 < corners.length; i += 3) {
    const [a, b, c] = [corners[i], corners[i + 1], corners[i + 2]];
    if (a !== b && b !== c && c !== a) indices.push(a, b, c);
  }
  return { positions: Array.from(position?.array ?? []), indices };
}
