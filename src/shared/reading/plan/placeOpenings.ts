import { boxOfLine, findByPlace } from "../../bim/geometry/boxIndex";
import { midpoint } from "../../bim/walls/measures";
import { closestPointOnSeg, distPointSeg } from "../../geometry/segment";
import { dist, type Point, round } from "../../geometry/vector";
import type { CadArc, CadGeometry } from "./cadGeometry";
import type { GapOpening } from "./continuousWalls";
import { along, lineOf, pointAt } from "./lineMath";
import { arcOnWall, NARROWEST_OPENING, snapOpenings, WIDEST_OPENING } from "./openingsOnWalls";
import type { PlacedWalls } from "./placedWalls";
import type { ReadOpening } from "./planTrace";
import type { WallPiece } from "./wallRuns";
import type { FixStep, WeldedOpening } from "./weldedPlan";

/** An opening that still looks for its wall. */
interface LooseOpening extends ReadOpening {
  from: WeldedOpening["from"];
  arc?: CadArc;
}

/** The openings that someone has listed: the drawing's own door or window there, but the user's own where he put them. */
export function listedOpenings(
  listed: readonly ReadOpening[],
  { walls }: PlacedWalls,
  geo: CadGeometry,
): { openings: LooseOpening[]; windowsOnCad: number } {
  const snapped = snapOpenings(
    listed.filter(({ exact }) => !exact),
    walls,
    geo,
  );
  const arcs = new Map(snapped.doorArcs.map(({ opening, arc }) => [opening, arc]));
  const exact = listed.filter((o) => o.exact && o.width >= NARROWEST_OPENING && o.width <= WIDEST_OPENING);
  return {
    openings: [
      ...snapped.openings.map((opening, i) => ({ ...opening, from: "reading" as const, arc: arcs.get(i) })),
      ...exact.map((opening) => ({ ...opening, from: "reading" as const })),
    ],
    windowsOnCad: snapped.windowsOnCad,
  };
}

const NARROWEST_LEAF = 0.6;
const WIDEST_LEAF = 1.25;

/** Doors that only their swing tells of: its leaf hinges in a wall that is open there. */
export function doorsFromArcs(
  known: readonly LooseOpening[],
  placed: PlacedWalls,
  pieces: readonly WallPiece[],
  { doorArcs }: CadGeometry,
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
    const middle = hingedIn(arc, placed);
    if (!middle || isClosed(middle)) continue;
    const isThere = ({ position, width }: ReadOpening) => dist(position, middle) <= Math.max(0.5, width / 2);
    if (known.some(isThere) || doors.some(isThere)) continue;
    taken.add(keyOf(arc));
    const position: Point = [round(middle[0], 3), round(middle[1], 3)];
    doors.push({ kind: "door", position, width: round(arc.radius, 3), arc, from: "arc" });
  }
  return doors;
}

/** The middle of the door in the wall that the leaf hinges on and swings away from. */
function hingedIn(arc: CadArc, placed: PlacedWalls): Point | null {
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
    middle = mid;
  }
  return middle;
}

/** How far from a wall's faces its openings may lie. */
const OFF_WALL = 0.35;
/** What an opening leaves of its wall at either end, and how much of it must be left itself. */
const END = 0.02;
const NARROWEST = 0.35;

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

/** Puts every opening into its wall: known ones first, then the loose ones, then those that gaps show. */
export function placeOpenings(
  placed: PlacedWalls,
  base: readonly WeldedOpening[] | null,
  loose: readonly LooseOpening[],
  gaps: readonly GapOpening[],
  steps: readonly FixStep[],
): { openings: WeldedOpening[]; lost: number } {
  const openings: WeldedOpening[] = [];
  let lost = 0;
  const struck = steps.flatMap(({ removeOpenings }) => removeOpenings);
  const isStruck = ({ a, b }: Pick<WeldedOpening, "a" | "b">) =>
    struck.some((p) => dist(p, midpoint(a, b)) <= Math.max(0.45, dist(a, b) / 2 + 0.1));

  for (const opening of base ?? []) {
    const wall = placed.nearest(midpoint(opening.a, opening.b), OFF_WALL);
    if (wall !== null && !isStruck(opening)) openings.push({ ...opening, wall });
  }
  for (const opening of loose) {
    const { kind, position, width, arc, from } = opening;
    const isThere = ({ a, b }: WeldedOpening) =>
      dist(midpoint(a, b), position) <= Math.max(0.4, (dist(a, b) + width) / 4);
    if (base && openings.some(isThere)) continue;
    const place = placeOn(placed, opening);
    if (from !== "reading" && place && isStruck(place)) continue;
    if (place && dist(place.a, place.b) >= NARROWEST) openings.push({ kind, ...place, ...(arc && { arc }), from });
    else lost++;
  }
  const byWall = new Map<number, WeldedOpening[]>();
  for (const opening of openings) listOf(byWall, opening.wall).push(opening);
  for (const gap of gaps) {
    const middle = midpoint(gap.a, gap.b);
    const wall = placed.nearest(middle, OFF_WALL);
    if (wall === null || isStruck(gap)) continue;
    const others = listOf(byWall, wall);
    const overlaps = ({ a, b }: WeldedOpening) => dist(midpoint(a, b), middle) < (dist(a, b) + dist(gap.a, gap.b)) / 2;
    if (others.some(overlaps)) continue;
    const opening = { ...gap, wall };
    others.push(opening);
    openings.push(opening);
  }
  return { openings, lost };
}

function listOf<Value>(lists: Map<number, Value[]>, key: number): Value[] {
  const list = lists.get(key) ?? [];
  lists.set(key, list);
  return list;
}
