import { angleDiff, projParam, type Segment, segAngle } from "../../geometry/segment";
import { type Point, perp } from "../../geometry/vector";
import { boxOfLine, findByPlace } from "../geometry/boxIndex";
import type { WallGap } from "../walls/bridgeGaps";
import { along, offsetsFrom, type Stretch, wallAngle, wallDirection, wallLength } from "../walls/measures";
import { unionLength } from "../walls/symbolCover";
import type { WallAxis } from "../walls/wallAxis";

/** Metres beyond the face of a wall. */
const BEHIND = 0.06;

/** Metres from a gap's end. */
const AT_JAMB = 0.05;

/** Whether a line closes the wall's body where the gap begins. */
function isJamb({ a, b }: Segment, end: Point, wall: WallAxis): boolean {
  const axis = { start: a, end: b };
  const [p, q] = offsetsFrom(wall, axis);
  const places = [a, b].map((point) =>
    Math.abs(projParam(wall.start, wall.end, point) - projParam(wall.start, wall.end, end)),
  );
  return Math.max(...places) < AT_JAMB && p * q < 0 && Math.abs(p - q) > 0.9 * wall.thickness;
}

/**
 * Leaves out the gaps past which one face of the wall runs on: niches and chimneys, no openings. Between two jambs and with
 * no other wall behind it, the line is a threshold or a sill.
 */
export function withoutNiches(
  gaps: readonly WallGap[],
  walls: readonly WallAxis[],
  lines: readonly Segment[],
  isOpening: (from: Point, to: Point) => boolean,
  isWalled: (p: Point) => boolean,
): WallGap[] {
  const near = findByPlace(lines, ({ a, b }) => boxOfLine(a, b));
  return gaps.filter((gap) => {
    const wall = walls[gap.wallIndex];
    const direction = wallDirection(wall);
    const from = along(gap.center, direction, -gap.width / 2);
    const to = along(gap.center, direction, gap.width / 2);
    const faces: Stretch[][] = [[], []];
    for (const line of near(boxOfLine(from, to), wall.thickness)) {
      if (angleDiff(segAngle(line), wallAngle(wall)) > 0.03) continue;
      const [p, q] = offsetsFrom(wall, { start: line.a, end: line.b });
      for (const [side, sign] of [
        [0, 1],
        [1, -1],
      ]) {
        if (Math.max(Math.abs(p - (sign * wall.thickness) / 2), Math.abs(q - (sign * wall.thickness) / 2)) > 0.03)
          continue;
        const s = [projParam(from, to, line.a), projParam(from, to, line.b)].sort((v, w) => v - w);
        const stretch: Stretch = [Math.max(0, s[0]), Math.min(gap.width, s[1])];
        if (stretch[1] > stretch[0]) faces[side].push(stretch);
      }
    }
    // Nor is what fills a stump of wall.
    if (wallLength(wall) - gap.width < wall.thickness && !isOpening(from, to)) return false;
    const isSill = [from, to].every((end) =>
      near(boxOfLine(end), wall.thickness).some((line) => isJamb(line, end, wall)),
    );
    const isBacked = (sign: number) =>
      isWalled(along(gap.center, perp(direction), sign * (wall.thickness / 2 + BEHIND)));
    const isNiche = faces.some(
      (face, side) => unionLength(face) > 0.9 * gap.width && (!isSill || isBacked(side === 0 ? 1 : -1)),
    );
    return !isNiche || isOpening(from, to);
  });
}
