import type { Point3 } from "../../../shared/bim/model";
import type { FurnitureMaterial } from "./palette";

/** A part of a piece of furniture by its centre, in the frame of the piece: x along it, y to its back, z up. Metres. */
export interface Part {
  material: FurnitureMaterial;
  at: Point3;
  shape: Shape;
}

export type Shape =
  | { kind: "box"; size: Point3 }
  /** A box that is round at its edges. */
  | { kind: "rounded"; size: Point3; radius: number }
  /** Upright; round or oval. */
  | { kind: "cylinder"; size: Point3; segments: number }
  /** Leaves within a sphere. */
  | { kind: "crown"; radius: number };

export const box = (material: FurnitureMaterial, size: Point3, at: Point3): Part => ({
  material,
  at,
  shape: { kind: "box", size },
});

/** Upholstery, or glazed ceramic with a smaller radius. */
export const rounded = (material: FurnitureMaterial, size: Point3, at: Point3, radius = 0.05): Part => ({
  material,
  at,
  shape: { kind: "rounded", size, radius: Math.min(radius, 0.45 * Math.min(...size)) },
});

export const cylinder = (
  material: FurnitureMaterial,
  radius: number,
  height: number,
  at: Point3,
  segments = 24,
): Part => oval(material, [2 * radius, 2 * radius, height], at, segments);

export const oval = (material: FurnitureMaterial, size: Point3, at: Point3, segments: number): Part => ({
  material,
  at,
  shape: { kind: "cylinder", size, segments },
});

export const crown = (radius: number, at: Point3): Part => ({
  material: "leaves",
  at,
  shape: { kind: "crown", radius },
});
