/*
 * Merges the user's texture sets with the library's and fetches single materials into the user's
 * folder. An install first looks for a set that is here and sharp enough, then fetches the maps
 * into memory, writes them together with a set.json, and lists again to answer the set as the
 * scanner sees it. The folder comes from the preferences, which are read anew at each use, so a
 * changed folder counts at once.
 */
import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import type { TextureSet } from "../../shared/channels/library";
import { BUNDLED_LIBRARY } from "../../shared/library/bundledLibrary";
import { categoryOf } from "../../shared/library/categories";
import { isSharpEnough, type Resolution, readLibraryKey } from "../../shared/library/libraryMaterial";
import { describeFileError } from "../errors/fileErrors";
import { inTurn } from "../files/inTurn";
import type { Settings } from "../settings/settings";
import type { Catalogue } from "./catalogCache";
import type { LibraryAssets } from "./libraryAssets";
import { fetchMaps, setRecord, writeFolder } from "./materialFiles";
import { listUserTextureSets, sortedByName } from "./userTextures";

/** The user's own texture sets, with those of the library beside them. */
export function openTextureFolder(
  userData: string,
  settings: Pick<Settings, "getPrefs" | "setPrefs">,
  { bundledTextureSets }: Pick<LibraryAssets, "bundledTextureSets">,
  { libraryCatalog }: Pick<Catalogue, "libraryCatalog">,
) {
  const getTexturesFolder = (): string => settings.getPrefs().texturesFolder ?? "";

  /** Of the user's sets and the library's, the sharper one of each. */
  const listTextureSets = async (): Promise<TextureSet[]> => {
    const [own, library] = await Promise.all([listUserTextureSets(getTexturesFolder()), bundledTextureSets()]);
    const sets = new Map(own.map((set) => [set.id, set]));
    for (const set of library) {
      // Both may hold the same id. The user's set stays unless it is not sharp enough for the
      // library's resolution, so a 4K set of the user's hides a 2K one of the library.
      const other = sets.get(set.id);
      if (!other || !isSharpEnough(other.resolution, set.resolution)) sets.set(set.id, set);
    }
    return sortedByName([...sets.values()]);
  };

  const ensureTexturesFolder = async (): Promise<string> => {
    const folder = getTexturesFolder() || join(userData, "textures");
    // The folder is made before the preference is stored, so a path that can't be created is not
    // remembered.
    await mkdir(folder, { recursive: true });
    if (!getTexturesFolder()) settings.setPrefs({ texturesFolder: folder });
    return folder;
  };

  const install = async (
    key: string,
    resolution: Resolution,
    onProgress: (text: string) => void,
  ): Promise<TextureSet> => {
    const asked = readLibraryKey(key);
    // Refused before the catalogue is asked, since the id later becomes a folder name.
    if (!asked) throw new Error(`άκυρο κλειδί υλικού: ${key}`);
    const { source, id } = asked;
    const here = (await listTextureSets()).find((set) => set.libraryKey === key || (set.bundled && set.id === id));
    if (here && isSharpEnough(here.resolution, resolution)) return here;

    // A catalogue that fails doesn't stop the install: the bundled list stands in for it.
    const { items } = await libraryCatalog().catch(() => ({ items: BUNDLED_LIBRARY }));
    // The catalogue's record comes first and wins over the bundled one. With neither, the defaults
    // below apply: the id as name, a category derived from the id, and size [1, 1].
    const told = [...items, ...BUNDLED_LIBRARY].find((item) => item.key === key);
    onProgress(source === "ambientcg" ? `Λήψη ${id} (${resolution})…` : `Λήψη ${id} από Poly Haven…`);
    const maps = await named(id, fetchMaps(source, id, resolution));
    // Checked before anything is written, because a set without a color map would not be listed.
    if (!maps.has("color.jpg") && !maps.has("color.png")) throw new Error(withoutColor(source, id));
    const { name = id, category = categoryOf(id), size = [1, 1] } = told ?? {};
    const record = { ...setRecord({ source, id, key, name, category, size }, resolution), installedAt: new Date() };
    const files = new Map<string, Uint8Array | string>([...maps, ["set.json", JSON.stringify(record, null, 1)]]);
    await named(id, writeFolder(join(await ensureTexturesFolder(), id), files));
    const set = (await listTextureSets()).find((one) => one.id === id);
    if (!set) throw new Error("Το σετ αποθηκεύτηκε αλλά δεν αναγνωρίστηκε από τον σαρωτή υφών.");
    return set;
  };

  return {
    getTexturesFolder,
    listTextureSets,
    /** Gets one material and answers its set; one that is here already, sharp enough, is answered at once. */
    installLibraryMaterial: (
      key: string,
      resolution: Resolution = "2K",
      onProgress: (text: string) => void = () => {},
    ) => inTurn(`install ${key}`, () => install(key, resolution, onProgress)),
    /** The id of the set on this machine for each library key. */
    async installedLibraryKeys(): Promise<Record<string, string>> {
      const sets = await listTextureSets();
      return Object.fromEntries(sets.flatMap(({ id, libraryKey }) => (libraryKey ? [[libraryKey, id]] : [])));
    },
  };
}

const withoutColor = (source: string, id: string): string =>
  source === "ambientcg" ? `Το πακέτο ${id} δεν περιείχε χάρτη χρώματος.` : `Δεν βρέθηκε χάρτης χρώματος για ${id}.`;

/** Whatever went wrong: the user reads of which material. */
const named = <Result>(id: string, work: Promise<Result>): Promise<Result> =>
  work.catch((error: unknown) => {
    // The id goes in front, as in "Rock058: …", and describeFileError words the rest.
    throw new Error(`${id}: ${describeFileError(error)}`);
  });
