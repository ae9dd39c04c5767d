import { bboxOfPoints } from "../../geometry/box";
import type { Ring } from "../../geometry/polygon";
import { lineIntersect, type Segment } from "../../geometry/segment";
import { cross, dot, type Point, perp, sub } from "../../geometry/vector";
import { boxOfLine, type Finder, findByPlace } from "../geometry/boxIndex";
import { ringEdges } from "../geometry/ringEdges";
import { WIDEST_OPENING } from "../plan/openingWidths";
import { along, wallLength } from "../walls/measures";
import { grown, type WallAxis, wallPolygon } from "../walls/wallAxis";
import { isFreeEnd, outwardAt } from "../walls/wallEnds";
import { WallIndex } from "../walls/wallIndex";

/** Metres. */
const NARROWEST = 0.3;
/** A door for two cars, or three. */
const WIDEST_GATE = 9;
/** A row of posts, or of garage doors, may be longer than one opening. */
const FARTHEST = 25;

/** Where a wall stops. */
interface End {
  tip: Point;
  outward: Point;
  thickness: number;
  length: number;
  /** Whether it stops without another one. */
  isFree: boolean;
  /** Metres to the next wall ahead; none within reach. */
  next: number | null;
}

interface Solid {
  /** Null for a post. */
  wall: WallAxis | null;
  ring: Ring;
}

/** A way that a wall would take if it went on, as thick as it is. */
export interface OpenSide extends Segment {
  thickness: number;
}

/** Where a room may lie open to the outside without any sign of an opening. */
export interface OpenSides {
  /**
   * On from where a wall stops to the next wall, as over a garage door or before a bay, and across from the end of one
   * wall to the next one's, as along a glass front.
   */
  straight: OpenSide[];
  /** Round a corner of glass. */
  corners: OpenSide[];
}

export function openSides(walls: readonly WallAxis[], posts: readonly Ring[]): OpenSides {
  const index = new WallIndex(walls);
  const solids: Solid[] = [
    ...walls.map((wall) => ({ wall, ring: wallPolygon(grown(wall, AROUND)) })),
    ...posts.map((ring) => ({ wall: null, ring })),
  ];
  const solidsNear = findByPlace(solids, ({ ring }) => bboxOfPoints(ring));
  const ends = walls.flatMap((wall) =>
    (["start", "end"] as const).map((end): End => {
      const [tip, outward] = [wall[end], outwardAt(wall, end)];
      const isFree = isFreeEnd(wall, end, index);
      return {
        tip,
        outward,
        isFree,
        next: isFree ? distanceAhead(wall, tip, outward, solidsNear) : null,
        thickness: wall.thickness,
        length: wallLength(wall),
      };
    }),
  );
  const endsNear = findByPlace(ends, ({ tip }) => boxOfLine(tip));
  const sides: OpenSides = { straight: [], corners: [] };
  for (const end of ends) {
    if (!end.isFree) continue;
    const { tip: a, outward, next, thickness } = end;
    if (next !== null && next > NARROWEST) sides.straight.push({ a, b: along(a, outward, next + AROUND), thickness });
    for (const other of endsNear(boxOfLine(a), WIDEST_OPENING)) {
      if (other === end) continue;
      const b = placeBeside(end, other);
      if (b) sides.straight.push({ a, b, thickness });
      const corner = other.isFree && cornerOf(end, other);
      if (corner) sides.corners.push({ a, b: corner, thickness });
    }
  }
  return sides;
}

/** Metres by which the way on from a wall may miss the next one. */
const AROUND = 0.1;

/** How far it is from a wall's end to the next wall, over posts if need be. */
function distanceAhead(own: WallAxis, tip: Point, outward: Point, solidsNear: Finder<Solid>): number | null {
  const far = along(tip, outward, FARTHEST);
  const met = solidsNear(boxOfLine(tip, far))
    .filter(({ wall }) => wall !== own)
    .flatMap(({ wall, ring }) => {
      const hits = ringEdges(ring).flatMap(({ a, b }) => {
        const hit = lineIntersect(tip, far, a, b);
        return hit && dot(sub(hit, a), sub(hit, b)) <= 0 ? [dot(sub(hit, tip), outward)] : [];
      });
      return hits.length > 1 ? [{ wall, from: Math.min(...hits), to: Math.max(...hits) }] : [];
    })
    .filter(({ to }) => to > 0)
    .sort((p, q) => p.from - q.from);
  let reached = 0;
  for (const { wall, from, to } of met) {
    if (from - reached > WIDEST_GATE) return null;
    if (wall) return from;
    reached = Math.max(reached, to);
  }
  return null;
}

/** The place on a wall that stops beside this one, straight across. What is much wider than deep is a niche. */
function placeBeside({ tip, outward, length }: End, other: End): Point | null {
  const aside = perp(outward);
  const width = dot(sub(other.tip, tip), aside);
  const isAcross = Math.abs(dot(sub(other.tip, tip), outward)) < 0.1 * Math.abs(width);
  const isWide = Math.abs(width) > NARROWEST && Math.abs(width) < WIDEST_OPENING;
  const isDeep = Math.min(length, other.length) > Math.abs(width) / 2;
  return isWide && isDeep && isAcross && dot(other.outward, outward) > 0.99 ? along(tip, aside, width) : null;
}

/** Where the ways on from two walls meet, with no wall before. */
function cornerOf(end: End, other: End): Point | null {
  if (Math.abs(cross(end.outward, other.outward)) < 0.5) return null;
  const corner = lineIntersect(end.tip, along(end.tip, end.outward, 1), other.tip, along(other.tip, other.outward, 1));
  const isAhead = ({ tip, outward, next }: End) => {
    const way = corner ? dot(sub(corner, tip), outward) : -1;
    return way > 0 && way < Math.min(next ?? WIDEST_OPENING, WIDEST_OPENING);
  };
  return isAhead(end) && isAhead(other) ? corner : null;
}
