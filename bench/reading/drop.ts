/*
 * Takes a parsed drawing through sheet detection to floors, each with its interpretation. A
 * drawing that `tellSheets` already interprets is one floor; otherwise its sheets become items,
 * are settled and then put together as storeys.
 */
import { itemsOfDrawing } from "../../src/renderer/drawings/fileItems";
import type { DxfModel } from "../../src/shared/dxf/model";
import type { FloorDrawing } from "../../src/shared/project/readFloor";
import { tellSheets } from "../../src/shared/project/readSheets";
import { storeysFromSheets } from "../../src/shared/project/storeysFromSheets";
import { settle } from "../../src/shared/reading/study/settle";

/** The floors that a drawing becomes when it is dropped on the window. */
export function drop(drawing: DxfModel): Pick<FloorDrawing, "dxf" | "interpretation">[] {
  const { dxf, sheets, interpretation } = tellSheets(drawing);
  if (interpretation) return [{ dxf, interpretation }];
  const items = itemsOfDrawing(0, dxf, sheets, ({ fileName }, i) => ({ id: `s${i}`, file: fileName }));
  // Starts from a project without floors, so the result comes from this drawing alone.
  return storeysFromSheets(settle(items), { floors: [] }).floors;
}
