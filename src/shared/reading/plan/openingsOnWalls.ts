import { boxOfLine } from "../../bim/geometry/boxIndex";
import { midpoint } from "../../bim/walls/measures";
import { bboxOfPoints } from "../../geometry/box";
import { grownRing, pointInPolygon } from "../../geometry/polygon";
import { closestPointOnSeg, distPointSeg, type Segment } from "../../geometry/segment";
import { add, dist, mul, norm, type Point, round, sub } from "../../geometry/vector";
import { type CadArc, type CadGeometry, type CadSegment, segsNear } from "./cadGeometry";
import { lat, lengthOf, lineOf, parallel, pointAt, stretchOf } from "./lineMath";
import type { ReadOpening } from "./planTrace";

/** A centre line with its thickness, metres. */
export interface Wall extends Segment {
  thickness: number;
}

/** How far aside of a wall's faces the lines of its windows may lie. */
const BESIDE_FACE = 0.08;
const NARROWEST_WINDOW = 0.4;
const WIDEST_WINDOW = 4.5;
/** How exactly the lines of one window start and end together. */
const TOGETHER = 0.06;

const windowReach = (widthHint: number): number => Math.max(0.8, 0.75 * widthHint);

/**
 * The window that the drawing shows nearest to a point of a wall: two or more lines along the wall, within its
 * thickness, that start and end together.
 */
export function windowSymbol(
  wall: Wall,
  at: Point,
  widthHint: number,
  segs: readonly Segment[],
): { mid: Point; width: number } | null {
  const line = lineOf(wall);
  const t = stretchOf(line, { a: at, b: at })[0];
  const band = wall.thickness / 2 + BESIDE_FACE;
  const panes = segs
    .filter((seg) => {
      const length = dist(seg.a, seg.b);
      return (
        length >= NARROWEST_WINDOW &&
        length <= WIDEST_WINDOW &&
        parallel(line.d, norm(sub(seg.b, seg.a)), 0.05) &&
        Math.abs(lat(line, midpoint(seg.a, seg.b))) <= band
      );
    })
    .map((seg) => stretchOf(line, seg));
  let nearest: (typeof panes)[number] | null = null;
  let least = windowReach(widthHint);
  for (const pane of panes) {
    const [from, to] = pane;
    const away = Math.abs((from + to) / 2 - t);
    if (away > least || (nearest && away === least)) continue;
    const alike = panes.filter((p) => Math.abs(p[0] - from) < TOGETHER && Math.abs(p[1] - to) < TOGETHER);
    if (alike.length < 2) continue;
    nearest = pane;
    least = away;
  }
  if (!nearest) return null;
  return { mid: pointAt(line, (nearest[0] + nearest[1]) / 2), width: round(lengthOf(nearest), 3) };
}

/** How far from a wall's faces a door may hinge and close. */
const HINGE_REACH = 0.3;

/** The middle of the door that an arc draws in a wall; null when it doesn't hinge there. */
export function arcOnWall({ center, radius, p0, p1 }: CadArc, { a, b, thickness }: Wall): Point | null {
  const reach = thickness / 2 + HINGE_REACH;
  if (distPointSeg(center, a, b) > reach) return null;
  const end = distPointSeg(p0, a, b) <= distPointSeg(p1, a, b) ? p0 : p1;
  const closes = distPointSeg(end, a, b) < reach ? end : add(center, mul(norm(sub(b, a)), radius));
  return midpoint(closestPointOnSeg(center, a, b).point, closestPointOnSeg(closes, a, b).point);
}

export const NARROWEST_OPENING = 0.4;
export const WIDEST_OPENING = 6;
/** How far from its wall an opening may have been read. */
const OFF_WALL = 1;

export interface SnappedOpenings {
  openings: ReadOpening[];
  /** What each of them was before. */
  read: ReadOpening[];
  /** The arcs of the doors that have one; `opening` is a place in `openings`. */
  doorArcs: { opening: number; arc: CadArc }[];
  /** How many windows lie where the drawing shows them. */
  windowsOnCad: number;
}

/**
 * Moves openings onto the nearest wall, and there to the door or window that the drawing shows. A swing belongs to one
 * door only; those in `known` have theirs.
 */
export function snapOpenings(
  listed: readonly ReadOpening[],
  walls: readonly Wall[],
  geo: CadGeometry,
  known: readonly { arc?: CadArc }[] = [],
): SnappedOpenings {
  const openings: ReadOpening[] = [];
  const read: ReadOpening[] = [];
  const doorArcs: SnappedOpenings["doorArcs"] = [];
  const taken = new Set(known.flatMap(({ arc }) => arc ?? []));
  let windowsOnCad = 0;
  for (const one of listed) {
    const { kind, position, width } = one;
    if (!(width >= NARROWEST_OPENING && width <= WIDEST_OPENING)) continue;
    const wall = nearestWall(position, walls);
    if (!wall || distPointSeg(position, wall.a, wall.b) > OFF_WALL) continue;
    const opening: ReadOpening = { kind, position: closestPointOnSeg(position, wall.a, wall.b).point, width };
    if (kind === "door") {
      const swing = nearestSwing(opening, wall, geo, taken);
      if (swing) {
        taken.add(swing.arc);
        opening.position = swing.mid;
        opening.width = round(swing.arc.radius, 3);
        doorArcs.push({ opening: openings.length, arc: swing.arc });
      }
    } else {
      // The window's middle, and with it that of its lines, lies this near.
      const reach = windowReach(width) + wall.thickness / 2 + TOGETHER + BESIDE_FACE;
      const near = segsNear(geo, boxOfLine(opening.position), reach);
      const symbol = windowSymbol(wall, opening.position, width, near);
      if (symbol) {
        opening.position = symbol.mid;
        opening.width = symbol.width;
        windowsOnCad++;
      }
    }
    const [x, y] = opening.position;
    openings.push({ ...opening, position: [round(x, 3), round(y, 3)] });
    read.push(one);
  }
  return { openings, read, doorArcs, windowsOnCad };
}

/** The first of equally near ones. */
export function nearestWall<W extends Segment>(p: Point, walls: readonly W[]): W | null {
  let nearest: W | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const wall of walls) {
    const away = distPointSeg(p, wall.a, wall.b);
    if (away >= least) continue;
    least = away;
    nearest = wall;
  }
  return nearest;
}

function nearestSwing(
  { position, width }: ReadOpening,
  wall: Wall,
  { doorArcs }: CadGeometry,
  taken: ReadonlySet<CadArc>,
): { arc: CadArc; mid: Point } | null {
  let nearest: { arc: CadArc; mid: Point } | null = null;
  let least = Math.max(0.9, width);
  for (const arc of doorArcs) {
    if (taken.has(arc)) continue;
    const mid = arcOnWall(arc, wall);
    if (!mid || dist(mid, position) >= least) continue;
    least = dist(mid, position);
    nearest = { arc, mid };
  }
  return nearest;
}

/** The drawing's own lines within an outline that was read by sight, such as the treads of a stair. */
export function segsInside(polygon: readonly Point[], geo: CadGeometry, margin = 0.08): CadSegment[] {
  if (polygon.length < 3) return [];
  const grown = grownRing(polygon, margin);
  const box = bboxOfPoints(grown)!;
  return segsNear(geo, box, 0).filter(({ a, b }) => pointInPolygon(a, grown) && pointInPolygon(b, grown));
}
