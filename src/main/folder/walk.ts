import type { Stats } from "node:fs";
import { readdir, stat } from "node:fs/promises";
import { join } from "node:path";
import { HIDDEN_FILES, MAX_DEPTH, SKIPPED_FOLDERS } from "../../shared/channels/folder";

/** No folder is entered once more than this are listed. */
const MAX_LISTED = 320;

const greekOrder = new Intl.Collator("el").compare;

/** Adds the files of a folder and of those in it, as the user sees them sorted. Links are followed. */
export async function walk(folder: string, depth: number, listed: string[]): Promise<void> {
  if (depth > MAX_DEPTH || listed.length > MAX_LISTED) return;
  const names = await readdir(folder).catch(() => []);
  for (const name of names.sort(greekOrder)) {
    const path = join(folder, name);
    const entry = await statOf(path);
    if (entry?.isDirectory() && !SKIPPED_FOLDERS.test(name)) await walk(path, depth + 1, listed);
    if (entry?.isFile() && !HIDDEN_FILES.test(name)) listed.push(path);
  }
}

/** Null for what can't be looked at. */
export const statOf = (path: string): Promise<Stats | null> => stat(path).catch(() => null);
