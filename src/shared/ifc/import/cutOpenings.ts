import { TooMuchWork } from "../../effort";
import { type Box3, grown, hasTriangles, mergeMeshes, meshBounds, type TriMesh } from "../../geometry/triMesh";
import type { MeshBoolean } from "../geometry/evaluator";
import type { StepEntity } from "../step/stepModel";
import type { IfcSource } from "./source";

/** The openings of an element, and of the whole that it is a part of: a wall may be made of layers. */
export function solidsOfOpenings(
  { relations, geometry }: Pick<IfcSource, "relations" | "geometry">,
  element: StepEntity,
): TriMesh[][] {
  const hosts = [element, relations.parent.get(element.id)];
  const openings = hosts.flatMap((host) => (host && relations.openings.get(host.id)) ?? []);
  return openings.map((opening) => geometry.productSolids(opening));
}

/** Part of an opening; some programs make one of several solids that touch. */
interface Void {
  opening: number;
  solid: TriMesh;
  box: Box3;
}

/** A mesh without its openings, each given as its solids, and how many openings could be cut. */
export function cutOpenings(mesh: TriMesh, openings: readonly TriMesh[][], csg: MeshBoolean | undefined) {
  const voids = openings.flatMap((solids, opening) =>
    solids.filter(hasTriangles).map((solid): Void => ({ opening, solid, box: meshBounds(solid)! })),
  );
  const cut = new Set<number>();
  let left = mesh;
  const subtract = (round: readonly Void[]): boolean => {
    const result = attempt(csg, left, mergeMeshes(round.map(({ solid }) => solid)));
    if (!hasTriangles(result)) return false;
    left = result;
    for (const { opening } of round) cut.add(opening);
    return true;
  };
  // Many at once take a fraction of the time, and flush ones lose nothing of the wall.
  for (const [i, solids] of (csg ? apart(voids) : []).entries()) {
    const round = i === 0 ? solids : solids.map((one) => ({ ...one, solid: grown(one.solid, OVERLAP) }));
    if (!subtract(round) && round.length > 1) for (const single of round) subtract([single]);
  }
  return { mesh: left, cut: cut.size };
}

function attempt(csg: MeshBoolean | undefined, from: TriMesh, solid: TriMesh) {
  try {
    return csg?.(from, solid, "difference");
  } catch (error) {
    if (error instanceof TooMuchWork) throw error;
    return undefined;
  }
}

/** Metres by which later solids reach into earlier ones: faces in one plane take the library seconds. */
const OVERLAP = 5e-4;

/** Metres between solids that may share an operand: one that touches itself gives wrong results. */
const APART = 1e-3;

function apart(voids: readonly Void[]): Void[][] {
  const rounds: Void[][] = [];
  for (const one of voids) {
    const free = rounds.find((round) => !round.some((other) => touches(one.box, other.box)));
    if (free) free.push(one);
    else rounds.push([one]);
  }
  return rounds;
}

const touches = (a: Box3, b: Box3): boolean =>
  [0, 1, 2].every((axis) => a.min[axis] <= b.max[axis] + APART && b.min[axis] <= a.max[axis] + APART);
