/*
 * Turns a list of extensions for each kind of file into a map that gives the kind of an extension.
 */
import type { FolderFileKind } from "../../shared/channels/folder";

/**
 * Without a dot; an extension listed twice would get the later kind.
 */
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
