import type { Stats } from "node:fs";
import { readdir, realpath, stat } from "node:fs/promises";
import { join } from "node:path";
import { type FolderFileKind, HIDDEN_FILES, KIND_OF, MAX_DEPTH, SKIPPED_FOLDERS } from "../../shared/channels/folder";
import { extensionOf } from "../files/extensionOf";
import { isBelow } from "../files/isBelow";
import { isWhatItSays } from "./isWhatItSays";

/** No folder is entered once more than this are listed. Photographs don't count: a visit to the plot brings hundreds. */
const MAX_LISTED = 320;

const greekOrder = new Intl.Collator("el").compare;

/** What is there, each once: by where it really lies, since links may lead to it again and again. */
export interface Listing {
  /** The folders that the user chose. */
  homes: readonly string[];
  /** The path that each file was found by. */
  files: Map<string, string>;
  folders: Set<string>;
  photographs: number;
}

export const kindOf = (path: string): FolderFileKind | undefined => KIND_OF.get(extensionOf(path));

export const isDrawingOrModel = (path: string): boolean => ["cad", "model"].includes(kindOf(path) ?? "");

export function addFile(listing: Listing, path: string, place: string): void {
  if (listing.files.has(place)) return;
  listing.files.set(place, path);
  if (kindOf(path) === "image") listing.photographs++;
}

/**
 * Adds the files of a folder and of those in it, as the user sees them sorted. Links are followed, but out of the
 * chosen folders only to drawings and models: whoever sent them may have laid one to private texts, and the study would
 * send these on.
 */
export async function walk(folder: string, listing: Listing, depth = 0): Promise<void> {
  const place = await placeOf(folder);
  const { homes, files, folders, photographs } = listing;
  if (place === null || folders.has(place) || depth > MAX_DEPTH || files.size - photographs > MAX_LISTED) return;
  folders.add(place);
  const entries = await readdir(place, { withFileTypes: true }).catch(() => []);
  for (const entry of entries.sort((a, b) => greekOrder(a.name, b.name))) {
    const path = join(folder, entry.name);
    const found = entry.isSymbolicLink() ? await statOf(path) : entry;
    if (found?.isDirectory() && !SKIPPED_FOLDERS.test(entry.name)) await walk(path, listing, depth + 1);
    if (!found?.isFile() || HIDDEN_FILES.test(entry.name)) continue;
    const lies = entry.isSymbolicLink() ? await placeOf(path) : join(place, entry.name);
    if (lies === null) continue;
    const mayRead = homes.some((home) => isBelow(home, lies)) || (isDrawingOrModel(path) && (await isWhatItSays(path)));
    if (mayRead) addFile(listing, path, lies);
  }
}

/** Null for what can't be looked at. */
export const statOf = (path: string): Promise<Stats | null> => stat(path).catch(() => null);
export const placeOf = (path: string): Promise<string | null> => realpath(path).catch(() => null);
