import type { Material, Mesh } from "three";
import type { Point3 } from "../../../shared/bim/model";
import { boardBox } from "../furniture/shapes";
import { sharedGeometry } from "../furniture/sharedGeometry";
import { plainMaterial } from "../kit/plainMaterial";
import { solid } from "../kit/solids";
import type { GeometryList, MaterialPool } from "../kit/types";

/** The first words of the names of parts, which the model writers read. */
export type OpeningPart =
  | "frame"
  | "glass"
  | "sill"
  | "board"
  | "shutter"
  | "shutterbox"
  | "guide"
  | "door"
  | "handle"
  | "threshold"
  | "lintel"
  | "surround";

/**
 * The part of a wall that an opening takes, in the frame of the wall: x along it, y up from its base, z across it from
 * 0 to its thickness t, which is its face to the left. Metres.
 */
export interface OpeningSpan {
  a: number;
  b: number;
  z0: number;
  z1: number;
  t: number;
}

export const SILL_STONE = plainMaterial("Ποδιά", "#e3dfd6", 0.45);

/** Width of the stone band round an opening. */
export const SURROUND = 0.1;

/** Where two surfaces would lie in one plane and flicker, one of them stands out by this. */
export const PROUD = 0.001;

export type AddPart = (part: OpeningPart, material: Material, size: Point3, at: Point3) => void;

/** Collects boxes by their sides and centre; one without a size is left out. */
export function openingParts(
  openingId: string,
  pool: MaterialPool,
  geometries: GeometryList,
): { meshes: Mesh[]; add: AddPart } {
  const meshes: Mesh[] = [];
  const add: AddPart = (part, material, size, at) => {
    if (Math.min(...size) <= 0) return;
    // The grain of a door runs up its leaf, however wide that is.
    const grain = part === "door" ? 1 : undefined;
    const geometry = sharedGeometry(pool, geometries, `box ${size} ${grain}`, () => boardBox(size, grain));
    const mesh = solid(geometry, material, [], `${part}:${openingId}`);
    mesh.position.set(...at);
    meshes.push(mesh);
  };
  return { meshes, add };
}
