import type { Point } from "../../geometry/vector";
import { NARROWEST_OPENING } from "../plan/openingWidths";
import type { WallGap } from "../walls/bridgeGaps";
import { along, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";

/** Metres. */
const STEP = 0.02;
/** A narrower piece of wall is the rim of a jamb on the raster. */
const MIN_PIER = 0.05;

/**
 * Takes from the gaps what the drawing fills as wall: a pier or a nib too short to be a wall between two doors or
 * beside a corner, and all of a gap where only the wall's faces were lost.
 */
export const trimGaps = (
  gaps: readonly WallGap[],
  walls: readonly WallAxis[],
  inBody: (p: Point) => boolean,
): WallGap[] =>
  gaps.flatMap((gap) => {
    const direction = wallDirection(walls[gap.wallIndex]);
    const start = along(gap.center, direction, -gap.width / 2);
    return openStretches(gap.width, (t) => inBody(along(start, direction, t)))
      .filter(([from, to]) => to - from >= NARROWEST_OPENING)
      .map(([from, to]) => ({
        ...gap,
        offset: gap.offset + from,
        width: to - from,
        center: along(start, direction, (from + to) / 2),
      }));
  });

/** What lies between the solid pieces of a stretch. */
function openStretches(length: number, isSolid: (t: number) => boolean): [from: number, to: number][] {
  const stretches: [number, number][] = [];
  let from = 0;
  for (let t = 0; t < length; t += STEP) {
    if (!isSolid(t)) continue;
    const solidFrom = t;
    while (t < length && isSolid(t)) t += STEP;
    if (t - solidFrom < MIN_PIER) continue;
    stretches.push([from, solidFrom]);
    from = Math.min(t, length);
  }
  stretches.push([from, length]);
  return stretches;
}
