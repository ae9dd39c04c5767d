import { closestPointOnSeg, type Segment } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import { BoxIndex, boxOfLine } from "../geometry/boxIndex";
import { DisjointSets } from "../geometry/disjointSets";
import { segSegIntersect } from "../geometry/planarFaces";
import { type Axis, isNear, pointBetween } from "./measures";
import { isSolidBetween } from "./solidBetween";
import type { WallAxis } from "./wallAxis";
import { WallIndex } from "./wallIndex";

/** Metres. */
const LONGEST = 0.6;
/** Axes this near each other meet. */
const TOUCH = 0.03;

/**
 * Lines between walls that the drawing joins though their axes miss each other: walls of two thicknesses that turn
 * away from one spot. They close the rooms around it, and are no walls themselves.
 */
export function solidLinks(walls: readonly WallAxis[], inBody: (p: Point) => boolean): Segment[] {
  const index = new WallIndex(walls);
  const links: Segment[] = [];
  const linkIndex = new BoxIndex([], LONGEST);
  for (const { a, b, walls: pair } of possibleLinks(walls, index, inBody)) {
    const linksAround = linkIndex.near(boxOfLine(a)).map((i) => ({ start: links[i].a, end: links[i].b }));
    if (meetAround(a, pair, [...index.near(LONGEST, a), ...linksAround])) continue;
    linkIndex.put(links.length, boxOfLine(a, b));
    links.push({ a, b });
  }
  return links;
}

interface PossibleLink extends Segment {
  walls: [WallAxis, WallAxis];
}

/** From the ends of walls to the axes near them, through solid wall; the shortest first. */
function possibleLinks(
  walls: readonly WallAxis[],
  index: WallIndex<WallAxis>,
  inBody: (p: Point) => boolean,
): PossibleLink[] {
  const found: PossibleLink[] = [];
  for (const wall of walls) {
    for (const a of [wall.start, wall.end]) {
      for (const other of index.near(LONGEST, a)) {
        const b = closestPointOnSeg(a, other.start, other.end).point;
        const length = dist(a, b);
        if (other === wall || length <= TOUCH || length > LONGEST || !isSolidBetween(a, b, inBody)) continue;
        found.push({ a, b, walls: [wall, other] });
      }
    }
  }
  return found.sort((p, q) => dist(p.a, p.b) - dist(q.a, q.b));
}

/** Whether two walls hang together already, not far from a point. */
function meetAround(p: Point, [a, b]: [WallAxis, WallAxis], around: readonly Axis[]): boolean {
  const sets = new DisjointSets(around.length);
  around.forEach((first, i) => {
    for (let j = i + 1; j < around.length; j++) {
      const meeting = meetingOf(first, around[j]);
      if (meeting && dist(meeting, p) <= 2 * LONGEST) sets.join(i, j);
    }
  });
  return sets.lowest(around.indexOf(a)) === sets.lowest(around.indexOf(b));
}

function meetingOf(a: Axis, b: Axis): Point | null {
  const end = [a.start, a.end].find((p) => isNear(p, b, TOUCH)) ?? [b.start, b.end].find((p) => isNear(p, a, TOUCH));
  if (end) return end;
  const crossing = segSegIntersect(a.start, a.end, b.start, b.end);
  if (!crossing || Math.min(crossing.t, crossing.u) < 0 || Math.max(crossing.t, crossing.u) > 1) return null;
  return pointBetween(a.start, a.end, crossing.t);
}
