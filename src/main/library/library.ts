/*
 * Puts the parts of the library together into one object of functions. The order matters: the
 * roots come first, since assets, catalogue and download work from them, and the texture folder
 * needs both assets and catalogue. The download reports through the shell's push.
 */
import { hdrisForPrompt, libraryForPromptMarked } from "../../shared/library/libraryPrompt";
import type { SceneLibrary } from "../ai/scenePatch";
import type { Settings } from "../settings/settings";
import type { Shell } from "../shell/shell";
import { openCatalogue } from "./catalogCache";
import { openTextureFolder } from "./installMaterial";
import { openLibraryAssets } from "./libraryAssets";
import { openLibraryDownload } from "./libraryDownload";
import { openLibraryRoots } from "./libraryRoots";

export type Library = ReturnType<typeof openLibrary>;

/** Scanned surfaces, photographed skies and furniture: those on this machine, and all that could be fetched. */
export function openLibrary(shell: Pick<Shell, "userData" | "resources" | "push">, settings: Settings) {
  const roots = openLibraryRoots(shell, settings);
  const assets = openLibraryAssets(roots);
  const catalogue = openCatalogue(shell.userData, roots);
  const textures = openTextureFolder(shell.userData, settings, assets, catalogue);
  const download = openLibraryDownload(roots, (status) => shell.push("library:fetchProgress", status));

  // The parts are laid flat into one object, so their function names must differ: a later part
  // would silently replace an earlier one's.
  return {
    ...roots,
    ...assets,
    ...catalogue,
    ...textures,
    ...download,
    /** What the assistant may choose from. */
    async forAssistant(): Promise<SceneLibrary> {
      const [items, textureSets, skies] = await Promise.all([
        catalogue.libraryCatalogQuick(),
        textures.listTextureSets(),
        assets.bundledHdris(),
      ]);
      // Library keys of the sets on this machine; a set without a key adds nothing. They let the
      // prompt's lines mark what is already here.
      const local = new Set(textureSets.flatMap(({ libraryKey }) => libraryKey ?? []));
      const lines = libraryForPromptMarked(items, local);
      return { materials: { count: items.length, lines }, skyList: hdrisForPrompt(skies), skies, textureSets };
    },
  };
}
