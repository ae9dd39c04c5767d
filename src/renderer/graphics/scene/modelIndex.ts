import type { BimModel, Opening, Wall } from "../../../shared/bim/model";

export interface ModelIndex {
  openingsOfWall: ReadonlyMap<string, Opening[]>;
  wallsOfStorey: ReadonlyMap<number, Wall[]>;
}

const known = new WeakMap<BimModel, ModelIndex>();

/** Models are replaced, never changed, so each is sorted once. */
export function modelIndex(bim: BimModel): ModelIndex {
  let index = known.get(bim);
  if (!index) {
    index = {
      openingsOfWall: groupBy(bim.openings, (opening) => opening.wallId),
      wallsOfStorey: groupBy(bim.walls, (wall) => wall.storey),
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
