import { boxAt, orientedBBox } from "../../geometry/hull";
import { centreOf } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";

/** The box of a piece of furniture, its longer side first. */
export interface PieceBox {
  center: Point;
  size: Point;
  /** Radians, the direction of the longer side, in (-π/2, π/2]. */
  angle: number;
  corners: Point[];
}

/** Radians. Furniture this little askew was meant to stand straight. */
const STRAIGHT = 0.012;

/** The smallest box around the points, or the one that lies at the given angle. */
export function pieceBox(points: readonly Point[], forcedAngle?: number): PieceBox {
  const box = forcedAngle === undefined ? orientedBBox(points) : boxAt(points, forcedAngle);
  const isUpright = box.height > box.width;
  let angle = isUpright ? box.angle + Math.PI / 2 : box.angle;
  angle -= Math.PI * Math.ceil(angle / Math.PI - 0.5);
  if (Math.abs(angle) < STRAIGHT) angle = 0;
  else if (Math.PI / 2 - Math.abs(angle) < STRAIGHT) angle = Math.PI / 2;
  return {
    center: centreOf(box.corners),
    size: isUpright ? [box.height, box.width] : [box.width, box.height],
    angle,
    corners: box.corners,
  };
}
