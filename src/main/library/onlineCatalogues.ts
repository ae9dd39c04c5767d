/*
 * Reads the online catalogues of ambientCG and Poly Haven and turns their answers into the
 * application's own materials, skies and models. Every answer is taken as unknown: `fieldsOf`
 * throws unless it is an object, entries without a valid asset id are dropped, and odd fields
 * become empty text, empty lists or 0. ambientCG is read page by page, while Poly Haven gives a
 * whole type in one answer. The files of a single Poly Haven asset are asked for separately, by
 * its id.
 */
import { isRecord } from "../../shared/isRecord";
import { ambientcgName, polyhavenName } from "../../shared/library/bundledLibrary";
import { ambientcgThumb, CATALOGUE_SITES, polyhavenThumb } from "../../shared/library/catalogueSites";
import { categoryDefaultSize, categoryOf } from "../../shared/library/categories";
import { isAssetId, type LibraryMaterial, type MapRole } from "../../shared/library/libraryMaterial";
import type { OnlineHdri, OnlineModel } from "../../shared/library/onlineAssets";
import { fetchJson } from "./catalogueAccess";
import { modelKindFor } from "./modelKinds";

/**
 * Both the limit sent and the step of the offset; if the two differed, assets would be skipped or
 * come twice.
 */
const PAGE = 250;
/**
 * Ends the paging whatever the catalogue answers: 4000 / 250 makes 16 requests at most.
 */
const MOST_ASSETS = 4000;
const MOST_TAGS = 12;

type Fields = Record<string, unknown>;

const textOf = (value: unknown): string => (typeof value === "string" ? value : "");
const textsOf = (value: unknown): string[] => (Array.isArray(value) ? value.map(String) : []);
/**
 * Numeric text counts too: "12" gives 12, while a missing field or "abc" gives 0.
 */
const numberOf = (value: unknown): number => Number(value) || 0;

/** All materials of ambientCG. */
export async function fetchAmbientCG(): Promise<LibraryMaterial[]> {
  const materials: LibraryMaterial[] = [];
  for (let offset = 0; offset < MOST_ASSETS; offset += PAGE) {
    const query = `type=Material&limit=${PAGE}&offset=${offset}&include=tagData,dimensionsData,mapData`;
    const answer = fieldsOf(await fetchJson(`${CATALOGUE_SITES.ambientcg}/api/v2/full_json?${query}`), "ambientCG");
    const assets = Array.isArray(answer.foundAssets) ? answer.foundAssets.filter(isRecord) : [];
    materials.push(...assets.filter(({ assetId }) => isAssetId(textOf(assetId))).map(ambientcgMaterial));
    // With 600 results the offsets are 0, 250 and 500, and 500 + 250 >= 600 ends the loop. Without
    // a total, infinity never does, and a page that isn't full is the end.
    const total = Number(answer.numberOfResults ?? Number.POSITIVE_INFINITY);
    if (assets.length < PAGE || offset + PAGE >= total) break;
  }
  return materials;
}

function ambientcgMaterial(asset: Fields): LibraryMaterial {
  const id = textOf(asset.assetId);
  const tags = textsOf(asset.tags);
  // The id goes in with the category's text, so its words can help to decide too.
  const category = categoryOf(`${textOf(asset.displayCategory) || textOf(asset.category)} ${id}`, tags);
  const edge = categoryDefaultSize(category);
  const [width, height] = [numberOf(asset.dimensionX), numberOf(asset.dimensionY)];
  return {
    key: `ambientcg:${id}`,
    source: "ambientcg",
    id,
    name: textOf(asset.displayName) || ambientcgName(id),
    category,
    tags: tags.filter((tag) => !/^\d+$/.test(tag)).slice(0, MOST_TAGS),
    thumb: ambientcgThumb(id),
    // Given in centimetres.
    size: width > 0 && height > 0 ? [width / 100, height / 100] : [edge, edge],
    maps: offeredMaps(textsOf(asset.maps)),
    rank: numberOf(asset.downloadCount),
  };
}

/** What the catalogue calls the maps that a set may have beside its colours. */
const OFFERED: readonly (readonly [role: MapRole, ...names: string[]])[] = [
  ["normal", "normal", "normalgl"],
  ["roughness", "roughness"],
  ["displacement", "displacement"],
  ["ao", "ambientocclusion"],
  ["metalness", "metalness"],
];

function offeredMaps(names: readonly string[]): MapRole[] {
  // Without a list of maps these four are assumed, rather than a material with colours alone.
  if (names.length === 0) return ["color", "normal", "roughness", "displacement"];
  const offered = new Set(names.map((name) => name.toLowerCase()));
  // Colours are put in unasked and come first; the rest follow the order of `OFFERED`, not the
  // catalogue's. "NormalGL" and "AmbientOcclusion" give color, normal, ao.
  return ["color", ...OFFERED.filter(([, ...words]) => words.some((word) => offered.has(word))).map(([role]) => role)];
}

/**
 * The answer is an object keyed by asset id, so the ids are checked here, before they become part
 * of keys and addresses.
 */
const assetsOf = async (type: string): Promise<[id: string, asset: Fields][]> => {
  const answer = fieldsOf(await fetchJson(`${CATALOGUE_SITES.polyhavenApi}/assets?t=${type}`), "Poly Haven");
  return Object.entries(answer).filter((entry): entry is [string, Fields] => isAssetId(entry[0]) && isRecord(entry[1]));
};

/**
 * The fields that textures, skies and models share. A missing name is made from the id.
 */
const described = (id: string, asset: Fields) => ({
  id,
  name: textOf(asset.name) || polyhavenName(id),
  tags: textsOf(asset.tags),
  categories: textsOf(asset.categories),
  rank: numberOf(asset.download_count),
});

/** All textures of Poly Haven. */
export async function fetchPolyHaven(): Promise<LibraryMaterial[]> {
  return (await assetsOf("textures")).map(([id, asset]) => {
    const { name, tags, categories, rank } = described(id, asset);
    // The categories go in as text and the tags apart, as for ambientCG, so both catalogues are
    // sorted by the same function.
    const category = categoryOf(`${categories.join(" ")} ${id}`, tags);
    return {
      key: `polyhaven:${id}`,
      source: "polyhaven",
      id,
      name,
      category,
      tags: [...categories, ...tags].slice(0, MOST_TAGS),
      thumb: polyhavenThumb(id),
      size: tileOf(asset.dimensions) ?? [categoryDefaultSize(category), categoryDefaultSize(category)],
      maps: ["color", "normal", "roughness", "displacement", "ao"],
      rank,
    };
  });
}

/** Given in millimetres, seldom in metres; some are off by a hair, as 1799.99995. */
function tileOf(dimensions: unknown): [number, number] | null {
  // Null makes the caller take the default size of the category.
  if (!Array.isArray(dimensions) || dimensions.length !== 2) return null;
  const [width, height] = dimensions.map(Number);
  // Written as a negation so that NaN, from text that is no number, is turned away as well.
  if (!(width > 0 && height > 0)) return null;
  // The width alone decides the unit for both sides, so they can't end up in different ones.
  // Rounding to a tenth of a millimetre mends the hair: 1799.99995 becomes 1.79999995, then 1.8.
  const metres = (side: number) => Math.round((width > 100 ? side / 1000 : side) * 10_000) / 10_000;
  return [metres(width), metres(height)];
}

export async function fetchPolyHavenHdris(): Promise<OnlineHdri[]> {
  return (await assetsOf("hdris")).map(([id, asset]) => {
    // Passed on unchecked, as the catalogue gives them.
    const { evs_cap: evsCap, whitebalance, date_taken } = asset;
    return { ...described(id, asset), evsCap, whitebalance, date_taken };
  });
}

export async function fetchPolyHavenModels(): Promise<OnlineModel[]> {
  return (await assetsOf("models")).map(([id, asset]) => {
    const model = described(id, asset);
    // Models whose kind is null stay in the list.
    return { ...model, kind: modelKindFor(id, model.tags, model.categories) };
  });
}

/** A file that the catalogue offers. */
export interface OnlineFile {
  url: string;
  /**
   * Size and checksum may be missing; `fetchListed` then skips that check.
   */
  size?: number;
  md5?: string;
  /** Of a glTF document: its buffers and images by their relative names. */
  include?: Record<string, OnlineFile>;
}

/** By kind of file or map, by resolution, by format. */
export type FileListing = Record<string, Record<string, Record<string, OnlineFile>>>;

export async function fetchPolyHavenFiles(id: string): Promise<FileListing> {
  const listing = await fetchJson(`${CATALOGUE_SITES.polyhavenApi}/files/${encodeURIComponent(id)}`);
  // Only the outermost object is checked here. `fileAt` gives null where a kind, resolution or
  // format isn't there.
  return fieldsOf(listing, "Poly Haven") as FileListing;
}

function fieldsOf(answer: unknown, catalogue: string): Fields {
  if (!isRecord(answer)) throw new Error(`Ο κατάλογος ${catalogue} έδωσε μια απάντηση που δεν διαβάζεται.`);
  return answer;
}
