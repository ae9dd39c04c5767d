/*
 * Decides which materials, skies and models a download takes, without fetching anything. Each
 * selector gets a catalogue's list and the matching field of `FetchOptions`, which is "all", a
 * count or, for materials, "curated". With a count, popularity alone doesn't decide: materials are
 * taken by turns from the categories, curated skies go before others, and models first fill a
 * quota for each kind.
 */
import { BUNDLED_LIBRARY } from "./bundledLibrary";
import { byCategoryOf, LIBRARY_CATEGORIES } from "./categories";
import { CURATED_HDRIS } from "./curatedSkies";
import type { SkyTime } from "./libraryIndex";
import type { LibraryMaterial, Resolution } from "./libraryMaterial";
import type { OnlineHdri, OnlineModel } from "./onlineAssets";

export type LibraryPart = "catalog" | "materials" | "hdri" | "models";
type Count = number | string;

/** What a download of the library fetches. */
export interface FetchOptions {
  /** The library's folder. */
  out: string;
  res: Resolution;
  materials: "all" | "curated" | Count;
  hdri: "all" | Count;
  /** As the catalogue names resolutions: "2k". */
  hdriRes: string;
  models: "all" | Count;
  modelRes: string;
  /** Materials that are fetched at the same time. */
  jobs: number;
  /** Fetches again what is there already. */
  force?: boolean;
  /** All parts when absent or empty. */
  only?: LibraryPart[];
}

export const DEFAULT_FETCH_OPTIONS: Readonly<FetchOptions> = {
  out: "library",
  res: "1K",
  materials: "all",
  hdri: "all",
  hdriRes: "2k",
  models: "all",
  modelRes: "1k",
  jobs: 4,
};

/**
 * Highest rank first; an item without a rank counts as 0.
 */
const byRank = (a: { rank?: number }, b: { rank?: number }): number => (b.rank ?? 0) - (a.rank ?? 0);

/**
 * Rounds down and never goes below 0: "2.7" gives 2 and -5 gives 0. Text that is no number becomes
 * NaN, which `||` turns into 0, so skies and models are then empty where `selectMaterials` throws.
 */
const countIn = (which: Count): number => Math.max(0, Math.floor(Number(which)) || 0);

/** A number of materials is spread evenly over the categories, the most popular of each first. */
export function selectMaterials(
  catalog: readonly LibraryMaterial[],
  which: FetchOptions["materials"],
): readonly LibraryMaterial[] {
  if (which === "all") return catalog;
  if (which === "curated") {
    const live = new Map(catalog.map((item) => [item.key, item]));
    // The live record is preferred. A curated material that the catalogue lacks keeps its bundled
    // record, so even an empty catalogue gives the whole curated list.
    return BUNDLED_LIBRARY.map((item) => live.get(item.key) ?? item);
  }
  const count = Number(which);
  if (!Number.isFinite(count) || count <= 0) {
    throw new Error(`materials: all | curated | <αριθμός> (δόθηκε «${which}»)`);
  }
  const byCategory = byCategoryOf(catalog.toSorted(byRank));
  // The inner array keeps `flatMap` from merging the queues into one. Materials whose category has
  // no row in the list get into no queue, so a count never selects them.
  const queues = LIBRARY_CATEGORIES.flatMap(({ id }) => [byCategory.get(id) ?? []]);
  const rounds = Math.max(0, ...queues.map(({ length }) => length));
  // Round 0 holds the most popular of each category, round 1 the second, and so on; a queue that
  // has run out adds nothing. With 20 filled categories, a count of 25 takes the whole first round
  // and five of the second.
  const inRounds = Array.from({ length: rounds }, (_, round) => queues.flatMap((queue) => queue[round] ?? []));
  return inRounds.flat().slice(0, Math.ceil(count));
}

export interface ChosenSky {
  id: string;
  gr?: string;
  time?: SkyTime;
}

const OUTDOORS = ["skies", "outdoor", "nature", "urban"];

/** Curated skies first. `live` is empty when the catalogue can't be read. */
export function selectHdris(live: readonly OnlineHdri[], which: FetchOptions["hdri"]): ChosenSky[] {
  const online = new Set(live.map(({ id }) => id));
  const curated = CURATED_HDRIS.filter(({ id }) => live.length === 0 || online.has(id));
  const chosen = new Set(curated.map(({ id }) => id));
  const others = live
    .filter(({ id, categories }) => {
      // "indoor" outweighs the other categories: a sky in both "urban" and "indoor" is left out.
      const isOutdoors = OUTDOORS.some((place) => categories.includes(place)) && !categories.includes("indoor");
      return isOutdoors && !chosen.has(id);
    })
    .toSorted(byRank)
    .map(({ id, tags }): ChosenSky => ({ id, time: timeIn(tags) }));
  const all = [...curated, ...others];
  return which === "all" ? all : all.slice(0, countIn(which));
}

/**
 * The first match decides, so a sky tagged "night" and "cloudy" is "night". A sunrise counts as
 * "sunset", and without a telling tag the time stays undefined.
 */
function timeIn(tags: readonly string[]): SkyTime | undefined {
  if (tags.includes("night")) return "night";
  if (tags.includes("sunset") || tags.includes("sunrise")) return "sunset";
  return tags.includes("overcast") || tags.includes("cloudy") ? "overcast" : undefined;
}

/** How many models of each kind a selection takes before it looks at popularity alone. */
const MODEL_QUOTA: readonly (readonly [kind: string, count: number])[] = [
  ["sofa", 3],
  ["armchair", 2],
  ["bed", 2],
  ["wardrobe", 2],
  ["desk", 1],
  ["table", 4],
  ["chair", 4],
  ["wc", 1],
  ["basin", 1],
  ["bath", 1],
  ["shower", 0],
  ["fridge", 1],
  ["tree", 3],
  ["plant", 4],
  ["lamp", 2],
  ["car", 1],
  ["tv", 1],
  ["artwork", 1],
];

/**
 * Models without a kind are left out even for "all".
 */
export function selectModels(all: readonly OnlineModel[], which: FetchOptions["models"]): OnlineModel[] {
  const placeable = all.filter(({ kind }) => kind !== null).toSorted(byRank);
  if (which === "all") return placeable;
  // Follows the order of the quota table, not popularity across kinds. For a count of 4 with one
  // sofa and nine lamps, the quotas give the sofa and two lamps, and the next most popular lamp
  // fills the last place.
  const first = MODEL_QUOTA.flatMap(([kind, quota]) =>
    placeable.filter((model) => model.kind === kind).slice(0, quota),
  );
  const taken = new Set(first);
  return [...first, ...placeable.filter((model) => !taken.has(model))].slice(0, countIn(which));
}
