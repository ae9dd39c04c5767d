import { parseDxf } from "../dxf/parse";
import { heuristicInterpretation } from "../interpretation/heuristic";
import type { Floor } from "./project";

/** What a floor holds of its drawing. */
export type FloorDrawing = Pick<Floor, "dxf" | "dxfText" | "interpretation">;

/** Reads a drawing, and what its names tell of its meaning. */
export function readFloor(text: string, fileName: string): FloorDrawing {
  const dxf = parseDxf(text, fileName);
  return { dxf, dxfText: text, interpretation: heuristicInterpretation(dxf) };
}
