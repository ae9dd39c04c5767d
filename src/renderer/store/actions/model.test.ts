import { afterEach, describe, expect, test, vi } from "vitest";
import type { Annotation } from "../../../shared/bim/annotation";
import { applyFit } from "../../../shared/bim/elevations/applyFit";
import type { BimModel, Opening } from "../../../shared/bim/model";
import { roomKeys } from "../../../shared/bim/namesakes";
import { defaultParams } from "../../../shared/bim/params";
import { meshHouse } from "../../../shared/meshes/fixtures/meshHouse";
import type { ProjectReference, RenderRecord } from "../../../shared/project/project";
import type { Camera } from "../../../shared/scene/camera";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { house, params } from "../../../shared/scene/fixtures/house";
import type { MaterialDef } from "../../../shared/scene/material";
import { open, planOf } from "../fixtures/opened";
import { store } from "../store";

vi.mock(import("../../../shared/bim/elevations/applyFit"), { spy: true });
afterEach(() => vi.restoreAllMocks());

const note = (storey: number, position: [number, number], room?: string) =>
  ({ id: `${storey}:${position}`, storey, position, text: "", room }) as Annotation;
const oak = { name: "Δρυς" } as MaterialDef;
const sheet = (room: string) => ({ room, fromImageIds: [], items: [] });
const roomsOf = () => store().project.annotations.map(({ room }) => room);

/** Two storeys whose rooms have the same names, as the numbering of unnamed rooms gives them. */
function numbered(): BimModel {
  const bim = house();
  const names = ["Χώρος 1", "Χώρος 10", "Χώρος 2", "Χώρος 3", "Χώρος 1", "Χώρος 2", "Χώρος 3", "Χώρος 4"];
  return { ...bim, spaces: bim.spaces.map((space, i) => ({ ...space, name: names[i] })) };
}

test("a renamed room takes its notes, cameras, floor and sheet along, and nobody else's", () => {
  const bim = numbered();
  const scene = { ...defaultSceneSetup(bim, params), spaceFloorOverrides: { "Χώρος 1": oak } };
  const annotations = [note(0, [2, 2], "Χώρος 1"), note(1, [2, 6], "Χώρος 1"), note(0, [9, 6], "Χώρος 10")];
  open({ source: "ifc", bim, scene, annotations });
  store().setAi({ rooms: { "Χώρος 1": sheet("Χώρος 1") } });

  expect(store().renameSpaceAt([2, 2], "ΣΑΛΟΝΙ", 0)).toBe("Χώρος 1");
  const { project } = store();
  expect(roomsOf()).toEqual(["ΣΑΛΟΝΙ", "Χώρος 1", "Χώρος 10"]);
  const inside = project.scene?.cameras.filter(({ type }) => type === "interior") ?? [];
  expect(inside.map(({ name, room }) => `${name} = ${room}`).slice(0, 2)).toEqual([
    "Εσωτερική: ΣΑΛΟΝΙ (Ισόγειο) = ΣΑΛΟΝΙ",
    "Εσωτερική: Χώρος 10 (Ισόγειο) = Χώρος 10",
  ]);
  expect(inside.filter(({ room }) => room === "Χώρος 1").map(({ name }) => name)).toEqual([
    "Εσωτερική: Χώρος 1 (1ος όροφος)",
  ]);
  // The room upstairs still goes by the old name, so both keep the floor and the sheet.
  expect(project.scene?.spaceFloorOverrides).toEqual({ "Χώρος 1": oak, ΣΑΛΟΝΙ: oak });
  expect(project.ai.rooms).toEqual({ ΣΑΛΟΝΙ: sheet("ΣΑΛΟΝΙ") });
});

test("outside every room the nearest one is renamed, on any storey", () => {
  open({ source: "ifc", bim: house() });
  expect(store().renameSpaceAt([-5, 9], "Α", 0)).toBe("Παιδικό");
  open();
  expect(store().renameSpaceAt([0, 0], "Α")).toBeNull();
});

test("a rebuild after a room got another name takes its notes, floor and sheet along", () => {
  open();
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ"), "plan.dxf");
  store().rebuildBim();
  store().ensureScene();
  store().patchScene({ spaceFloorOverrides: { ΣΑΛΟΝΙ: oak } });
  store().setAi({ rooms: { ΣΑΛΟΝΙ: sheet("ΣΑΛΟΝΙ") } });
  store().addReferences([{ id: "REF1", target: "ΣΑΛΟΝΙ" } as ProjectReference]);
  store().addAnnotation(0, [2, 2], "τζάκι");
  store().updateOverrides((old) => ({ ...old, roomNames: [{ x: 2, y: 2, name: "ΓΡΑΦΕΙΟ" }] }));
  store().rebuildBim();
  const { scene, ai, references } = store().project;
  expect(references[0].target).toBe("ΓΡΑΦΕΙΟ");
  expect(roomsOf()).toEqual(["ΓΡΑΦΕΙΟ"]);
  expect(scene?.spaceFloorOverrides).toEqual({ ΓΡΑΦΕΙΟ: oak });
  expect(ai.rooms).toEqual({ ΓΡΑΦΕΙΟ: sheet("ΓΡΑΦΕΙΟ") });
});

test("of rooms with one name each keeps its own sheet when floors turn or go", () => {
  const described = () => {
    const { bim, ai } = store().project;
    return Object.fromEntries([...roomKeys(bim!)].map(([{ area }, key]) => [area, ai.rooms?.[key]?.fromImageIds[0]]));
  };
  const describeAll = () => {
    const keys = [...roomKeys(store().project.bim!)];
    const rooms = keys.map(([{ area, storey }, key]) => [key, { ...sheet(key), fromImageIds: [`${storey}: ${area}`] }]);
    store().setAi({ rooms: Object.fromEntries(rooms) });
  };
  open();
  store().loadDxf(planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΥΠΝΟΔΩΜΑΤΙΟ"), "a.dxf");
  store().rebuildBim();
  describeAll();
  const before = described();
  store().updateFloor(store().project.floors[0].id, { rotationDeg: 180 });
  store().rebuildBim();
  expect(described()).toEqual(before);

  open();
  store().loadDxf(planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΜΠΑΝΙΟ"), "a.dxf");
  store().loadDxf(planOf("ΜΠΑΝΙΟ", "ΥΠΝΟΔΩΜΑΤΙΟ"), "b.dxf", "add");
  store().rebuildBim();
  describeAll();
  store().removeFloor(store().project.floors[0].id);
  store().rebuildBim();
  expect(described()).toEqual({ 17.81: "1: 17.81", 10.88: "1: 10.88" });
});

test("what is kept of a room that has gone counts for none that goes by its name now", () => {
  open();
  store().loadDxf(planOf("ΜΠΑΝΙΟ", "ΚΟΥΖΙΝΑ"), "a.dxf");
  store().loadDxf(planOf("ΜΠΑΝΙΟ", "ΓΡΑΦΕΙΟ"), "b.dxf", "add");
  store().rebuildBim();
  store().setAi({ rooms: { ΜΠΑΝΙΟ: sheet("ΜΠΑΝΙΟ") } });
  store().addReferences(
    ["ΜΠΑΝΙΟ", "ΜΠΑΝΙΟ (2)", "floor"].map((target) => ({ id: target, target }) as ProjectReference),
  );
  store().removeFloor(store().project.floors[0].id);
  store().rebuildBim();
  const { ai, references } = store().project;
  expect(references.map(({ target }) => target)).toEqual(["ΜΠΑΝΙΟ (2)", "ΜΠΑΝΙΟ", "floor"]);
  expect(ai.rooms).toEqual({ "ΜΠΑΝΙΟ (2)": sheet("ΜΠΑΝΙΟ (2)") });
});

test("storeys that exchange their plans keep what lies on these, and their own heights", () => {
  open();
  store().loadDxf(planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΜΠΑΝΙΟ"), "a.dxf");
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ"), "b.dxf", "add");
  store().updateParams({ storeyHeights: [3.4, 2.9] });
  store().rebuildBim();
  store().ensureScene();
  store().addAnnotation(1, [2, 2], "καναπές");
  const bath = store().project.scene?.cameras.find(({ room }) => room === "ΜΠΑΝΙΟ");
  store().addRender({ id: "R1", cameraId: bath?.id, dataUrl: "" } as RenderRecord);

  const [a, b] = store().project.floors.map(({ id }) => id);
  store().updateParams({ storeyPlans: [b, b] });
  store().updateParams({ storeyPlans: [b, a] });
  store().updateFloor(a, { offset: [0, 1] });
  const storeys = store().rebuildBim()?.storeys;
  const { annotations, scene, renders } = store().project;
  expect(annotations[0]).toMatchObject({ storey: 0, position: [2, 2], room: "ΣΑΛΟΝΙ" });
  expect(scene?.cameras.find(({ id }) => id === renders[0].cameraId)?.name).toBe("Εσωτερική: ΜΠΑΝΙΟ (1ος όροφος)");
  expect(storeys?.map(({ height }) => height)).toEqual([3.4, 2.9]);
});

test("a storey that gets another plan gives the pictures of its rooms to none of the new ones", () => {
  open();
  store().loadDxf(planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΜΠΑΝΙΟ"), "a.dxf");
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΜΠΑΝΙΟ"), "b.dxf", "add");
  store().rebuildBim();
  const [, , , , , , , living, bath] = store().ensureScene()?.cameras ?? [];
  for (const { id } of [living, bath]) store().addRender({ id: `R${id}`, cameraId: id, dataUrl: "" } as RenderRecord);
  const [a, b] = store().project.floors.map(({ id }) => id);
  for (const storeyPlans of [
    [b, b],
    [b, a],
  ]) {
    store().updateParams({ storeyPlans });
    store().rebuildBim();
  }
  const { scene, renders } = store().project;
  const titles = renders.map(({ cameraId }) => scene?.cameras.find(({ id }) => id === cameraId)?.name ?? cameraId);
  expect(titles.sort()).toEqual(["Εσωτερική: ΜΠΑΝΙΟ (1ος όροφος)", "Εσωτερική: ΣΑΛΟΝΙ (1ος όροφος)"]);
});

test("a room's view that the user has thrown away doesn't come back with a rebuild", () => {
  open();
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ"), "plan.dxf");
  store().rebuildBim();
  const scene = store().ensureScene()!;
  store().setScene({ ...scene, cameras: scene.cameras.filter(({ room }) => room !== "ΣΑΛΟΝΙ") });
  for (const storeyHeight of [3.2, 3.4]) {
    store().updateParams({ storeyHeight });
    store().rebuildBim();
    expect(store().project.scene?.cameras.flatMap(({ room }) => room ?? [])).toEqual(["ΚΟΥΖΙΝΑ"]);
  }
});

test("a room's view that the user has changed stays as it is, under the name that its room has now", () => {
  open();
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ"), "plan.dxf");
  store().rebuildBim();
  const living = store()
    .ensureScene()
    ?.cameras.find(({ room }) => room === "ΣΑΛΟΝΙ");
  const composed: Partial<Camera> = { id: living?.id, position: [1, 1, 1.6], target: [4, 3, 1.2], fov: 55 };
  store().patchScene({ cameras: [composed as Camera] });
  store().updateOverrides((old) => ({ ...old, roomNames: [{ x: 2, y: 2, name: "ΓΡΑΦΕΙΟ" }] }));
  store().updateParams({ storeyHeight: 3.4 });
  store().rebuildBim();
  const rooms = store().project.scene?.cameras.filter(({ room }) => room) ?? [];
  expect(rooms.map(({ name }) => name).sort()).toEqual(["Εσωτερική: ΓΡΑΦΕΙΟ", "Εσωτερική: ΚΟΥΖΙΝΑ"]);
  expect(rooms.find(({ id }) => id === living?.id)).toMatchObject(composed);
});

describe("outside cameras", () => {
  /** From where they look at the house, each in parts of its width. */
  const views = () => {
    const { bim, scene } = store().project;
    const { minX, maxX, minY, maxY } = bim?.bbox ?? { minX: 0, maxX: 1, minY: 0, maxY: 1 };
    const outside = scene?.cameras.filter(({ type }) => type !== "interior") ?? [];
    return outside.map(({ position: [x, y, z] }) =>
      [(x - minX) / (maxX - minX), (y - minY) / (maxY - minY), z].map((value) => Number(value.toFixed(1))),
    );
  };
  const dressed = (left: number) => {
    open();
    store().loadDxf(planOf("Α", "Β", left), "plan.dxf");
    store().rebuildBim();
    store().ensureScene();
  };

  test.each([
    ["on the national grid", 0, 475123],
    ["no more on the national grid", 475123, 0],
    ["elsewhere on its sheet", 0, 60],
  ])("follow a house that is drawn %s", (_, before, after) => {
    dressed(before);
    const old = views();
    store().loadDxf(planOf("Α", "Β", after), "revised.dxf");
    expect(store().rebuildBim()?.bbox.maxX).toBeLessThan(100);
    expect(views()).toEqual(old);
  });

  test("come near when a house becomes smaller with its unit, but stay for a small change", () => {
    dressed(0);
    const composed = store().project.scene?.cameras[0];
    store().loadDxf(planOf("Α", "Β", 1), "revised.dxf");
    store().rebuildBim();
    expect(store().project.scene?.cameras[0]).toEqual(composed);
    const units = (toMeters: number) =>
      store().updateInterpretation((old) => ({ ...old, units: { unit: "m", toMeters, source: "user" } }));
    const old = views();
    units(4);
    store().rebuildBim();
    // An eye stays at its height, so it stands a little nearer to a large house.
    expect(views().slice(0, 4)).toEqual(old.slice(0, 4).map((view) => view.map((part) => expect.closeTo(part, 0))));
    units(1);
    store().rebuildBim();
    expect(views()).toEqual(old);
  });
});

test("a room keeps its floor when the unnamed rooms are numbered anew", () => {
  const tiles = { name: "Πλακάκι" } as MaterialDef;
  const rooms = () => store().project.bim?.spaces.map(({ name, centroid }) => ({ name, centroid })) ?? [];
  open();
  store().loadDxf(planOf("", ""), "plan.dxf");
  store().rebuildBim();
  store().ensureScene();
  store().patchScene({ spaceFloorOverrides: { "Χώρος 1": oak, "Χώρος 2": tiles } });

  const [first] = rooms();
  expect(first.name).toBe("Χώρος 1");
  store().updateInterpretation((old) => ({ ...old, rooms: [{ name: "ΣΑΛΟΝΙ", position: first.centroid }] }));
  store().rebuildBim();
  expect(rooms().map(({ name }) => name)).toEqual(["ΣΑΛΟΝΙ", "Χώρος 1"]);
  expect(store().project.scene?.spaceFloorOverrides).toEqual({ ΣΑΛΟΝΙ: oak, "Χώρος 1": tiles });
});

describe("pictures, wishes and notes of a room", () => {
  const views = () => store().project.scene?.cameras ?? [];
  const idOf = (room: string) => views().find((camera) => camera.room === room)?.id ?? "";
  const titles = () => {
    const { renders, ai } = store().project;
    const names = new Map(views().map(({ id, name }) => [id, name]));
    return [...renders.map(({ cameraId }) => cameraId), ...Object.keys(ai.viewBriefs ?? {})].map(
      (id) => names.get(id) ?? id,
    );
  };
  const take = (room: string) => store().addRender({ id: `R${room}`, cameraId: idOf(room) } as RenderRecord);
  const name = (x: number, called: string) => {
    store().updateOverrides((old) => ({ ...old, roomNames: [...old.roomNames, { x, y: 2, name: called }] }));
    store().rebuildBim();
  };

  test("stay its own when another one gets no view any more, and its name when it goes", () => {
    open();
    store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ"), "a.dxf");
    store().rebuildBim();
    store().ensureScene();
    take("ΣΑΛΟΝΙ");
    take("ΚΟΥΖΙΝΑ");
    const [living, kitchen] = [idOf("ΣΑΛΟΝΙ"), idOf("ΚΟΥΖΙΝΑ")];
    store().setAi({ viewBriefs: { [living]: "τζάκι", [kitchen]: "νησίδα" } });
    name(2, "ΑΠΟΘΗΚΗ");
    expect(idOf("ΚΟΥΖΙΝΑ")).toBe(kitchen);
    name(2, "ΓΡΑΦΕΙΟ");
    expect([living, kitchen]).not.toContain(idOf("ΓΡΑΦΕΙΟ"));
    name(6, "ΤΡΑΠΕΖΑΡΙΑ");
    const [west, east] = ["Εσωτερική: ΣΑΛΟΝΙ", "Εσωτερική: ΤΡΑΠΕΖΑΡΙΑ"];
    expect(titles()).toEqual([east, west, west, east]);
  });

  test("wait for a storey that is taken away for a while", () => {
    open();
    store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ"), "a.dxf");
    store().loadDxf(planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΜΠΑΝΙΟ"), "b.dxf", "add");
    const withStoreys = (storeys: number) => {
      store().updateParams({ storeys });
      store().rebuildBim();
    };
    withStoreys(2);
    store().ensureScene();
    take("ΥΠΝΟΔΩΜΑΤΙΟ");
    store().addObject(1, [1.5, 1.5], "bed", "κρεβάτι");
    withStoreys(1);
    expect(store().project.annotations).toEqual([]);
    expect(titles()).toEqual(["Εσωτερική: ΥΠΝΟΔΩΜΑΤΙΟ (1ος όροφος)"]);
    withStoreys(2);
    expect(store().project.renders[0].cameraId).toBe(idOf("ΥΠΝΟΔΩΜΑΤΙΟ"));
    expect(roomsOf()).toEqual(["ΥΠΝΟΔΩΜΑΤΙΟ"]);
  });
});

test("a rebuild keeps the user's cameras and the outside views, and makes the rooms' anew", () => {
  open();
  store().loadDxf(planOf(), "plan.dxf");
  expect(store().project.params).toEqual(defaultParams());
  const bim = store().rebuildBim();
  expect(store().project.bim).toBe(bim);
  store().ensureScene();
  const mine = { id: "cam-1", name: "Δική μου", fov: 33 };
  store().patchScene({
    cameras: [mine, { id: "ext-0", fov: 41 }, { id: "int-7", type: "interior" }],
    activeCameraId: "int-7",
  });
  store().updateParams({ storeyHeight: 3.3 });
  expect(store().ui.stale.bim).toBe(true);
  store().rebuildBim();
  const { cameras, activeCameraId } = store().project.scene ?? { cameras: [] };
  expect(cameras.map(({ id }) => id)).toEqual([
    "ext-0",
    "ext-1",
    "ext-2",
    "ext-3",
    "aerial",
    "cam-1",
    "int-0",
    "int-1",
  ]);
  expect(cameras.find(({ id }) => id === "cam-1")).toMatchObject(mine);
  expect(cameras[0].fov).toBe(41);
  expect(activeCameraId).toBe("ext-0");
  expect(store().ui.stale.bim).toBe(false);
});

test("a failed build tells why and changes nothing", () => {
  open();
  store().loadDxf(planOf(), "plan.dxf");
  const { project } = store();
  vi.mocked(applyFit).mockImplementationOnce(() => {
    throw new Error("όψη");
  });
  expect(store().rebuildBim()).toBeNull();
  expect(store().ui.error).toBe("Σφάλμα κατασκευής BIM: όψη");
  expect(store().project).toBe(project);
});

test("what is known by its compass direction stays on its side when the north is turned, fast or slowly", () => {
  open({ source: "ifc", bim: house(), params: defaultParams() });
  store().ensureScene();
  const [, { id }] = store().project.scene?.cameras ?? [];
  store().patchScene({ cameras: [{ id, name: "Από τον δρόμο" }] });
  const sofa = { name: "καναπές", placement: "", wall: "S" as const };
  store().setAi({ facades: { S: "μπλε", W: "λευκή" }, rooms: { ΣΑΛΟΝΙ: { ...sheet("ΣΑΛΟΝΙ"), items: [sofa] } } });
  for (let north = 10; north <= 180; north += 10) store().updateParams({ northAngleDeg: north });
  const { scene, ai } = store().project;
  expect(scene?.cameras.slice(0, 4).map(({ name }) => name)).toEqual([
    "Εξωτερική ΒΑ",
    "Από τον δρόμο",
    "Εξωτερική ΝΔ",
    "Εξωτερική ΝΑ",
  ]);
  expect(ai.facades).toEqual({ N: "μπλε", E: "λευκή" });
  expect(ai.rooms?.ΣΑΛΟΝΙ.items[0].wall).toBe("N");
});

test("parameters are merged record by record, and what is given as undefined goes", () => {
  const flip = { "f1:0": true };
  open({
    params: {
      ...defaultParams(),
      roof: { ...defaultParams().roof, ridgeAlong: "short" },
      stairs: { riserMax: 0.18, width: 1, flip },
    },
  });
  store().updateParams({ roof: { pitchDeg: 30, ridgeAlong: undefined }, stairs: { flip: { "f1:1": true } } });
  expect(store().project.params).toEqual({
    ...defaultParams(),
    roof: { ...defaultParams().roof, pitchDeg: 30 },
    stairs: { riserMax: 0.18, width: 1, flip: { "f1:0": true, "f1:1": true } },
  });
  expect(store().project.params?.roof).not.toHaveProperty("ridgeAlong");
});

test("an opening that changes its kind keeps its head, remembers its sill and is counted anew", () => {
  open({ source: "ifc", bim: house() });
  const opening = () => store().project.bim?.openings[0] as Opening;
  const { id, sill, height } = opening();
  expect(store().setOpeningKind(id, "door")).toBe("door");
  expect(opening()).toMatchObject({ kind: "door", sill: 0, height: expect.closeTo(sill + height), sillBefore: sill });
  expect(store().project.bim?.stats).toMatchObject({ doors: 3, windows: 3 });
  store().setOpeningKind(id, "window");
  expect(opening()).toMatchObject({ kind: "window", sill, height });
  expect(opening()).not.toHaveProperty("sillBefore");

  const steps = store().history.length;
  store().setOpeningKind(id, "window");
  expect(store().setOpeningKind("unknown", "door")).toBeNull();
  open({ bim: house() });
  expect(store().setOpeningKind(id, "door")).toBeNull();
  expect(steps).toBe(2);
});

test("storeys read anew: notes go where their room is, cameras come down with the model", () => {
  const bim = meshHouse(1);
  const scene = defaultSceneSetup(bim, params);
  open({ source: "mesh", bim, scene, annotations: [note(0, [2, 2]), note(7, [8, 2]), note(7, [100, 100])] });
  expect(store().rederiveImported()).toEqual([
    expect.stringMatching(/^2 όροφοι/),
    "2 σημειώσεις μεταφέρθηκαν στον όροφο του χώρου τους",
  ]);
  const { project } = store();
  expect(project.annotations.map(({ storey, room }) => [storey, room])).toEqual([
    [0, "Χώρος 2"],
    [0, "Χώρος 1"],
    [0, undefined],
  ]);
  expect(project.params).toMatchObject({ storeys: 2, storeyHeight: 3 });
  expect(project.scene?.cameras[0].position[2]).toBeCloseTo(scene.cameras[0].position[2] - 1);
  open();
  expect(store().rederiveImported()).toEqual(["Μόνο για εισαγόμενα μοντέλα (IFC/OBJ/GLB)."]);
});
