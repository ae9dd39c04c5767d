/*
 * Downloads materials, skies and models into a library folder and keeps an index of them.
 * `fetchLibrary` makes one `Run`, which goes through the wanted parts in turn; each part selects
 * its items and has several of them worked on at once. The workers share the index, the byte count
 * and the list of failures. An item's files are written before its new record enters the index,
 * and the index is saved every few items, so a run that breaks off leaves something to continue
 * from.
 */
import { mkdir, stat } from "node:fs/promises";
import { join } from "node:path";
import type { FetchProgress } from "../../shared/channels/library";
import { BUNDLED_LIBRARY } from "../../shared/library/bundledLibrary";
import { assetPage } from "../../shared/library/catalogueSites";
import {
  type ChosenSky,
  DEFAULT_FETCH_OPTIONS,
  type FetchOptions,
  type LibraryPart,
  selectHdris,
  selectMaterials,
  selectModels,
} from "../../shared/library/downloadSelection";
import type { LibraryIndex, MaterialRecord } from "../../shared/library/libraryIndex";
import { isSharpEnough, LIBRARY_LICENSE, type LibraryMaterial, MAP_ROLES } from "../../shared/library/libraryMaterial";
import type { OnlineHdri, OnlineModel } from "../../shared/library/onlineAssets";
import { type GltfDocument, packGltfToGlb } from "../../shared/library/packGlb";
import { messageOf } from "../../shared/text/messageOf";
import { describeFileError } from "../errors/fileErrors";
import { writeAtomic } from "../files/writeAtomic";
import { readCatalogues } from "./catalogCache";
import { readRecord } from "./jsonFile";
import { countsOf } from "./libraryAssets";
import { readRootIndex } from "./libraryRoots";
import { fetchListed, fetchMaps, fetchThumbnail, setRecord, writeFolder } from "./materialFiles";
import { fetchPolyHavenFiles, fetchPolyHavenHdris, fetchPolyHavenModels, type OnlineFile } from "./onlineCatalogues";
import { pool } from "./pool";
import { fileAt } from "./textureMaps";

/**
 * In milliseconds: ten minutes for a sky, one minute for the glTF document of a model.
 */
const SKY_TIMEOUT = 600_000;
const GLTF_TIMEOUT = 60_000;

/** Of thumbnails, pixels. */
const SMALL = 128;
const LARGE = 256;

const CANCELLED = "Διακόπηκε — ό,τι κατέβηκε παραμένει και συνεχίζεται την επόμενη φορά.";

/** What a system says of a folder that takes nothing more: full, read-only or gone. */
const FOLDER_IS_LOST = ["ENOSPC", "EDQUOT", "EROFS", "ENOENT", "ENODEV", "EIO"];

/**
 * Fills a library folder from the outside catalogues. What is there already is passed over, so that the next run goes
 * on where this one ends. A set signal ends it before the next item of each worker.
 */
export async function fetchLibrary(
  asked: Partial<FetchOptions>,
  onProgress: (progress: FetchProgress) => void,
  signal: AbortSignal,
): Promise<LibraryIndex> {
  const options = { ...DEFAULT_FETCH_OPTIONS, ...asked };
  await mkdir(options.out, { recursive: true });
  const { materials, hdris, models, ...before } = await readRootIndex(options.out);
  // The lists are copied because the run adds to them and sorts them in place.
  const index = { ...before, materials: [...materials], hdris: [...hdris], models: [...models] };
  const run = new Run(options, index, onProgress, signal);
  try {
    // Materials are chosen from the catalogue, so it is read for them even when it wasn't asked
    // for itself. In the other case the bundled list is a mere filler, since `fetchMaterials`
    // isn't called then.
    const catalog = run.wants("catalog", "materials") ? await run.readCatalog() : BUNDLED_LIBRARY;
    if (run.wants("materials")) await run.fetchMaterials(catalog);
    if (run.wants("hdri")) await run.fetchSkies();
    if (run.wants("models")) await run.fetchModels();
    // The parts save the index themselves; a run for the catalogue alone gets it written here.
    await run.writeIndex();
    const counts = countsOf(index);
    run.report("done", 1, 1, {
      message: `${counts.materials} υλικά, ${counts.hdris} HDRI, ${counts.models} μοντέλα`,
    });
  } catch (error) {
    // On a full disk the index can't be written either; what stopped the run is what the user must read.
    await run.writeIndex().catch(() => {});
    // Once the signal is set, an error counts as the cancellation: the promise then resolves with
    // the index as far as it got. Without the signal it rejects.
    if (!signal.aborted) throw new Error(describeFileError(error));
    run.report("cancelled", 0, 0, { message: CANCELLED });
  }
  return index;
}

/**
 * The state of one run. `index` is the very object that `fetchLibrary` returns, so changes are
 * made in it and it is never replaced.
 */
class Run {
  /**
   * Counts what this run wrote; files that were passed over add nothing.
   */
  private bytes = 0;
  private readonly failed: string[] = [];

  constructor(
    private readonly options: FetchOptions,
    readonly index: LibraryIndex,
    private readonly onProgress: (progress: FetchProgress) => void,
    private readonly signal: AbortSignal,
  ) {}

  /**
   * An empty or missing `only` means everything; otherwise one of the given parts is enough.
   */
  wants(...parts: LibraryPart[]): boolean {
    const { only = [] } = this.options;
    return only.length === 0 || parts.some((part) => only.includes(part));
  }

  report(
    phase: FetchProgress["phase"],
    done: number,
    total: number,
    more: Pick<FetchProgress, "current" | "message"> = {},
  ): void {
    const { bytes, failed, index } = this;
    // The failures are copied, so that a report already handed out doesn't grow with later ones.
    this.onProgress({ phase, done, total, bytes, failed: [...failed], index: countsOf(index), ...more });
  }

  async writeIndex(): Promise<void> {
    const { index } = this;
    index.version = 1;
    index.builtAt = new Date().toISOString();
    // Downloads end in any order, so sorting keeps the file's order steady from run to run. Skies
    // are missing here because `fetchSkies` orders them by choice. `put` finds records by id, so
    // workers still busy don't mind the move.
    index.materials.sort((a, b) => a.id.localeCompare(b.id));
    index.models.sort((a, b) => a.kind.localeCompare(b.kind) || a.id.localeCompare(b.id));
    await writeAtomic(this.at("index.json"), JSON.stringify(index, null, 1));
  }

  async readCatalog(): Promise<LibraryMaterial[]> {
    this.report("catalog", 0, 1, { current: "ambientCG + Poly Haven" });
    const file = this.at("catalog.json");
    // The list of the last run fills in for a catalogue that doesn't answer.
    const before = (await readRecord(file))?.items;
    const { items, errors, offline } = await readCatalogues([Array.isArray(before) ? before : undefined]);
    this.failed.push(...errors);
    // When neither catalogue answered, the file keeps its old content and date.
    if (!offline) await writeAtomic(file, JSON.stringify({ fetchedAt: new Date().toISOString(), items }));
    const reasons = errors.length > 0 ? ` (${errors.join(" · ")})` : "";
    this.report("catalog", 1, 1, { message: `${items.length} υλικά στον κατάλογο${reasons}` });
    return items;
  }

  async fetchMaterials(catalog: readonly LibraryMaterial[]): Promise<void> {
    await mkdir(this.at("materials"), { recursive: true });
    const chosen = selectMaterials(catalog, this.options.materials);
    // Without a ceiling of its own: the `jobs` option alone says how many materials load at once.
    // Skies are held to 2 and models to 3.
    await this.each("materials", chosen, Number.POSITIVE_INFINITY, 10, "", (material) => this.material(material));
  }

  async fetchSkies(): Promise<void> {
    await mkdir(this.at("hdri"), { recursive: true });
    const online = await this.listed("Poly Haven HDRI", fetchPolyHavenHdris);
    const chosen = selectHdris(online, this.options.hdri);
    await this.each(
      "hdri",
      chosen,
      2,
      5,
      "HDRI ",
      (sky) => this.sky(sky, online),
      () => {
        // Puts the skies in the order of the choice. With three chosen they get places 0 to 2; a
        // sky of an earlier run that isn't among them gets 3 and goes behind, and the stable sort
        // keeps such skies in their order.
        const order = new Map(chosen.map(({ id }, at) => [id, at]));
        const placeOf = ({ id }: { id: string }) => order.get(id) ?? chosen.length;
        this.index.hdris.sort((a, b) => placeOf(a) - placeOf(b));
      },
    );
  }

  async fetchModels(): Promise<void> {
    await mkdir(this.at("models"), { recursive: true });
    const chosen = selectModels(await this.listed("Poly Haven μοντέλα", fetchPolyHavenModels), this.options.models);
    await this.each("models", chosen, 3, 5, "μοντέλο ", (model) => this.model(model));
  }

  private at(...path: string[]): string {
    return join(this.options.out, ...path);
  }

  /**
   * A list that can't be read becomes a reported failure and an empty list, so that the other
   * parts still run.
   */
  private async listed<Item>(name: string, read: () => Promise<Item[]>): Promise<Item[]> {
    try {
      return await read();
    } catch (error) {
      this.failed.push(`${name}: ${messageOf(error)}`);
      return [];
    }
  }

  /** One item's failure is told and passed over, unless no other item could be kept either. */
  private async each<Item extends { id: string }>(
    phase: "materials" | "hdri" | "models",
    items: readonly Item[],
    mostJobs: number,
    indexEvery: number,
    what: string,
    job: (item: Item) => Promise<void>,
    end = () => {},
  ): Promise<void> {
    let done = 0;
    this.report(phase, 0, items.length);
    // Zero or no number gives the default, 2.7 gives 2, and -3 gives 1, so there is at least one
    // worker.
    const jobs = Math.max(1, Math.floor(this.options.jobs) || DEFAULT_FETCH_OPTIONS.jobs);
    await pool(items, Math.min(mostJobs, jobs), async (item) => {
      // Stands outside the `try`, since a cancellation must end the pool and not be listed as a
      // failure of this item.
      this.signal.throwIfAborted();
      try {
        await job(item);
      } catch (error) {
        // An error without a code matches nothing in the list and stays the failure of this item.
        if (FOLDER_IS_LOST.includes((error as NodeJS.ErrnoException).code ?? "")) throw error;
        this.failed.push(`${what}${item.id}: ${describeFileError(error)}`);
      }
      // Failed items count too, so that the progress reaches its total.
      done++;
      if (done % indexEvery === 0) await this.writeIndex();
      this.report(phase, done, items.length, { current: item.id });
    });
    // Must come before the last writing, or the order that it makes wouldn't reach the file.
    end();
    await this.writeIndex();
  }

  private async material(material: LibraryMaterial): Promise<void> {
    const { source, id } = material;
    const { res, force } = this.options;
    const folder = this.at("materials", id);
    // The folder's own `set.json`, not the index, tells whether the material is here.
    const before = (await readRecord(join(folder, "set.json"))) as MaterialRecord | null;
    // The index was lost, or the last run ended before it was written.
    if (before && !this.index.materials.some((one) => one.id === id)) this.index.materials.push(before);
    // A set that isn't sharp enough for the resolution asked for is fetched anew, as with `force`.
    if (before && !force && isSharpEnough(before.resolution, res)) return;
    const files = new Map<string, Uint8Array | string>(await fetchMaps(source, id, res));
    const maps = MAP_ROLES.filter((role) => files.has(`${role}.jpg`) || files.has(`${role}.png`));
    // Checked before anything is written, so a failure here leaves an earlier folder as it was.
    if (!maps.includes("color")) throw new Error("χωρίς χάρτη χρώματος");
    const preview = await fetchThumbnail(source, id, SMALL);
    if (preview) files.set("preview.jpg", preview);

    const record: MaterialRecord = { ...setRecord(material, res), maps };
    // The file carries two fields more than the record that goes into the index below.
    files.set("set.json", JSON.stringify({ ...record, bundled: true, installedAt: new Date() }, null, 1));
    await writeFolder(folder, files);
    for (const content of files.values()) this.bytes += content.length;
    put(this.index.materials, record);
  }

  private async sky({ id, gr, time }: ChosenSky, online: readonly OnlineHdri[]): Promise<void> {
    const { hdriRes } = this.options;
    const file = `${id}.hdr`;
    await this.fetchUnlessHere(this.at("hdri", file), async () => {
      // The resolution asked for comes first, then 2k, then 1k.
      const offered = fileAt(await fetchPolyHavenFiles(id), "hdri", [hdriRes, "2k", "1k"], ["hdr"]);
      if (!offered) throw new Error("χωρίς .hdr");
      return fetchListed(offered, SKY_TIMEOUT);
    });
    const preview = `${id}.jpg`;
    await this.fetchUnlessHere(this.at("hdri", preview), () => fetchThumbnail("polyhaven", id, LARGE));
    // When the online list couldn't be read the id serves as name: "old_hall" becomes "old hall".
    const name = online.find((sky) => sky.id === id)?.name ?? id.replaceAll("_", " ");
    // Done even when both files were here already, which brings back the entries of a lost index.
    put(this.index.hdris, { id, name, gr, time, file, preview, resolution: hdriRes, ...rights(id) });
  }

  private async model({ id, name, kind }: OnlineModel): Promise<void> {
    const file = `${id}.glb`;
    const path = this.at("models", file);
    await this.fetchUnlessHere(path, async () => {
      const offered = fileAt(await fetchPolyHavenFiles(id), "gltf", [this.options.modelRes, "1k", "2k"], ["gltf"]);
      if (!offered) throw new Error("χωρίς glTF");
      return fetchModel(offered);
    });
    const preview = `${id}.jpg`;
    await this.fetchUnlessHere(this.at("models", preview), () => fetchThumbnail("polyhaven", id, LARGE));
    // Measured on the disk, because a model that was passed over has no download to count.
    const bytes = await stat(path).then(
      ({ size }) => size,
      () => 0,
    );
    put(this.index.models, { id, name, kind: kind ?? "", file, preview, bytes, ...rights(id) });
  }

  /**
   * Being there is enough: neither content nor resolution is compared. When `fetch` gives null
   * nothing is written, and the item doesn't fail for it.
   */
  private async fetchUnlessHere(path: string, fetch: () => Promise<Uint8Array | null>): Promise<void> {
    if (!this.options.force && (await stat(path).catch(() => null))) return;
    const bytes = await fetch();
    if (bytes) this.bytes += await writeAtomic(path, bytes);
  }
}

const rights = (id: string) => ({ license: LIBRARY_LICENSE, url: assetPage("polyhaven", id) });

/**
 * Replaces the record with the same id in its place, so fetching an item again adds no second
 * entry.
 */
function put<Item extends { id: string }>(list: Item[], item: Item): void {
  const at = list.findIndex(({ id }) => id === item.id);
  if (at < 0) list.push(item);
  else list[at] = item;
}

/** The document with all that it names, in one file. */
async function fetchModel(offered: OnlineFile): Promise<Uint8Array> {
  const { include = {} } = offered;
  const document = JSON.parse(Buffer.from(await fetchListed(offered, GLTF_TIMEOUT)).toString()) as GltfDocument;
  return packGltfToGlb(document, (uri) => {
    // The document and the list may name a file with more or less of its path: "wood.jpg" finds
    // "textures/wood.jpg", and the other way round. An exact name goes first, then the first that
    // fits.
    const name = Object.hasOwn(include, uri)
      ? uri
      : Object.keys(include).find((one) => one.endsWith(uri) || uri.endsWith(one));
    const file = include[name ?? ""];
    // One missing file fails the whole model, before any `.glb` is written.
    if (!file?.url) throw new Error(`δεν βρέθηκε ${uri} στο include`);
    return fetchListed(file);
  });
}
