import type { Point3 } from "../../../shared/bim/model";
import type { Outline } from "./moulded";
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
  /** Upright. */
  | { kind: "cylinder"; size: Point3; segments: number }
  | { kind: "moulded"; outlines: readonly Outline[]; squareness: number }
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
): Part => ({ material, at, shape: { kind: "cylinder", size: [2 * radius, 2 * radius, height], segments } });

/** Through level outlines, as `mouldedBody` has them. */
export const moulded = (
  material: FurnitureMaterial,
  outlines: readonly Outline[],
  squareness: number,
  at: Point3 = [0, 0, 0],
): Part => ({ material, at, shape: { kind: "moulded", outlines, squareness } });

export const crown = (radius: number, at: Point3): Part => ({
  material: "leaves",
  at,
  shape: { kind: "crown", radius },
});
