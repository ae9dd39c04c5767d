import type { MapRole, Resolution } from "../../shared/library/libraryMaterial";
import type { FileListing, OnlineFile } from "./onlineCatalogues";
import type { ZipEntry } from "./unzip";

const wordsOf = (...words: string[]): RegExp => new RegExp(`_(?:${words.join("|")})[._]`, "i");

/** What the files of an ambientCG archive show; the first that fits decides. */
const MAP_FILES: readonly (readonly [RegExp, MapRole])[] = [
  [wordsOf("Color", "Colour", "Albedo", "Diffuse", "diff"), "color"],
  [wordsOf("NormalGL", "nor_gl"), "normal"],
  [wordsOf("Roughness", "rough"), "roughness"],
  [wordsOf("Displacement", "disp"), "displacement"],
  [wordsOf("AmbientOcclusion", "ao"), "ao"],
  [wordsOf("Metalness", "metal"), "metalness"],
];

/** What a file of an archive shows; undefined when it is no map. */
export const mapRoleOf = (name: string): MapRole | undefined =>
  /\.(jpe?g|png)$/i.test(name) ? MAP_FILES.find(([words]) => words.test(name))?.[1] : undefined;

/** The maps of an archive, by the names that they get in a set. */
export function mapsInArchive(entries: readonly ZipEntry[]): Map<string, Uint8Array> {
  const maps = new Map<string, Uint8Array>();
  for (const { name, data } of entries) {
    const role = mapRoleOf(name);
    if (!role) continue;
    for (const other of [".jpg", ".png"]) maps.delete(role + other);
    maps.set(role + (/\.png$/i.test(name) ? ".png" : ".jpg"), data);
  }
  return maps;
}

/** The names that Poly Haven has for the maps of a set; the first one there counts. */
const LISTED_MAPS: readonly (readonly [role: MapRole, ...names: string[]])[] = [
  ["color", "Diffuse", "diffuse", "Color", "albedo"],
  ["normal", "nor_gl", "Normal", "normal"],
  ["roughness", "Rough", "rough", "Roughness"],
  ["displacement", "Displacement", "disp", "Disp"],
  ["ao", "AO", "ao"],
];

export function mapsInListing(listing: FileListing, resolution: Resolution): { role: MapRole; file: OnlineFile }[] {
  return LISTED_MAPS.flatMap(([role, ...names]) => {
    const name = names.find((one) => Object.hasOwn(listing, one));
    const file = name && fileAt(listing, name, [resolution.toLowerCase(), "2k", "1k"], ["jpg", "png"]);
    return file ? { role, file } : [];
  });
}

/** Of one kind of file, at the first resolution there and in the first format there. */
export function fileAt(
  listing: FileListing,
  kind: string,
  resolutions: readonly string[],
  formats: readonly string[],
): OnlineFile | null {
  const sizes = listing[kind] ?? {};
  const files = sizes[resolutions.find((one) => Object.hasOwn(sizes, one)) ?? ""] ?? {};
  const file = files[formats.find((one) => files[one]?.url) ?? ""];
  return file?.url ? file : null;
}
