import type { UserQuestion } from "../interpretation/record";
import type { SheetKind } from "../interpretation/sheetKinds";
import type { Compass } from "../scene/compass";
import type { SurroundingItem } from "../scene/surroundings";

/** A whole project folder, to be understood as one building. */
export interface StudyFolderRequest {
  model?: string;
  /** `data` is base64, `text` that of a text document. */
  documents: { kind: "pdf" | "image" | "text"; name: string; data?: string; mediaType?: string; text?: string }[];
  sheets: {
    id: string;
    /** PNG in base64. */
    imageBase64?: string;
    file: string;
    kindGuess: SheetKind;
    storeyGuess: number | null;
    title: string;
    summary: string;
    sizeM?: [width: number, height: number];
  }[];
  /** Names of files that aren't sent. */
  otherFiles?: string[];
  hints?: string;
}

/** What a folder holds and says of the building; lengths in metres. */
export interface FolderStudy {
  sheets: StudiedSheet[];
  building: StudiedBuilding;
  conflicts: { severity: "low" | "medium" | "high"; text: string }[];
  missing: string[];
  questions: UserQuestion[];
  surroundings?: { neighbourhood: string; items: SurroundingItem[] };
  notes: string;
  source: "heuristic" | "claude";
  model?: string;
  at: string;
}

export interface StudiedSheet {
  id: string;
  file: string;
  origin: "cad" | "pdf" | "image";
  title: string;
  kind: SheetKind;
  /** -3 to 29; 0 is the ground floor. */
  storey: number | null;
  facing: Compass | null;
  /** The model is built from it. */
  use: boolean;
  confidence: number;
  source: "heuristic" | "claude" | "user";
  note?: string;
  sizeM?: [width: number, height: number];
  /** Of a PDF. */
  page?: number;
}

/** Only values that the folder really shows. */
export interface StudiedBuilding {
  storeys?: number;
  /** From the ground floor up. */
  storeyHeights?: number[];
  floorLevels?: number[];
  slabThickness?: number;
  doorHeight?: number;
  windowSill?: number;
  windowHeight?: number;
  roof?: { type?: "flat" | "hip" | "gable"; pitchDeg?: number; overhang?: number; parapet?: number };
  northAngleDeg?: number;
  buildingType?: string;
  locationName?: string;
  finishes?: string;
  /** Where each value came from, for the user. */
  evidence: string[];
}
