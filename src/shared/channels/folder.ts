export type FolderFileKind = "cad" | "model" | "image" | "text" | "pdf";

/** One file of a project folder; `error` says why its content is absent or partial. */
export interface FolderFile {
  path: string;
  name: string;
  /** Relative to the chosen folder. */
  rel: string;
  /** Lower case, without the dot. */
  ext: string;
  size: number;
  kind: FolderFileKind;
  text?: string;
  note?: string;
  /** Base64. */
  data?: string;
  dataUrl?: string;
  mtl?: string;
  error?: string;
}

export interface FolderRead {
  root: string;
  files: FolderFile[];
  skipped: number;
}
