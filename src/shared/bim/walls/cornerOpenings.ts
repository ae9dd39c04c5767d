import { angleDiff, lineIntersect } from "../../geometry/segment";
import { dist, dot, type Point, sub } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import { WIDEST_OPENING } from "../plan/openingWidths";
import type { WallGap } from "./bridgeGaps";
import { type DoorwayEvidence, doorTest } from "./doorSigns";
import { along, wallAngle } from "./measures";
import { freeTip, runOnOver } from "./openEnds";
import type { WallAxis } from "./wallAxis";
import { outwardAt, type WallEnd } from "./wallEnds";
import { WallIndex } from "./wallIndex";

/** Metres from one wall's end to the other's. */
const FARTHEST = WIDEST_OPENING * Math.SQRT2;
/** In a drawing full of loose ends, an opening is at one of the nearest corners or at none. */
const MOST_TRIED = 8;
/** Metres of the pier in the corner, seen from either wall. */
const MAX_PIER = 1.2;
/** Metres of opening without any sign of a door or a window. */
const WIDEST_BLIND = 3;
const STEP = 0.02;

/** A wall that stops in the open. */
interface FreeEnd {
  wall: WallAxis;
  wallIndex: number;
  end: WallEnd;
  outward: Point;
  /** Where it stops: it may pass a wall that it meets by a nib. */
  tip: Point;
}

interface Corner {
  partner: FreeEnd;
  point: Point;
  /** Metres of opening on either side of it. */
  widths: [number, number];
}

/**
 * Runs two walls on to the corner between them where openings lie on both its sides: what is left of the corner is a
 * pier, or glass. `added` counts the ends moved.
 */
export function closeCorners(
  inputWalls: readonly WallAxis[],
  inputGaps: readonly WallGap[],
  evidence: DoorwayEvidence,
): { walls: WallAxis[]; gaps: WallGap[]; added: number } {
  const walls = inputWalls.map((wall) => ({ ...wall }));
  const gaps = inputGaps.map((gap) => ({ ...gap }));
  const openWidth = openingTest(evidence);
  const free = freeEnds(walls, evidence.inBody);
  const freeNear = findByPlace(free, ({ tip }) => boxOfLine(tip));
  const closed = new Set<FreeEnd>();
  for (const end of free) {
    if (closed.has(end)) continue;
    const others = freeNear(boxOfLine(end.tip), FARTHEST).filter((other) => !closed.has(other));
    const corner = nearestCorner(end, others, openWidth);
    if (!corner) continue;
    const { partner, point, widths } = corner;
    [end, partner].forEach((side, i) => {
      const nib = dist(side.tip, side.wall[side.end]);
      gaps.push(runOnOver(side, point, { nib, width: widths[i] }, gaps));
      closed.add(side);
    });
  }
  return { walls, gaps, added: closed.size };
}

function freeEnds(walls: readonly WallAxis[], inBody: DoorwayEvidence["inBody"]): FreeEnd[] {
  const index = new WallIndex(walls);
  return walls.flatMap((wall, wallIndex) =>
    (["start", "end"] as const).flatMap((end) => {
      const outward = outwardAt(wall, end);
      const tip = freeTip(wall, end, index, inBody);
      return tip ? { wall, wallIndex, end, outward, tip } : [];
    }),
  );
}

function nearestCorner(end: FreeEnd, others: readonly FreeEnd[], openWidth: OpeningTest): Corner | null {
  const angle = wallAngle(end.wall);
  const meetings = others.flatMap((partner) => {
    if (angleDiff(angle, wallAngle(partner.wall)) < Math.PI / 6) return [];
    const point = lineIntersect(end.wall.start, end.wall.end, partner.wall.start, partner.wall.end);
    if (!point) return [];
    const ahead = [end, partner].map(({ tip, outward }) => dot(sub(point, tip), outward));
    return Math.min(...ahead) > 0 && Math.max(...ahead) <= WIDEST_OPENING
      ? { partner, point, way: ahead[0] + ahead[1] }
      : [];
  });
  for (const { partner, point } of meetings.sort((a, b) => a.way - b.way).slice(0, MOST_TRIED)) {
    const width = openWidth(end, point);
    const partnerWidth = width === null ? null : openWidth(partner, point);
    if (width !== null && partnerWidth !== null) return { partner, point, widths: [width, partnerWidth] };
  }
  return null;
}

/** How wide the opening is between a wall's end and a corner; null when there is none, or more than that. */
type OpeningTest = (end: FreeEnd, corner: Point) => number | null;

function openingTest(evidence: DoorwayEvidence): OpeningTest {
  const { inBody = () => false, isCovered = () => false } = evidence;
  const looksLikeDoor = doorTest(evidence);
  return ({ wall, outward, tip }, corner) => {
    const isSolid = (t: number) => inBody(along(tip, outward, t));
    const ahead = dist(tip, corner);
    let width = ahead;
    while (width > 0 && ahead - width <= MAX_PIER && isSolid(width - STEP)) width -= STEP;
    // The wall may end a little before its body does.
    if (width < 0.1) return 0;
    for (let t = 0.1; t < width - STEP; t += 0.1) if (isSolid(t)) return null;
    const pier = along(tip, outward, width);
    // A pier right where both walls would meet says enough of an opening that isn't too wide.
    const endsAtPier = ahead - width > 0.1 && width <= WIDEST_BLIND;
    return endsAtPier || isCovered(tip, pier) || looksLikeDoor(tip, pier, wall.thickness) ? width : null;
  };
}
