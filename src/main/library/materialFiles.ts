import { createHash } from "node:crypto";
import { mkdir, rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { ambientcgZip, assetPage, thumbOf } from "../../shared/library/catalogueSites";
import {
  LIBRARY_LICENSE,
  type LibraryMaterial,
  type LibrarySource,
  type Resolution,
} from "../../shared/library/libraryMaterial";
import { replaceFile } from "../files/replaceFile";
import { writeAtomic } from "../files/writeAtomic";
import { reencodeImage } from "../imageFiles/reencodeImage";
import { fetchBytes } from "./catalogueAccess";
import { fetchPolyHavenFiles, type OnlineFile } from "./onlineCatalogues";
import { mapRoleOf, mapsInArchive, mapsInListing } from "./textureMaps";
import { unzip } from "./unzip";

/** By file name. */
export type Files = ReadonlyMap<string, Uint8Array | string>;

/** The texture maps of a material as its catalogue has them, by the names that they get in a set. */
export async function fetchMaps(
  source: LibrarySource,
  id: string,
  resolution: Resolution,
): Promise<Map<string, Uint8Array>> {
  if (source === "ambientcg") {
    const archive = await fetchBytes(ambientcgZip(id, resolution));
    const entries = await unzip(archive, (name) => mapRoleOf(name) !== undefined).catch(() => {
      throw new Error("Το πακέτο έφτασε κατεστραμμένο. Δοκίμασε ξανά.");
    });
    return mapsInArchive(entries);
  }
  const listed = mapsInListing(await fetchPolyHavenFiles(id), resolution);
  const maps = listed.map(async ({ role, file }) => [`${role}.jpg`, await fetchListed(file)] as const);
  return new Map(await Promise.all(maps));
}

/** A file as the catalogue's listing describes it: a login page in its place, or half of it, is a failure. */
export async function fetchListed({ url, size, md5 }: OnlineFile, timeout?: number): Promise<Uint8Array> {
  const bytes = await fetchBytes(url, timeout);
  const isWhole = !size || bytes.length === size;
  if (isWhole && (!md5 || createHash("md5").update(bytes).digest("hex") === md5)) return bytes;
  throw new Error("Το αρχείο έφτασε αλλοιωμένο. Δοκίμασε ξανά.");
}

const THUMBNAIL_TIMEOUT = 30_000;

/** The catalogues send PNG files, ten times as large. Null when there is no picture to be had. */
export async function fetchThumbnail(source: LibrarySource, id: string, side: number): Promise<Uint8Array | null> {
  const png = await fetchBytes(thumbOf(source, id, side), THUMBNAIL_TIMEOUT).catch(() => null);
  return png && reencodeImage(png, { maxSide: side }, { jpeg: 80 });
}

/** What every installed set tells of its material. */
export const setRecord = (
  { source, id, key, name, category, size = [1, 1] }: Omit<LibraryMaterial, "tags" | "thumb" | "maps" | "rank">,
  resolution: Resolution,
) => ({ source, id, key, name, category, size, license: LIBRARY_LICENSE, url: assetPage(source, id), resolution });

/** Where a set lies until it is whole; lists pass over such names. */
const DRAFT = ".new-";

/** Puts a folder with these files in the place of another: whoever looks there finds all of them, or none. */
export async function writeFolder(folder: string, files: Files): Promise<void> {
  const id = folder.slice(dirname(folder).length + 1);
  const draft = join(dirname(folder), DRAFT + id);
  const old = `${draft}-old`;
  try {
    await rm(draft, { recursive: true, force: true });
    // Not with its parents: a drive that was unplugged must not come back as a folder.
    await mkdir(draft);
    for (const [name, content] of files) await writeAtomic(join(draft, name), content);
    await rm(old, { recursive: true, force: true });
    const isReplaced = await replaceFile(folder, old).then(
      () => true,
      (error: NodeJS.ErrnoException) => {
        if (error.code !== "ENOENT") throw error;
        return false;
      },
    );
    await replaceFile(draft, folder);
    if (isReplaced) await rm(old, { recursive: true, force: true });
  } catch (error) {
    await rm(draft, { recursive: true, force: true }).catch(() => {});
    throw error;
  }
}
