/*
 * Finds the texture sets in the user's folder and loads single images for the window. Subfolders
 * are read several at a time and loose images are grouped by base name; both kinds become the same
 * type of set and are sorted together. What `set.json` tells about a subfolder takes precedence
 * over what its name suggests. Loading an image is separate from listing, and spreads its work
 * over a few lanes that all calls share.
 */
import { readdir } from "node:fs/promises";
import { basename, join } from "node:path";
import type { TextureSet } from "../../shared/channels/library";
import { isRecord } from "../../shared/isRecord";
import { extensionOf } from "../files/extensionOf";
import { inTurn } from "../files/inTurn";
import { readPlain } from "../files/readPlain";
import { reencodeImage } from "../imageFiles/reencodeImage";
import { pool } from "./pool";
import { previewOf } from "./previews";
import { baseNameOf, mapsAmong } from "./textureRoles";
import { tileSize } from "./tileSize";

/** What the window can show: TIFF isn't among them. */
const IMAGES = ["jpg", "jpeg", "png", "webp", "bmp"];
/**
 * Goes by the extension alone; the content isn't looked at.
 */
const isImageFile = (name: string): boolean => IMAGES.includes(extensionOf(name));

/** Folders that are read at the same time. */
const AT_ONCE = 8;

const byName = new Intl.Collator("el").compare;
export const sortedByName = (sets: readonly TextureSet[]): TextureSet[] =>
  sets.toSorted((a, b) => byName(a.name, b.name));

/**
 * A run of marks becomes one space: `oak__wood-01` gives `oak wood 01`.
 */
const inWords = (name: string): string => name.replace(/[_-]+/g, " ");

/** The sets of the user's own folder: one subfolder for each material, or loose images that share a name. */
export async function listUserTextureSets(folder: string): Promise<TextureSet[]> {
  if (!folder) return [];
  // With the file types, a symbolic link is neither file nor directory: it is tried as a subfolder
  // but never taken as a loose image.
  const entries = await readdir(folder, { withFileTypes: true }).catch((error: NodeJS.ErrnoException) => {
    // A folder that doesn't exist has no sets; other failures reach the caller.
    if (error.code === "ENOENT") return [];
    throw error;
  });
  // An unfinished download is none of them.
  const folders = entries.filter((entry) => !entry.isFile() && !entry.name.startsWith(".")).map(({ name }) => name);
  // Filled by index, so sets of equal name keep the order of their folders whichever is read
  // first. Null marks a folder without a set.
  const sets: (TextureSet | null)[] = [];
  await pool(folders, AT_ONCE, async (name, at) => {
    sets[at] = await setIn(join(folder, name));
  });
  const loose = looseSets(
    folder,
    entries.filter((entry) => entry.isFile() && isImageFile(entry.name)).map(({ name }) => name),
  );
  return sortedByName([...sets.filter((set) => set !== null), ...loose]);
}

/**
 * Null when the folder can't be read or has no colour map. A lone image serves as colour whatever
 * role its name suggests, and is then left out of the other maps, so that one file isn't used
 * twice.
 */
async function setIn(folder: string): Promise<TextureSet | null> {
  const files = (await readdir(folder).catch(() => [])).filter(isImageFile);
  const { color = files.length === 1 ? files[0] : undefined, ...others } = mapsAmong(files);
  if (!color) return null;
  const id = basename(folder);
  const maps = Object.entries(others)
    .filter(([, file]) => file !== color)
    .map(([role, file]) => [role, join(folder, file)]);
  // The order of the spreads counts: a name from `set.json` replaces the one made from the folder.
  return {
    id,
    name: inWords(id),
    folder,
    color: join(folder, color),
    ...Object.fromEntries(maps),
    ...(await toldBy(join(folder, "set.json"))),
    preview: await previewOf(join(folder, color), (bytes) =>
      reencodeImage(bytes, { width: 96, height: 96 }, { jpeg: 70 }),
    ),
  };
}

/** What a download wrote beside the maps. */
async function toldBy(file: string): Promise<Partial<TextureSet>> {
  const text = await readPlain(file, "utf8").catch(() => "null");
  let told: unknown;
  try {
    told = JSON.parse(text);
  } catch {}
  // A file that can't be read gives the text "null", and broken JSON leaves `told` undefined; both
  // end here, and the set does without these fields.
  if (!isRecord(told)) return {};
  const textAt = (key: string) => (typeof told[key] === "string" && told[key] ? told[key] : undefined);
  const fields: Partial<TextureSet> = {
    name: textAt("name"),
    libraryKey: textAt("key"),
    source: textAt("source"),
    category: textAt("category"),
    license: textAt("license"),
    url: textAt("url"),
    resolution: textAt("resolution"),
    size: tileSize(told.size),
  };
  // An undefined `name` left in would, once spread in `setIn`, wipe out the name made from the
  // folder.
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
}

/**
 * Files with the same base name form one set, and a group without a colour map gives none. The
 * underscore in the id tells loose `oak` images from a subfolder `oak`.
 */
function looseSets(folder: string, files: readonly string[]): TextureSet[] {
  const groups = new Map<string, string[]>();
  for (const file of files) groups.set(baseNameOf(file), [...(groups.get(baseNameOf(file)) ?? []), file]);
  return [...groups].flatMap(([base, group]) => {
    const { color, normal, roughness } = mapsAmong(group);
    if (!color) return [];
    const pathOf = (file: string | undefined) => (file ? join(folder, file) : undefined);
    const [normalMap, roughnessMap] = [pathOf(normal), pathOf(roughness)];
    return {
      id: `_${base}`,
      name: inWords(base),
      folder,
      color: join(folder, color),
      ...(normalMap && { normal: normalMap }),
      ...(roughnessMap && { roughness: roughnessMap }),
    };
  });
}

/** A scene asks for fifty maps at once. All drawn together, they would keep the host from every other request. */
const LANES = 4;
/**
 * Counts over all calls: images one to four get lanes 0 to 3, and the fifth gets lane 0 again.
 */
let nextLane = 0;

/** An image as a data URL, its longer side no longer than `maxSize` pixels. */
export async function loadTexture(path: string, maxSize = 2048): Promise<string> {
  // A path without an image extension is refused unread, with the same error as a missing file.
  const bytes = isImageFile(path) ? await readPlain(path).catch(() => null) : null;
  if (!bytes) throw new Error(`Δεν βρέθηκε: ${path}`);
  const png = await inTurn(`texture ${nextLane++ % LANES}`, () =>
    reencodeImage(bytes, { maxSide: maxSize }, "quick png"),
  );
  if (png) return `data:image/png;base64,${Buffer.from(png).toString("base64")}`;
  // Without a PNG the file's own bytes are sent. The media type is `image/jpeg`, also for `.jpg`.
  return `data:image/${extensionOf(path).replace("jpg", "jpeg")};base64,${bytes.toString("base64")}`;
}
