import type { SheetKind } from "../interpretation/sheetKinds";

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
