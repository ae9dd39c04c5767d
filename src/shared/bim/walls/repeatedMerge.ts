import type { BBox } from "../../geometry/box";
import { BoxIndex, boxOfLine } from "../geometry/boxIndex";
import { type Axis, along, wallDirection } from "./measures";

export interface MergeRule<Wall extends Axis, Pair> {
  /** Metres along their line; walls farther apart never match. */
  reach: number;
  /** A wall takes in only those after it in the list. */
  onlyLater?: boolean;
  /** What `b` is to `a`, or null when it doesn't belong to it. Looks at nothing but these two. */
  match(a: Wall, b: Wall): Pair | null;
  /** Where the walls stand that have a say in a merge, whether they allow it, and where a merge changes something. */
  consent?: {
    area(pair: Pair): BBox;
    isFree(pair: Pair, around: readonly Wall[]): boolean;
    changed(pair: Pair): BBox;
  };
  merge(pair: Pair): Wall;
}

/**
 * Merges walls two by two, always the first pair in list order, until none is left. The merged wall stands in the
 * place of the one that took in the other.
 */
export function mergeRepeatedly<Wall extends Axis, Pair>(input: readonly Wall[], rule: MergeRule<Wall, Pair>): Wall[] {
  const merging = new Merging(input, rule);
  for (let place = 0; place < input.length; ) {
    const match = merging.firstMatch(place);
    place = match ? merging.merge(match) : place + 1;
  }
  return merging.walls.filter((wall) => wall !== null);
}

/** A wall that another one could take in, both by their places in the list. */
interface Match<Wall, Pair> {
  taker: number;
  taken: number;
  /** The wall that stood in the second place: once it has changed, the match is void. */
  wall: Wall;
  pair: Pair;
  /** Whether the walls around allow the merge as they stand; null until they are asked. */
  isFree: boolean | null;
  isWatched: boolean;
}

/** Metres beside a wall's line. The others of one line lie nearer, even when they run a little askew. */
const ASIDE = 0.5;

/** A merge changes one wall, so only what lies around it is looked at again. */
class Merging<Wall extends Axis, Pair> {
  readonly walls: (Wall | null)[];
  private readonly index: BoxIndex;
  /** By taker, in order of the places of the taken. */
  private readonly matches: Match<Wall, Pair>[][];
  /** Matches that were not free when they were asked for, and where the walls stand that decide. */
  private readonly watched: Match<Wall, Pair>[] = [];
  private readonly watchedAreas: BoxIndex;

  constructor(
    input: readonly Wall[],
    private readonly rule: MergeRule<Wall, Pair>,
  ) {
    this.walls = [...input];
    this.index = new BoxIndex(input.map(boxOfWall), rule.reach);
    this.watchedAreas = new BoxIndex([], 2 * rule.reach);
    this.matches = input.map(() => []);
    input.forEach((wall, taker) => {
      for (const taken of this.inLine(wall)) this.match(taker, taken);
    });
  }

  firstMatch(taker: number): Match<Wall, Pair> | undefined {
    return this.matches[taker].find((match) => this.walls[match.taken] === match.wall && this.isFree(match));
  }

  /** Returns the first place from which on there may be matches now. */
  merge({ taker, taken, pair }: Match<Wall, Pair>): number {
    const merged = this.rule.merge(pair);
    this.walls[taker] = merged;
    this.walls[taken] = null;
    this.matches[taker] = [];
    this.matches[taken] = [];
    this.index.put(taker, boxOfWall(merged));
    let first = taker;
    for (const place of this.inLine(merged)) {
      this.match(taker, place);
      if (this.match(place, taker)) first = Math.min(first, place);
    }
    const { consent } = this.rule;
    for (const i of consent ? this.watchedAreas.near(consent.changed(pair), 0) : []) {
      const match = this.watched[i];
      match.isFree = null;
      if (this.walls[match.taken] === match.wall) first = Math.min(first, match.taker);
    }
    return first;
  }

  /** Walls that may stand on the line of this one, as far as a match can reach. */
  private inLine({ start, end }: Wall): number[] {
    const direction = wallDirection({ start, end });
    const { reach } = this.rule;
    return this.index.near(boxOfLine(along(start, direction, -reach), along(end, direction, reach)), ASIDE);
  }

  private match(taker: number, taken: number): boolean {
    const wall = this.walls[taker];
    const other = this.walls[taken];
    if (!wall || !other || taker === taken || (this.rule.onlyLater && taken < taker)) return false;
    const pair = this.rule.match(wall, other);
    if (!pair) return false;
    const matches = this.matches[taker];
    let at = matches.length;
    while (at > 0 && matches[at - 1].taken >= taken) at--;
    const isKnown = matches[at]?.taken === taken;
    matches.splice(at, isKnown ? 1 : 0, { taker, taken, wall: other, pair, isFree: null, isWatched: false });
    return true;
  }

  private isFree(match: Match<Wall, Pair>): boolean {
    const { consent } = this.rule;
    if (!consent) return true;
    if (match.isFree !== null) return match.isFree;
    const area = consent.area(match.pair);
    const around = this.index.near(area, 0).flatMap((place) => this.walls[place] ?? []);
    match.isFree = consent.isFree(match.pair, around);
    if (!match.isFree && !match.isWatched) {
      match.isWatched = true;
      this.watchedAreas.put(this.watched.length, area);
      this.watched.push(match);
    }
    return match.isFree;
  }
}

const boxOfWall = ({ start, end }: Axis): BBox => boxOfLine(start, end);
