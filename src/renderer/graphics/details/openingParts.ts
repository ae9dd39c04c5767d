import { type BufferGeometry, ExtrudeGeometry, type Material, type Mesh } from "three";
import type { Point3 } from "../../../shared/bim/model";
import type { Point } from "../../../shared/geometry/vector";
import { boardBox } from "../furniture/shapes";
import { sharedGeometry } from "../furniture/sharedGeometry";
import { plainMaterial } from "../kit/plainMaterial";
import { polygonShape, solid } from "../kit/solids";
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
/** `end`: of the levers, where they are joined; 1 is the one further along the wall. */
export type AddHandle = (material: Material, end: 1 | -1, at: Point3) => void;

/** Collects boxes by their sides and centre, where one without a size is left out, and the handles of doors. */
export function openingParts(
  openingId: string,
  pool: MaterialPool,
  geometries: GeometryList,
): { meshes: Mesh[]; add: AddPart; addHandle: AddHandle } {
  const meshes: Mesh[] = [];
  const place = (part: OpeningPart, material: Material, at: Point3, key: string, make: () => BufferGeometry) => {
    const mesh = solid(sharedGeometry(pool, geometries, key, make), material, [], `${part}:${openingId}`);
    mesh.position.set(...at);
    meshes.push(mesh);
  };
  return {
    meshes,
    add(part, material, size, at) {
      if (Math.min(...size) <= 0) return;
      // The grain of a door runs up its leaf, however wide that is.
      const grain = part === "door" ? 1 : undefined;
      place(part, material, at, `box ${size} ${grain}`, () => boardBox(size, grain));
    },
    addHandle: (material, end, at) => place("handle", material, at, `handle ${end}`, () => handle(end)),
  };
}

/** A lever on each side of the leaf, and what joins them through it. One solid: a building has hundreds. */
function handle(end: 1 | -1): BufferGeometry {
  const [tip, inner, outer] = [-0.06 * end, 0.042 * end, 0.06 * end];
  const above: Point[] = [
    [inner, 0.04],
    [tip, 0.04],
    [tip, 0.06],
    [outer, 0.06],
  ];
  const ring = [...above, ...above.map(([x, z]): Point => [x, -z]).reverse()];
  const shape = polygonShape(ring);
  return new ExtrudeGeometry(shape, { depth: 0.02, bevelEnabled: false }).translate(0, 0, -0.01).rotateX(Math.PI / 2);
}
