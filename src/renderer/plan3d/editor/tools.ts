import type { Point } from "../../../shared/geometry/vector";
import type { OpeningKind } from "../../../shared/interpretation/record";

export type Tool = "select" | "wall" | "furniture" | "opening";

/** The tool in hand, and what each one makes. Lengths in metres. */
export interface Tools {
  tool: Tool;
  /** "generic" for a piece that is none of the kinds. */
  placeKind: string;
  /** What the user calls a "generic" one. */
  placeLabel: string;
  openKind: OpeningKind;
  openWidth: number;
  wallThickness: number;
}

const SIZES = new Map<string, Point>([
  ["bed", [2, 1.6]],
  ["nightstand", [0.45, 0.4]],
  ["sofa", [2.2, 0.9]],
  ["armchair", [0.85, 0.85]],
  ["chair", [0.45, 0.45]],
  ["stool", [0.4, 0.4]],
  ["table", [1.6, 0.9]],
  ["round_table", [1.1, 1.1]],
  ["coffee_table", [1.1, 0.6]],
  ["desk", [1.4, 0.7]],
  ["wardrobe", [1.8, 0.6]],
  ["shelf", [1.2, 0.4]],
  ["tv_unit", [1.6, 0.45]],
  ["kitchen", [2.4, 0.6]],
  ["fridge", [0.7, 0.7]],
  ["appliance", [0.6, 0.6]],
  ["wc", [0.65, 0.4]],
  ["basin", [0.6, 0.45]],
  ["bath", [1.7, 0.75]],
  ["shower", [0.9, 0.9]],
  ["rug", [2.4, 1.6]],
  ["plant", [0.5, 0.5]],
  ["generic", [1.2, 0.8]],
]);

/** Length and width of a new piece. */
export const placeSize = (kind: string): Point => SIZES.get(kind) ?? [0.8, 0.8];
