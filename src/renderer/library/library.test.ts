/*
 * Checks how a scene's library references become texture sets, how missing ones are fetched in the
 * background, and the helpers for download messages, disk space, categories and search. Before
 * each test a stubbed window.tirva stands in for the host: its install adds to the array here,
 * which its texture list then gives out, so a fetched set is found on the next read. A new house
 * is opened each time, and the toasts are collected in an array instead of being shown.
 */
import { beforeEach, describe, expect, it, vi } from "vitest";
import type { FetchStatus, TextureSet } from "../../shared/channels/library";
import { acg } from "../../shared/library/bundledLibrary";
import { defaultSceneSetup } from "../../shared/scene/defaultSetup";
import { house, params } from "../../shared/scene/fixtures/house";
import type { MaterialSlot } from "../../shared/scene/material";
import type { SceneSetup } from "../../shared/scene/setup";
import { useLibraryLists } from "../graphics/libraryLists";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { roomFor } from "./LibraryDownloadDialog";
import { installMissingLibrary, provideLibrary, resolveLibraryRefs } from "./libraryResolve";
import { followLibrary } from "./libraryStatus";
import { filterMaterials, type MaterialFilter, suggestCategory } from "./materialFilter";

/**
 * The key is built from the id under ambientcg, whatever source a test asks for, unless more
 * overrides it.
 */
const setOf = (id: string, more: Partial<TextureSet> = {}): TextureSet => {
  return { id, name: `Set ${id}`, folder: "", color: `${id}.jpg`, libraryKey: `ambientcg:${id}`, ...more };
};

let here: TextureSet[];
let toasts: (string | null)[];
const install = vi.fn();

beforeEach(() => {
  here = [];
  toasts = [];
  // An id with "Gone" in it plays the download that fails; any other is added with a size of its
  // own.
  install.mockReset().mockImplementation(async (key: string) => {
    if (key.includes("Gone")) throw new Error("Gone1: δεν απαντά");
    here.push(setOf(key.split(":")[1], { size: [2, 2] }));
  });
  // The list is copied at each call, so a later install does not alter an answer already given.
  vi.stubGlobal("window", {
    tirva: {
      textures: { list: async () => [...here] },
      library: { install, models: async () => [], bundled: async () => ({}), fetchStatus: async () => null },
    },
  });
  // The lists live in a store outside the tests, so they must be emptied or one test would see the
  // sets of another.
  useLibraryLists.setState({ sets: null, models: null });
  const bim = house();
  open({ bim, scene: defaultSceneSetup(bim, params) });
  vi.spyOn(store(), "toast").mockImplementation((text) => void toasts.push(text));
  // Vitest runs the function returned from beforeEach after each test, which takes the stubs away
  // again.
  return () => {
    vi.restoreAllMocks();
    vi.unstubAllGlobals();
  };
});

const scene = () => store().project.scene as SceneSetup;

describe("a scene's materials", () => {
  it("take the sets that are here, by key or by id, at their own size", () => {
    const { materials } = scene();
    // The pattern scale of 3 shows whether resolving touches it: a set with a size puts it back to
    // 1, a set without one leaves it.
    const dressed = (library: string, more = {}) => ({ ...materials.floor, patternScale: 3, library, ...more });
    const setup = {
      ...scene(),
      materials: { ...materials, floor: dressed("ambientcg:Oak1", { name: "" }), roof: dressed("polyhaven:Oak2") },
      spaceFloorOverrides: { constructor: dressed("ambientcg:Gone1") },
    };
    // The roof asks for polyhaven:Oak2 while this set's key is ambientcg:Oak2, so it can be
    // matched by id alone. An empty name is filled from the set; the roof keeps the name it had.
    const sets = [setOf("Oak1", { size: [2, 1] }), setOf("Oak2")];
    const { setup: now, missing } = resolveLibraryRefs(setup, sets);
    expect(now.materials.floor).toMatchObject({ textureSet: "Oak1", name: "Set Oak1", patternScale: 1 });
    expect(now.materials.roof).toMatchObject({ textureSet: "Oak2", name: materials.floor.name, patternScale: 3 });
    expect(missing).toEqual(["ambientcg:Gone1"]);
    // Resolving a second time must change nothing.
    expect(resolveLibraryRefs(now, sets).setup).toEqual(now);
  });

  it("are fetched in the background, and dress only what asked for them", async () => {
    const { materials } = scene();
    // Old1 is on disk but is not among the keys asked for, so the roof must stay undressed
    // although its set could be found.
    const old = { ...materials.roof, library: "ambientcg:Old1" };
    const floor = { ...materials.floor, library: "ambientcg:Oak1" };
    store().setScene({ ...scene(), materials: { ...materials, roof: old, floor } });
    here.push(setOf("Old1"));
    await installMissingLibrary(["ambientcg:Oak1", "ambientcg:Gone1"]);
    expect(install.mock.calls).toEqual([
      ["ambientcg:Oak1", "1K"],
      ["ambientcg:Gone1", "1K"],
    ]);
    expect(scene().materials.floor.textureSet).toBe("Oak1");
    expect(scene().materials.roof).toEqual(old);
    expect(toasts).toEqual([
      "Λήψη 2 υλικών της βιβλιοθήκης στο παρασκήνιο (Oak1, Gone1)…",
      "1 υλικό της βιβλιοθήκης κατέβηκε και εφαρμόστηκε. Δεν κατέβηκαν: Gone1 (δεν απαντά) — μένει το procedural υλικό.",
    ]);
  });

  it("that are asked for while others come arrive after them", async () => {
    // Changes the scene before it returns the promise, so the second call builds on the scene of
    // the first while that one's download is still under way.
    const dress = (slot: MaterialSlot, library: string) => {
      const { materials } = scene();
      store().setScene({ ...scene(), materials: { ...materials, [slot]: { ...materials[slot], library } } });
      return installMissingLibrary([library]);
    };
    await Promise.all([dress("exteriorWall", "ambientcg:Bricks1"), dress("floor", "ambientcg:Oak1")]);
    const { exteriorWall, floor } = scene().materials;
    expect([exteriorWall.textureSet, floor.textureSet]).toEqual(["Bricks1", "Oak1"]);
  });

  it("belong to the step that asked for them, also where the user has gone back meanwhile", async () => {
    const { materials } = scene();
    store().setScene({
      ...scene(),
      materials: { ...materials, floor: { ...materials.floor, library: "ambientcg:Oak1" } },
    });
    const coming = installMissingLibrary(["ambientcg:Oak1"]);
    // Undone before the set arrives, so the scene open at that moment no longer asks for it. The
    // redone step must wear the set nevertheless, and a single undo must lead back from there to
    // the first floor.
    store().undo();
    await coming;
    expect(scene().materials.floor).toEqual(materials.floor);
    store().redo();
    expect(scene().materials.floor.textureSet).toBe("Oak1");
    store().undo();
    expect(scene().materials.floor).toEqual(materials.floor);
  });

  it("that came while another project was open are worn when theirs is opened again", async () => {
    provideLibrary();
    const { materials } = scene();
    const floor = { ...materials.floor, library: "ambientcg:Oak1" };
    // A copy of the project that asks for the oak. The open project is left as it is, so the
    // texture can be gained only when this copy is loaded.
    const left = { ...store().project, scene: { ...scene(), materials: { ...materials, floor } } };
    const coming = installMissingLibrary(["ambientcg:Oak1"]);
    store().newProject();
    await coming;
    store().loadProject(left);
    expect(scene().materials.floor.textureSet).toBe("Oak1");
  });

  // The set is found in the list, so the floor is dressed with neither a call to install nor a
  // toast.
  it("that were here all along need no download", async () => {
    here.push(setOf("Oak1"));
    store().setScene({
      ...scene(),
      spaceFloorOverrides: { ΣΑΛΟΝΙ: { ...scene().materials.floor, library: "ambientcg:Oak1" } },
    });
    await installMissingLibrary(["ambientcg:Oak1"]);
    expect(scene().spaceFloorOverrides.ΣΑΛΟΝΙ.textureSet).toBe("Oak1");
    expect([install.mock.calls, toasts]).toEqual([[], []]);
  });
});

it("tells once how a download ended", () => {
  // Catches the listener that followLibrary registers, so that the test can send statuses as the
  // host would.
  let push: (status: FetchStatus) => void = () => {};
  Object.assign(window.tirva.library, { onFetchProgress: (listener: typeof push) => (push = listener) });
  followLibrary();
  const end = (phase: string, more = {}) => {
    push({ running: true } as FetchStatus);
    const progress = { phase, message: "12 υλικά", failed: ["a", "b"] };
    // The final status is sent twice, yet one toast per download is expected. The running status
    // before it marks a new download.
    for (let i = 0; i < 2; i++) push({ running: false, error: null, progress, ...more } as FetchStatus);
  };
  end("done");
  end("cancelled");
  end("materials", { error: "Ο δίσκος είναι γεμάτος" });
  expect(toasts).toEqual([
    "Βιβλιοθήκη: 12 υλικά · 2 αποτυχίες — η επόμενη λήψη τις ξαναδοκιμάζει",
    "Η λήψη της βιβλιοθήκης διακόπηκε — ό,τι κατέβηκε παραμένει.",
    "Σφάλμα λήψης βιβλιοθήκης: Ο δίσκος είναι γεμάτος",
  ]);
});

it("asks for room only for what is missing", () => {
  // The download takes 1000 bytes. With nothing in the folder yet, 1149 free is too little, 1150
  // to 1599 is tight and 1600 is enough; an unknown amount (null) raises no objection.
  const room = (free: number | null, folderBytes = 0) => {
    const { isTooBig, isTight } = roomFor(1000, { folderBytes }, free);
    return isTooBig ? "too big" : isTight ? "tight" : "enough";
  };
  expect([1149, 1150, 1599, 1600, null].map((free) => room(free))).toEqual([
    ...["too big", "tight", "tight", "enough", "enough"],
  ]);
  // 900 of the 1000 are already in the folder, so 200 free will do. A folder larger than the whole
  // download needs no room at all.
  expect(room(200, 900)).toBe("enough");
  expect(room(0, 2000)).toBe("enough");
});

// The last row is the fallback: a name that fits no category gives "other".
it.each([
  ["Λευκός σοβάς", "plaster"],
  ["Ξύλινο δάπεδο δρυς", "wood-floor"],
  ["Πλακάκι μπάνιου", "tiles"],
  ["Κεραμίδι", "roofing"],
  ["Κάτι", "other"],
])("looks for %s among %s", (name, category) => expect(suggestCategory(name)).toBe(category));

it("finds materials by words of both languages, those of this machine first", () => {
  // Bricks097 is third in the catalogue but the one installed here, so it comes before Bricks075A
  // below.
  const items = acg("RoofingTiles013A, Bricks075A, Bricks097, Wood051");
  const local = { installed: { "ambientcg:Bricks097": "Bricks097" }, sets: new Map<string, TextureSet>() };
  const found = (filter: Partial<MaterialFilter>, unseen: string[] = []) =>
    filterMaterials(
      items,
      { text: "", category: "all", source: "all", onlyHere: false, ...filter },
      local,
      new Set(unseen.map((id) => `ambientcg:${id}`)),
    ).map(({ id }) => id);
  // The Greek word is found without its accent and with spaces around it; case does not matter in
  // the next search either.
  expect(found({ text: " κεραμιδι " })).toEqual(["RoofingTiles013A"]);
  expect(found({ text: "BRICKS" })).toEqual(["Bricks097", "Bricks075A"]);
  expect(found({ onlyHere: true })).toEqual(["Bricks097"]);
  expect(found({ source: "polyhaven" })).toEqual([]);
  // Materials with unseen pictures are dropped, here even Bricks097, which is listed as installed.
  expect(found({}, ["Wood051", "Bricks097"])).toEqual(["RoofingTiles013A", "Bricks075A"]);
});
