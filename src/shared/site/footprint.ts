import { groundStoreyIndex } from "../bim/groundStorey";
import type { BimModel } from "../bim/model";
import { bboxSize } from "../geometry/box";
import { convexHull } from "../geometry/hull";
import type { Ring } from "../geometry/polygon";

/** The outline that the building has on the ground: its ground slab, else the hull of its ground walls, else its extent. */
export function modelFootprint(bim: Pick<BimModel, "storeys" | "slabs" | "walls" | "bbox">): Ring | null {
  const ground = groundStoreyIndex(bim);
  const floors = bim.slabs.filter(({ kind }) => kind === "floor");
  const slab = (floors.find(({ storey }) => storey === ground) ?? floors[0])?.polygon[0];
  if (slab && slab.length >= 3) return slab;
  const hull = convexHull(
    bim.walls.filter(({ storey }) => storey === ground).flatMap(({ start, end }) => [start, end]),
  );
  if (hull.length >= 3) return hull;
  const [width, depth] = bboxSize(bim.bbox);
  if (width <= 0.5 || depth <= 0.5) return null;
  const { minX, minY, maxX, maxY } = bim.bbox;
  return [
    [minX, minY],
    [maxX, minY],
    [maxX, maxY],
    [minX, maxY],
  ];
}
