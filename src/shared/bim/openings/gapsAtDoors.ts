import { angleDiff, segAngle } from "../../geometry/segment";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { ClosedDoor } from "../plan/types";
import type { WallGap } from "../walls/bridgeGaps";
import { along, offsetsFrom, type Stretch, stretchOn, wallAngle, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";

/** Metres by which a gap is wider than its door: the frame on both sides. */
const FRAMES = 0.35;
/** From the middle of a wall to its door, beyond its face. */
const BESIDE = 0.15;

/**
 * Gaps only as wide as the doors that hang in them: two doors side by side, or a door beside a piece of wall that wasn't
 * read, are not one opening.
 */
export function gapsAtDoors(
  gaps: readonly WallGap[],
  walls: readonly WallAxis[],
  doors: readonly ClosedDoor[],
): WallGap[] {
  const doorsNear = findByPlace(doors, ({ a, b }) => boxOfLine(a, b));
  return gaps.flatMap((gap) => {
    const wall = walls[gap.wallIndex];
    const direction = wallDirection(wall);
    const [start, end] = [-0.5, 0.5].map((share) => along(gap.center, direction, share * gap.width));
    const reach = wall.thickness / 2 + BESIDE;
    const hung = doorsNear(boxOfLine(start, end), reach).flatMap(({ a, b }): Stretch[] => {
      const isAside = offsetsFrom(wall, { start: a, end: b }).some((offset) => Math.abs(offset) > reach);
      if (isAside || angleDiff(segAngle({ a, b }), wallAngle(wall)) > 0.25) return [];
      const [from, to] = stretchOn({ start, end }, { start: a, end: b });
      const within: Stretch = [Math.max(0, from), Math.min(gap.width, to)];
      return within[1] - within[0] > 0.8 * (to - from) ? [within] : [];
    });
    const filled = hung.reduce((sum, [from, to]) => sum + to - from, 0);
    if (hung.length === 0) return [gap];
    if (hung.length === 1 && filled > gap.width - FRAMES) return [{ ...gap, hasDoor: true }];
    return hung.map(([from, to]) => ({
      ...gap,
      hasDoor: true,
      offset: gap.offset + from,
      width: to - from,
      center: along(start, direction, (from + to) / 2),
    }));
  });
}
