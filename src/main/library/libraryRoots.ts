import { mkdir, statfs } from "node:fs/promises";
import { join, resolve, sep } from "node:path";
import type { DiskFree } from "../../shared/channels/library";
import { isText, recordOf, sound } from "../../shared/checks";
import {
  EMPTY_INDEX,
  type LibraryIndex,
  type MaterialRecord,
  type ModelRecord,
  type SkyRecord,
} from "../../shared/library/libraryIndex";
import type { LibraryMaterial } from "../../shared/library/libraryMaterial";
import type { Settings } from "../settings/settings";
import type { Shell } from "../shell/shell";
import { readRecord, stampOf } from "./jsonFile";

export interface Root {
  /** The user's folder, or what came with the installation. */
  kind: "folder" | "installer";
  root: string;
}

export interface Snapshot {
  /** ISO time. */
  fetchedAt: string;
  items: LibraryMaterial[];
}

export type LibraryRoots = ReturnType<typeof openLibraryRoots>;

/** The folders that hold the library on this machine. */
export function openLibraryRoots(
  { userData, resources }: Pick<Shell, "userData" | "resources">,
  settings: Pick<Settings, "getPrefs" | "setPrefs">,
  env = process.env,
) {
  const libraryFolder = (): string =>
    settings.getPrefs().libraryFolder || env.TIRVA_LIBRARY_FOLDER || join(userData, "library");
  const installerLibraryRoot = (): string =>
    env.TIRVA_LIBRARY_DIR || join(resources ?? resolve("resources"), "library");

  const ensureLibraryFolder = async (): Promise<string> => {
    await mkdir(libraryFolder(), { recursive: true });
    return libraryFolder();
  };

  return {
    /** The user's: downloads go there. */
    libraryFolder,
    ensureLibraryFolder,
    installerLibraryRoot,

    /** Those that hold a library; where both have the same thing, the first one's is taken. */
    async libraryRoots(): Promise<Root[]> {
      const roots: Root[] = [{ kind: "folder", root: libraryFolder() }];
      if (resolve(installerLibraryRoot()) !== resolve(libraryFolder())) {
        roots.push({ kind: "installer", root: installerLibraryRoot() });
      }
      const stamps = await Promise.all(roots.map(({ root }) => stampOf(join(root, "index.json"))));
      return roots.filter((_, at) => stamps[at] !== null);
    },

    /** The newest list of the catalogues that lies in one of the folders. */
    async bundledCatalog(): Promise<Snapshot | null> {
      const files = [libraryFolder(), installerLibraryRoot()].map((root) => readRecord(join(root, "catalog.json")));
      const snapshots = (await Promise.all(files)).filter(isSnapshot);
      return snapshots.reduce<Snapshot | null>(
        (newest, one) => (newest && newest.fetchedAt >= one.fetchedAt ? newest : one),
        null,
      );
    },

    /** Without a path the folder is the application's own again. */
    setLibraryFolder(path: string | null): string {
      settings.setPrefs({ libraryFolder: path });
      return libraryFolder();
    },

    async libraryDiskFree(): Promise<DiskFree> {
      const folder = libraryFolder();
      try {
        const { bavail, blocks, bsize } = await statfs(await ensureLibraryFolder());
        return { folder, free: bavail * bsize, total: blocks * bsize };
      } catch {
        return { folder, free: null, total: null };
      }
    },

    /** Whether a path leads to something of the library, by its words alone: nothing is asked of the disk. */
    holds: (path: string): boolean => [libraryFolder(), installerLibraryRoot()].some((root) => isInside(root, path)),
  };
}

export const isInside = (folder: string, path: string): boolean => resolve(path).startsWith(resolve(folder) + sep);

const isSnapshot = (record: Record<string, unknown> | null): record is Record<string, unknown> & Snapshot =>
  Array.isArray(record?.items) && record.items.length > 0;

const isMaterial = recordOf<MaterialRecord>({ id: isText });
const isSky = recordOf<SkyRecord>({ id: isText, file: isText });
const isModel = recordOf<ModelRecord>({ id: isText, file: isText });

/** Empty where there is none that can be read. It may come out of a stranger's package. */
export async function readRootIndex(root: string): Promise<LibraryIndex> {
  const index = await readRecord(join(root, "index.json"));
  if (!index) return { ...EMPTY_INDEX, materials: [], hdris: [], models: [] };
  const { materials, hdris, models } = index;
  return {
    ...EMPTY_INDEX,
    ...index,
    materials: sound(materials, isMaterial),
    hdris: sound(hdris, isSky),
    models: sound(models, isModel),
  };
}
