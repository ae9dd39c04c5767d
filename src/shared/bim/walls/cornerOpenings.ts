import { angleDiff, lineIntersect } from "../../geometry/segment";
import { dist, dot, type Point, sub } from "../../geometry/vector";
import type { WallGap } from "./bridgeGaps";
import { type DoorwayEvidence, doorTest, freeTip, runOnOver } from "./doorways";
import { along, wallAngle } from "./measures";
import type { WallAxis } from "./wallAxis";
import { outwardAt, type WallEnd } from "./wallEnds";
import { WallIndex } from "./wallIndex";

/** Metres from a wall's end to the corner. */
const REACH = 7;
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
  /** Metres of opening before the corner. */
  width: number;
  partnerWidth: number;
}

/**
 * Runs two walls on to the corner between them where openings lie on both its sides: what is left of the corner is a
 * pier, or glass. `added` counts the corners.
 */
export function closeCorners(
  inputWalls: readonly WallAxis[],
  inputGaps: readonly WallGap[],
  evidence: DoorwayEvidence,
): { walls: WallAxis[]; gaps: WallGap[]; added: number } {
  const walls = inputWalls.map((wall) => ({ ...wall }));
  const gaps = inputGaps.map((gap) => ({ ...gap }));
  const openWidth = openingTest(evidence);
  let free = freeEnds(walls, evidence.inBody);
  let added = 0;
  for (const end of free) {
    const corner = free.includes(end) ? nearestCorner(end, free, openWidth) : null;
    if (!corner) continue;
    const { partner, point, width, partnerWidth } = corner;
    gaps.push(runOnOver(end, point, { nib: dist(end.tip, end.wall[end.end]), width }, gaps));
    gaps.push(
      runOnOver(partner, point, { nib: dist(partner.tip, partner.wall[partner.end]), width: partnerWidth }, gaps),
    );
    free = free.filter((other) => other !== end && other !== partner);
    added++;
  }
  return { walls, gaps, added };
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

function nearestCorner(end: FreeEnd, free: readonly FreeEnd[], openWidth: OpeningTest): Corner | null {
  let nearest = Number.POSITIVE_INFINITY;
  let corner: Corner | null = null;
  for (const partner of free) {
    if (angleDiff(wallAngle(end.wall), wallAngle(partner.wall)) < Math.PI / 6) continue;
    const point = lineIntersect(end.wall.start, end.wall.end, partner.wall.start, partner.wall.end);
    if (!point) continue;
    const ahead = aheadOf(end, point);
    const partnerAhead = aheadOf(partner, point);
    if (Math.min(ahead, partnerAhead) <= 0 || ahead + partnerAhead >= Math.min(nearest, 2 * REACH)) continue;
    const width = openWidth(end, point);
    const partnerWidth = width === null ? null : openWidth(partner, point);
    if (width === null || partnerWidth === null) continue;
    nearest = ahead + partnerAhead;
    corner = { partner, point, width, partnerWidth };
  }
  return corner;
}

const aheadOf = ({ tip, outward }: FreeEnd, point: Point): number => dot(sub(point, tip), outward);

/** How wide the opening is between a wall's end and a corner; null when that isn't one. */
type OpeningTest = (end: FreeEnd, corner: Point) => number | null;

function openingTest(evidence: DoorwayEvidence): OpeningTest {
  const { inBody = () => false, isCovered = () => false } = evidence;
  const looksLikeDoor = doorTest(evidence);
  return ({ wall, outward, tip }, corner) => {
    const ahead = dist(tip, corner);
    if (ahead > REACH) return null;
    const isSolid = (t: number) => inBody(along(tip, outward, t));
    let width = 0;
    while (width < ahead && !isSolid(width + STEP)) width += STEP;
    // The wall may end a little before its body does.
    if (width < 0.1) width = 0;
    for (let t = width + STEP; t < ahead; t += STEP) if (!isSolid(t)) return null;
    if (ahead - width > MAX_PIER) return null;
    const pier = along(tip, outward, Math.min(width, ahead));
    // A pier right where both walls would meet says enough of an opening that isn't too wide.
    const endsAtPier = ahead - width > 0.1 && width <= WIDEST_BLIND;
    const isOpening = width === 0 || endsAtPier || isCovered(tip, pier) || looksLikeDoor(tip, pier, wall.thickness);
    return isOpening ? dist(tip, pier) : null;
  };
}
