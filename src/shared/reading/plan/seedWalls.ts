import { midpoint, type Stretch } from "../../bim/walls/measures";
import type { Segment } from "../../geometry/segment";
import { round } from "../../geometry/vector";
import { clip, type Line, lat, lengthOf, lineOf, parallel, pointAt, SIN4, stretchOf, unionLen } from "./lineMath";
import type { TraceWall } from "./planTrace";
import type { WallPiece } from "./wallRuns";
import { stripsNear, type WallStrip, type WallStrips } from "./wallStrips";

/** A wall as it was read, metres. */
export interface ReadWall extends Segment, Line {
  length: number;
  thickness: number;
  exterior: boolean;
}

const SHORTEST_WALL = 0.25;
const THINNEST = 0.05;
const THICKEST = 0.8;

export const readWalls = (walls: readonly TraceWall[]): ReadWall[] =>
  walls
    .map((wall) => ({ ...wall, ...lineOf(wall) }))
    .filter(({ length }) => length > SHORTEST_WALL)
    .map((wall) => ({
      ...wall,
      thickness: Math.min(THICKEST, Math.max(THINNEST, wall.thickness || (wall.exterior ? 0.25 : 0.1))),
    }));

/** What one look at the drawing finds of the read walls. Strips go by their places. */
export interface Seeding {
  seen: Set<number>;
  /** Those of outer walls. */
  envelope: Set<number>;
  unmatched: ReadWall[];
  /** Stretches of matched walls that no strip covers. */
  fills: WallPiece[];
  readLength: number;
  pairedLength: number;
}

/** Strips of one thickness on one line. */
interface Group {
  line: Line;
  thickness: number;
  /** The mean of its strips' offsets from the read wall. */
  offset: number;
  strips: number[];
  /** Along the read wall. */
  stretches: Stretch[];
  score: number;
}

/** How far thicknesses of one wall, and of one drawing's walls, may differ. */
const SAME_THICKNESS = 0.02;
const KNOWN_THICKNESS = 0.015;
const ON_LINE = 0.03;
/** How far a wall's strips may reach beyond its ends. */
const BEYOND_END = 0.6;
const LEAST_COVER = 0.3;
/** How far a long strip that is not quite parallel may lie away where its wall was read. */
const ASKEW = 2;

export function seedWalls(
  found: WallStrips,
  read: readonly ReadWall[],
  isUsable: readonly boolean[],
  known: readonly number[],
): Seeding {
  const seeding: Seeding = {
    seen: new Set(),
    envelope: new Set(),
    unmatched: [],
    fills: [],
    readLength: 0,
    pairedLength: 0,
  };
  const isKnown = (thickness: number) => known.some((other) => Math.abs(other - thickness) <= KNOWN_THICKNESS);
  for (const wall of read) {
    seeding.readLength += wall.length;
    const groups = groupsBeside(wall, found, isUsable);
    for (const group of groups) group.score = scoreOf(group, wall, isKnown(group.thickness));
    const [best, ...others] = groups
      .filter(({ thickness }) => {
        const off = Math.abs(thickness - wall.thickness);
        return thickness >= 0.06 && off <= (isKnown(thickness) ? 0.3 : Math.max(0.12, 0.6 * wall.thickness));
      })
      .sort((p, q) => q.score - p.score);
    if (!best || coverOf(best, wall) < LEAST_COVER) {
      seeding.unmatched.push(wall);
      continue;
    }
    const matched = [best];
    let covered = clipped(best, wall);
    for (const group of others) {
      if (Math.abs(group.offset - best.offset) > 0.25) continue;
      if (Math.abs(group.thickness - best.thickness) > Math.max(0.05, 0.35 * best.thickness)) continue;
      const own = clipped(group, wall);
      const added = unionLen([...covered, ...own]) - unionLen(covered);
      if (added < 0.5 || added < 0.7 * unionLen(own)) continue;
      matched.push(group);
      covered = [...covered, ...own];
    }
    for (const strip of matched.flatMap(({ strips }) => strips)) {
      seeding.seen.add(strip);
      if (wall.exterior) seeding.envelope.add(strip);
    }
    seeding.pairedLength += Math.min(wall.length, unionLen(covered));
    for (const [from, to] of openStretches(covered, wall.length)) {
      seeding.fills.push({
        a: pointAt(wall, from, best.offset),
        b: pointAt(wall, to, best.offset),
        thickness: round(best.thickness, 3),
        source: "as-read",
        envelope: wall.exterior,
      });
    }
  }
  return seeding;
}

/** The strips along a read wall, strip by strip joined to the first group that they fit. */
function groupsBeside(wall: ReadWall, found: WallStrips, isUsable: readonly boolean[]): Group[] {
  const reach = Math.max(0.45, Math.min(0.8, wall.thickness + 0.3));
  const groups: Group[] = [];
  for (const i of stripsNear(found, wall, reach + BEYOND_END + ASKEW)) {
    const strip = found.strips[i];
    if (!isUsable[i] || !parallel(wall.d, strip.d, SIN4)) continue;
    const offset = lat(wall, midpoint(strip.a, strip.b));
    if (Math.abs(offset) > reach) continue;
    const stretch = clip(stretchOf(wall, strip), -BEYOND_END, wall.length + BEYOND_END);
    if (lengthOf(stretch) < Math.min(0.3, strip.len / 2)) continue;
    const group = groups.find(
      ({ line, thickness }) =>
        Math.abs(thickness - strip.t) < SAME_THICKNESS &&
        Math.abs(lat(line, strip.a)) < ON_LINE &&
        Math.abs(lat(line, strip.b)) < ON_LINE,
    );
    if (group) {
      group.strips.push(i);
      group.stretches.push(stretch);
      group.offset += (offset - group.offset) / group.strips.length;
    } else groups.push({ line: strip, thickness: strip.t, offset, strips: [i], stretches: [stretch], score: 0 });
  }
  return groups;
}

const clipped = ({ stretches }: Group, { length }: ReadWall): Stretch[] =>
  stretches.map((stretch) => clip(stretch, 0, length));

const coverOf = (group: Group, wall: ReadWall): number => Math.min(1, unionLen(clipped(group, wall)) / wall.length);

/** Cover counts most, then how near and how alike the strips are; very thin ones are rather windows or boards. */
const scoreOf = (group: Group, wall: ReadWall, isKnown: boolean): number =>
  2 * coverOf(group, wall) -
  1.6 * Math.abs(group.offset) -
  1.2 * Math.abs(group.thickness - wall.thickness) -
  (group.thickness < 0.07 ? 0.5 : 0) +
  (isKnown ? 0.45 : 0);

/** Metres. Wider gaps than these were read as wall, but no strip draws them; narrower ones hold doors and windows. */
const WIDEST_END_GAP = 0.7;
const WIDEST_GAP = 3;

function openStretches(covered: readonly Stretch[], length: number): Stretch[] {
  const open: Stretch[] = [];
  let end = 0;
  for (const [from, to] of covered.filter((stretch) => lengthOf(stretch) > 0).sort((p, q) => p[0] - q[0])) {
    if (from - end > (end === 0 ? WIDEST_END_GAP : WIDEST_GAP)) open.push([end, from]);
    end = Math.max(end, to);
  }
  if (length - end > WIDEST_END_GAP) open.push([end, length]);
  return open;
}

/** Walls of about one thickness, metres. */
export interface ThicknessMode {
  thickness: number;
  length: number;
}

/** The thicknesses that the strips share, the longest first. */
export function thicknessModes(strips: readonly WallStrip[], seen: ReadonlySet<number>): ThicknessMode[] {
  const modes: ThicknessMode[] = [];
  strips.forEach(({ t, len }, i) => {
    if (!seen.has(i)) return;
    const mode = modes.find(({ thickness }) => Math.abs(thickness - t) <= KNOWN_THICKNESS);
    if (mode) {
      mode.thickness = (mode.thickness * mode.length + t * len) / (mode.length + len);
      mode.length += len;
    } else modes.push({ thickness: t, length: len });
  });
  return modes.sort((p, q) => q.length - p.length);
}

export const strongModes = (modes: readonly ThicknessMode[]): ThicknessMode[] =>
  modes.filter(({ length }) => length >= 1);
