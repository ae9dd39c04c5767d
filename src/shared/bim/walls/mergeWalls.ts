import { along, isOfOneLine, stretchOn, unionIds, wallDirection, wallLength } from "./measures";
import { mergeRepeatedly } from "./repeatedMerge";
import type { WallAxis } from "./wallAxis";

/** Joins equally thick walls of one line that overlap or lie at most `gapTol` apart. */
export const mergeWalls = (walls: readonly WallAxis[], gapTol = 0.06, thickTol = 0.015): WallAxis[] =>
  mergeRepeatedly(walls, {
    reach: gapTol + OFFSET_TOL,
    onlyLater: true,
    match(a: WallAxis, b: WallAxis) {
      if (!isOfOneLine(a, b, { thickness: thickTol, angle: 0.02, axis: OFFSET_TOL })) return null;
      const [from, to] = stretchOn(a, b);
      return from <= wallLength(a) + gapTol && to >= -gapTol ? { a, b, from, to } : null;
    },
    merge: extendOver,
  });

/** Metres between a wall's ends and the line of the wall it continues. */
const OFFSET_TOL = 0.02;

/** A wall with the place of another one along it. */
interface InLine {
  a: WallAxis;
  b: WallAxis;
  from: number;
  to: number;
}

/** The wall `a`, long enough to take in `b`. */
export function extendOver({ a, b, from, to }: InLine): WallAxis {
  const direction = wallDirection(a);
  return {
    ...a,
    start: along(a.start, direction, Math.min(0, from)),
    end: along(a.start, direction, Math.max(wallLength(a), to)),
    ids: unionIds(a.ids, b.ids),
    partition: a.partition && b.partition,
  };
}
