import { type BBox, bboxOfPoints } from "../../geometry/box";
import { add, type Point, rotate, round } from "../../geometry/vector";
import type { FurniturePiece } from "../../interpretation/record";
import { classifyFurniture, kitchenParts } from "../furniture";
import { FURNITURE_HEIGHT, planFurnitureHeight } from "../furnitureHeights";
import type { Furniture } from "../model";
import type { StoreyPlan } from "./storeys";

/** The pieces of a furnished plan, or else, where wanted, the furniture blocks of the drawing. */
export function storeyFurniture({ storey, plan }: StoreyPlan, includeBlocks: boolean): Furniture[] {
  const place = { storey: storey.index, elevation: storey.elevation };
  const pieces = plan.col.furnitureItems;
  if (pieces) {
    const furniture = pieces.flatMap((piece, k) =>
      piece.size[0] < 0.1 || piece.size[1] < 0.05
        ? []
        : { ...place, id: `F${storey.index}-${piece.id || k}`, ...placedPiece(piece) },
    );
    kitchenParts(furniture);
    return furniture;
  }
  if (!includeBlocks) return [];
  return plan.col.furniture.flatMap(({ name, role, points }, k) => {
    const bbox = bboxOfPoints(points);
    if (!bbox) return [];
    const kind = classifyFurniture(name, role, bbox);
    const id = `F${storey.index}-${k}`;
    return { ...place, id, name, kind, bbox, rotation: 0, height: FURNITURE_HEIGHT[kind] };
  });
}

function placedPiece({ kind, center, size, angle, look, label, height }: FurniturePiece) {
  return {
    name: kind,
    kind,
    bbox: boxOf(center, size, angle),
    rotation: angle,
    height: height && height > 0 ? round(height, 3) : planFurnitureHeight(kind),
    placed: { center, size: [round(size[0], 3), round(size[1], 3)] as Point, angle },
    ...(look && { look }),
    ...(label && { label }),
  };
}

function boxOf(center: Point, [length, depth]: Point, angle: number): BBox {
  const corners = [
    [length / 2, depth / 2],
    [-length / 2, depth / 2],
    [-length / 2, -depth / 2],
    [length / 2, -depth / 2],
  ] satisfies Point[];
  return bboxOfPoints(corners.map((corner) => add(center, rotate(corner, angle)))) as BBox;
}
