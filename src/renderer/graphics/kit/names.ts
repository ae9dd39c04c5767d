import type { Opening, Slab, Wall } from "../../../shared/bim/model";

// Elements of a scene are known by their names alone: to picking, to the screens and to the model writers. A name is a
// head word and fields after colons; the parts of an opening are "<part>:<opening id>".

export function wallName({ id, isExterior, isPartition }: Pick<Wall, "id" | "isExterior" | "isPartition">): string {
  return `wall:${id}:${isExterior ? "ext" : isPartition ? "partition" : "int"}`;
}

export const openingName = ({ id, kind }: Pick<Opening, "id" | "kind">): string => `opening:${id}:${kind}`;
export const slabName = ({ id, kind }: Pick<Slab, "id" | "kind">): string => `slab:${kind}:${id}`;
export const railingName = (id: string): string => `railing:${id}`;
export const floorName = (spaceId: string): string => `floor-${spaceId}`;
export const ceilingName = (spaceId: string): string => `ceiling-${spaceId}`;
export const stepName = (stairId: string): string => `${stairId}-step`;
export const annotationName = (id: string): string => `annotation:${id}`;

/** A name taken apart: its head word and the fields behind it. */
export interface NameParts {
  kind: string;
  /** The element's id; "" for what has none. */
  id: string;
  /** The kind of a wall, slab or opening, the name of an imported mesh. */
  detail: string;
}

export function readName(name: string): NameParts {
  const surface = /^(floor|ceiling)-(.+)$/.exec(name);
  if (surface) return { kind: surface[1], id: surface[2], detail: "" };
  if (name.endsWith("-step")) return { kind: "step", id: name.slice(0, -"-step".length), detail: "" };
  const [kind, second = "", third = ""] = name.split(":");
  return kind === "slab" ? { kind, id: third, detail: second } : { kind, id: second, detail: third };
}
