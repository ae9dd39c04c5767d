import { midpoint } from "../../bim/walls/measures";
import { distPointSeg } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import { along, clip, lat, lengthOf, parallel, SIN2, sineOf, stretchOf } from "./lineMath";
import type { ThicknessMode } from "./seedWalls";
import { stripsNear, type WallStrip, type WallStrips } from "./wallStrips";

const MOST_PASSES = 8;
const SHORTEST = 0.4;
/** Held at one end only. */
const SHORTEST_SPUR = 0.8;
const SAME_THICKNESS = 0.015;
const ON_LINE = 0.03;
/** The widest opening across which a wall goes on. */
const WIDEST_GAP = 3.2;
const SIN20 = sineOf(20);

/**
 * Strips that stand on the walls found so far, as places in the list: walls that the reading doesn't hold. Sure ones are
 * held at both ends, empty inside and as thick as others.
 */
export function growWalls(
  found: WallStrips,
  seen: ReadonlySet<number>,
  isUsable: readonly boolean[],
  modes: readonly ThicknessMode[],
): { joined: Set<number>; sure: Set<number> } {
  const { strips } = found;
  const joined = new Set<number>();
  const sure = new Set<number>();
  if (modes.length === 0) return { joined, sure };
  const thinnest = Math.min(...modes.map(({ thickness }) => thickness)) - 0.02;
  const thickest = Math.max(...modes.map(({ thickness }) => thickness)) + 0.02;
  const isUsual = ({ t }: WallStrip) => modes.some(({ thickness }) => Math.abs(thickness - t) <= SAME_THICKNESS);
  let open = [...strips.keys()].filter((i) => {
    const { len, t } = strips[i];
    return !seen.has(i) && isUsable[i] && len >= SHORTEST && t >= thinnest && t <= thickest;
  });
  const around = new Map(open.map((i) => [i, stripsNear(found, strips[i], WIDEST_GAP + 0.1)]));
  for (let pass = 0; pass < MOST_PASSES; pass++) {
    const fresh = open.filter((i) => {
      const strip = strips[i];
      const accepted = (around.get(i) ?? []).filter((j) => seen.has(j) || joined.has(j)).map((j) => strips[j]);
      if (accepted.some((other) => glued(strip, other))) return false;
      const ends = [strip.a, strip.b].filter((end) => accepted.some((other) => touches(end, strip, other))).length;
      if (ends === 2 && strip.solid && isUsual(strip)) sure.add(i);
      return ends === 2 || (ends === 1 && strip.len >= SHORTEST_SPUR);
    });
    if (fresh.length === 0) break;
    // Only what stood before the pass can hold others in it.
    for (const i of fresh) joined.add(i);
    open = open.filter((i) => !joined.has(i));
  }
  const rankOf = (i: number) =>
    (sure.has(i) ? 8 : 0) + (isUsual(strips[i]) ? 4 : 0) + (strips[i].solid ? 2 : 0) + Math.min(1, strips[i].len / 10);
  return { joined: withoutOverlaps(strips, joined, around, rankOf), sure };
}

/** Of strips that lie in each other's bodies only the best one stays. */
function withoutOverlaps(
  strips: readonly WallStrip[],
  joined: ReadonlySet<number>,
  around: ReadonlyMap<number, number[]>,
  rankOf: (i: number) => number,
): Set<number> {
  const kept = new Set<number>();
  const ranked = [...joined].sort((i, j) => i - j).map((i) => ({ i, rank: rankOf(i) }));
  for (const { i } of ranked.sort((p, q) => q.rank - p.rank)) {
    const isTaken = (around.get(i) ?? []).some(
      (j) => kept.has(j) && (glued(strips[i], strips[j]) || glued(strips[j], strips[i])),
    );
    if (!isTaken) kept.add(i);
  }
  return kept;
}

/** Whether the strip lies in the body of the other, rather than being more of the same wall. */
function glued(strip: WallStrip, other: WallStrip): boolean {
  if (!parallel(strip.d, other.d, SIN2)) return false;
  const offset = Math.abs(lat(other, midpoint(strip.a, strip.b)));
  if (offset < 0.02 && Math.abs(strip.t - other.t) <= SAME_THICKNESS) return false;
  if (offset > (strip.t + other.t) / 2 - 0.01) return false;
  return lengthOf(clip(stretchOf(other, strip), 0, other.len)) > 0.2;
}

/** Whether an end of the strip stands on the other, or the strip goes on in its line across an opening. */
function touches(end: Point, strip: WallStrip, other: WallStrip): boolean {
  if (!parallel(strip.d, other.d, SIN20)) return distPointSeg(end, other.a, other.b) <= other.t / 2 + 0.15;
  if (Math.abs(lat(other, end)) > ON_LINE || Math.abs(strip.t - other.t) > SAME_THICKNESS) return false;
  const at = along(other, end);
  return at > -WIDEST_GAP && at < other.len + WIDEST_GAP;
}
