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
  /** How many of these could have been read: the others filled the places that there are. */
  unread?: number;
}

const EXTENSIONS: Record<FolderFileKind, readonly string[]> = {
  cad: ["dxf", "dwg"],
  model: ["ifc", "obj", "glb", "gltf"],
  image: ["jpg", "jpeg", "png", "webp", "bmp", "gif"],
  text: ["txt", "md", "csv"],
  pdf: ["pdf"],
};

/** What a project folder may hold, by extension. */
export const KIND_OF: ReadonlyMap<string, FolderFileKind> = new Map(
  Object.entries(EXTENSIONS).flatMap(([kind, list]) => list.map((extension) => [extension, kind as FolderFileKind])),
);

/** Copies, older states and what isn't the user's own. An accented "αρχείο" is a folder like any other. */
export const SKIPPED_FOLDERS = /^(\.|node_modules$|__macosx$|backup$|bak$|old$|αρχειο$|παλι)/i;
export const HIDDEN_FILES = /^(\.|~\$)/;
/** Folders within folders. */
export const MAX_DEPTH = 4;

/** For who chooses a model where drawings are asked for. */
export const whereModelsOpen = (name: string): string =>
  `Το «${name}» είναι μοντέλο τριών διαστάσεων: άνοιξέ το στην Εισαγωγή, με το «Μοντέλο IFC / OBJ / GLB…».`;
