import type { Point } from "../../geometry/vector";
import { along, isOfOneLine, type Stretch, stretchOn, wallDirection, wallLength } from "./measures";
import { extendOver } from "./mergeWalls";
import { mergeRepeatedly } from "./repeatedMerge";
import { isSolidBetween } from "./solidBetween";
import type { WallAxis } from "./wallAxis";

/** Metres. Where two walls meet a third one from both sides, a little apart, neither of its faces runs on. */
const LONGEST = 0.8;

/** Makes one wall of two in line where the drawing has wall between them, too. */
export const joinSolidBreaks = (walls: readonly WallAxis[], inBody: (p: Point) => boolean): WallAxis[] =>
  mergeRepeatedly(walls, {
    reach: LONGEST,
    match(a: WallAxis, b: WallAxis) {
      if (!isOfOneLine(a, b, { thickness: 0.015, angle: 0.02, axis: 0.02 })) return null;
      const [from, to] = stretchOn(a, b);
      const breakAhead: Stretch = [wallLength(a), from];
      const breakBehind: Stretch = [to, 0];
      return isSolid(a, breakAhead, inBody) || isSolid(a, breakBehind, inBody) ? { a, b, from, to } : null;
    },
    merge: extendOver,
  });

function isSolid(wall: WallAxis, [from, to]: Stretch, inBody: (p: Point) => boolean): boolean {
  if (to < from || to - from > LONGEST) return false;
  const direction = wallDirection(wall);
  return isSolidBetween(along(wall.start, direction, from), along(wall.start, direction, to), inBody);
}
