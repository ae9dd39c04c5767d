import type { Point } from "../../geometry/vector";
import type { WallGap } from "../walls/bridgeGaps";
import { along, wallDirection } from "../walls/measures";
import type { WallAxis } from "../walls/wallAxis";

/** Metres. A rim narrower than `MIN_NIB` is the raster's. */
const STEP = 0.02;
const MIN_NIB = 0.05;
const MIN_OPENING = 0.45;

/**
 * Takes from each gap what the drawing fills as wall: a nib too short for a wall between a corner and a door, or all
 * of it where only the faces were lost.
 */
export const trimGaps = (
  gaps: readonly WallGap[],
  walls: readonly WallAxis[],
  inBody: (p: Point) => boolean,
): WallGap[] =>
  gaps.flatMap((gap) => {
    const direction = wallDirection(walls[gap.wallIndex]);
    const solidFrom = (edge: number, inward: number): number => {
      let solid = 0;
      while (solid < gap.width && inBody(along(gap.center, direction, edge + inward * (solid + STEP)))) solid += STEP;
      return solid < MIN_NIB ? 0 : solid;
    };
    const before = solidFrom(-gap.width / 2, 1);
    const after = solidFrom(gap.width / 2, -1);
    const width = gap.width - before - after;
    if (width < MIN_OPENING) return [];
    const center = along(gap.center, direction, (before - after) / 2);
    return [{ ...gap, offset: gap.offset + before, width, center }];
  });
