/** Material of an outside catalogue. All of them are free (CC0). */
export interface LibraryMaterial {
  /** "<source>:<id>": by it scenes, the assistant and installed sets name the material. */
  key: string;
  source: LibrarySource;
  id: string;
  name: string;
  category: string;
  tags: string[];
  /** Address of its picture. */
  thumb: string;
  /** Width and height of one tile, metres. */
  size: [number, number];
  maps: MapRole[];
  /** Popularity, higher first. */
  rank: number;
}

export type LibrarySource = "ambientcg" | "polyhaven";

export const SOURCE_NAMES: Readonly<Record<LibrarySource, string>> = {
  ambientcg: "ambientCG",
  polyhaven: "Poly Haven",
};

export const MAP_ROLES = ["color", "normal", "roughness", "displacement", "ao", "metalness"] as const;
export type MapRole = (typeof MAP_ROLES)[number];

export type Resolution = "1K" | "2K" | "4K";

/** Whether a set will do where a resolution is asked for. One that tells none is the user's own. */
export function isSharpEnough(has: string | undefined, asked: string | undefined): boolean {
  const [own, wanted] = [has, asked].map((resolution) => Number.parseInt(resolution ?? "", 10));
  return !(own < wanted);
}

/** All are in the public domain. */
export const LIBRARY_LICENSE = "CC0 1.0";

/** The part of a key behind its source; a second ":" ends it. */
export const idOfKey = (key: string): string => key.split(":")[1] ?? "";

/** Becomes the name of a folder: it may not lead out of the library. */
export const isAssetId = (id: string): boolean => /^[\w.-]+$/.test(id) && !id.includes("..") && id !== ".";

/** Null for a key that no catalogue can have given. */
export function readLibraryKey(key: string): { source: LibrarySource; id: string } | null {
  const [source, id = "", ...more] = key.split(":");
  if (!isSource(source) || !isAssetId(id) || more.length > 0) return null;
  return { source, id };
}

const isSource = (source: string): source is LibrarySource => Object.hasOwn(SOURCE_NAMES, source);
