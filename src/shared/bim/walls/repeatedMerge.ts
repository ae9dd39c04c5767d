import { BoxIndex } from "./boxIndex";
import type { Axis } from "./measures";

export interface MergeRule<Wall extends Axis, Pair> {
  /** Walls whose boxes lie farther apart never match. */
  reach: number;
  maxMerges: number;
  /** A wall takes in only those after it in the list. */
  onlyLater?: boolean;
  /** What `b` is to `a`, or null when it doesn't belong to it. Looks at nothing but these two. */
  match(a: Wall, b: Wall): Pair | null;
  /** Whether the walls around the pair let it merge. */
  isFree?(pair: Pair, walls: readonly Wall[]): boolean;
  merge(pair: Pair): Wall;
}

/** A wall that another one could take in. */
interface Partner<Pair> {
  place: number;
  pair: Pair;
}

/**
 * Merges walls two by two, always the first pair in list order, until none is left. The merged wall stands in the
 * place of the one that took in the other. A merge changes one wall, so only its own pairs are matched again.
 */
export function mergeRepeatedly<Wall extends Axis, Pair>(input: readonly Wall[], rule: MergeRule<Wall, Pair>): Wall[] {
  const walls: (Wall | null)[] = [...input];
  const partners: Partner<Pair>[][] = input.map(() => []);
  const match = (a: number, b: number) => {
    const wall = walls[a];
    const other = walls[b];
    if (!wall || !other || a === b || (rule.onlyLater && b < a)) return;
    const pair = rule.match(wall, other);
    if (pair) insert(partners[a], { place: b, pair });
  };
  const lines = input.map(({ start, end }) => ({ a: start, b: end }));
  const index = new BoxIndex(lines, rule.reach);
  lines.forEach((line, a) => {
    for (const b of index.near(line)) match(a, b);
  });

  for (let merges = 0; merges < rule.maxMerges; merges++) {
    const next = firstPair(walls, partners, rule);
    if (!next) break;
    const { a, b, pair } = next;
    walls[a] = rule.merge(pair);
    walls[b] = null;
    partners[a] = [];
    partners[b] = [];
    for (let other = 0; other < walls.length; other++) {
      partners[other] = partners[other].filter(({ place }) => place !== a && place !== b);
      match(other, a);
      match(a, other);
    }
  }
  return walls.filter((wall) => wall !== null);
}

/** In order of their places. */
function insert<Pair>(partners: Partner<Pair>[], partner: Partner<Pair>): void {
  let at = partners.length;
  while (at > 0 && partners[at - 1].place > partner.place) at--;
  partners.splice(at, 0, partner);
}

function firstPair<Wall extends Axis, Pair>(
  walls: readonly (Wall | null)[],
  partners: readonly Partner<Pair>[][],
  rule: MergeRule<Wall, Pair>,
): { a: number; b: number; pair: Pair } | null {
  const standing = rule.isFree ? walls.filter((wall) => wall !== null) : [];
  for (let a = 0; a < partners.length; a++) {
    for (const { place, pair } of partners[a]) {
      if (!rule.isFree || rule.isFree(pair, standing)) return { a, b: place, pair };
    }
  }
  return null;
}
