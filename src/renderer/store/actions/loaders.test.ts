import { describe, expect, test } from "vitest";
import type { Point3 } from "../../../shared/bim/model";
import { defaultParams } from "../../../shared/bim/params";
import { dxf, polyline } from "../../../shared/dxf/fixtures/drawing";
import { parseDxf } from "../../../shared/dxf/parse";
import type { Point } from "../../../shared/geometry/vector";
import type { AiImage, Floor, Project, RenderRecord } from "../../../shared/project/project";
import { emptyProject } from "../../../shared/project/projectRecord";
import { readFloor } from "../../../shared/project/readFloor";
import { house } from "../../../shared/scene/fixtures/house";
import { heuristicSiteInterpretation } from "../../../shared/site/siteLayers";
import { open, planOf } from "../fixtures/opened";
import { store } from "../store";

const floor = (id: string): Floor => ({
  ...{ id, name: id, offset: [1, 2], rotationDeg: 5 },
  ...readFloor(dxf({}), ""),
});
const data = { wallHeight: 1.2, sheets: [] };
const folder = { files: ["new"] };
const survey = parseDxf(dxf({}), "survey.dxf");

/** A project that has something in every field. */
const full = () =>
  ({
    ...emptyProject(),
    name: "Σπίτι",
    site: { name: survey.fileName, dxf: survey, interpretation: heuristicSiteInterpretation(survey), anchor: [0, 0] },
    floors: [floor("f1"), floor("f2")],
    activeFloorId: "f2",
    params: { ...defaultParams(), plan3d: { wallHeight: 1.1 } },
    bim: house(),
    scene: { cameras: [] },
    renders: [{}],
    aiImages: [{}],
    references: [{}],
    annotations: [{ storey: 0, position: [30, 30] }],
    stageStamps: { import: "old", export: "old" },
    chat: [{}],
    plan3d: { wallHeight: 1.1, sheets: [] },
    fit: { rounds: 1 },
    folder: { files: ["old"] },
    schedule: [{}],
  }) as unknown as Project;

const LOADS = {
  loadDxf: () => store().loadDxf(planOf(), "new.dxf"),
  loadFolderProject: () =>
    store().loadFolderProject({ name: "new", floors: [floor("a"), floor("b")], params: {}, record: folder }),
  loadPlan3D: () => store().loadPlan3D({ name: "new", floors: [floor("p1"), floor("p2")], activeFloorId: "p2", data }),
  // Another house.
  loadModel: () => store().loadModel({ ...house(), walls: [], spaces: [] }, "ifc", {}, "new.ifc"),
};

const KEPT = "kept";
const GONE = "gone";

/** What each loader leaves: the old value, nothing, or this. */
const LEFT: Record<string, [dxf: unknown, folder: unknown, plan3d: unknown, model: unknown]> = {
  source: ["dxf", "dxf", "dxf", "ifc"],
  // A 3D plan is no building: its survey waits for one.
  site: [KEPT, KEPT, KEPT, KEPT],
  "floors.length": [2, 2, 2, 0],
  activeFloorId: ["f2", "a", "p2", ""],
  "params.plan3d": [GONE, GONE, { wallHeight: 1.2 }, GONE],
  "bim.storeys.length": [GONE, GONE, GONE, 2],
  scene: [KEPT, null, null, null],
  renders: [KEPT, [], [], []],
  aiImages: [KEPT, [], [], []],
  annotations: [KEPT, [], [], KEPT],
  folder: [KEPT, folder, GONE, KEPT],
  plan3d: [GONE, GONE, data, GONE],
  fit: [KEPT, GONE, GONE, GONE],
  ai: [KEPT, KEPT, KEPT, KEPT],
  references: [KEPT, KEPT, KEPT, KEPT],
  chat: [KEPT, KEPT, KEPT, KEPT],
  schedule: [KEPT, KEPT, KEPT, KEPT],
  id: [KEPT, KEPT, KEPT, KEPT],
  createdAt: [KEPT, KEPT, KEPT, KEPT],
  name: [KEPT, KEPT, KEPT, KEPT],
};

const at = (project: Project, path: string): unknown =>
  path
    .split(".")
    .reduce((value: unknown, field) => (value as Record<string, unknown> | undefined)?.[field] ?? undefined, project);

test.each(Object.keys(LOADS) as (keyof typeof LOADS)[])(
  "%s replaces what it must, keeps the rest and can be undone",
  (loader) => {
    open(full());
    const { project: before } = store();
    LOADS[loader]();
    const { project, ui } = store();
    const column = Object.keys(LOADS).indexOf(loader);
    for (const [path, cells] of Object.entries(LEFT)) {
      const cell = cells[column];
      const value = path.includes(".") ? at(project, path) : project[path as keyof Project];
      if (cell === KEPT) expect(value, path).toEqual(before[path as keyof Project]);
      else if (cell === GONE) expect(value ?? undefined, path).toBeUndefined();
      else expect(value, path).toEqual(cell);
    }
    const stamped = Object.keys(project.stageStamps).join(" ");
    const stamps = ["import export", "import", "import", "import interpret params bim"];
    expect(stamped).toBe(stamps[column]);
    expect(project.stageStamps.import).not.toBe("old");
    expect(ui.stage).toBe(["interpret", "import", "import", "bim"][column]);
    expect(Object.keys(ui.stale)).toHaveLength([8, 8, 8, 0][column]);
    store().undo();
    expect(store().project).toBe(before);
  },
);

test.each([
  ["loadDxf", "new"],
  ["loadFolderProject", "new"],
  ["loadPlan3D", "new"],
  ["loadModel", "new"],
] as const)("%s names a project that has no name yet", (loader, name) => {
  open();
  LOADS[loader]();
  expect(store().project.name).toBe(name);
});

test("a folder brings its own heights and roof line; the last folder's are dropped", () => {
  const roof = {
    ...defaultParams().roof,
    eavesOffset: 0.4,
    ridgeAlong: "short" as const,
    ridges: { axis: "x" as const, cuts: [0.5] },
  };
  const params = {
    ...defaultParams(),
    storeyHeights: [3.2],
    roof,
    stairs: { riserMax: 0.17, width: 1, flip: { "f1:0": true } },
  };
  const load = (patch: Parameters<ReturnType<typeof store>["updateParams"]>[0]) => {
    open({ params });
    store().loadFolderProject({
      name: "",
      floors: [],
      params: patch,
      record: {},
      surroundings: { neighbourhood: "", items: [] },
    });
    return store().project.params;
  };
  const fresh = load({ storeys: 2 });
  expect(fresh).not.toHaveProperty("storeyHeights");
  expect(fresh?.roof).toEqual({ ...defaultParams().roof, ridges: roof.ridges });
  expect(fresh).toMatchObject({ storeys: 2, stairs: { riserMax: 0.17, flip: {} } });
  expect(load({ storeyHeights: [3.4], roof: { eavesOffset: 0.2 } })).toMatchObject({
    storeyHeights: [3.4],
    roof: { eavesOffset: 0.2 },
  });
  expect(store().project.ai).not.toHaveProperty("surroundings");
});

describe("a building of several drawings", () => {
  const SURVEY = dxf({
    units: 6,
    entities: [polyline("100 100, 140 100, 140 130, 100 130", "ΟΡΙΑ", { closed: true })],
  });
  const drawn = (id: string, text: string, file = "house.dxf"): Floor => ({
    ...{ id, name: id, offset: [0, 0], rotationDeg: 0 },
    ...readFloor(text, `${file} #${id}`),
  });
  const build = (floors: Floor[], basements = 0) => {
    const storeyPlans = floors.map(({ id }) => id);
    store().loadFolderProject({
      name: "",
      floors,
      params: { storeys: floors.length, storeyPlans, basements },
      record: {},
    });
    return store().rebuildBim();
  };
  const ground = () => drawn("1", planOf());
  const upper = () => drawn("2", planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΜΠΑΝΙΟ"));

  test("finds the survey that was there first, also after a 3D plan", () => {
    open();
    store().loadSite(SURVEY, "survey.dxf");
    store().loadPlan3D({ name: "", floors: [ground()], activeFloorId: "1", data });
    expect(store().rebuildBim()?.site).toBeUndefined();
    expect(build([ground()])?.site?.plotArea).toBe(1200);
    // In the middle of the plot.
    expect(store().project.site?.anchor).toEqual([expect.closeTo(115.9, 1), expect.closeTo(112.9, 1)]);
    build([drawn("9", planOf("ΚΑΤΑΣΤΗΜΑ", "", 3, 3), "shop.dxf")]);
    expect(store().project.site).toBeNull();
  });

  test("keeps its scene, pictures and notes when it is made again, each on its own storey", () => {
    open();
    build([ground(), upper()]);
    store().ensureScene();
    store().patchScene({ exposure: 2 });
    const bedroom = store().project.scene?.cameras.find(({ room }) => room === "ΥΠΝΟΔΩΜΑΤΙΟ")?.id ?? "";
    store().addRender({ id: "R1", cameraId: bedroom } as RenderRecord);
    store().addObject(1, [1.5, 1.5], "bed", "κρεβάτι");
    const again = [drawn("7", planOf("ΑΠΟΘΗΚΗ", "")), { ...ground(), id: "8" }, { ...upper(), id: "9" }];
    build(again, 1);
    const { scene, renders, annotations } = store().project;
    expect(scene?.exposure).toBe(2);
    expect(scene?.cameras.find(({ id }) => id === renders[0].cameraId)?.name).toBe(
      "Εσωτερική: ΥΠΝΟΔΩΜΑΤΙΟ (1ος όροφος)",
    );
    expect(annotations).toMatchObject([{ storey: 2, room: "ΥΠΝΟΔΩΜΑΤΙΟ" }]);
  });
});

test("an imported model keeps a flat roof whatever came with it", () => {
  open();
  store().loadModel(house(), "mesh", { roof: { type: "gable" }, location: { lat: 40 } }, "house.final.ifc");
  expect(store().project).toMatchObject({
    name: "house.final",
    params: { roof: { type: "flat" }, location: { lat: 40 } },
  });
});

test("a newer version of a model leaves north and place as the user has set them, unless it says something new", () => {
  const version = (northAngleDeg: number) => {
    const bim = { ...house(), fileSays: { origin: [0, 0, 0] as Point3, northAngleDeg } };
    store().loadModel(bim, "ifc", { northAngleDeg }, "house.ifc");
    return store().project.params?.northAngleDeg;
  };
  open();
  expect(version(0)).toBe(0);
  store().updateParams({ northAngleDeg: 35 });
  expect(version(0)).toBe(35);
  expect(version(20)).toBe(20);

  // The engineer's file of a house that was drawn.
  open({ bim: house(), params: { ...defaultParams(), northAngleDeg: 35 } });
  expect(version(0)).toBe(35);
  store().loadModel({ ...house(), walls: [], spaces: [] }, "ifc", { northAngleDeg: 0 }, "other.ifc");
  expect(store().project.params?.northAngleDeg).toBe(0);
});

test.each(["ifc", "dxf"] as const)(
  "a newer version of a house from %s keeps scene and pictures, another house doesn't",
  (source) => {
    const bim = house();
    open({ source, bim });
    store().ensureScene();
    store().patchScene({ materials: { exteriorWall: { name: "Τούβλο" } } });
    const cameraId = store().project.scene?.cameras.find(({ room }) => room === "ΣΑΛΟΝΙ")?.id ?? "";
    store().addAiImage({ id: "AI1", cameraId, createdAt: "", dataUrl: "" } as AiImage);
    const spaces = bim.spaces.map((space) => (space.name === "WC" ? { ...space, name: "ΑΠΟΘΗΚΗ" } : space));
    store().loadModel({ ...bim, spaces }, "ifc", {}, "house2.ifc");
    const { scene, aiImages } = store().project;
    expect(scene?.materials.exteriorWall.name).toBe("Τούβλο");
    expect(scene?.cameras.find(({ id }) => id === aiImages[0].cameraId)?.room).toBe("ΣΑΛΟΝΙ");
    expect(store().ui.stale).toMatchObject({ scene: true, ai: true });

    store().loadModel({ ...bim, spaces: [] }, "ifc", {}, "engineer.ifc");
    expect(store().project.aiImages[0].cameraId).toBe("Εσωτερική: ΣΑΛΟΝΙ (Ισόγειο)");

    const walls = bim.walls.map((wall) => ({ ...wall, end: wall.start }));
    // The house stands elsewhere on its plot.
    const aside = ([x, y]: Point): Point => [x + 30, y];
    const moved = spaces.map((room) => {
      const polygon = room.polygon.map(aside);
      return { ...room, polygon, boundary: polygon, centroid: aside(room.centroid) };
    });
    store().undo();
    store().addObject(0, [2, 2], "sofa", "καναπές");
    store().loadModel({ ...bim, walls, spaces: moved }, "ifc", {}, "house3.ifc");
    expect(store().project.aiImages).toHaveLength(1);
    expect(store().project.annotations).toMatchObject([{ position: [32, 2], room: "ΣΑΛΟΝΙ" }]);
    store().undo();
    store().undo();

    store().loadModel({ ...bim, walls, spaces: [] }, "ifc", {}, "office.ifc");
    expect(store().project).toMatchObject({ scene: null, aiImages: [] });
  },
);

test("a newer version of a model leaves rooms and openings as the user has corrected them, unless it says another name", () => {
  const bim = house();
  const names = (read: typeof bim) => {
    store().loadModel(read, "ifc", {}, "house.ifc");
    return store().project.bim?.spaces.map(({ name }) => name) ?? [];
  };
  const inFile = bim.spaces.map(({ name }) => name);
  open();
  names(bim);
  store().renameSpaceAt(bim.spaces[0].centroid, "ΚΑΘΙΣΤΙΚΟ", bim.spaces[0].storey);
  const window = bim.openings.findIndex(({ kind }) => kind === "window");
  store().setOpeningKind(bim.openings[window].id, "door");
  const guessed = bim.spaces.map((room) => ({ ...room, name: "ΓΡΑΦΕΙΟ" }));
  const withoutRooms = { ...bim, spaces: guessed, stats: { ...bim.stats, derivedRooms: guessed.length } };
  for (const read of [bim, withoutRooms, bim]) expect(names(read)).toEqual(["ΚΑΘΙΣΤΙΚΟ", ...inFile.slice(1)]);
  const doors = store().project.bim?.openings.flatMap(({ kind }, i) => (kind === "door" ? i : [])) ?? [];
  expect(doors).toEqual(bim.openings.flatMap(({ kind }, i) => (kind === "door" || i === window ? i : [])));
  const [first, ...others] = bim.spaces;
  expect(names({ ...bim, spaces: [{ ...first, name: "ΙΑΤΡΕΙΟ" }, ...others] })).toEqual([
    "ΙΑΤΡΕΙΟ",
    ...inFile.slice(1),
  ]);
});

test("a newer version of a model with a basement keeps the furniture on its floor", () => {
  const bim = house();
  open();
  store().loadModel(bim, "ifc", {}, "house.ifc");
  store().addObject(0, [2, 2], "sofa", "καναπές");
  const raised = <Thing extends { storey: number }>(things: readonly Thing[]) =>
    things.map((thing) => ({ ...thing, storey: thing.storey + 1 }));
  const cellar = { ...bim.spaces[0], name: "ΑΠΟΘΗΚΗ", elevation: -3 };
  const next = {
    ...bim,
    storeys: [
      { index: 0, name: "Υπόγειο", elevation: -3, height: 3 },
      ...bim.storeys.map((storey) => ({ ...storey, index: storey.index + 1 })),
    ],
    spaces: [cellar, ...raised(bim.spaces)],
    walls: raised(bim.walls),
  };
  store().loadModel(next, "ifc", {}, "house2.ifc");
  expect(store().project.annotations).toMatchObject([{ storey: 1, room: "ΣΑΛΟΝΙ" }]);
});

test("the name of other drawings, their folder or a model follows them, one that the user gave stays", () => {
  const load = (name: string) => {
    const floors = store().project.floors.length > 0 ? store().project.floors : [floor("a")];
    store().loadPlan3D({ name, floors, activeFloorId: floors[0].id, data });
  };
  const rename = (file: string, typed?: string) => {
    open();
    if (file.endsWith(".ifc")) store().loadModel(house(), "ifc", {}, file);
    else if (file.includes(".")) store().loadDxf(planOf("ΣΑΛΟΝΙ"), file);
    else load(file);
    if (typed) store().setProjectName(typed);
    load("Οικία Β");
    return store().project.name;
  };
  expect(rename("Οικία Α.dxf")).toBe("Οικία Β");
  expect(rename("Οικία Α.dwg #2")).toBe("Οικία Β");
  expect(rename("lake_house")).toBe("Οικία Β");
  expect(rename("house.ifc")).toBe("Οικία Β");
  expect(rename("Οικία Α.dxf", "Βίλα")).toBe("Βίλα");
});

test("a 3D plan shows one floor at a time", () => {
  const names = () =>
    store()
      .project.bim?.spaces.map(({ name }) => name)
      .sort();
  open();
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ"), "a.dxf");
  store().loadDxf(planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΓΡΑΦΕΙΟ"), "b.dxf", "add");
  const { floors } = store().project;
  store().updatePlan3D(data);
  expect(store().project).not.toHaveProperty("plan3d");

  store().loadPlan3D({ name: "", floors, activeFloorId: floors[0].id, data });
  store().rebuildBim();
  expect(names()).toEqual(["ΚΟΥΖΙΝΑ", "ΣΑΛΟΝΙ"]);
  store().addObject(0, [1.5, 1.5], "sofa", "καναπές");
  const steps = store().history.length;
  store().setPlan3DFloor(floors[0].id);
  store().setPlan3DFloor("unknown");
  expect(store().history).toHaveLength(steps);
  store().setPlan3DFloor(floors[1].id);
  expect(store().history).toHaveLength(steps + 2);
  expect(names()).toEqual(["ΓΡΑΦΕΙΟ", "ΥΠΝΟΔΩΜΑΤΙΟ"]);
  expect(store().project.annotations).toEqual([]);

  store().updatePlan3D({ ...store().project.plan3d!, ceiling: true }, [floors[0]]);
  expect(store().project).toMatchObject({
    annotations: [{ text: "καναπές", room: "ΣΑΛΟΝΙ" }],
    activeFloorId: floors[0].id,
    params: { storeyPlans: [floors[0].id], plan3d: { wallHeight: 1.2, ceiling: true } },
  });
});
