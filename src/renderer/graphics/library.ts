import { Group, type Object3D, type Texture } from "three";

/**
 * What a scene asks of the material library, at once and without waiting: only what was loaded before counts. The
 * library puts its own answers in; without it there are no texture sets and no models.
 */
export interface SceneLibrary {
  // Before a scene is built. What can't be loaded is passed over.
  preloadTextureSets(ids: readonly string[]): Promise<void>;
  preloadModelsForKinds(kinds: readonly string[]): Promise<void>;
  preloadModelsByIds(ids: readonly string[]): Promise<void>;

  getTextureSet(id: string): LoadedTextureSet | null;
  getModelById(id: string): LibraryModel | null;
  /** One of the models of a furniture kind, always the same for a seed. */
  getModel(kind: string, seed: string): LibraryModel | null;
  /** A copy fitted to a footprint of length and depth, standing on z = 0; metres. */
  instantiateModel(model: LibraryModel, length: number, depth: number, maxHeight?: number): Group;
}

/** Maps that repeat; those without colours hold linear values. */
export interface LoadedTextureSet {
  map: Texture;
  normalMap?: Texture;
  roughnessMap?: Texture;
  aoMap?: Texture;
  displacementMap?: Texture;
  metalnessMap?: Texture;
  /** Real width and height of one image, metres. */
  size?: [number, number];
}

export interface LibraryModel {
  id: string;
  kind: string;
  object: Object3D;
}

export const library: SceneLibrary = {
  preloadTextureSets: async () => {},
  preloadModelsForKinds: async () => {},
  preloadModelsByIds: async () => {},
  getTextureSet: () => null,
  getModelById: () => null,
  getModel: () => null,
  instantiateModel: () => new Group(),
};
