import { DisjointSets } from "../geometry/disjointSets";
import type { WallAxis } from "./wallAxis";
import { touches } from "./wallEnds";

/**
 * Groups walls that hang together, by their positions in the list. Solids up to `gap` metres apart still do. Groups
 * come in the order of their first walls.
 */
export function wallComponents(walls: readonly WallAxis[], gap: number): number[][] {
  const components = new DisjointSets(walls.length);
  for (let i = 0; i < walls.length; i++) {
    for (let j = i + 1; j < walls.length; j++) {
      if (components.lowest(i) !== components.lowest(j) && isLinked(walls[i], walls[j], gap)) components.join(i, j);
    }
  }
  const groups = new Map<number, number[]>();
  walls.forEach((_, i) => {
    const first = components.lowest(i);
    const group = groups.get(first);
    if (group) group.push(i);
    else groups.set(first, [i]);
  });
  return [...groups.values()];
}

function isLinked(a: WallAxis, b: WallAxis, gap: number): boolean {
  const extension = Math.max(a.startExt, a.endExt, b.startExt, b.endExt);
  return touches(a, b, extension + gap) || touches(b, a, extension + gap);
}
