/*
 * Reads the library folders' indexes and answers the sets, skies and models whose files are really
 * there. The roots' order decides between records of the same id, as the first usable one wins.
 * Lists are filtered by files before twins are dropped, so a record without its file doesn't hide
 * a good one in a later root. Texture sets are remembered per root until a stamp changes, while
 * skies and models are looked up at each call.
 */
import { readdir } from "node:fs/promises";
import { join } from "node:path";
import type { LibraryHdri, LibraryModel, LibrarySummary, TextureSet } from "../../shared/channels/library";
import type { LibraryIndex, MaterialRecord } from "../../shared/library/libraryIndex";
import { isAssetId, MAP_ROLES } from "../../shared/library/libraryMaterial";
import { readPlain } from "../files/readPlain";
import { stampOf } from "./jsonFile";
import { type LibraryRoots, readRootIndex } from "./libraryRoots";
import { pool } from "./pool";
import { previewOf } from "./previews";
import { tileSize } from "./tileSize";

/** Files that are opened at the same time. */
const AT_ONCE = 32;

export type LibraryAssets = ReturnType<typeof openLibraryAssets>;

/** What the library folders hold. Whatever is damaged or missing is left out. */
export function openLibraryAssets(roots: LibraryRoots) {
  // Read anew at each call, so a root that was moved or added counts the next time.
  const rootIndexes = async () => {
    const all = await roots.libraryRoots();
    return Promise.all(all.map(async ({ kind, root }) => ({ kind, root, index: await readRootIndex(root) })));
  };
  const bundledModels = async (): Promise<LibraryModel[]> =>
    firstOfEach((await rootIndexes()).map(({ root, index }) => filesOf(join(root, "models"), index.models)));

  return {
    bundledTextureSets: async (): Promise<TextureSet[]> =>
      firstOfEach((await rootIndexes()).map(({ root, index }) => setsOf(root, index.materials))),

    bundledHdris: async (): Promise<LibraryHdri[]> =>
      firstOfEach((await rootIndexes()).map(({ root, index }) => filesOf(join(root, "hdri"), index.hdris))),

    bundledModels,

    /** Base64 GLB. */
    async readBundledModel(id: string): Promise<string> {
      const model = (await bundledModels()).find((one) => one.id === id);
      // An unknown id, a file that can't be read and an empty file all lead to the same error
      // below.
      const bytes = model && (await readPlain(model.path, "base64").catch(() => null));
      if (!bytes) throw new Error(`Το μοντέλο «${id}» δεν υπάρχει στη βιβλιοθήκη.`);
      return bytes;
    },

    async bundledSummary(): Promise<LibrarySummary> {
      const [indexes, snapshot] = await Promise.all([rootIndexes(), roots.bundledCatalog()]);
      // Merged from the index records alone, without looking at files, so these counts can be
      // higher than the lists.
      const all = merged(indexes.map(({ index }) => index));
      const folder = roots.libraryFolder();
      return {
        ...countsOf(all),
        builtAt: all.builtAt,
        root: roots.installerLibraryRoot(),
        catalog: snapshot?.items.length ?? 0,
        roots: indexes.map(({ kind, root, index }) => ({ kind, root, ...countsOf(index), builtAt: index.builtAt })),
        folder,
        folderExists: indexes.some(({ kind }) => kind === "folder"),
      };
    },
  };
}

type Lists = Pick<LibraryIndex, "builtAt" | "materials" | "hdris" | "models">;

export const countsOf = ({ materials, hdris, models }: Lists) => ({
  materials: materials.length,
  hdris: hdris.length,
  models: models.length,
});

/**
 * The latest builtAt is found by sorting as text, which needs dates written year first. Without
 * indexes it is empty.
 */
const merged = (indexes: readonly Lists[]): Lists => ({
  builtAt:
    indexes
      .map(({ builtAt }) => builtAt)
      .sort()
      .at(-1) ?? "",
  materials: withoutTwins(indexes.flatMap(({ materials }) => materials)),
  hdris: withoutTwins(indexes.flatMap(({ hdris }) => hdris)),
  models: withoutTwins(indexes.flatMap(({ models }) => models)),
});

/**
 * The first item of an id stays, and the order is kept. Callers must therefore pass the items of
 * the preferred root first.
 */
function withoutTwins<Item extends { id: string }>(items: readonly Item[]): Item[] {
  const taken = new Map<string, Item>();
  for (const item of items) if (!taken.has(item.id)) taken.set(item.id, item);
  return [...taken.values()];
}

const firstOfEach = async <Item extends { id: string }>(lists: readonly Promise<Item[]>[]): Promise<Item[]> =>
  withoutTwins((await Promise.all(lists)).flat());

/** The records whose files are there, with their pictures. A record may come from a stranger's package. */
async function filesOf<Item extends { file: string; preview: string }>(
  folder: string,
  items: readonly Item[],
): Promise<(Item & { path: string; previewData?: string })[]> {
  // One listing of the folder serves all its records. It holds bare names, so a record's file such
  // as "../index.json" matches nothing and can't lead out of the folder. A folder that can't be
  // read counts as empty.
  const names = new Set(await readdir(folder).catch(() => []));
  const found = items.filter(({ file }) => names.has(file));
  return Promise.all(
    found.map(async (item) => {
      // The picture is optional: without one the item is still listed, just without previewData.
      const picture = names.has(item.preview) && (await previewOf(join(folder, item.preview)));
      return { ...item, path: join(folder, item.file), ...(picture && { previewData: picture }) };
    }),
  );
}

const listed = new Map<string, { stamp: string; sets: TextureSet[] }>();

/** Thousands of folders are only looked through again when a set has come or gone. */
async function setsOf(root: string, records: readonly MaterialRecord[]): Promise<TextureSet[]> {
  const folder = join(root, "materials");
  // Made of the index and the materials folder, which changes when a set's folder is added or
  // removed. A file changed inside an existing set's folder doesn't show here by itself; the index
  // has to change too.
  const stamp = `${await stampOf(join(root, "index.json"))} ${await stampOf(folder)}`;
  const last = listed.get(root);
  // The remembered array itself is answered, so callers must not change it.
  if (last?.stamp === stamp) return last.sets;

  const sets: (TextureSet | null)[] = [];
  await pool(records, AT_ONCE, async (record, at) => {
    // Stored by position, so the sets keep the index's order whichever finishes first. The id is
    // checked because it becomes part of a path.
    sets[at] = isAssetId(record.id) ? await setOf(folder, record) : null;
  });
  const found = sets.filter((set) => set !== null);
  listed.set(root, { stamp, sets: found });
  return found;
}

async function setOf(materials: string, record: MaterialRecord): Promise<TextureSet | null> {
  const { id, name = id, key, source, category, license, url, resolution } = record;
  const folder = join(materials, id);
  const names = new Set(await readdir(folder).catch(() => []));
  const maps = MAP_ROLES.flatMap((role) => {
    // For a role with several files, jpg goes before png and png before jpeg. With color.png
    // alone, the color role gets that file.
    const file = ["jpg", "png", "jpeg"].map((ending) => `${role}.${ending}`).find((name) => names.has(name));
    return file ? [[role, join(folder, file)]] : [];
  });
  const { color, ...others }: Record<string, string> = Object.fromEntries(maps);
  // Color is the one map a set can't do without; the other roles are left out when their files are
  // missing.
  if (!color) return null;
  const preview = names.has("preview.jpg") ? await previewOf(join(folder, "preview.jpg")) : undefined;
  const told = { size: tileSize(record.size), libraryKey: key, source, category, license, url, resolution };
  return { id, name, folder, color, ...others, preview, ...told, bundled: true };
}
