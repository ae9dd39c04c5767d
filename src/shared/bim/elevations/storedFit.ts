import type { Compass } from "../../geometry/compass";
import { round } from "../../geometry/vector";
import type { OpeningKind } from "../../interpretation/record";
import type { Alignment } from "./alignSheet";
import type { LevelMark, SheetText } from "./sheetLinework";

/**
 * What the elevation drawings have corrected of the model; part of the project file. It is laid over the model at every
 * rebuild, so its entries name places and no elements. Metres; heights count from the storey's floor.
 */
export interface StoredFit {
  version: 1;
  /** ISO time of the last round. */
  at: string;
  rounds: number;
  /** The AI model of the last round. */
  model?: string;
  openings: FittedHeights[];
  removed: FitPlace[];
  /** The opening made of entry k on storey s has the id "OF<s>-<k>". */
  added: FittedOpening[];
  walls: FittedWall[];
  notes: string[];
  sheets: FitSheet[];
}

export interface FitPlace {
  storey: number;
  x: number;
  y: number;
}

export interface FittedHeights extends FitPlace {
  sill: number;
  height: number;
}

export interface FittedOpening extends FittedHeights {
  width: number;
  kind: OpeningKind;
}

/** By the middle of the wall's axis. */
export interface FittedWall extends FitPlace {
  /** Undirected, in [0, π). */
  angle: number;
  /** From the wall's base. */
  height: number;
}

/** A drawing that the model is compared with. */
export interface FitSheet {
  id: string;
  title: string;
  kind: "elevation" | "section" | "roofplan";
  facing: Compass | null;
  /** Four numbers for each line, metres. */
  segs: number[];
  texts: SheetText[];
  levels: LevelMark[];
  /** Elevations, once they lie on the model. */
  align?: SheetAlignment;
}

export interface SheetAlignment extends Alignment {
  /** The assistant has named the view: it stays. */
  viewFixed?: true;
  /** The assistant has moved the drawing: it stays where it is. */
  byClaude?: true;
}

export const EMPTY_FIT = (): StoredFit => ({
  version: 1,
  at: new Date().toISOString(),
  rounds: 0,
  openings: [],
  removed: [],
  added: [],
  walls: [],
  notes: [],
  sheets: [],
});

/** Metres within which an entry finds its opening. */
export const OPENING_REACH = 0.45;

/** The place in `added` that an opening was made of; -1 for one of the plan. */
export const addedIndex = (openingId: string): number => Number(/^OF-?\d+-(\d+)$/.exec(openingId)?.[1] ?? -1);

/** Lines rounded to millimetres, without those that have no length then. */
export function compactSegs(segs: readonly number[], most = 25_000): number[] {
  const kept: number[] = [];
  for (let i = 0; i + 3 < segs.length && kept.length < 4 * most; i += 4) {
    const [x1, y1, x2, y2] = [segs[i], segs[i + 1], segs[i + 2], segs[i + 3]].map((value) => round(value, 3));
    if (Math.abs(x1 - x2) + Math.abs(y1 - y2) >= 0.002) kept.push(x1, y1, x2, y2);
  }
  return kept;
}

/** A level as drawings write it. */
export const levelText = (z: number): string => `${z >= 0 ? "+" : ""}${z.toFixed(2)}`;
