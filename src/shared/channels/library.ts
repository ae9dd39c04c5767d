/** A set of texture maps on this machine. */
export interface TextureSet {
  id: string;
  name: string;
  /** Width and height in metres. */
  size?: [number, number];
  libraryKey?: string;
  [more: string]: unknown;
}

export interface LibraryHdri {
  id: string;
  name: string;
  gr?: string;
  time?: "morning" | "noon" | "afternoon" | "sunset" | "overcast" | "night";
  path: string;
  preview?: string;
}

export interface LibraryModel {
  id: string;
  name: string;
  kind: string;
  /** Data URL of its thumbnail. */
  previewData?: string;
  [more: string]: unknown;
}

export interface LibraryCatalog {
  items: Record<string, unknown>[];
  fetchedAt: string;
  offline: boolean;
  message?: string;
}

export type LibrarySummary = Record<string, unknown>;

export type FetchStatus = Record<string, unknown>;
