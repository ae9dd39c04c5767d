import type { Effort } from "../../effort";
import type { ProfilePolygon } from "../../geometry/meshGenerators";
import type { RigidMatrix } from "../../geometry/rigidMatrix";
import { mergeMeshes, type TriMesh } from "../../geometry/triMesh";
import type { Point } from "../../geometry/vector";
import type { Point3 } from "../../geometry/vector3";
import type { StepEntity, StepModel } from "../step/stepModel";

/** What the readers of curves, profiles, items and booleans ask of each other, and what is known by now. */
export interface Evaluator {
  readonly m: StepModel;
  /** From the file's lengths to metres, and from its angles to radians. */
  readonly scale: number;
  readonly angleScale: number;
  readonly warnings: Set<string>;
  readonly effort: Effort;
  readonly placementCache: Map<number, RigidMatrix>;
  readonly itemCache: Map<number, TriMesh | undefined>;
  readonly booleans: BooleanCounts;
  readonly csg?: MeshBoolean;
  placement(e: StepEntity | undefined): RigidMatrix;
  curve3(e: StepEntity | undefined): Point3[];
  curve2(e: StepEntity | undefined): Point[];
  profiles(e: StepEntity | undefined): ProfilePolygon[];
  item(e: StepEntity | undefined): TriMesh | undefined;
}

/** For one more copy of meshes that are known: they may be copies themselves. */
export function copyOf({ effort }: Evaluator, meshes: readonly TriMesh[]): TriMesh {
  effort.spend(meshes.reduce((points, { positions }) => points + positions.length / 3, meshes.length));
  return mergeMeshes(meshes);
}

/** Nothing, or an error, when the operation can't be done. The answer is empty when nothing is left. */
export type MeshBoolean = (a: TriMesh, b: TriMesh, op: BooleanKind) => TriMesh | null | undefined;

export type BooleanKind = "union" | "difference" | "intersection";

export interface BooleanCounts {
  total: number;
  solved: number;
  failed: number;
  skipped: number;
}
