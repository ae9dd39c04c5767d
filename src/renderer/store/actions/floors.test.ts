import { expect, test } from "vitest";
import type { Annotation } from "../../../shared/bim/annotation";
import { dxf, polyline, text } from "../../../shared/dxf/fixtures/drawing";
import type { Floor, ProjectReference } from "../../../shared/project/project";
import { readFloor } from "../../../shared/project/readFloor";
import { house } from "../../../shared/scene/fixtures/house";
import { open, planOf } from "../fixtures/opened";
import { store } from "../store";

const project = () => store().project;
const ids = () => project().floors.map(({ id }) => id);

test("drawings become floors, from the ground up", () => {
  open();
  store().loadDxf(planOf(), "Plan.DXF");
  const [ground] = ids();
  expect(project()).toMatchObject({
    name: "Plan",
    activeFloorId: ground,
    floors: [{ name: "Ισόγειο", offset: [0, 0] }],
  });
  expect(project().params).not.toHaveProperty("storeyPlans");
  store().loadDxf(planOf(), "b.dxf", "add");
  store().loadDxf(planOf(), "c.dxf", "add");
  store().updateParams({ storeys: 5 });
  store().loadDxf(planOf(), "c2.dxf");
  const [a, b, c] = ids();
  expect(project().floors.map(({ name, dxf }) => [name, dxf.fileName])).toEqual([
    ["Ισόγειο", "Plan.DXF"],
    ["1ος όροφος", "b.dxf"],
    ["2ος όροφος", "c2.dxf"],
  ]);
  expect(project().params?.storeyPlans).toEqual([a, b, c, c, c]);

  store().removeFloor(c);
  expect(project()).toMatchObject({ activeFloorId: a, params: { storeys: 2, storeyPlans: [a, b] } });
  store().removeFloor(a);
  expect(project().floors).toMatchObject([{ id: b, name: "Ισόγειο" }]);
});

test("the last floor takes the model with it", () => {
  open();
  store().loadDxf(planOf(), "a.dxf");
  store().rebuildBim();
  store().removeFloor(ids()[0]);
  expect(project()).toMatchObject({ floors: [], activeFloorId: "", bim: null });
});

test("a drawing ends an imported model", () => {
  open({ source: "ifc", bim: house(), name: "Σπίτι" });
  store().ensureScene();
  store().loadDxf(planOf(), "a.dxf", "add");
  expect(project()).toMatchObject({
    source: "dxf",
    bim: null,
    scene: null,
    name: "Σπίτι",
    floors: [{ name: "Ισόγειο" }],
  });
});

test("corrections are kept with the active floor", () => {
  open();
  store().loadDxf(planOf(), "a.dxf");
  store().loadDxf(planOf(), "b.dxf", "add");
  store().setActiveFloor(ids()[0]);
  store().updateOverrides((old) => ({ ...old, removedOpenings: [{ x: 1, y: 1 }] }));
  expect(project().floors.map(({ interpretation }) => interpretation.overrides)).toEqual([
    { extraOpenings: [], removedOpenings: [{ x: 1, y: 1 }], roomNames: [], ignoredEntityIds: [] },
    undefined,
  ]);
});

test("a floor is laid over the ground floor by their outlines", () => {
  open();
  store().loadDxf(planOf(), "a.dxf");
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", 10.5), "b.dxf", "add");
  const [ground, above] = ids();
  store().updateFloor(ground, { offset: [1, 0] });
  const steps = store().history.length;
  expect(store().autoAlignFloor(ground)).toBe("Το ισόγειο είναι η αναφορά.");
  expect(store().history).toHaveLength(steps);
  expect(store().autoAlignFloor(above)).toBe("Μετατόπιση 1ος όροφος: dx -9.5 m, dy 0 m");
  expect(project().floors[1].offset).toEqual([-9.5, 0]);
  store().loadDxf("0\nEOF\n", "empty.dxf", "add");
  expect(store().autoAlignFloor(ids()[2])).toBe("Δεν βρέθηκε περίγραμμα για ευθυγράμμιση.");
});

test("what lies on a floor goes along when it moves, gets a basement below it or goes", () => {
  open();
  store().loadDxf(planOf(), "a.dxf");
  store().loadDxf(planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΜΠΑΝΙΟ"), "b.dxf", "add");
  const [, above] = ids();
  store().updateParams({ storeyHeights: [4.2, 3.1] });
  store().rebuildBim();
  store().addObject(0, [1.5, 1.5], "sofa", "καναπές");
  store().addObject(1, [1.5, 1.5], "bed", "κρεβάτι");
  const told = () => {
    store().rebuildBim();
    const { annotations, params } = project();
    return [annotations.map(({ storey, position: [x], room }) => `${storey} ${x} ${room}`), params?.storeyHeights];
  };
  store().updateFloor(above, { offset: [6, 0] });
  expect(told()).toEqual([
    ["0 1.5 ΣΑΛΟΝΙ", "1 7.5 ΥΠΝΟΔΩΜΑΤΙΟ"],
    [4.2, 3.1],
  ]);

  const below: Floor = {
    id: "low",
    name: "",
    ...readFloor(planOf("ΑΠΟΘΗΚΗ"), "c.dxf"),
    offset: [0, 0],
    rotationDeg: 0,
  };
  store().loadStoreys({ floors: [below], storeyPlans: ["low"], basements: 1 });
  expect(told()).toEqual([
    ["1 1.5 ΣΑΛΟΝΙ", "2 7.5 ΥΠΝΟΔΩΜΑΤΙΟ"],
    [0, 4.2, 3.1],
  ]);

  store().removeFloor(above);
  expect(told()).toEqual([["1 1.5 ΣΑΛΟΝΙ"], [0, 4.2]]);
  store().removeFloor("low");
  expect(told()).toEqual([["0 1.5 ΣΑΛΟΝΙ"], [4.2]]);
});

test("what stands on a storey that was like the one below stays there when it gets its own plan", () => {
  open();
  store().loadDxf(planOf(), "a.dxf");
  store().updateParams({ storeys: 3 });
  store().rebuildBim();
  for (const storey of [0, 1, 2]) store().addObject(storey, [1.5, 1.5], "sofa", `${storey}`);
  store().loadDxf(planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΜΠΑΝΙΟ"), "b.dxf", "add");
  store().rebuildBim();
  expect(project().annotations.map(({ storey, text }) => [`${storey}`, text])).toEqual([
    ["0", "0"],
    ["1", "1"],
    ["2", "2"],
  ]);
});

test("the unit of a drawing holds for all floors that its file shows", () => {
  open();
  for (const name of ["a.dwg #1", "a.dwg #2", "b.dwg"]) store().loadDxf(planOf(), name, "add");
  store().setActiveFloor(project().floors[1].id);
  store().setUnit("ft");
  expect(project().floors.map(({ interpretation }) => interpretation.units.unit)).toEqual(["ft", "ft", "m"]);
});

test("a revised drawing lies where the last one lay, with the user's word on it", () => {
  open();
  store().loadDxf(planOf(), "a.dxf");
  store().loadDxf(planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΜΠΑΝΙΟ", 100, 50), "b.dxf", "add");
  store().rebuildBim();
  const roomNames = [{ x: 2, y: 2, name: "ΓΡΑΦΕΙΟ" }];
  store().updateOverrides((old) => ({ ...old, roomNames, ignoredEntityIds: [7] }));
  const asUsed = { name: "TEXT", role: "furniture", confidence: 1 } as const;
  store().updateInterpretation((old) => ({
    ...old,
    layers: old.layers.map((layer) => (layer.name === "TEXT" ? asUsed : layer)),
  }));
  store().loadDxf(planOf("ΥΠΝΟΔΩΜΑΤΙΟ", "ΜΠΑΝΙΟ", 200, 0), "b2.dxf");
  const bim = store().rebuildBim();
  const [, { offset, interpretation }] = project().floors;
  expect(offset).toEqual([-200, 0]);
  expect(interpretation.overrides).toMatchObject({ roomNames, ignoredEntityIds: [] });
  expect(interpretation.layers.find(({ name }) => name === "TEXT")).toEqual(asUsed);
  expect(bim?.spaces.some(({ storey, name }) => storey === 1 && name === "ΓΡΑΦΕΙΟ")).toBe(true);
});

test("a room that lies elsewhere on a revised drawing takes the name along that the user gave it", () => {
  open();
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ"), "a.dxf");
  store().rebuildBim();
  store().updateOverrides((old) => ({ ...old, roomNames: [{ x: 6, y: 2, name: "ΤΡΑΠΕΖΑΡΙΑ" }] }));
  store().rebuildBim();
  const revised = (west: string, east: string) => {
    store().loadDxf(planOf(west, east), "a2.dxf");
    const rooms = store().rebuildBim()?.spaces ?? [];
    return rooms.toSorted((a, b) => a.centroid[0] - b.centroid[0]).map(({ name }) => name);
  };
  // The architect has written it on the drawing.
  expect(revised("ΤΡΑΠΕΖΑΡΙΑ", "ΞΕΝΩΝΑΣ")).toEqual(["ΤΡΑΠΕΖΑΡΙΑ", "ΞΕΝΩΝΑΣ"]);
  store().undo();
  store().undo();
  expect(revised("ΚΟΥΖΙΝΑ", "ΣΑΛΟΝΙ")).toEqual(["ΤΡΑΠΕΖΑΡΙΑ", "ΣΑΛΟΝΙ"]);
  // The kitchen has gone, and what lies in its place keeps its own name.
  expect(revised("ΣΑΛΟΝΙ", "ΥΠΝΟΔΩΜΑΤΙΟ")).toEqual(["ΣΑΛΟΝΙ", "ΥΠΝΟΔΩΜΑΤΙΟ"]);
});

test("a revised drawing tells which rooms and openings it has no place for", () => {
  open();
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ"), "a.dxf");
  store().rebuildBim();
  store().addReferences([{ id: "REF1", target: "ΚΟΥΖΙΝΑ" } as ProjectReference]);
  const window = { id: "m", kind: "window" as const, x: 6.5, y: 4.125, width: 1 };
  store().updateOverrides((old) => ({ ...old, extraOpenings: [window] }));
  store().rebuildBim();
  const revise = (...entities: string[]) => {
    store().toast(null);
    store().loadDxf(dxf({ units: 6, layers: ["WALLS", "TEXT"], entities }), "a2.dxf");
    store().rebuildBim();
    return store().ui.toast;
  };
  const ring = (path: string) => polyline(path, "WALLS", { closed: true });
  expect(
    revise(
      ring("0 0, 5.25 0, 5.25 4.25, 0 4.25"),
      ring("0.25 0.25, 5 0.25, 5 4, 0.25 4"),
      text("ΣΑΛΟΝΙ", "2 2", "TEXT"),
    ),
  ).toBe("Στο νέο σχέδιο δεν βρέθηκαν: ο χώρος «ΚΟΥΖΙΝΑ» και ένα άνοιγμα που είχες διορθώσει.");
});

test("corrections keep their place on a floor that is moved and turned", () => {
  open();
  store().loadDxf(planOf(), "a.dxf");
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", 10), "b.dxf", "add");
  const [, above] = ids();
  const window = { id: "m", kind: "window" as const, x: 13, y: 4.125, width: 1 };
  const names = [{ x: 12, y: 2, name: "ΓΡΑΦΕΙΟ" }];
  store().updateOverrides((old) => ({ ...old, extraOpenings: [window], roomNames: names }), above);
  store().updateFloor(above, { offset: [-10, 0] });
  store().updateFloor(above, { rotationDeg: 180 });
  const bim = store().rebuildBim();
  const upstairs = bim?.spaces.filter(({ storey }) => storey === 1) ?? [];
  expect(upstairs.map(({ name, centroid }) => [name, centroid[0] > 4])).toEqual(
    expect.arrayContaining([
      ["ΓΡΑΦΕΙΟ", true],
      ["ΚΟΥΖΙΝΑ", false],
    ]),
  );
  const { extraOpenings } = project().floors[1].interpretation.overrides ?? {};
  expect(extraOpenings?.map(({ x, y }) => [x, y].map((value) => Number(value.toFixed(3))))).toEqual([[5.25, 0.125]]);
});

const FAR = 475123.5;
test.each([
  ["lie near the origin", [FAR], [-475123], "Οι συντεταγμένες του σχεδίου μετατοπίστηκαν κατά (-475123, 0) m"],
  ["stay together", [FAR, FAR + 1], [-475123, -475123], "Οι συντεταγμένες"],
  ["lie over the ground floor", [0, 40], [0, -40], "1 όροφος τοποθετήθηκε πάνω στο ισόγειο."],
  ["are counted, not listed", [0, 40, 80], [0, -40, -80], "2 όροφοι τοποθετήθηκαν πάνω στο ισόγειο."],
  ["stay where they overlap", [0, 3], [0, 0], null],
  ["are told that stand mostly beside each other", [0, 4.5], [0, 0], "«1ος όροφος»: πατάει λιγότερο από το μισό"],
])("the floors of a new model %s", (_, lefts, offsets, told) => {
  open();
  store().toast(null);
  for (const left of lefts) store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", left), "plan.dxf", "add");
  const bim = store().rebuildBim();
  expect(project().floors.map(({ offset }) => offset[0])).toEqual(offsets);
  expect(store().ui.toast).toEqual(told && expect.stringContaining(told));
  expect(bim?.bbox.maxX).toBeLessThan(13);
});

test("a floor joins a ground floor that was moved before, but none that the user has placed", () => {
  open();
  const add = (left: number) => store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", left), "plan.dxf", "add");
  add(FAR);
  store().rebuildBim();
  add(FAR + 1);
  add(0);
  store().updateFloor(ids()[2], { offset: [50, 0] });
  store().rebuildBim();
  expect(project().floors.map(({ offset }) => offset[0])).toEqual([-475123, -475123, 50]);
  expect(store().ui.toast).toBe(
    "«2ος όροφος»: δεν πατάει πουθενά στον όροφο κάτω του· έλεγξε τη μετατόπιση της κάτοψής του.",
  );
});

test("a far building stays when notes refer to it", () => {
  open({ annotations: [{ id: "n", storey: 0, position: [FAR + 1, 1], text: "" } as Annotation] });
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", FAR), "plan.dxf");
  store().rebuildBim();
  expect(project().floors[0].offset).toEqual([0, 0]);
});
