import { dist, type Point, round, sub } from "../../../shared/geometry/vector";
import type { PlanPiece } from "../../../shared/reading/furniture/labels";
import { draggedBox, footprint, type Grip, type ObjectBox, stretched } from "../../plan2d/objectEdit";

/** How a piece of furniture stands on the plan: metres, and the angle of its length in radians. */
export type PieceBox = Pick<PlanPiece, "center" | "size" | "angle">;

/** The same as the plan's handles know it; a plan has no heights. */
export const objectBoxOf = ({ center, size: [w, d], angle }: PieceBox): ObjectBox => ({
  position: center,
  size: { w, d, h: 0 },
  rotationDeg: (angle * 180) / Math.PI,
});

export const cornersOf = (box: PieceBox): Point[] => footprint(objectBoxOf(box));

const ANGLE_STEP = Math.PI / 12;
/** Metres. */
const SHALLOWEST = 0.15;

/** The box as it was at the press, after a drag from `start` to `to`. Unless `free`, sizes and angles go in steps. */
export function draggedPiece(box: PieceBox, grip: Grip | "move", start: Point, to: Point, free: boolean): PieceBox {
  const { center, size, angle } = box;
  if (grip === "turn") {
    const [dx, dy] = sub(to, center);
    const facing = Math.atan2(dy, dx) - Math.PI / 2;
    return { center, size, angle: round(free ? facing : Math.round(facing / ANGLE_STEP) * ANGLE_STEP, 4) };
  }
  const before = objectBoxOf(box);
  const after =
    grip === "move" ? draggedBox(before, grip, start, to, free) : stretched(before, grip, to, free, SHALLOWEST);
  return { center: after.position, size: [after.size.w, after.size.d], angle };
}

/** In whole degrees, from 0 to 359. */
export const degreesOf = (angle: number): number => ((Math.round((angle * 180) / Math.PI) % 360) + 360) % 360;

export const isSameBox = (a: PieceBox, b: PieceBox): boolean =>
  a.angle === b.angle && dist(a.center, b.center) === 0 && dist(a.size, b.size) === 0;
