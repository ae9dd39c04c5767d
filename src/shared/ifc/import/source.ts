import type { Box3, TriMesh } from "../../geometry/triMesh";
import type { Point } from "../../geometry/vector";
import { storeyOfFoot } from "../../meshes/storeys";
import type { MeshBoolean } from "../geometry/evaluator";
import type { IfcGeometry } from "../geometry/ifcGeometry";
import type { StepEntity, StepModel } from "../step/stepModel";
import type { Relations } from "./relations";
import type { FileColour } from "./styleIndex";

/** One file on its way into a building model. Everything is in the file's own coordinates, in metres. */
export interface IfcSource {
  m: StepModel;
  geometry: IfcGeometry;
  csg?: MeshBoolean;
  relations: Relations;
  /** Lowest first. */
  storeys: SourceStorey[];
  /** What becomes meshes. */
  meshes: MeshDraft[];
  reach: PlanReach;
  /** To be told before each element. */
  step(): void;
}

/** A mesh that still lies where the file has it: only once all are known is it known how far they move. */
export interface MeshDraft {
  product: StepEntity;
  mesh: TriMesh;
  box: Box3;
  storey: number;
  /** A material of the scene, for meshes without a colour. */
  slot?: string;
  colour?: FileColour | null;
}

/** Tells which share of so many steps is done, a hundred times at most. */
export function stepCounter(steps: number, onProgress: (share: number) => void): () => void {
  let done = 0;
  let told = 0;
  return () => {
    const share = Math.floor((100 * done++) / steps) / 100;
    if (share <= told) return;
    told = share;
    onProgress(share);
  };
}

export interface SourceStorey {
  id: number;
  name: string;
  elevation: number;
}

/** How far the model lies from the origin. */
export class PlanReach {
  minX = Number.POSITIVE_INFINITY;
  minY = Number.POSITIVE_INFINITY;
  /** The largest absolute x or y. */
  farthest = 0;

  add([x, y]: readonly [number, number, ...number[]]): void {
    this.minX = Math.min(this.minX, x);
    this.minY = Math.min(this.minY, y);
    this.farthest = Math.max(this.farthest, Math.abs(x), Math.abs(y));
  }

  addAll(points: readonly Point[]): void {
    for (const point of points) this.add(point);
  }
}

export function readStoreys(m: StepModel, geometry: IfcGeometry): SourceStorey[] {
  return m
    .ofType("IFCBUILDINGSTOREY")
    .map((e) => ({
      id: e.id,
      name: m.argStr(e, 2) || m.argStr(e, 7),
      elevation: geometry.placement(m.argRef(e, 5)).t[2],
    }))
    .sort((a, b) => a.elevation - b.elevation);
}

/** Parts of parts of parts; deeper ones contain themselves. */
const DEEPEST = 8;

/** The storey that the file puts an element on, by itself or with the whole that it is part of. */
export function namedStorey({ relations, storeys }: IfcSource, element: StepEntity): number | undefined {
  const storeyAt = (structure: StepEntity | undefined) => storeys.findIndex(({ id }) => id === structure?.id);
  let part: StepEntity | undefined = element;
  for (let depth = 0; part && depth <= DEEPEST; depth++) {
    const container = storeyAt(relations.container.get(part.id));
    if (container >= 0) return container;
    part = relations.parent.get(part.id);
    const parent = storeyAt(part);
    if (parent >= 0) return parent;
  }
  return undefined;
}

/** The storey of an element whose lowest point is z. */
export const storeyOf = (source: IfcSource, element: StepEntity, z: number): number =>
  namedStorey(source, element) ?? storeyOfFoot(source.storeys, z);
