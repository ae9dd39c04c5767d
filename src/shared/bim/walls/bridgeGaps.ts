import { type BBox, bboxOfPoints } from "../../geometry/box";
import { angleDiff, lineSignedDist } from "../../geometry/segment";
import { cross, dist, type Point, sub } from "../../geometry/vector";
import { boxOfLine } from "../geometry/boxIndex";
import { NARROWEST_OPENING, WIDEST_OPENING } from "../plan/openingWidths";
import {
  along,
  isNear,
  isOfOneLine,
  runAlike,
  type Stretch,
  stretchOn,
  unionIds,
  wallAngle,
  wallDirection,
  wallLength,
  widestOffset,
} from "./measures";
import { mergeRepeatedly } from "./repeatedMerge";
import type { WallAxis } from "./wallAxis";
import { touches } from "./wallEnds";

/** A stretch of a wall where its lines are interrupted: most likely a door or a window. */
export interface WallGap {
  /** Position in the list of walls. */
  wallIndex: number;
  /** Metres from the wall's start, when the gap was found: later passes may move the start. */
  offset: number;
  width: number;
  center: Point;
  /** Whether a door is known to hang in it. */
  hasDoor?: true;
}

export interface BridgeTolerances {
  /** Metres. */
  thickness: number;
  /** Metres from one wall's line to the other's. */
  axis: number;
  /**
   * Lets less equal walls meet where opening symbols cover the gap, and leaves niches, bays and lone stubs open where
   * none do.
   */
  recessGuard?: boolean;
}

/** Whether opening symbols of the drawing cover the stretch between two points. */
export type CoveredTest = (from: Point, to: Point) => boolean;

/** A wall with the gaps bridged in it so far. */
interface BridgedWall extends WallAxis {
  /** From its start. */
  gaps: Stretch[];
}

interface Bridge {
  /** The wall at the gap's near side, turned to run towards the gap. */
  wall: BridgedWall;
  /** The same wall as it stands in the list. */
  listed: BridgedWall;
  next: BridgedWall;
  gap: Stretch;
  /** The gap's ends on the wall's line. */
  from: Point;
  to: Point;
  covered: boolean;
  /** Of another thickness, or beside the wall's line, more than drawing noise explains. */
  isUneven: boolean;
}

/**
 * Joins walls of one line that stop and start again: a door or a window drawn as an interruption. Gaps narrower than
 * `minGap` or wider than `maxGap` stay open, except that symbols may cover wider ones up to `wideMax`.
 */
export function bridgeGaps(
  walls: readonly WallAxis[],
  minGap = NARROWEST_OPENING,
  maxGap = 3,
  isCovered?: CoveredTest,
  wideMax = WIDEST_OPENING,
  tol: BridgeTolerances = { thickness: 0.03, axis: 0.03 },
): { walls: WallAxis[]; gaps: WallGap[] } {
  const guarded = Boolean(tol.recessGuard && isCovered);
  const line = guarded ? { thickness: 0.12, angle: 0.035, axis: 0.1 } : { ...tol, angle: 0.02 };
  const isInLine = (a: WallAxis, b: WallAxis) => isOfOneLine(a, b, line);

  const match = (listed: BridgedWall, next: BridgedWall): Bridge | null => {
    if (!isInLine(listed, next)) return null;
    // Two walls that both start at the gap lie behind each other.
    const startsAtGap = stretchOn(listed, next)[1] <= 0 && !runAlike(listed, next);
    const wall = startsAtGap ? turned(listed) : listed;
    const length = wallLength(wall);
    const nextStart = stretchOn(wall, next)[0];
    const width = nextStart - length;
    if (nextStart < length || width < minGap || width > Math.max(maxGap, wideMax)) return null;

    const direction = wallDirection(wall);
    const to = along(wall.start, direction, nextStart);
    const covered = width <= wideMax && Boolean(isCovered?.(wall.end, to));
    const thicker = Math.abs(wall.thickness - next.thickness);
    const offset = widestOffset(wall, next);
    const isUnequal = thicker > tol.thickness || offset > tol.axis;
    const isUneven = thicker > EVEN || offset > EVEN;
    if (!covered && (width > maxGap || isUnequal)) return null;
    const shorter = Math.min(length, wallLength(next));
    if (width > 3 && shorter < 0.8 && !(guarded && covered && shorter >= 0.4)) return null;
    return { wall, listed, next, gap: [length, nextStart], from: wall.end, to, covered, isUneven };
  };

  const isFree = (bridge: Bridge, around: readonly BridgedWall[]): boolean => {
    const others = around.filter((wall) => wall !== bridge.listed && wall !== bridge.next);
    // A pier of the same wall stands in the gap: there are two gaps, not one. A thinner piece is a sliding leaf.
    const isPier = (other: WallAxis) =>
      other.thickness > PIER * bridge.wall.thickness && isInLine(bridge.wall, other) && reachesInto(bridge, other);
    if (others.some(isPier)) return false;
    if (others.some((other) => fills(other, bridge, minGap))) return false;
    if (bridge.isUneven && meetsAcross(bridge, others)) return false;
    if (!guarded || bridge.covered) return true;
    const endsAtLone = isLone(bridge.wall, others) || isLone(bridge.next, others);
    return !endsAtLone && !isRecess(bridge, others) && !isPassage(bridge, others);
  };

  const bridged = mergeRepeatedly(
    walls.map((wall): BridgedWall => ({ ...wall, gaps: [] })),
    { reach: Math.max(maxGap, wideMax), match, consent: { area: surroundings, isFree, changed }, merge },
  );
  return { walls: bridged.map(({ gaps, ...wall }) => wall), gaps: bridged.flatMap(toWallGaps) };
}

/** What reaches into this box has a say in whether the gap is an opening. */
function surroundings({ from, to }: Bridge): BBox {
  const { minX, minY, maxX, maxY } = boxOfLine(from, to);
  const reach = WIDEST_BESIDE + 1;
  return { minX: minX - reach, minY: minY - reach, maxX: maxX + reach, maxY: maxY + reach };
}

/** The wall before the gap stays as it is, unless it takes over the thickness of the wall beyond. */
const changed = ({ wall, next, from, isUneven }: Bridge): BBox =>
  bboxOfPoints([isUneven ? wall.start : from, from, next.start, next.end]) as BBox;

function reachesInto({ wall, gap }: Bridge, other: WallAxis): boolean {
  const [from, to] = stretchOn(wall, other);
  return from < gap[1] - 0.01 && to > gap[0] + 0.01;
}

/** Whether a thicker wall goes on in the gap, and leaves no opening on either side. */
function fills(other: WallAxis, { wall, gap }: Bridge, minGap: number): boolean {
  if (other.thickness <= wall.thickness || angleDiff(wallAngle(wall), wallAngle(other)) > 0.035) return false;
  const [from, to] = stretchOn(wall, other);
  return from < gap[0] + minGap && to > gap[1] - minGap && widestOffset(wall, other) < other.thickness / 2;
}

/** A short piece that touches nothing: a post or a leftover, not the end of a wall. */
const isLone = (wall: WallAxis, others: readonly WallAxis[]): boolean =>
  wallLength(wall) < 0.6 && !others.some((other) => touches(wall, other, 0.05) || touches(other, wall, 0.05));

/** The walls at both ends of the gap turn back to one side: a niche or the sides of a bay. */
function isRecess({ wall, from, to }: Bridge, others: readonly WallAxis[]): boolean {
  const sides = turnsAt(to, wall, others);
  return turnsAt(from, wall, others).some((side) => sides.includes(side));
}

/** One of the two walls ends at a wall across, which the other one reaches beside it. */
const meetsAcross = ({ wall, from, to }: Bridge, others: readonly WallAxis[]): boolean =>
  others.some((other) => {
    const reach = (wall.thickness + other.thickness) / 2 + 0.06;
    const isAcross = angleDiff(wallAngle(wall), wallAngle(other)) >= Math.PI / 3;
    return isAcross && (isNear(from, other, reach) || isNear(to, other, reach));
  });

/** The gap lies between two walls that both run on across it: a corridor whose rooms are divided in one line. */
const isPassage = ({ wall, from, to }: Bridge, others: readonly WallAxis[]): boolean =>
  isCrossed(from, wall, others) && isCrossed(to, wall, others);

/** Whether a wall runs across at this point, if only beyond an opening on either side of it. */
function isCrossed(point: Point, wall: WallAxis, others: readonly WallAxis[]): boolean {
  const direction = wallDirection(wall);
  let left = false;
  let right = false;
  for (const other of others) {
    if (angleDiff(wallAngle(wall), wallAngle(other)) < Math.PI / 3) continue;
    const offset = Math.abs(lineSignedDist(other.start, other.end, point));
    if (offset > (other.thickness + wall.thickness) / 2 + 0.06) continue;
    const sides = [cross(direction, sub(other.start, point)), cross(direction, sub(other.end, point))];
    const farRight = Math.min(...sides);
    const farLeft = Math.max(...sides);
    left ||= farLeft > 0.3 && farRight < WIDEST_BESIDE;
    right ||= farRight < -0.3 && farLeft > -WIDEST_BESIDE;
  }
  return left && right;
}

/** Metres of opening between a gap and the wall that runs on beside it. */
const WIDEST_BESIDE = 3;
/** Of its wall's thickness. */
const PIER = 0.75;
/** Metres of drawing noise. */
const EVEN = 0.03;

/** To which sides of the wall's line crossing walls leave that end at this point: 1 left, -1 right. */
function turnsAt(point: Point, wall: WallAxis, others: readonly WallAxis[]): number[] {
  const direction = wallDirection(wall);
  return others.flatMap((other) => {
    // The sides of a bay often leave at 45°.
    if (angleDiff(wallAngle(wall), wallAngle(other)) < Math.PI / 6) return [];
    const reach = (other.thickness + wall.thickness) / 2 + 0.06;
    const ends = [
      [other.start, other.end],
      [other.end, other.start],
    ];
    return ends.flatMap(([near, far]) => {
      const side = cross(direction, sub(far, point));
      return dist(near, point) <= reach && Math.abs(side) > 0.2 ? [Math.sign(side)] : [];
    });
  });
}

const turned = (wall: BridgedWall): BridgedWall => ({
  ...wall,
  start: wall.end,
  end: wall.start,
  startExt: wall.endExt,
  endExt: wall.startExt,
  gaps: mirrored(wall.gaps, wallLength(wall)),
});

/** The same places along a line that runs the other way, `origin` being where the old line began on it. */
const mirrored = (gaps: readonly Stretch[], origin: number): Stretch[] =>
  gaps.map(([from, to]): Stretch => [origin - to, origin - from]).reverse();

function merge({ wall, next, gap, isUneven }: Bridge): BridgedWall {
  const alike = runAlike(wall, next);
  const [from, to] = stretchOn(wall, next);
  const nextGaps = alike
    ? next.gaps.map(([start, end]): Stretch => [from + start, from + end])
    : mirrored(next.gaps, to);
  return {
    ...wall,
    end: along(wall.start, wallDirection(wall), to),
    endExt: alike ? next.endExt : next.startExt,
    // A pier or a jamb says less about the thickness than the wall.
    thickness: isUneven && wallLength(next) > wallLength(wall) ? next.thickness : wall.thickness,
    ids: unionIds(wall.ids, next.ids),
    partition: wall.partition && next.partition,
    gaps: [...wall.gaps, gap, ...nextGaps],
  };
}

const toWallGaps = (wall: BridgedWall, wallIndex: number): WallGap[] =>
  wall.gaps.map(([from, to]) => ({
    wallIndex,
    offset: from,
    width: to - from,
    center: along(wall.start, wallDirection(wall), (from + to) / 2),
  }));
