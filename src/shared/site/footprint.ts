import { groundOutlines } from "../bim/groundOutlines";
import { groundStoreyIndex } from "../bim/groundStorey";
import type { BimModel } from "../bim/model";
import { bboxSize } from "../geometry/box";
import { convexHull } from "../geometry/hull";
import type { Ring } from "../geometry/polygon";

type Plates = Pick<BimModel, "storeys" | "slabs" | "columns">;

/** The outline that the building has on the ground: that of its floors, else the hull of its ground walls, else its extent. */
export function modelFootprint(bim: Plates & Pick<BimModel, "walls" | "bbox">): Ring | null {
  const ground = groundStoreyIndex(bim);
  const slab = groundOutlines(bim)[0] ?? bim.slabs.find(({ kind }) => kind === "floor")?.polygon[0];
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

/** The outlines of the other buildings that stand on the same ground: a garage, a guest house. */
export const footprintsBeside = (bim: Plates): Ring[] => groundOutlines(bim).slice(1);
