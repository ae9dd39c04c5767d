import { type BBox, bboxOfPoints } from "../../geometry/box";
import type { Point } from "../../geometry/vector";
import type { BimModel, Roof } from "../model";
import { outlineOf } from "../spaces";
import { wallPolygon } from "../walls/wallAxis";

/** What the building covers in plan, with its roof and balconies but without fences. */
export const planExtent = (elements: Pick<BimModel, "walls" | "slabs">, roof: Roof | null): BBox =>
  bboxOfPoints(planCorners({ ...elements, roof })) ?? { minX: 0, minY: 0, maxX: 10, maxY: 10 };

/** The corners of all of that. */
export const planCorners = ({ walls, slabs, roof }: Pick<BimModel, "walls" | "slabs" | "roof">): Point[] =>
  [
    ...walls.filter((wall) => wall.kind !== "fence").map(wallPolygon),
    ...slabs.map(outlineOf),
    ...roofFootprints(roof),
  ].flat();

const roofFootprints = (roof: Roof | null) => {
  if (!roof) return [];
  return roof.parts ? roof.parts.map((part) => part.footprint) : [roof.footprint];
};

export const spaceExtent = ({ minX, minY, maxX, maxY }: BBox, bottom: number, top: number): BimModel["bbox3"] => ({
  min: [minX, minY, bottom],
  max: [maxX, maxY, top],
});
