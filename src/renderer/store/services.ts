import type { SceneSetup } from "../../shared/scene/setup";

/** What the actions ask of subsystems that stand above the store. Each of them puts its own work in with `provide`. */
export interface StoreServices {
  /** The id of the texture set on this machine that serves a library key. */
  textureSetFor(key: string): string | undefined;
  /** Names the installed texture set of every slot and room floor with a library key; `missing` are keys without one. */
  resolveLibraryRefs(setup: SceneSetup): { setup: SceneSetup; missing: string[] };
  /** Never rejects. */
  installMissingLibrary(keys: string[]): Promise<void>;
  /** The setup with its sun at the brightest spot of its sky image; unchanged when that can't be found. */
  syncSunWithHdri(setup: SceneSetup): Promise<SceneSetup>;
}

export const services: StoreServices = {
  textureSetFor: () => undefined,
  resolveLibraryRefs: (setup) => ({ setup, missing: [] }),
  installMissingLibrary: async () => {},
  syncSunWithHdri: async (setup) => setup,
};

export const provide = (own: Partial<StoreServices>): void => {
  Object.assign(services, own);
};
