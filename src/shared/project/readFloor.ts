import { parseDxf } from "../dxf/parse";
import type { Floor } from "./project";
import { readRoles } from "./readRoles";

/** What a floor holds of its drawing. */
export type FloorDrawing = Pick<Floor, "dxf" | "dxfText" | "interpretation">;

/** Reads a drawing, and what its names and its lines tell of its meaning. */
export function readFloor(text: string, fileName: string): FloorDrawing {
  const dxf = parseDxf(text, fileName);
  return { dxf, dxfText: text, interpretation: readRoles(dxf) };
}
