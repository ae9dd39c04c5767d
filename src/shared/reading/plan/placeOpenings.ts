import { boxOfLine, findByPlace } from "../../bim/geometry/boxIndex";
import { midpoint } from "../../bim/walls/measures";
import { closestPointOnSeg, distPointSeg } from "../../geometry/segment";
import { dist, type Point, round } from "../../geometry/vector";
import { SIN8 } from "./addedWalls";
import type { CadArc, CadGeometry } from "./cadGeometry";
import type { GapOpening } from "./continuousWalls";
import { along, lat, lineOf, parallel, pointAt } from "./lineMath";
import { isSamePlace } from "./openingStretches";
import { arcOnWall, NARROWEST_OPENING, snapOpenings, WIDEST_OPENING } from "./openingsOnWalls";
import { PlacedWalls } from "./placedWalls";
import type { ReadOpening } from "./planTrace";
import type { WallPiece } from "./wallRuns";
import type { WeldedOpening } from "./weldedPlan";

/** An opening that still looks for its wall. */
interface LooseOpening extends ReadOpening {
  from: WeldedOpening["from"];
  arc?: CadArc;
  /** As it was listed. */
  said?: ReadOpening;
}

/** The openings that someone has listed: the drawing's own door or window there, or where they were put exactly. */
export function listedOpenings(
  listed: readonly ReadOpening[],
  { walls }: PlacedWalls,
  geo: CadGeometry,
  known: readonly WeldedOpening[],
): { loose: LooseOpening[]; windowsOnCad: number } {
  const inexact = listed.filter(({ exact }) => !exact);
  const { openings, read, doorArcs, windowsOnCad } = snapOpenings(inexact, walls, geo, known);
  const arcs = new Map(doorArcs.map(({ opening, arc }) => [opening, arc]));
  const exact = listed.filter((o) => o.exact && o.width >= NARROWEST_OPENING && o.width <= WIDEST_OPENING);
  return {
    loose: [
      ...openings.map((opening, i) => ({ ...opening, from: "reading" as const, arc: arcs.get(i), said: read[i] })),
      ...exact.map((opening) => ({ ...opening, from: "reading" as const, said: opening })),
    ],
    windowsOnCad,
  };
}

const NARROWEST_LEAF = 0.6;
const WIDEST_LEAF = 1.25;

/** Doors that only their swing tells of: its leaf hinges in a wall from `first` on, which is open there. */
export function doorsFromArcs(
  known: readonly Pick<LooseOpening, "position" | "width" | "arc">[],
  placed: PlacedWalls,
  pieces: readonly WallPiece[],
  { doorArcs }: CadGeometry,
  first = 0,
): LooseOpening[] {
  const keyOf = ({ center: [x, y], radius }: CadArc) => [x, y, radius].map((value) => value.toFixed(2)).join();
  const taken = new Set(known.flatMap(({ arc }) => (arc ? [keyOf(arc)] : [])));
  const drawn = pieces.filter(({ source }) => source !== "as-read");
  const thickest = drawn.reduce((most, { thickness }) => Math.max(most, thickness), 0);
  const drawnNear = findByPlace(drawn, ({ a, b }) => boxOfLine(a, b));
  const isClosed = (p: Point) =>
    drawnNear(boxOfLine(p), thickest / 2 + 0.03).some(({ a, b, thickness }) => {
      const { t } = closestPointOnSeg(p, a, b);
      return t > 0.02 && t < 0.98 && distPointSeg(p, a, b) < thickness / 2 + 0.03;
    });
  const doors: LooseOpening[] = [];
  for (const arc of doorArcs) {
    if (arc.radius < NARROWEST_LEAF || arc.radius > WIDEST_LEAF || taken.has(keyOf(arc))) continue;
    const middle = hingedIn(arc, placed, first);
    if (!middle || isClosed(middle)) continue;
    const isThere = ({ position, width }: Pick<ReadOpening, "position" | "width">) =>
      dist(position, middle) <= Math.max(0.5, width / 2);
    if (known.some(isThere) || doors.some(isThere)) continue;
    taken.add(keyOf(arc));
    const position: Point = [round(middle[0], 3), round(middle[1], 3)];
    doors.push({ kind: "door", position, width: round(arc.radius, 3), arc, from: "arc" });
  }
  return doors;
}

/** The middle of the door in the wall that the leaf hinges on and swings away from; null for one before `first`. */
function hingedIn(arc: CadArc, placed: PlacedWalls, first: number): Point | null {
  let middle: Point | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const i of placed.near(arc.center, 0.3)) {
    const wall = placed.walls[i];
    const away = distPointSeg(arc.center, wall.a, wall.b);
    const mid = away < least ? arcOnWall(arc, wall) : null;
    if (!mid) continue;
    const ends = [arc.p0, arc.p1].map((p) => distPointSeg(p, wall.a, wall.b));
    if (Math.min(...ends) > wall.thickness / 2 + 0.2 || Math.max(...ends) < 0.6 * arc.radius) continue;
    least = away;
    middle = i < first ? null : mid;
  }
  return middle;
}

/** How far from a wall's faces its openings may lie. */
const OFF_WALL = 0.35;
/** What an opening leaves of its wall at either end, and how much of it must be left itself. */
const END = 0.02;
export const NARROWEST = 0.35;

/** Where an opening lies in the nearest wall, which keeps a little at either end; null without a wall. */
export function placeOn(
  placed: PlacedWalls,
  { position, width }: Pick<ReadOpening, "position" | "width">,
): Pick<WeldedOpening, "a" | "b" | "wall"> | null {
  const wall = placed.nearest(position, OFF_WALL);
  if (wall === null) return null;
  const line = lineOf(placed.walls[wall]);
  const middle = along(line, position);
  const start = Math.max(END, middle - width / 2);
  const end = Math.max(start, Math.min(line.length - END, middle + width / 2));
  return { a: pointAt(line, start), b: pointAt(line, end), wall };
}

/** Metres between the lines of one wall that was read twice, beyond half of its thickness. */
const SAME_WALL = 0.2;

/** Where an opening that had another wall lies in the one that runs in the same place; null without one. */
export function standingIn(
  opening: WeldedOpening,
  placed: PlacedWalls,
): Pick<WeldedOpening, "a" | "b" | "wall"> | null {
  const middle = midpoint(opening.a, opening.b);
  const width = dist(opening.a, opening.b);
  const own = lineOf(opening);
  const beside = placed.near(middle, OFF_WALL).filter((i) => {
    const line = lineOf(placed.walls[i]);
    const at = along(line, middle);
    return (
      parallel(own.d, line.d, SIN8) &&
      Math.abs(lat(line, middle)) <= placed.walls[i].thickness / 2 + SAME_WALL &&
      at > width / 2 - OFF_WALL &&
      at < line.length - width / 2 + OFF_WALL
    );
  });
  const place = placeOn(new PlacedWalls(beside.map((i) => placed.walls[i])), { position: middle, width });
  return place && { ...place, wall: beside[place.wall] };
}

/**
 * Puts openings into their walls, beside those that are `there`: loose ones first, then those that gaps show. `settled`
 * are the listed ones that have found their place, also where another opening stands there.
 */
export function placeOpenings(
  placed: PlacedWalls,
  there: readonly WeldedOpening[],
  loose: readonly LooseOpening[],
  gaps: readonly GapOpening[],
): { openings: WeldedOpening[]; settled: Set<ReadOpening> } {
  const openings = [...there];
  const settled = new Set<ReadOpening>();
  for (const one of loose) {
    const { kind, arc, from, said } = one;
    const place = placeOn(placed, one);
    if (!place || dist(place.a, place.b) < NARROWEST) continue;
    if (said) settled.add(said);
    const opening: WeldedOpening = { kind, ...place, ...(arc && { arc }), from };
    const same = openings.findIndex((other) => isSamePlace(other, opening));
    if (same < 0) openings.push(opening);
    // One door that was read twice is the drawn one.
    else if (arc && same >= there.length && !openings[same].arc) openings[same] = opening;
  }
  const byWall = new Map<number, WeldedOpening[]>();
  for (const opening of openings) listOf(byWall, opening.wall).push(opening);
  for (const gap of gaps) {
    const middle = midpoint(gap.a, gap.b);
    const wall = placed.nearest(middle, OFF_WALL);
    if (wall === null) continue;
    const others = listOf(byWall, wall);
    const overlaps = ({ a, b }: WeldedOpening) => dist(midpoint(a, b), middle) < (dist(a, b) + dist(gap.a, gap.b)) / 2;
    if (others.some(overlaps)) continue;
    const opening = { ...gap, wall };
    others.push(opening);
    openings.push(opening);
  }
  return { openings, settled };
}

function listOf<Value>(lists: Map<number, Value[]>, key: number): Value[] {
  const list = lists.get(key) ?? [];
  lists.set(key, list);
  return list;
}
