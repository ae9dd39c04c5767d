/*
 * Builds two opposite point maps from a floor's units, offset and rotation; both turn about the
 * same centre, given in drawing units.
 */
import { makePointMap, type PointMap } from "../../shared/bim/plan/flatten";
import { bboxCenter } from "../../shared/geometry/box";
import type { Point } from "../../shared/geometry/vector";
import type { Floor } from "../../shared/project/project";

/** The way between a floor's drawing (drawing units) and the model (metres), as the model was built. */
export interface PlanFrame {
  toModel: PointMap;
  toDrawing: PointMap;
}

export function planFrame({
  dxf,
  interpretation,
  offset,
  rotationDeg,
}: Pick<Floor, "dxf" | "interpretation" | "offset" | "rotationDeg">): PlanFrame {
  // Missing or zero units count as 1, so `toDrawing` never divides by zero.
  const scale = interpretation.units?.toMeters || 1;
  const center: Point = dxf.bbox ? bboxCenter(dxf.bbox) : [0, 0];
  const turnBack = makePointMap({ scale: 1, offset: [0, 0], rotationDeg: -rotationDeg, center });
  return {
    toModel: makePointMap({ scale, offset, rotationDeg, center }),
    // Offset and scale must go before turning back: with offset [10, 0] and scale 0.001, [12, 0]
    // first becomes [2000, 0].
    toDrawing: ([x, y]) => turnBack([(x - offset[0]) / scale, (y - offset[1]) / scale]),
  };
}
