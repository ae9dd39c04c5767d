import { LinearSRGBColorSpace, RepeatWrapping, SRGBColorSpace, Texture } from "three";
import type { TextureSet } from "../../shared/channels/library";
import { editionOf, knownTextureSets, refreshTextureSets, useLibraryLists } from "./libraryLists";

/** Maps that repeat; those without colours hold linear values. */
export interface LoadedTextureSet {
  map: Texture;
  normalMap?: Texture | null;
  roughnessMap?: Texture | null;
  aoMap?: Texture | null;
  displacementMap?: Texture | null;
  metalnessMap?: Texture | null;
  /** Real width and height of one image, metres. */
  size?: [number, number];
}

/** By id. */
const loaded = new Map<string, { edition: string; maps: LoadedTextureSet }>();
const loading = new Map<string, Promise<void>>();

export const getTextureSet = (id: string): LoadedTextureSet | null => loaded.get(id)?.maps ?? null;

/** Loads what a scene is about to be dressed in. A set that can't be loaded is passed over, and tried again next time. */
export async function preloadTextureSets(ids: readonly string[]): Promise<void> {
  if (ids.length === 0) return;
  if (useLibraryLists.getState().sets === null) await refreshTextureSets();
  const known = new Map(knownTextureSets().map((set) => [set.id, set]));
  await Promise.all(
    [...new Set(ids)].map((id) => {
      const set = known.get(id);
      if (!set?.color || loaded.get(id)?.edition === editionOf(set)) return undefined;
      const load = loading.get(id) ?? loadSet(set).finally(() => loading.delete(id));
      loading.set(id, load);
      return load;
    }),
  );
}

/** Relief and shine show less than colours do. */
const FINE = 2048;
const COARSE = 1024;

async function loadSet(set: TextureSet): Promise<void> {
  const { id, color, size, ...paths } = set;
  const linear = (path: string | undefined, side: number) => (path ? loadTexture(path, false, side) : null);
  try {
    const [map, normalMap, roughnessMap, aoMap, displacementMap, metalnessMap] = await Promise.all([
      loadTexture(color, true),
      linear(paths.normal, FINE),
      linear(paths.roughness, FINE),
      linear(paths.ao, FINE),
      linear(paths.displacement, COARSE),
      linear(paths.metalness, COARSE),
    ]);
    const maps = { map, normalMap, roughnessMap, aoMap, displacementMap, metalnessMap, size };
    loaded.set(id, { edition: editionOf(set), maps });
  } catch {
    // The scene draws its surface by formula.
  }
}

/** An image of this machine, its longer side no longer than `maxSize` pixels. */
export async function loadTexture(path: string, srgb: boolean, maxSize = FINE): Promise<Texture> {
  const image = new Image();
  image.src = await window.tirva.textures.load(path, maxSize);
  await image.decode();
  const texture = new Texture(image);
  texture.wrapS = RepeatWrapping;
  texture.wrapT = RepeatWrapping;
  texture.anisotropy = 16;
  texture.colorSpace = srgb ? SRGBColorSpace : LinearSRGBColorSpace;
  texture.needsUpdate = true;
  return texture;
}
