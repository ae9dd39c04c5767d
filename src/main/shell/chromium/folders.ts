import { mkdir, readdir, readFile, stat, writeFile } from "node:fs/promises";
import { homedir } from "node:os";
import { basename, dirname, join, resolve } from "node:path";
import type { FolderEntry, FolderView, PathTest } from "../../../shared/channels/window";

/** What the path dialog shows of a folder; hidden files stay hidden. */
export async function viewFolder(folder: string): Promise<FolderView> {
  const path = resolve(folder);
  const names = (await readdir(path)).filter((name) => !name.startsWith("."));
  const entries = await Promise.all(names.map((name) => entryOf(join(path, name))));
  return { path, trail: trailOf(path), entries: entries.filter((entry) => entry !== null) };
}

/** Null for what can't be opened anyway: a broken link, a device. */
async function entryOf(path: string): Promise<FolderEntry | null> {
  const found = await stat(path).catch(() => null);
  if (!found?.isDirectory() && !found?.isFile()) return null;
  return { name: basename(path), path, isFolder: found.isDirectory(), size: found.size, changedAt: found.mtimeMs };
}

function trailOf(path: string): { name: string; path: string }[] {
  const parent = dirname(path);
  return parent === path ? [{ name: path, path }] : [...trailOf(parent), { name: basename(path), path }];
}

/** A typed name: relative to the folder on screen, from the home folder, or a whole path. */
export async function testPath(folder: string, name: string): Promise<PathTest> {
  const path = resolve(folder, name.replace(/^~(?=$|[/\\])/, homedir()));
  const found = await stat(path).catch(() => null);
  return { path, is: found?.isDirectory() ? "folder" : found ? "file" : "nothing" };
}

export async function makeFolder(folder: string, name: string): Promise<string> {
  const path = join(folder, name);
  if ((await testPath(path, "")).is !== "nothing") throw new Error("Υπάρχει ήδη κάτι με αυτό το όνομα.");
  await mkdir(path);
  return path;
}

/** Where the user last chose something, also in an earlier run. */
export interface LastFolder {
  read(): Promise<string>;
  keep(folder: string): void;
}

export const lastFolderIn = (file: string): LastFolder => ({
  async read() {
    const folder = await readFile(file, "utf8").catch(() => "");
    return folder && (await testPath(folder, "")).is === "folder" ? folder : homedir();
  },
  // It is a convenience: a failure isn't worth a word.
  keep: (folder) => void writeFile(file, folder).catch(() => {}),
});

/** Where people keep their work, as the desktop names it. */
export async function places(): Promise<{ name: string; path: string }[]> {
  const home = homedir();
  const named = await userFolders(home);
  const candidates = [
    { name: "Αρχική", path: home },
    { name: "Επιφάνεια εργασίας", path: named.get("DESKTOP") ?? join(home, "Desktop") },
    { name: "Έγγραφα", path: named.get("DOCUMENTS") ?? join(home, "Documents") },
    { name: "Λήψεις", path: named.get("DOWNLOAD") ?? join(home, "Downloads") },
    ...(await drives()),
  ];
  const found = await Promise.all(candidates.map(async ({ path }) => (await testPath(path, "")).is === "folder"));
  return candidates.filter(
    (place, index) => found[index] && candidates.findIndex(({ path }) => path === place.path) === index,
  );
}

/** Linux desktops name these folders in the user's language. */
async function userFolders(home: string): Promise<Map<string, string>> {
  const text = await readFile(join(home, ".config/user-dirs.dirs"), "utf8").catch(() => "");
  return new Map(
    [...text.matchAll(/^XDG_(\w+)_DIR="(.*)"$/gm)].map(([, name = "", path = ""]) => [
      name,
      path.replace("$HOME", home),
    ]),
  );
}

async function drives(): Promise<{ name: string; path: string }[]> {
  if (process.platform === "win32") {
    return [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"].map((letter) => ({ name: `${letter}:`, path: `${letter}:\\` }));
  }
  const folder = process.platform === "darwin" ? "/Volumes" : join("/media", basename(homedir()));
  const names = await readdir(folder).catch(() => []);
  return [...names.map((name) => ({ name, path: join(folder, name) })), { name: "Υπολογιστής", path: "/" }];
}
