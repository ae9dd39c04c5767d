import { boxOfLine } from "../../bim/geometry/boxIndex";
import { lineIntersect } from "../../geometry/segment";
import { dist, norm, type Point, sub } from "../../geometry/vector";
import { SIN8 } from "./addedWalls";
import type { OpeningSigns } from "./continuousWalls";
import { along, type Line, lat, lineOf, parallel, pointAt, rounded, sineOf } from "./lineMath";
import type { PlacedWalls } from "./placedWalls";
import type { WeldedWall } from "./weldedPlan";

export const ENDS = ["a", "b"] as const;
const otherEnd = { a: "b", b: "a" } as const;

const SIN15 = sineOf(15);
/** How far an end reaches for a wall across, beyond half of its thickness. */
const REACH = 0.7;
/** The same when an opening lies in between. */
const REACH_THROUGH_OPENING = 2.6;

/**
 * Moves the ends of walls onto the walls that they run against. Answers how many were moved at first, and the ends that
 * found their corner. Settled ends stay where they are.
 */
export function weldEnds(
  placed: PlacedWalls,
  settled: ReadonlySet<Point>,
  signs: OpeningSigns,
): { moved: number; corners: Point[] } {
  const { walls } = placed;
  const corners: Point[] = [];
  let moved = 0;
  // Walls that were moved give others their corner: the second look brings those along.
  for (const isFirst of [true, false]) {
    walls.forEach((wall, i) => {
      for (const end of ENDS) {
        if (settled.has(wall[end])) continue;
        const corner = cornerOf(i, end, placed, signs);
        if (!corner) continue;
        if (dist(corner, wall[end]) > 1e-4) {
          placed.move(i, end, rounded(corner));
          if (isFirst) moved++;
        }
        if (!isFirst) corners.push(wall[end]);
      }
    });
  }
  return { moved, corners };
}

/** Where the wall's line meets the wall that its end belongs to; null for an end that belongs to none. */
function cornerOf(i: number, end: "a" | "b", placed: PlacedWalls, signs: OpeningSigns): Point | null {
  const wall = placed.walls[i];
  const tip = wall[end];
  const root = wall[otherEnd[end]];
  const length = dist(root, tip);
  if (length < 0.05) return null;
  const ahead: Line = { a: tip, d: norm(sub(tip, root)) };
  let corner: Point | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const j of placed.near(tip, REACH_THROUGH_OPENING + wall.thickness / 2 + REACH)) {
    const other = placed.walls[j];
    const line = lineOf(other);
    if (j === i || parallel(ahead.d, line.d, SIN15)) continue;
    const meeting = lineIntersect(root, tip, other.a, other.b);
    if (!meeting) continue;
    const s = along(ahead, meeting);
    const at = along(line, meeting);
    const over = Math.max(0, -at, at - line.length);
    if (over > wall.thickness / 2 + REACH) continue;
    if (s < -(other.thickness / 2 + 0.25) || (s < 0 && -s > length - 0.2)) continue;
    if (s > REACH + other.thickness / 2) {
      if (s > REACH_THROUGH_OPENING || !isOpeningAhead(ahead, s, wall.thickness, signs)) continue;
    }
    const cost = Math.abs(s) + 0.5 * over;
    if (cost >= least) continue;
    least = cost;
    corner = meeting;
  }
  return corner;
}

function isOpeningAhead(ahead: Line, s: number, thickness: number, { hints, arcs }: OpeningSigns): boolean {
  const place = boxOfLine(ahead.a, pointAt(ahead, s));
  const isAhead = (p: Point, aside: number, margin: number) => {
    const at = along(ahead, p);
    return Math.abs(lat(ahead, p)) <= thickness / 2 + aside && at > -margin && at < s + margin;
  };
  return (
    hints(place, thickness + 0.65).some(({ position }) => isAhead(position, 0.45, 0.2)) ||
    arcs(place, thickness + 0.65).some(({ center }) => isAhead(center, 0.35, 0.3))
  );
}

/** How far aside of a wall, and beyond its end, a parallel one may end that belongs to it. */
const ASIDE = 0.9;
const BEYOND = 0.6;
const MET = 0.03;

/** Short walls from the ends that are still loose to parallel walls beside them: steps in a wall. */
export function connectorWalls(placed: PlacedWalls, settled: ReadonlySet<Point>): WeldedWall[] {
  const { walls } = placed;
  const connectors: WeldedWall[] = [];
  walls.forEach((wall, i) => {
    for (const end of ENDS) {
      const tip = wall[end];
      if (settled.has(tip) || placed.isHeld(tip, i)) continue;
      if (connectors.some(({ a, b }) => dist(a, tip) <= 0.02 || dist(b, tip) <= 0.02)) continue;
      const beside = wallBeside(placed, i, tip);
      if (!beside) continue;
      const { place, foot, at, length } = beside;
      const other = walls[place];
      if (!settled.has(other.a) && at < 0) placed.move(place, "a", rounded(foot));
      if (!settled.has(other.b) && at > length) placed.move(place, "b", rounded(foot));
      if (dist(tip, foot) <= MET) placed.move(i, end, rounded(foot));
      else {
        connectors.push({
          a: tip,
          b: foot,
          thickness: Math.min(wall.thickness, other.thickness),
          exterior: wall.exterior && other.exterior,
          n: 0,
        });
      }
    }
  });
  return connectors;
}

function wallBeside(placed: PlacedWalls, i: number, tip: Point) {
  const { d } = lineOf(placed.walls[i]);
  let best: { place: number; foot: Point; at: number; length: number } | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const place of placed.near(tip, ASIDE + BEYOND)) {
    const line = lineOf(placed.walls[place]);
    if (place === i || !parallel(d, line.d, SIN8)) continue;
    const aside = Math.abs(lat(line, tip));
    const at = along(line, tip);
    const outside = Math.max(0, -at, at - line.length);
    if (aside > ASIDE || outside > BEYOND || aside + outside >= least) continue;
    least = aside + outside;
    best = { place, foot: pointAt(line, at), at, length: line.length };
  }
  return best;
}

/** Shorter given walls are piers: their ends need no wall. */
const LONGEST_PIER = 0.6;

/** The ends that no other wall holds. */
export const freeEnds = (placed: PlacedWalls, given: ReadonlySet<WeldedWall>): Point[] =>
  placed.walls.flatMap((wall, i) =>
    given.has(wall) && dist(wall.a, wall.b) < LONGEST_PIER
      ? []
      : ENDS.map((end) => wall[end]).filter((tip) => !placed.isHeld(tip, i)),
  );
