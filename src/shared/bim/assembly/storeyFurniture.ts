import { type BBox, bboxCenter, bboxOfPoints } from "../../geometry/box";
import { pointInPolygon } from "../../geometry/polygon";
import { add, type Point, rotate, round } from "../../geometry/vector";
import type { FurniturePiece } from "../../interpretation/record";
import type { PlanAnalysis } from "../analysis/types";
import { classifyFurniture, kitchenParts } from "../furniture";
import { PLAN_FURNITURE_HEIGHT, planFurnitureHeight } from "../furnitureHeights";
import { counterPart, type FurniturePlace } from "../furnitureNames";
import type { Furniture } from "../model";
import { type RoomFunction, roomFunctionOf } from "../roomFunctions";
import { innermostAround } from "../spaces";
import { floorsOf } from "./outlines";
import type { StoreyPlan } from "./storeys";

/** The pieces of a furnished plan, or else, where wanted, the furniture blocks of the drawing. */
export function storeyFurniture(
  { storey, plan, isGround, showsGarden, yard }: StoreyPlan,
  includeBlocks: boolean,
): Furniture[] {
  const place = { storey: storey.index, elevation: storey.elevation };
  const garden = { ...place, elevation: yard };
  const isRaised = yard !== storey.elevation;
  const pieces = plan.col.furnitureItems;
  if (pieces) {
    const furniture = pieces.flatMap((piece, k) =>
      piece.size[0] < 0.1 || piece.size[1] < 0.05
        ? []
        : {
            ...(isRaised && placeIn(plan, piece.center) === "garden" ? garden : place),
            id: `F${storey.index}-${piece.id || k}`,
            ...placedPiece(piece),
          },
    );
    kitchenParts(furniture);
    return furniture;
  }
  if (!includeBlocks) return [];
  return plan.col.furniture.flatMap(({ name, role, points }, k) => {
    const bbox = bboxOfPoints(points);
    if (!bbox) return [];
    const where = placeIn(plan, bboxCenter(bbox));
    // A plan that is repeated upstairs has its garden on the ground alone.
    if (where === "garden" && showsGarden && !isGround) return [];
    const kind = classifyFurniture(name, role, bbox, where);
    const id = `F${storey.index}-${k}`;
    const part = kind === "kitchen" ? counterPart(name) : undefined;
    const foot = where === "garden" ? garden : place;
    return { ...foot, id, name, kind, bbox, rotation: 0, height: PLAN_FURNITURE_HEIGHT[kind], ...(part && { part }) };
  });
}

const PLACES: ReadonlyMap<RoomFunction, FurniturePlace> = new Map([
  ["kitchen", "kitchen"],
  ["living-kitchen", "kitchen"],
  ["bathroom", "bath"],
  ["wc", "bath"],
]);

/** Undefined where the plan has no outline that tells the house from its garden. */
function placeIn(plan: PlanAnalysis, p: Point): FurniturePlace | undefined {
  const room = innermostAround(plan.faceSpaces, p, ({ boundary }) => boundary);
  if (room) return PLACES.get(roomFunctionOf(room.name)) ?? "room";
  const floors = floorsOf(plan);
  if (floors.length === 0) return undefined;
  return floors.some((ring) => pointInPolygon(p, ring)) ? "room" : "garden";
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
