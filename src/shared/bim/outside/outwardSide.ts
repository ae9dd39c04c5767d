import { bboxCenter } from "../../geometry/box";
import { add, dot, mul, norm, type Point, perp, sub } from "../../geometry/vector";
import { perRecord } from "../../perRecord";
import type { BimModel, Wall } from "../model";
import { isOnTerrace, slabCovers } from "../spaces";
import { midpoint, pointBetween } from "../walls/measures";
import { isIndoors } from "./indoors";
import { modelIndex } from "./modelIndex";

/** How far from its face a wall is asked for what lies beside it. */
const REACH = 0.2;

/** Where an outer wall looks out of the house; a unit vector of the plan. */
export function outwardOf(wall: Wall, bim: BimModel): Point {
  const left = perp(norm(sub(wall.end, wall.start)));
  return isLeftOutward(wall, bim) ? left : mul(left, -1);
}

/**
 * Whether a wall's outer side is the one on the left of its direction. Its rooms tell, else the floor; only where neither
 * does the building's centre: it lies on the outer side of the walls in the corner of an L.
 */
export const isLeftOutward = perRecord((wall: Wall, bim: BimModel): boolean => {
  const { start, end, storey, thickness } = wall;
  const left = perp(norm(sub(end, start)));
  const { roomAt } = modelIndex(bim);
  const tells: ((p: Point) => boolean)[] = [
    // A parapet of the roof stands over the rooms of the storey below it.
    ...[storey, storey - 1].flatMap((index) => [
      (p: Point) => isIndoors(p, index, bim),
      (p: Point) => !!roomAt(index, p),
    ]),
    ...[storey, storey - 1].map((index) => (p: Point) => isOnFloor(p, index, bim)),
  ];
  for (const isInHouse of tells) {
    const beside = (side: number) =>
      [0.1, 0.25, 0.5, 0.75, 0.9].filter((t) =>
        isInHouse(add(pointBetween(start, end, t), mul(left, side * (thickness / 2 + REACH)))),
      ).length;
    const more = beside(1) - beside(-1);
    if (more !== 0) return more < 0;
  }
  return dot(sub(bboxCenter(bim.bbox), midpoint(start, end)), left) < 0;
});

export const isOnFloor = (p: Point, storey: number, { slabs }: BimModel): boolean =>
  slabs.some((slab) => slab.kind === "floor" && slab.storey === storey && slabCovers(slab, p) && !isOnTerrace(slab, p));
