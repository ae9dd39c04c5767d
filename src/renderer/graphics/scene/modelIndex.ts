import { findByPlace } from "../../../shared/bim/geometry/boxIndex";
import type { BimModel, Opening, Wall } from "../../../shared/bim/model";
import { wallPolygon } from "../../../shared/bim/walls/wallAxis";
import { type BBox, bboxOfPoints } from "../../../shared/geometry/box";

export interface ModelIndex {
  openingsOfWall: ReadonlyMap<string, Opening[]>;
  /** The walls of a storey whose solids may come within `reach` metres of an area, by default within one. */
  wallsNear(storey: number, area: BBox, reach?: number): Wall[];
}

const known = new WeakMap<BimModel, ModelIndex>();

/** Models are replaced, never changed, so each is sorted once. */
export function modelIndex(bim: BimModel): ModelIndex {
  let index = known.get(bim);
  if (!index) {
    const wallsNear = new Map(
      [...groupBy(bim.walls, (wall) => wall.storey)].map(([storey, walls]) => [
        storey,
        findByPlace(walls, (wall) => bboxOfPoints(wallPolygon(wall))),
      ]),
    );
    index = {
      openingsOfWall: groupBy(bim.openings, (opening) => opening.wallId),
      wallsNear: (storey, area, reach = 1) => wallsNear.get(storey)?.(area, reach) ?? [],
    };
    known.set(bim, index);
  }
  return index;
}

function groupBy<Item, Key>(items: readonly Item[], keyOf: (item: Item) => Key): Map<Key, Item[]> {
  const groups = new Map<Key, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    const group = groups.get(key);
    if (group) group.push(item);
    else groups.set(key, [item]);
  }
  return groups;
}
