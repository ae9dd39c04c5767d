import { DisjointSets } from "../geometry/disjointSets";
import type { WallAxis } from "./wallAxis";
import { touches } from "./wallEnds";
import { WallIndex } from "./wallIndex";

/**
 * Groups walls that hang together, by their positions in the list. Solids up to `gap` metres apart still do. Groups
 * come in the order of their first walls.
 */
export function wallComponents(walls: readonly WallAxis[], gap: number): number[][] {
  const components = new DisjointSets(walls.length);
  const index = new WallIndex(walls);
  const longestExtension = walls.reduce((longest, wall) => Math.max(longest, extensionOf(wall)), 0);
  const reach = index.thickest + longestExtension + gap;
  walls.forEach((wall, i) => {
    for (const j of index.placesNear(reach, wall.start, wall.end)) {
      const isNews = j > i && components.lowest(i) !== components.lowest(j);
      if (isNews && isLinked(wall, walls[j], gap)) components.join(i, j);
    }
  });
  return components.groups();
}

function isLinked(a: WallAxis, b: WallAxis, gap: number): boolean {
  const reach = Math.max(extensionOf(a), extensionOf(b)) + gap;
  return touches(a, b, reach) || touches(b, a, reach);
}

const extensionOf = ({ startExt, endExt }: WallAxis): number => Math.max(startExt, endExt);
