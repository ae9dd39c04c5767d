import type { Point } from "../../shared/geometry/vector";
import type { Plan3DSheet } from "../../shared/plan3d/types";
import type { Floor } from "../../shared/project/project";
import { planFrame } from "../plan2d/planFrame";

export type SheetFrame = ReturnType<typeof sheetFrame>;

/** The way between a sheet's local metres and the model that was built of its floor. */
export function sheetFrame({ mode, reading, src }: Plan3DSheet, floor: Floor) {
  const { toModel, toDrawing } = planFrame(floor);
  const scale = floor.interpretation.units.toMeters;
  // The drawing that is made of a read plan lies in local metres already.
  const [x0, y0] = mode === "claude" && reading ? [0, 0] : [src.bbox?.minX ?? 0, src.bbox?.minY ?? 0];
  /** From the units of the floor's drawing. */
  const drawnToSheet = ([x, y]: Point): Point => [(x - x0) * scale, (y - y0) * scale];
  return {
    toModel: ([x, y]: Point): Point => toModel([x0 + x / scale, y0 + y / scale]),
    toSheet: (p: Point): Point => drawnToSheet(toDrawing(p)),
    drawnToSheet,
  };
}
