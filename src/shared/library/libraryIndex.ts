import type { MapRole } from "./libraryMaterial";

export type SkyTime = "morning" | "noon" | "afternoon" | "sunset" | "overcast" | "night";

/** One installed set of texture maps, as `index.json` and its own `set.json` tell of it. */
export interface MaterialRecord {
  id: string;
  key: string;
  name: string;
  category: string;
  source: string;
  /** Metres. */
  size: [number, number];
  resolution: string;
  maps: MapRole[];
  license: string;
  url: string;
  [more: string]: unknown;
}

export interface SkyRecord {
  id: string;
  name: string;
  /** Greek label, of curated skies. */
  gr?: string;
  time?: SkyTime;
  /** File names beside each other. */
  file: string;
  preview: string;
  resolution: string;
  license: string;
  url: string;
}

export interface ModelRecord {
  id: string;
  name: string;
  /** Of furniture. */
  kind: string;
  file: string;
  preview: string;
  bytes: number;
  license: string;
  url: string;
}

/** What a library folder holds; its `index.json`. Keys of later versions are kept. */
export interface LibraryIndex {
  version: number;
  /** ISO time of the last change, "" before the first. */
  builtAt: string;
  materials: MaterialRecord[];
  hdris: SkyRecord[];
  models: ModelRecord[];
  [more: string]: unknown;
}

export const EMPTY_INDEX: Readonly<LibraryIndex> = { version: 1, builtAt: "", materials: [], hdris: [], models: [] };
