import { type BBox, bboxOfPoints } from "../../geometry/box";
import { pointInPolygon } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import { groupBy } from "../../groupBy";
import { perRecord } from "../../perRecord";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { BimModel, Opening, Space, Wall } from "../model";
import { wallPolygon } from "../walls/wallAxis";

export interface ModelIndex {
  openingsOfWall: ReadonlyMap<string, Opening[]>;
  /** The walls of a storey whose solids may come within `reach` metres of an area, by default within one. */
  wallsNear(storey: number, area: BBox, reach?: number): Wall[];
  /** The room of a storey in which a point lies; of one within another the inner one. */
  roomAt(storey: number, point: Point): Space | undefined;
}

export const modelIndex = perRecord((bim: Pick<BimModel, "walls" | "openings" | "spaces">): ModelIndex => {
  const wallsNear = byStorey(bim.walls, (wall) => bboxOfPoints(wallPolygon(wall)));
  const roomsNear = byStorey(bim.spaces, (space) => bboxOfPoints(space.polygon));
  return {
    openingsOfWall: groupBy(bim.openings, (opening) => opening.wallId),
    wallsNear: (storey, area, reach = 1) => wallsNear.get(storey)?.(area, reach) ?? [],
    roomAt: (storey, point) =>
      roomsNear
        .get(storey)?.(boxOfLine(point), 0)
        .filter(({ polygon }) => pointInPolygon(point, polygon))
        .sort((a, b) => a.area - b.area)[0],
  };
});

/** For each storey, a way to find its elements by their place. */
const byStorey = <Item extends { storey: number }>(items: readonly Item[], extentOf: (item: Item) => BBox | null) =>
  new Map([...groupBy(items, (item) => item.storey)].map(([storey, own]) => [storey, findByPlace(own, extentOf)]));
