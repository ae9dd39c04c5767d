import type { DxfModel } from "../../dxf/model";
import type { Interpretation, UserQuestion } from "../../interpretation/record";
import type { SheetKind } from "../../interpretation/sheetKinds";
import type { Compass } from "../../scene/compass";
import type { SurroundingItem } from "../../scene/surroundings";
import type { StudyBuilding } from "../heights/studyBuilding";
import type { SheetFeatures } from "../sheets/sheetFeatures";

/** One drawing or document among the files that were read. */
export interface FolderSheet {
  /** Unique within its reading. */
  id: string;
  /** Relative to the chosen folder; with a number for one of several drawings in a file. */
  file: string;
  origin: "cad" | "pdf" | "image";
  title: string;
  /** The user has typed the title. */
  isNamed?: true;
  kind: SheetKind;
  /** 0 the ground floor, basements below; only for plans. */
  storey: number | null;
  /** Where an elevation looks. */
  facing: Compass | null;
  use: boolean;
  confidence: number;
  source: "heuristic" | "claude" | "user";
  /** Why it isn't used, or what to check. */
  note?: string;
  /** Metres. */
  sizeM?: [number, number];
  entities?: number;
  /** Of a PDF. */
  page?: number;
}

/** A sheet with what the reading knows of it. */
export interface FolderItem {
  sheet: FolderSheet;
  /** Place of its file in the reading. */
  fileIndex: number;
  /** Its own drawing, without what else the file holds. */
  dxf?: DxfModel;
  /** Metres per drawing unit. */
  toMeters: number;
  features?: SheetFeatures;
  /** What its layers mean; made anew where it is missing. */
  interpretation?: Interpretation;
  /** What its kind rests on. */
  why?: string;
  /** A small picture, once a list has asked for it. */
  thumb?: string;
}

/** What a set of drawings says of its building, and what it leaves open. */
export interface FolderStudy {
  sheets: FolderSheet[];
  building: StudyBuilding;
  conflicts: { severity: "low" | "medium" | "high"; text: string }[];
  missing: string[];
  questions: UserQuestion[];
  surroundings?: { neighbourhood: string; items: SurroundingItem[] };
  notes: string;
  source: "heuristic" | "claude";
  model?: string;
  /** ISO time. */
  at: string;
}
