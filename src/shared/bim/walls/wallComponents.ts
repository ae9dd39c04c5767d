import type { WallAxis } from "./wallAxis";
import { touches } from "./wallEnds";

/**
 * Groups walls that hang together, by their positions in the list. Solids up to `gap` metres apart still do. Groups
 * come in the order of their first walls.
 */
export function wallComponents(walls: readonly WallAxis[], gap: number): number[][] {
  const parent = walls.map((_, i) => i);
  const groupOf = (i: number): number => {
    let root = i;
    while (parent[root] !== root) root = parent[root];
    parent[i] = root;
    return root;
  };
  for (let i = 0; i < walls.length; i++) {
    for (let j = i + 1; j < walls.length; j++) {
      const a = groupOf(i);
      const b = groupOf(j);
      // The lower root stays, so that it is the group's first wall.
      if (a !== b && isLinked(walls[i], walls[j], gap)) parent[Math.max(a, b)] = Math.min(a, b);
    }
  }
  const groups = new Map<number, number[]>();
  walls.forEach((_, i) => {
    const root = groupOf(i);
    const group = groups.get(root);
    if (group) group.push(i);
    else groups.set(root, [i]);
  });
  return [...groups.values()];
}

function isLinked(a: WallAxis, b: WallAxis, gap: number): boolean {
  const extension = Math.max(a.startExt, a.endExt, b.startExt, b.endExt);
  return touches(a, b, extension + gap) || touches(b, a, extension + gap);
}
