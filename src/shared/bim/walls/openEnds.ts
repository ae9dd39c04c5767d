import { lineSignedDist } from "../../geometry/segment";
import { dist, type Point } from "../../geometry/vector";
import type { WallGap } from "./bridgeGaps";
import { along, wallLength } from "./measures";
import type { WallAxis } from "./wallAxis";
import { endTouches, outwardAt, type WallEnd } from "./wallEnds";
import type { WallIndex } from "./wallIndex";

/** Where a wall stops in the open; null when it ends at another wall. */
export function freeTip(
  wall: WallAxis,
  end: WallEnd,
  index: WallIndex<WallAxis>,
  inBody?: (p: Point) => boolean,
): Point | null {
  const connected = index
    .near((wall.thickness + index.thickest) / 2 + 0.05, wall[end])
    .filter((other) => other !== wall && endTouches(wall, end, other, 0.05));
  if (connected.length === 0) return wall[end];
  if (!inBody) return null;
  const outward = outwardAt(wall, end);
  let nib = 0;
  while (nib < MAX_NIB && inBody(along(wall[end], outward, nib + NIB_STEP))) nib += NIB_STEP;
  const tip = along(wall[end], outward, nib);
  const isBeyond = (other: WallAxis) =>
    Math.abs(lineSignedDist(other.start, other.end, tip)) > other.thickness / 2 + 0.03;
  return nib < MAX_NIB && connected.every(isBeyond) ? tip : null;
}

/** Metres beyond a wall's end, across the wall that it meets. */
export const MAX_NIB = 0.5;
export const NIB_STEP = 0.02;

/**
 * Runs a wall's end on to a point, over an opening that begins `nib` metres from the end: returns its gap, and moves
 * along those that the wall has already.
 */
export function runOnOver(
  { wall, wallIndex, end }: { wall: WallAxis; wallIndex: number; end: WallEnd },
  to: Point,
  { nib, width }: { nib: number; width: number },
  gaps: readonly WallGap[],
): WallGap {
  const center = along(wall[end], outwardAt(wall, end), nib + width / 2);
  const length = wallLength(wall);
  const lengthened = dist(to, wall[end]);
  wall[end] = to;
  if (end === "end") return { wallIndex, offset: length + nib, width, center };
  for (const gap of gaps) if (gap.wallIndex === wallIndex) gap.offset += lengthened;
  return { wallIndex, offset: lengthened - nib - width, width, center };
}
