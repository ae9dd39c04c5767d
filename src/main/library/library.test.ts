/*
 * Runs the library's handlers against a temporary set of files and a local server that stands in
 * for the online catalogues. A test opens a library with given files, online or offline, calls
 * handlers as the page would, and then looks at the answers, the files on disk, the pushed
 * statuses and the server's log of requests. That server is shared by the tests, so faults and the
 * environment are reset after each one.
 */
import { readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from "vitest";
import type { FetchStatus } from "../../shared/channels/library";
import type { FetchOptions } from "../../shared/library/downloadSelection";
import type { Resolution } from "../../shared/library/libraryMaterial";
import { type CataloguesStandIn, startCatalogues } from "./fixtures/catalogues";
import { libraryIn } from "./fixtures/openLibrary";

let catalogues: CataloguesStandIn;
beforeAll(async () => {
  catalogues = await startCatalogues();
});
afterAll(() => catalogues.stop());
afterEach(() => {
  catalogues.endFaults();
  vi.unstubAllEnvs();
});

/**
 * The server's address reaches the code through the environment. The log of requests is emptied
 * last, so a test's counts start from zero.
 */
const online = async (...given: Parameters<typeof libraryIn>) => {
  const opened = await libraryIn(...given);
  vi.stubEnv("TIRVA_CATALOGUES", catalogues.origin);
  catalogues.requests.length = 0;
  return opened;
};
const offline = async (...given: Parameters<typeof libraryIn>) => {
  const opened = await libraryIn(...given);
  vi.stubEnv("TIRVA_CATALOGUES", "http://127.0.0.1:9");
  return opened;
};

/**
 * A material as an index lists it; more overrides or adds fields.
 */
const record = (id: string, more = {}) => ({
  id,
  key: `ambientcg:${id}`,
  name: id,
  category: "stone",
  size: [2, 2],
  ...more,
});
/**
 * The lists are spread last, so a test can also replace builtAt.
 */
const indexOf = (lists: object) => JSON.stringify({ version: 1, builtAt: "2026-01-01", ...lists });

describe("what lies on this machine", () => {
  // Both folders list Rock058 and Rock051. The user's has files for Rock058, so its color.png
  // wins; it has none for Rock051, so the installed set takes that place. The id with "../" and
  // the model file "../index.json" point out of their folders and must not be followed.
  it("comes from the user's folder first, and only where its files are", async () => {
    const { handlers, folder } = await libraryIn({
      "library/index.json": indexOf({
        materials: [null, record("Rock058"), record("Rock051"), record("../../Rock064")],
        models: [{ id: "sofa", file: "../index.json" }],
        hdris: [{ id: "dusk", file: "dusk.hdr", preview: "dusk.jpg" }],
      }),
      "library/materials/Rock058/color.png": "own",
      "library/hdri/dusk.hdr": "sky",
      "library/hdri/dusk.jpg": "jpeg",
      "installed/library/index.json": indexOf({
        builtAt: "2026-02-01",
        materials: [record("Rock058"), record("Rock051")],
        models: [{ id: "sofa", file: "sofa.glb" }],
      }),
      "installed/library/materials/Rock058/color.jpg": "installed",
      "installed/library/materials/Rock051/color.jpg": "installed",
      "installed/library/models/sofa.glb": "glb",
    });
    const sets = await handlers["textures:list"]();
    expect(sets.map(({ color }) => color.replace(folder, ""))).toEqual([
      "/installed/library/materials/Rock051/color.jpg",
      "/library/materials/Rock058/color.png",
    ]);
    expect(await handlers["library:hdris"]()).toMatchObject([
      { id: "dusk", previewData: "data:image/jpeg;base64,anBlZw==" },
    ]);
    // Base64 of "glb", the installed file: the user's record of the same id names no file in its
    // models folder and is passed over.
    expect(await handlers["library:model"]("sofa")).toBe("Z2xi");
    await expect(handlers["library:model"]("bed")).rejects.toThrow("Το μοντέλο «bed» δεν υπάρχει στη βιβλιοθήκη.");
    // The summary counts index records by distinct id, whether or not their files exist. That
    // makes three materials: Rock058, Rock051 and the one with "../", while the installer's two
    // are twins. builtAt is the later of the two.
    expect(await handlers["library:bundled"]()).toMatchObject({
      ...{ materials: 3, hdris: 1, models: 1, builtAt: "2026-02-01", folderExists: true },
      roots: [{ kind: "folder" }, { kind: "installer", materials: 2 }],
    });

    // A changed index counts at once.
    writeFileSync(join(folder, "library/index.json"), "{");
    // The broken index takes the user's records away, so Rock058 now comes from the installed
    // folder. The sky is gone, as the installer lists none.
    expect((await handlers["textures:list"]()).map(({ id }) => id)).toEqual(["Rock051", "Rock058"]);
    expect(await handlers["library:hdris"]()).toEqual([]);
  });

  it("can lie wherever the user keeps it", async () => {
    const { handlers, folder } = await libraryIn({}, ["/office/library"]);
    expect(await handlers["library:pickFolder"]()).toBe("/office/library");
    // Null goes back to the default folder, next to the user's other data.
    expect(await handlers["library:setFolder"](null)).toBe(join(folder, "library"));
    expect(await handlers["library:diskFree"]()).toMatchObject({ free: expect.any(Number), total: expect.any(Number) });
  });
});

describe("the catalogue", () => {
  // A stored catalogue of a given age and length. Eight days is past the week for which a list is
  // kept, six is within it.
  const cached = (ageInDays: number, count: number) => {
    const fetchedAt = new Date(Date.now() - ageInDays * 86_400_000).toISOString();
    const items = Array.from({ length: count }, (_, i) => ({
      ...record(`Old${i}`),
      source: "ambientcg",
      thumb: "http://x",
    }));
    return { "material-catalog.json": JSON.stringify({ fetchedAt, items }) };
  };

  it("is read whole, and kept for a week", async () => {
    const { handlers } = await online(cached(8, 200));
    const { items, offline: isOffline } = await handlers["library:catalog"]();
    expect(isOffline).toBe(false);
    // None of the 200 stale records may stand in for the fetched list here; compare the 221 below,
    // where one source fails.
    expect(items).toHaveLength(621);
    expect(items[0]).toMatchObject({
      name: "Plaster 001",
      size: [2, 2],
      maps: ["color", "normal", "roughness", "displacement", "ao"],
    });
    expect(items.find(({ id }) => id === "plastered_wall")?.size).toEqual([1.8, 1.8]);
    expect(catalogues.requests).toHaveLength(4);
    await handlers["library:catalog"]();
    // Still four: the second call is answered from what the first one kept.
    expect(catalogues.requests).toHaveLength(4);
    // The pictures are loaded by the page.
    expect((await fetch(items[0].thumb)).headers.get("content-type")).toBe("image/png");
  });

  it("keeps the old list of a source that fails", async () => {
    const { handlers } = await online(cached(8, 200));
    catalogues.fault("404", /ambientcg/);
    const { items, message, offline: isOffline } = await handlers["library:catalog"]();
    // The 200 old ambientcg records stay, and 21 more come from the source that still answers. One
    // working source is enough not to count as offline.
    expect([items.length, isOffline]).toEqual([221, false]);
    expect(message).toMatch(/^ambientCG: .*HTTP 404/);
  });

  it("needs no network", async () => {
    const bare = await offline();
    const answer = await bare.handlers["library:catalog"]();
    expect(answer).toMatchObject({ offline: true, fetchedAt: null });
    // With neither a stored list nor a network there are still 260 records to choose from.
    expect(answer.items).toHaveLength(260);
    expect(answer.message).toMatch(/^ambientCG: Ο διακομιστής ambientcg\.com δεν απαντά.* · Poly Haven: /);
    expect(await bare.library.forAssistant()).toMatchObject({ materials: { count: 260 }, textureSets: [] });
    // A list of six days is still fresh, so it is answered without asking the network and doesn't
    // count as offline.
    const young = await offline(cached(6, 101));
    expect((await young.handlers["library:catalog"]()).offline).toBe(false);
  });
});

describe("one material", () => {
  it.each(["ambientcg:Bricks075A", "polyhaven:red_brick_03"])("is fetched as %s, and then stays", async (key) => {
    const { handlers, folder, pushes } = await online();
    // The part after the colon is both the set's id and the name of its folder.
    const id = key.split(":")[1];
    const set = await handlers["library:install"](key, "1K");
    expect(set).toMatchObject({ id, libraryKey: key, category: "bricks", license: "CC0 1.0" });
    expect(readdirSync(join(folder, "textures", id)).sort()).toEqual(
      expect.arrayContaining(["color.jpg", "displacement.jpg", "normal.jpg", "roughness.jpg", "set.json"]),
    );
    expect(pushes[0]).toMatchObject({ channel: "library:progress", payload: expect.stringContaining(`Λήψη ${id}`) });
    expect(await handlers["library:installed"]()).toEqual({ [key]: id });
    // Asking again for the same resolution must find the set on disk and send no request.
    const before = catalogues.requests.length;
    await handlers["library:install"](key, "1K");
    expect(catalogues.requests).toHaveLength(before);
  });

  it.each([
    ["404", "ambientcg:Rock058", /^Rock058: .*HTTP 404/],
    ["login page", "ambientcg:Rock058", /^Rock058: Το πακέτο έφτασε κατεστραμμένο/],
    ["damaged archive", "ambientcg:Rock058", /^Rock058: Το πακέτο έφτασε κατεστραμμένο/],
    ["cut off", "ambientcg:Rock058", /^Rock058: Η σύνδεση με ambientcg.com κόπηκε/],
    ["wrong md5", "polyhaven:rock_wall_08", /^rock_wall_08: Το αρχείο έφτασε αλλοιωμένο/],
  ] as const)("is here whole or not at all: %s", async (fault, key, message) => {
    const { handlers, folder } = await online();
    // The fault hits the downloads but not the catalogue, so the install gets as far as fetching
    // the maps.
    catalogues.fault(fault, /download|dl\./);
    await expect(handlers["library:install"](key)).rejects.toThrow(message);
    expect(await handlers["textures:list"]()).toEqual([]);
    // Not even the folder exists, because it is made after the maps have arrived and a color map
    // is among them.
    expect(readdirSync(folder)).not.toContain("textures");
  });

  it("has a key that leads nowhere else", async () => {
    const { handlers } = await online();
    // The key is refused while it is read, before the catalogue or a download is asked for; hence
    // the empty log.
    const work = handlers["library:install"]("polyhaven:../../x");
    await expect(work).rejects.toThrow("άκυρο κλειδί υλικού: polyhaven:../../x");
    expect(catalogues.requests).toEqual([]);
  });
});

describe("the whole library", () => {
  const SMALL: Partial<FetchOptions> = { materials: 4, hdri: 2, models: 3 };

  // Starts a download and answers the statuses pushed during it. Earlier pushes are cut off by
  // their count, so that the end of a previous run is not taken for the end of this one.
  const download = async ({ handlers, pushes }: Awaited<ReturnType<typeof libraryIn>>, options = SMALL) => {
    const statuses = () => pushes.map(({ payload }) => payload as FetchStatus);
    const from = pushes.length;
    handlers["library:fetchAll"](options);
    await vi.waitFor(() => expect(statuses().slice(from).at(-1)?.running).toBe(false), 20_000);
    return statuses().slice(from);
  };

  it("comes in the background, and the next time only what is missing", async () => {
    // Starts from a broken catalogue and an index with a field of its own: the first must not stop
    // the run, the second must survive it.
    const opened = await online({ "library/catalog.json": "{", "library/index.json": '{ "mine": 1 }' });
    const { handlers, folder } = opened;
    const statuses = await download(opened);
    const last = statuses.at(-1)!;
    expect(last).toMatchObject({
      error: null,
      progress: { phase: "done", failed: [], message: "4 υλικά, 2 HDRI, 3 μοντέλα" },
    });
    expect(last.folderBytes).toBeGreaterThan(last.progress!.bytes);
    expect(new Set(statuses.map(({ progress }) => progress?.phase))).toEqual(
      new Set(["catalog", "materials", "hdri", "models", "done"]),
    );
    expect((await handlers["textures:list"]()).every(({ preview, bundled }) => preview && bundled)).toBe(true);
    expect(await handlers["library:models"]()).toHaveLength(3);
    const index = () => JSON.parse(readFileSync(join(folder, "library/index.json"), "utf8"));
    expect(index()).toMatchObject({ mine: 1, materials: { length: 4 } });

    // With the index gone but the files left, the next run has to rebuild the records from disk.
    // Requests for the lists are allowed; those for packages, files and thumbnails are not.
    rmSync(join(folder, "library/index.json"));
    catalogues.requests.length = 0;
    await download(opened);
    expect(catalogues.requests.filter((path) => /download|dl\.|thumb/.test(path))).toEqual([]);
    expect(index().materials[0]).toMatchObject({ bundled: true, maps: expect.arrayContaining(["color"]) });
  });

  it("brings what is here in a lower resolution again, and keeps it until then", async () => {
    const opened = await online();
    const { handlers } = opened;
    const resolutions = async () => (await handlers["textures:list"]()).map(({ resolution }) => resolution);
    const materials = (res: Resolution) => download(opened, { only: ["materials"], materials: 2, res });
    await materials("1K");
    // The sharper version fails for both materials, and the 1K sets must still be whole
    // afterwards.
    catalogues.fault("404", /download|dl\./);
    expect((await materials("2K")).at(-1)?.progress?.failed).toHaveLength(2);
    expect(await resolutions()).toEqual(["1K", "1K"]);
    catalogues.endFaults();
    await materials("2K");
    // Asking for less than what is here changes nothing: both stay at 2K.
    await materials("1K");
    expect(await resolutions()).toEqual(["2K", "2K"]);
    const [{ libraryKey = "" }] = await handlers["textures:list"]();
    // This one goes to the user's own folder, where at 4K it wins over the library's 2K set of the
    // same id. The other stays, which gives one of each.
    expect(await handlers["library:install"](libraryKey, "4K")).toMatchObject({ libraryKey, resolution: "4K" });
    expect((await resolutions()).toSorted()).toEqual(["2K", "4K"]);
  });

  it("goes on after what fails, and tells it", async () => {
    const opened = await online();
    catalogues.fault("wrong md5", /dl\./);
    const progress = (await download(opened)).at(-1)?.progress;
    expect(progress?.message).toBe("4 υλικά, 0 HDRI, 0 μοντέλα");
    // Two skies and three models fail, while the four materials still arrive.
    expect(progress?.failed).toHaveLength(5);
    expect(progress?.failed[0]).toMatch(/^HDRI \w+_puresky: Το αρχείο έφτασε αλλοιωμένο/);
    expect(readdirSync(join(opened.folder, "library/models"))).toEqual([]);
  });

  it("ends where the user stops it, or where nothing can be written", async () => {
    const opened = await online();
    const { handlers, folder } = opened;
    // Fifty materials, two at a time, leave room to cancel before the end.
    const begun = handlers["library:fetchAll"]({ materials: 50, jobs: 2 });
    // A second start doesn't begin another download: it answers the state of the running one, and
    // its own options are not used.
    expect(handlers["library:fetchAll"]()).toEqual(begun);
    // Waits for something on disk, so that the cancel falls in the middle of the work.
    await vi.waitFor(() => expect(readdirSync(join(folder, "library/materials"))).not.toEqual([]), 20_000);
    await handlers["library:fetchCancel"]();
    await vi.waitFor(async () => expect((await handlers["library:fetchStatus"]()).running).toBe(false), 20_000);
    const { progress, error } = await handlers["library:fetchStatus"]();
    expect([progress?.phase, error]).toEqual(["cancelled", null]);
    // What was finished before the stop is kept: the index counts as many materials as can be
    // listed.
    expect(await handlers["textures:list"]()).toHaveLength(progress!.index.materials);

    // Wrong options don't throw at the caller. They end the run, and the reason is in its last
    // status.
    const wrong = (await download(opened, { materials: 0 })).at(-1);
    expect(wrong).toMatchObject({ running: false, error: "materials: all | curated | <αριθμός> (δόθηκε «0»)" });

    // A drive that is gone: a file lies where its folder was.
    rmSync(join(folder, "library"), { recursive: true });
    writeFileSync(join(folder, "library"), "");
    expect((await download(opened)).at(-1)?.error).toBeTruthy();
  });
});
