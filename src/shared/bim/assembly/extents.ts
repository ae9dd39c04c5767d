import { type BBox, bboxOfPoints } from "../../geometry/box";
import type { BimModel, Roof } from "../model";
import { wallPolygon } from "../walls/wallAxis";

/** What the building covers in plan, with its roof and balconies but without fences. */
export function planExtent({ walls, slabs }: Pick<BimModel, "walls" | "slabs">, roof: Roof | null): BBox {
  const outlines = [
    ...walls.filter((wall) => wall.kind !== "fence").map(wallPolygon),
    ...slabs.map((slab) => slab.polygon[0]),
    ...roofFootprints(roof),
  ];
  return bboxOfPoints(outlines.flat()) ?? { minX: 0, minY: 0, maxX: 10, maxY: 10 };
}

const roofFootprints = (roof: Roof | null) => {
  if (!roof) return [];
  return roof.parts ? roof.parts.map((part) => part.footprint) : [roof.footprint];
};

export const spaceExtent = ({ minX, minY, maxX, maxY }: BBox, bottom: number, top: number): BimModel["bbox3"] => ({
  min: [minX, minY, bottom],
  max: [maxX, maxY, top],
});
