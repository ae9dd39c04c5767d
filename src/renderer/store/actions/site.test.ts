import { expect, test } from "vitest";
import type { Point3 } from "../../../shared/bim/model";
import { dxf, polyline, text } from "../../../shared/dxf/fixtures/drawing";
import { house } from "../../../shared/scene/fixtures/house";
import type { ProjectSite } from "../../../shared/site/types";
import { open, planOf } from "../fixtures/opened";
import { store } from "../store";

/** A plot of 40 × 30 m in the Greek Grid with three heights. */
const PLOT = [
  polyline("476500 4203200, 476540 4203200, 476540 4203230, 476500 4203230", "ΟΡΙΑ", { closed: true }),
  text("120.00", "476500 4203200", "ΥΨΟΜΕΤΡΑ"),
  text("124.00", "476540 4203200", "ΥΨΟΜΕΤΡΑ"),
  text("121.00", "476500 4203230", "ΥΨΟΜΕΤΡΑ"),
];
const SURVEY = dxf({ units: 6, entities: PLOT });
const buildingAt = (x: number, y: number, width: number, depth: number) =>
  polyline(`${x} ${y}, ${x + width} ${y}, ${x + width} ${y + depth}, ${x} ${y + depth}`, "ΚΤΙΣΜΑΤΑ", { closed: true });

const stale = () => Object.keys(store().ui.stale).join(" ");

test("a survey lies under the model from the start, and switches the ground on", () => {
  open({ bim: house() });
  store().ensureScene();
  store().loadSite(SURVEY, "survey.dxf");
  const { site, bim, scene } = store().project;
  expect(site).toMatchObject({ name: "survey.dxf", rotationDeg: 0, groundLevel: null, flattenMargin: 1.5 });
  expect(bim?.site).toMatchObject({ plotArea: 1200, terrain: { method: "tin", zMin: 120, zMax: 124 } });
  expect(scene?.context.ground).toBe(true);
  expect(stale()).toBe("scene render ai export");

  store().updateSite({ anchor: [0, 0] });
  expect(store().autoAnchorSite()).toMatch(/^Anchor 4765.* · στροφή 0° \(στο κέντρο του οικοπέδου\)$/);
  expect(store().project.site?.anchor).toEqual(site?.anchor);
  expect(store().project.scene).toEqual(scene);
  store().removeSite();
  expect(store().project).toMatchObject({ site: null, bim: { site: null } });
});

test("a plan that was drawn on the survey stays where it was drawn", () => {
  open();
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", 476510, 4203210), "plan.dxf");
  store().rebuildBim();
  const [dx, dy] = store().project.floors[0].offset;
  store().loadSite(SURVEY, "survey.dxf");
  expect(store().project.site).toMatchObject({ anchor: [-dx, -dy], rotationDeg: 0 });
  expect(store().autoAnchorSite()).toContain("(στις συντεταγμένες του σχεδίου)");
});

test("a survey that comes again finds a plan that the user has turned", () => {
  open();
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", 476510, 4203210), "plan.dxf");
  store().rebuildBim();
  store().loadSite(SURVEY, "survey.dxf");
  store().updateFloor(store().project.floors[0].id, { rotationDeg: 30 });
  store().rebuildBim();
  const { anchor, rotationDeg } = store().project.site as ProjectSite;
  store().removeSite();
  store().loadSite(SURVEY, "survey.dxf");
  const { site } = store().project;
  expect(site?.rotationDeg).toBeCloseTo(rotationDeg);
  expect(rotationDeg).toBe(30);
  for (const axis of [0, 1]) expect(site?.anchor[axis]).toBeCloseTo(anchor[axis], 3);
});

test.each<[outline: string, building: string, drawnAt: [number, number], reason: string]>([
  ["an old shed", buildingAt(476502, 4203202, 4, 4), [476520, 4203210], "στις συντεταγμένες του σχεδίου"],
  ["an old shed", buildingAt(476502, 4203202, 4, 4), [0, 0], "στο κέντρο του οικοπέδου"],
  ["its own outline", buildingAt(476502, 4203202, 8, 4), [0, 0], "από το περίγραμμα κτιρίου του τοπογραφικού"],
])("a house stands where it belongs on a survey with %s", (_, building, [x, y], reason) => {
  open();
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", x, y), "plan.dxf");
  store().rebuildBim();
  store().loadSite(dxf({ units: 6, entities: [...PLOT, building] }), "survey.dxf");
  expect(store().autoAnchorSite()).toContain(reason);
});

test("a survey that was there first waits for the building, wherever it is drawn", () => {
  open();
  store().loadSite(SURVEY, "survey.dxf");
  store().loadDxf(planOf("ΣΑΛΟΝΙ", "ΚΟΥΖΙΝΑ", 476510, 4203210), "plan.dxf");
  const bim = store().rebuildBim();
  expect(bim?.bbox.minX).toBeLessThan(1);
  expect(store().project.site).toMatchObject({ anchor: [476510, 4203210], rotationDeg: 0 });
  expect(store().project.bim?.site?.terrain?.datum).toBeCloseTo(121.7, 0);

  // The user's own placing stays.
  store().updateSite({ rotationDeg: 12 });
  store().rebuildBim();
  expect(store().project.site?.rotationDeg).toBe(12);
});

test("a model in the survey's coordinates stays where its architect put it", () => {
  const bim = { ...house(), fileSays: { origin: [476510, 4203205, 0] as Point3 } };
  open();
  store().loadModel(bim, "ifc", {}, "house.ifc");
  store().loadSite(SURVEY, "survey.dxf");
  expect(store().project.site).toMatchObject({ anchor: [476510, 4203205], rotationDeg: 0 });
});

test("a newer survey of the same ground keeps what the user said of the last one", () => {
  open({ bim: house() });
  store().loadSite(SURVEY, "survey.dxf");
  store().updateSite({ groundLevel: 121, flattenMargin: 3 });
  store().updateSiteInterpretation(({ layers, ...old }) => ({
    ...old,
    layers: layers.map((layer) => (layer.name === "ΟΡΙΑ" ? { ...layer, role: "road", confidence: 1 } : layer)),
  }));
  const [placed, named] = [
    { anchor: [476505, 4203207], rotationDeg: 12 },
    { groundLevel: 121, flattenMargin: 3 },
  ];
  const again = () => {
    store().loadSite(SURVEY, "survey2.dxf");
    return store().project.site;
  };
  expect(again()).toMatchObject({ name: "survey2.dxf", ...named, rotationDeg: 0 });
  store().updateSite(placed as Partial<ProjectSite>);
  expect(again()).toMatchObject({ ...placed, ...named });
  expect(store().project.site?.interpretation.layers).toContainEqual({ name: "ΟΡΙΑ", role: "road", confidence: 1 });
  store().loadSite(SURVEY.replaceAll("4765", "4865"), "elsewhere.dxf");
  expect(store().project.site).toMatchObject({ groundLevel: null, rotationDeg: 0 });
});

test("without a survey there is nothing to place or to change", () => {
  open();
  expect(store().autoAnchorSite()).toBe("Δεν υπάρχει τοπογραφικό.");
  store().updateSite({ rotationDeg: 3 });
  expect(store().history).toEqual([]);
});
