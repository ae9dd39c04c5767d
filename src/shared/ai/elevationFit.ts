import type { OpeningKind } from "../interpretation/record";
import type { Effort } from "./effort";

/*
 * One round of fitting the model's heights to its elevation drawings. Metres; u runs along the view from the model's
 * left edge, levels are absolute with 0 at the ground floor. Pictures are PNG in base64.
 */

export interface FitElevationsRequest {
  model?: string;
  /** Output tokens that the account's answers may have. */
  maxTokensCap?: number;
  effort?: Effort;
  round: number;
  maxRounds: number;
  /** A drawing laid over the model's own elevation. */
  views: {
    n: number;
    sheetTitle: string;
    label: string;
    /** 0 to 1. */
    alignFit: number;
    gridStepM: number;
    imageBase64: string;
    openings: (Extent & { n: number; kind: OpeningKind; storey: number })[];
    /** Levels as written on the drawing, and where they stand on the grid. */
    levelMarks: { value: number; z: number }[];
  }[];
  references: { kind: "section" | "roofplan"; title: string; note: string; imageBase64: string }[];
  /** The model's heights in words. */
  modelText: string;
  previous?: string;
  hints?: string;
}

interface Extent {
  u0: number;
  u1: number;
  sill: number;
  head: number;
}

/** Numbers of openings and views are those of the request. */
export interface ElevationFit {
  /** How far a drawing is off, or which view it really shows. */
  alignment: { view: number; showsFacade?: number; dx?: number; dz?: number }[];
  /** Finished floors from the ground floor up. */
  storeyLevels?: number[];
  openings: { n: number; sill: number; head: number }[];
  remove: number[];
  add: (Extent & { view: number; kind: OpeningKind })[];
  wallTops: { view: number; u0: number; u1: number; top: number }[];
  roof?: {
    type?: "flat" | "gable" | "hip";
    eaves?: number;
    ridge?: number;
    overhang?: number;
    ridgeAlong?: "long" | "short";
    parapet?: number;
  };
  done: boolean;
  confidence: number;
  remaining: string[];
  notes: string;
  model: string;
  /** Absent when the answer came without a wish for effort. */
  effort?: Effort;
}
