/*
 * Builds the table that answers the page's library requests: texture sets, skies, catalogue,
 * installs, folder choices and 3D models. Many entries are the library's own functions passed on
 * as they are. The others join a folder or file dialog of the shell to a setting or a reader, or
 * reshape the result for the page. The whole table goes through `withFileErrors`, and
 * `hasAccountRoute` is handed to `wrap` for the two requests that install a material or read a
 * model.
 */
import type { HdriFile } from "../../shared/channels/records";
import type { LibraryRequests } from "../../shared/channels/requests";
import { wrap } from "../errors/describeError";
import { withFileErrors } from "../errors/fileErrors";
import type { Settings } from "../settings/settings";
import type { Handlers } from "../shell/handlers";
import type { OpenRequest, Shell } from "../shell/shell";
import { catalogueAddress } from "./catalogueAccess";
import { OPEN_HDRI, readHdri } from "./hdri";
import type { Library } from "./library";
import { loadTexture } from "./userTextures";

const PICK_LIBRARY: OpenRequest = {
  title: "Φάκελος βιβλιοθήκης (υλικά PBR, HDRI, 3D μοντέλα — index.json)",
  what: "folder",
  mayCreateFolder: true,
};

const PICK_TEXTURES: OpenRequest = { title: "Φάκελος υφών PBR (ένας υποφάκελος ανά υλικό)", what: "folder" };

/**
 * The sky of a project by its path, else the same one of this library: it may have moved since, and on a colleague's
 * machine it lies elsewhere.
 */
async function readSky(path: string, { holds, bundledHdris }: Library): Promise<HdriFile | null> {
  // Splits at both kinds of slash, since a project may come from another system:
  // "C:\skies\dusk.hdr" and "/skies/dusk.hdr" both give "dusk.hdr".
  const name = path.split(/[\\/]/).at(-1);
  // A function, so that the library's skies are listed only once the path itself has failed. It
  // matches by file name alone and gives null when no sky has that name.
  const fromLibrary = async () => {
    const sky = (await bundledHdris()).find(({ file }) => file === name);
    return sky ? readHdri(sky.path, holds) : null;
  };
  try {
    // A null from the path and an error from it both lead to the library.
    return (await readHdri(path, holds)) ?? (await fromLibrary());
  } catch (error) {
    const sky = await fromLibrary();
    // With no match, the first error goes on, as it tells what went wrong with the path that was
    // asked for.
    if (!sky) throw error;
    return sky;
  }
}

export function libraryHandlers(
  shell: Shell,
  settings: Pick<Settings, "setPrefs">,
  library: Library,
  hasAccountRoute: () => boolean,
): Handlers<LibraryRequests> {
  return withFileErrors<Handlers<LibraryRequests>>({
    "textures:list": library.listTextureSets,
    async "textures:pickFolder"() {
      const [folder = null] = await shell.choosePaths(PICK_TEXTURES);
      // An empty answer from the dialog leaves the stored folder as it was, and the page gets
      // null.
      if (folder) settings.setPrefs({ texturesFolder: folder });
      return folder;
    },
    "textures:getFolder": library.getTexturesFolder,
    "textures:load": loadTexture,

    async "hdri:open"() {
      const [path] = await shell.choosePaths(OPEN_HDRI);
      return path ? readHdri(path, library.holds) : null;
    },
    "hdri:read": (path) => readSky(path, library),

    // Each item is copied with its new `thumb`, so the catalogue object that the library returned
    // keeps the addresses it had.
    async "library:catalog"(force) {
      const catalog = await library.libraryCatalog(force);
      // The page loads these pictures itself.
      const items = catalog.items.map((item) => ({ ...item, thumb: catalogueAddress(item.thumb) }));
      return { ...catalog, items };
    },
    "library:install": wrap(
      (key, resolution) =>
        library.installLibraryMaterial(key, resolution, (text) => shell.push("library:progress", text)),
      hasAccountRoute,
    ),
    "library:installed": library.installedLibraryKeys,
    "library:bundled": library.bundledSummary,
    async "library:pickFolder"() {
      const [folder] = await shell.choosePaths(PICK_LIBRARY);
      // Without a choice `setLibraryFolder` isn't called at all: a null passed to it would clear
      // the user's folder.
      return folder ? library.setLibraryFolder(folder) : null;
    },
    "library:setFolder": library.setLibraryFolder,
    "library:fetchAll": library.startLibraryFetch,
    "library:fetchCancel": library.cancelLibraryFetch,
    "library:fetchStatus": library.libraryFetchStatus,
    "library:diskFree": library.libraryDiskFree,
    "library:hdris": library.bundledHdris,
    "library:models": library.bundledModels,
    "library:model": wrap(library.readBundledModel, hasAccountRoute),
  });
}
