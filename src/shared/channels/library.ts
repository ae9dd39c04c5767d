import type { FetchOptions } from "../library/downloadSelection";
import type { ModelRecord, SkyRecord } from "../library/libraryIndex";
import type { LibraryMaterial } from "../library/libraryMaterial";

/** A set of texture maps on this machine; the maps are paths. */
export interface TextureSet {
  id: string;
  name: string;
  folder: string;
  color: string;
  normal?: string;
  roughness?: string;
  ao?: string;
  displacement?: string;
  metalness?: string;
  /** Data URL of a small picture. */
  preview?: string;
  /** Width and height of one tile, metres. */
  size?: [number, number];
  /** The catalogue's material that it was made from. */
  libraryKey?: string;
  /** "1K" and so on, of what came from a catalogue. */
  resolution?: string;
  source?: string;
  category?: string;
  license?: string;
  url?: string;
  /** It lies in a library folder, not among the user's own sets. */
  bundled?: true;
}

export interface LibraryHdri extends SkyRecord {
  path: string;
  /** Data URL of its picture. */
  previewData?: string;
}

export interface LibraryModel extends ModelRecord {
  path: string;
  previewData?: string;
}

export interface CatalogResult {
  items: LibraryMaterial[];
  /** ISO time; null for the list that comes with the application. */
  fetchedAt: string | null;
  /** Neither catalogue answered. */
  offline: boolean;
  message?: string;
}

interface Counts {
  materials: number;
  hdris: number;
  models: number;
}

export interface LibraryRoot extends Counts {
  /** The user's folder, or what came with the installation. */
  kind: "folder" | "installer";
  root: string;
  builtAt: string;
}

export interface LibrarySummary extends Counts {
  builtAt: string;
  /** Of the installation. */
  root: string;
  /** Materials that can be searched without a connection. */
  catalog: number;
  /** Where something is taken from two roots, the first wins. */
  roots: LibraryRoot[];
  /** The user's. */
  folder: string;
  folderExists: boolean;
}

export interface FetchProgress {
  phase: "catalog" | "materials" | "hdri" | "models" | "done" | "cancelled";
  done: number;
  total: number;
  /** The item that was finished last. */
  current?: string;
  /** Written by this download. */
  bytes: number;
  failed: string[];
  message?: string;
  /** What the library holds so far. */
  index: Counts;
}

export interface FetchStatus {
  running: boolean;
  /** The user has ended it; what is on its way still arrives. */
  stopping?: boolean;
  startedAt: string | null;
  finishedAt: string | null;
  progress: FetchProgress | null;
  error: string | null;
  folder: string;
  folderBytes: number;
  options: Partial<FetchOptions> | null;
}

export interface DiskFree {
  folder: string;
  /** Bytes; null when the system can't tell. */
  free: number | null;
  total: number | null;
}
