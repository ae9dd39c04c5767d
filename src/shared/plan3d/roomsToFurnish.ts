import type { BimModel, Furniture, Space } from "../bim/model";
import { bboxCenter } from "../geometry/box";
import { centreOf, pointInPolygon } from "../geometry/polygon";
import type { Point } from "../geometry/vector";
import { NOT_A_ROOM } from "./layerPlan";

/** Square metres. */
const SMALLEST_ROOM = 2.2;

/** A room's outline on the axes of its walls, so that what stands against a wall lies inside. */
export const outlineOf = ({ boundary, polygon }: Space): Point[] => (boundary?.length ? boundary : polygon);

export const middleOf = ({ placed, bbox }: Furniture): Point => placed?.center ?? bboxCenter(bbox);

/** The rooms without furniture that someone would furnish. */
export const roomsToFurnish = ({ spaces, stairs, furniture }: BimModel): Space[] =>
  spaces.filter((space) => {
    if (space.area < SMALLEST_ROOM || NOT_A_ROOM.test(space.name.trim())) return false;
    const ring = outlineOf(space);
    const holds = (storey: number, p: Point) => storey === space.storey && pointInPolygon(p, ring);
    return (
      !stairs.some(({ storey, polygon }) => holds(storey, centreOf(polygon))) &&
      !furniture.some((piece) => holds(piece.storey, middleOf(piece)))
    );
  });
