import { join } from "node:path";
import type { CatalogResult } from "../../shared/channels/library";
import { BUNDLED_LIBRARY } from "../../shared/library/bundledLibrary";
import type { LibraryMaterial, LibrarySource } from "../../shared/library/libraryMaterial";
import { messageOf } from "../../shared/text/messageOf";
import { writeAtomic } from "../files/writeAtomic";
import { readRecord } from "./jsonFile";
import type { LibraryRoots, Snapshot } from "./libraryRoots";
import { fetchAmbientCG, fetchPolyHaven } from "./onlineCatalogues";

const CACHE_DAYS = 7;
const DAY_MS = 86_400_000;
/** A list this short is what is left of a failure. */
const TOO_FEW = 100;

export type Catalogue = ReturnType<typeof openCatalogue>;

/** Everything that the outside catalogues offer, kept for a week. */
export function openCatalogue(userData: string, roots: Pick<LibraryRoots, "bundledCatalog">) {
  const file = join(userData, "material-catalog.json");
  const readCache = async (): Promise<Snapshot | null> => {
    const cache = (await readRecord(file)) as Partial<Snapshot> | null;
    return Array.isArray(cache?.items) ? { fetchedAt: String(cache.fetchedAt), items: cache.items } : null;
  };
  const isTrusted = ({ items }: Snapshot) => items.length > TOO_FEW;
  const isFresh = ({ fetchedAt }: Snapshot) => Date.now() - Date.parse(fetchedAt) < CACHE_DAYS * DAY_MS;

  /** Reads the catalogues again when the list is old, or when it is asked for. Never rejects for want of a network. */
  const libraryCatalog = async (force = false): Promise<CatalogResult> => {
    const cache = await readCache();
    if (!force && cache && isTrusted(cache) && isFresh(cache)) return { ...cache, offline: false };

    const snapshot = await roots.bundledCatalog();
    const { items, errors, offline } = await readCatalogues([cache?.items, snapshot?.items]);
    const fetchedAt = new Date().toISOString();
    if (!offline) await writeAtomic(file, JSON.stringify({ fetchedAt, items })).catch(() => {});
    const message = errors.join(" · ") + (offline && snapshot ? shownInstead(snapshot) : "");
    return {
      items,
      fetchedAt: offline ? (snapshot?.fetchedAt ?? null) : fetchedAt,
      offline,
      ...(message && { message }),
    };
  };

  let isRefreshing = false;
  const refreshBehind = async () => {
    if (isRefreshing) return;
    isRefreshing = true;
    await libraryCatalog(true).catch(() => {});
    isRefreshing = false;
  };

  return {
    libraryCatalog,
    /** What is known now, without waiting for the network. */
    async libraryCatalogQuick(): Promise<readonly LibraryMaterial[]> {
      const cache = await readCache();
      const isUsable = cache !== null && isTrusted(cache);
      if (!isUsable || !isFresh(cache)) void refreshBehind();
      return isUsable ? cache.items : ((await roots.bundledCatalog())?.items ?? BUNDLED_LIBRARY);
    },
  };
}

const shownInstead = ({ fetchedAt }: Snapshot): string =>
  ` — εμφανίζεται ο ενσωματωμένος κατάλογος (${new Date(fetchedAt).toLocaleDateString("el-GR")})`;

/**
 * Both catalogues. What doesn't answer is taken from the first of the older lists that knows anything of it, else from
 * the list that comes with the application.
 */
export async function readCatalogues(
  older: readonly (readonly LibraryMaterial[] | undefined)[],
): Promise<{ items: LibraryMaterial[]; errors: string[]; offline: boolean }> {
  const errors: string[] = [];
  const readOr = async (source: LibrarySource, name: string, read: () => Promise<LibraryMaterial[]>) => {
    try {
      return await read();
    } catch (error) {
      errors.push(`${name}: ${messageOf(error).replace(/\.$/, "")}`);
      const lists = [...older, BUNDLED_LIBRARY].map((list) => (list ?? []).filter((item) => item.source === source));
      return lists.find(({ length }) => length > 0) ?? [];
    }
  };
  const lists = await Promise.all([
    readOr("ambientcg", "ambientCG", fetchAmbientCG),
    readOr("polyhaven", "Poly Haven", fetchPolyHaven),
  ]);
  return { items: lists.flat(), errors, offline: errors.length === lists.length };
}
