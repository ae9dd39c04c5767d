import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { dxf, line } from "../../shared/dxf/fixtures/drawing";
import { drawnPlan } from "../../shared/reading/fixtures/drawnPlan";
import { store } from "../store/store";
import { choosePlans, openDrawing } from "./drawingCommands";
import { useFolder } from "./folderImport";

const PLAN = dxf({ entities: [line("0 0, 5 0")] });

let choose: (file: { name: string; text: string; note?: string } | null) => void;
beforeEach(() => {
  store().newProject();
  store().toast(null);
  const open = () => new Promise((resolve) => (choose = resolve));
  vi.stubGlobal("window", { tirva: { dxf: { open } } });
});
afterEach(() => vi.unstubAllGlobals());

const files = () => store().project.floors.map((floor) => floor.dxf.fileName);

it("replaces the drawing of the active floor, and tells how it was read", async () => {
  store().loadDxf(PLAN, "ground.dxf", "add");
  const opening = openDrawing();
  expect(store().ui.busy).toBe("Άνοιγμα σχεδίου…");
  choose({ name: "new.dxf", text: PLAN, note: "DWG 2018" });
  await opening;
  expect(files()).toEqual(["new.dxf"]);
  expect(store().ui).toMatchObject({ busy: null, error: null, toast: "DWG 2018" });
});

it.each([
  ["another project was opened", () => store().newProject(), []],
  ["another floor was chosen", () => store().setActiveFloor(store().project.floors[0].id), ["ground.dxf", "upper.dxf"]],
])("drops a drawing that arrives after %s", async (_, act, kept) => {
  store().loadDxf(PLAN, "ground.dxf", "add");
  store().loadDxf(PLAN, "upper.dxf", "add");
  const opening = openDrawing();
  act();
  choose({ name: "late.dxf", text: PLAN });
  await opening;
  expect(files()).toEqual(kept);
  expect(store().ui.toast).toBe("Το «late.dxf» δεν φορτώθηκε, γιατί στο μεταξύ άλλαξε το έργο.");
});

it("replaces a floor by the plan of its storey, when the new file is a whole sheet", async () => {
  store().loadDxf(PLAN, "ground.dxf", "add");
  store().loadDxf(PLAN, "upper.dxf", "add");
  const plans = ["ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ", "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ"].flatMap((title, i) =>
    drawnPlan(20 * i, 0, [5, 4, 3], 8, title),
  );
  const opening = openDrawing();
  choose({ name: "sheet.dxf", text: dxf({ units: 6, entities: plans }) });
  await opening;
  expect(store().project.floors.map(({ name }) => name)).toEqual(["Ισόγειο", "1ος όροφος"]);
  expect(files()).toEqual(["ground.dxf", "sheet.dxf #1"]);
});

it("puts a basement that comes later below the house", async () => {
  store().loadDxf(dxf({ units: 6, entities: drawnPlan(0, 0, [5, 4, 3], 8) }), "ground.dxf", "add");
  const opening = openDrawing("add");
  choose({ name: "Κάτοψη υπογείου.dxf", text: dxf({ units: 6, entities: drawnPlan(0, 0, [5, 4, 3], 8) }) });
  await opening;
  const { floors, params } = store().project;
  expect(floors.map(({ name }) => name)).toEqual(["Ισόγειο", "Υπόγειο"]);
  expect(params).toMatchObject({ basements: 1, storeyPlans: [floors[1].id, floors[0].id] });
});

it("leads to the drawings once, and leaves a reading with its project", async () => {
  const read = () => new Promise<never>(() => {});
  vi.stubGlobal("window", { tirva: { folder: { pick: async () => ["/plans"], read } } });
  const choosing = choosePlans("folder");
  await vi.waitFor(() => expect(store().ui.stage).toBe("plan3d"));
  store().setStage("import");
  useFolder.setState({ progress: "Ανάλυση σχεδίου plan.dxf…" });
  expect(store().ui.stage).toBe("import");

  store().newProject();
  await choosing;
  expect([store().ui.stage, useFolder.getState().status]).toEqual(["import", "idle"]);
});
