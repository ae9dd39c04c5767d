import type { Opening, Slab, Wall } from "../../../shared/bim/model";

// Elements of a scene are known by their names alone: to picking, to the screens and to the model writers. A name is a
// head word and fields after colons; the parts of an opening are "<part>:<opening id>".

export function wallName({ id, isExterior, isPartition }: Pick<Wall, "id" | "isExterior" | "isPartition">): string {
  return `wall:${id}:${isExterior ? "ext" : isPartition ? "partition" : "int"}`;
}

export const openingName = ({ id, kind }: Pick<Opening, "id" | "kind">): string => `opening:${id}:${kind}`;
export const slabName = ({ id, kind }: Pick<Slab, "id" | "kind">): string => `slab:${kind}:${id}`;
export const floorName = (spaceId: string): string => `floor-${spaceId}`;
export const ceilingName = (spaceId: string): string => `ceiling-${spaceId}`;
export const stepName = (stairId: string): string => `${stairId}-step`;
export const annotationName = (id: string): string => `annotation:${id}`;
