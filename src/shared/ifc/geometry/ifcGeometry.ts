import { type Effort, effortFor } from "../../effort";
import type { ProfilePolygon } from "../../geometry/meshGenerators";
import type { RigidMatrix } from "../../geometry/rigidMatrix";
import type { TriMesh } from "../../geometry/triMesh";
import type { Point } from "../../geometry/vector";
import type { Point3 } from "../../geometry/vector3";
import type { StepEntity, StepModel } from "../step/stepModel";
import { curve3 } from "./curves";
import type { BooleanCounts, Evaluator, MeshBoolean } from "./evaluator";
import { item } from "./items";
import { placement, readUnits } from "./placements";
import { type Footprints, type ProductMesh, productFootprints, productMesh, productSolids } from "./products";
import { profiles } from "./profiles";

/** Each part that cuts is laid against all that is there, and against what the parts before it have left. */
const costOfCut = (points: number, cutting: number): number => (cutting * points) / 1000 + cutting ** 2 / 50;

/**
 * Turns the geometry of one IFC file into meshes and outlines in metres, z up, in the file's own coordinates. What is
 * damaged or unknown gives nothing and a Greek warning, never an error. Items and placements are evaluated once.
 */
export class IfcGeometry implements Evaluator {
  /** From the file's lengths to metres, and from its angles to radians. */
  readonly scale: number;
  readonly angleScale: number;
  readonly warnings = new Set<string>();
  readonly placementCache = new Map<number, RigidMatrix>();
  readonly itemCache = new Map<number, TriMesh | undefined>();
  readonly booleans: BooleanCounts = { total: 0, solved: 0, failed: 0, skipped: 0 };
  readonly csg?: MeshBoolean;
  readonly effort: Effort;
  private readonly beingRead = new Set<number>();

  constructor(
    readonly m: StepModel,
    { csg, effort = effortFor(0) }: { csg?: MeshBoolean; effort?: Effort } = {},
  ) {
    this.effort = effort;
    this.csg =
      csg &&
      ((a, b, op) => {
        effort.spend(costOfCut(a.positions.length / 3, b.positions.length / 3));
        return csg(a, b, op);
      });
    ({ scale: this.scale, angleScale: this.angleScale } = readUnits(m));
  }

  placement(e: StepEntity | undefined): RigidMatrix {
    return placement(this, e);
  }

  curve3(e: StepEntity | undefined): Point3[] {
    return this.unlessWithin(e, curve3);
  }

  curve2(e: StepEntity | undefined): Point[] {
    return this.curve3(e).map(([x, y]) => [x, y]);
  }

  profiles(e: StepEntity | undefined): ProfilePolygon[] {
    return this.unlessWithin(e, profiles);
  }

  /** Damaged curves and profiles may contain themselves, or one another again and again. */
  private unlessWithin<Part>(e: StepEntity | undefined, read: (geometry: Evaluator, e: StepEntity) => Part[]): Part[] {
    if (!e || this.beingRead.has(e.id)) return [];
    this.beingRead.add(e.id);
    const parts = read(this, e);
    this.beingRead.delete(e.id);
    this.effort.spend(parts.length + 1);
    return parts;
  }

  item(e: StepEntity | undefined): TriMesh | undefined {
    return item(this, e);
  }

  productMesh(product: StepEntity): ProductMesh {
    return productMesh(this, product);
  }

  productSolids(product: StepEntity): TriMesh[] {
    return productSolids(this, product);
  }

  productFootprints(product: StepEntity): Footprints | undefined {
    return productFootprints(this, product);
  }
}
