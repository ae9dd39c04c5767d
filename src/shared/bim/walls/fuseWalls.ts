import { angleDiff } from "../../geometry/segment";
import { along, offsetsFrom, runAlike, stretchOn, unionIds, wallAngle, wallDirection, wallLength } from "./measures";
import { mergeRepeatedly } from "./repeatedMerge";
import type { WallAxis } from "./wallAxis";

/** Metres between two pieces: in thickness, from line to line, and end to end. */
const FUSE_TOLERANCES = { thickness: 0.1, axis: 0.06, gap: 0.06 };

/** Pieces this alike are one wall, and may stand this far apart. */
const SAME_WALL = { thickness: 0.015, axis: 0.02, gap: 0.3 };

/**
 * Makes one wall again of pieces that touch end to end on almost one line: a window rebate or a plaster line breaks a
 * face into steps, and its short pieces would pass for columns.
 */
export function fuseCollinearWalls(walls: readonly WallAxis[], tol = FUSE_TOLERANCES): WallAxis[] {
  const sameWallGap = Math.max(tol.gap, SAME_WALL.gap);
  return mergeRepeatedly(walls, {
    reach: sameWallGap + tol.axis,
    match(a: WallAxis, b: WallAxis) {
      const thicker = Math.abs(a.thickness - b.thickness);
      if (thicker > tol.thickness || angleDiff(wallAngle(a), wallAngle(b)) > 0.03) return null;
      const length = wallLength(a);
      const offsets = offsetsFrom(a, b);
      const offset = Math.max(Math.abs(offsets[0]), Math.abs(offsets[1]));
      if (length < 1e-6 || offset > tol.axis) return null;

      const isSame = thicker <= SAME_WALL.thickness && offset <= SAME_WALL.axis;
      const gap = isSame ? sameWallGap : tol.gap;
      const [from, to] = stretchOn(a, b);
      if (from > length + gap || to < -gap) return null;
      // Two long pieces that differ are two walls.
      if (!isSame && Math.min(length, to - from) > Math.max(0.8, 2 * Math.max(a.thickness, b.thickness))) return null;
      return { a, b, from, to, offset: (offsets[0] + offsets[1]) / 2 };
    },
    merge: fuse,
  });
}

interface Fusion {
  a: WallAxis;
  b: WallAxis;
  /** Where b lies along a. */
  from: number;
  to: number;
  /** Of b's line to the left of a's. */
  offset: number;
}

/** Line and thickness are the means of both pieces, weighted by their lengths. */
function fuse({ a, b, from, to, offset }: Fusion): WallAxis {
  const length = wallLength(a);
  const shareOfB = (to - from) / (length + to - from);
  const direction = wallDirection(a);
  const origin = along(a.start, [-direction[1], direction[0]], offset * shareOfB);
  const [startExtOfB, endExtOfB] = runAlike(a, b) ? [b.startExt, b.endExt] : [b.endExt, b.startExt];
  return {
    start: along(origin, direction, Math.min(0, from)),
    end: along(origin, direction, Math.max(length, to)),
    thickness: a.thickness * (1 - shareOfB) + b.thickness * shareOfB,
    ids: unionIds(a.ids, b.ids),
    partition: a.partition && b.partition,
    startExt: from < 0 ? startExtOfB : a.startExt,
    endExt: to > length ? endExtOfB : a.endExt,
  };
}
