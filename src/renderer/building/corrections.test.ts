import { beforeEach, describe, expect, it } from "vitest";
import { EMPTY_FIT } from "../../shared/bim/elevations/storedFit";
import type { BimModel, Opening, Space } from "../../shared/bim/model";
import { defaultParams } from "../../shared/bim/params";
import { house } from "../../shared/scene/fixtures/house";
import { open, planOf } from "../store/fixtures/opened";
import { store } from "../store/store";
import { addOpening, clearCorrections, removeOpening, renameRoom, toggleOpening } from "./corrections";

const bim = () => store().project.bim as BimModel;
const openingsOn = (storey: number) => bim().openings.filter(({ wallId }) => wallId.startsWith(`W${storey}-`));
const overrides = () => store().project.floors.map(({ interpretation }) => interpretation.overrides);

/** A house whose two lower storeys share the first plan; the top one has the second. */
beforeEach(() => {
  open({ params: { ...defaultParams(), storeys: 3 } });
  store().loadDxf(planOf(), "a.dxf");
  store().loadDxf(planOf(), "b.dxf", "add");
  const [lower, upper] = store().project.floors.map(({ id }) => id);
  store().updateParams({ storeys: 3, storeyPlans: [lower, lower, upper] });
  store().rebuildBim();
  store().setActiveFloor(lower);
});

describe("a correction", () => {
  it("goes to the plan of its storey, in one step with the new model", () => {
    const steps = store().history.length;
    removeOpening(bim(), openingsOn(2)[0]);
    expect([0, 1, 2].map((storey) => openingsOn(storey).length)).toEqual([1, 1, 0]);
    expect(store().history).toHaveLength(steps + 1);
    store().undo();
    expect(openingsOn(2)).toHaveLength(1);

    expect(addOpening(1, "door", [8.1, 2], 0)).toBe("O1-1");
    expect([0, 1, 2].map((storey) => openingsOn(storey).length)).toEqual([2, 2, 1]);
    renameRoom(2, [2, 2], "ΓΡΑΦΕΙΟ");
    const isOffice = ({ name }: Space) => name === "ΓΡΑΦΕΙΟ";
    expect(
      bim()
        .spaces.filter(isOffice)
        .map(({ storey }) => storey),
    ).toEqual([2]);
    clearCorrections();
    expect(bim().spaces.some(isOffice)).toBe(false);
    expect(openingsOn(0)).toHaveLength(2);
  });

  it("that the model doesn't show leaves no trace", () => {
    const { project, history } = store();
    expect(addOpening(0, "window", [2.5, 2], 1)).toBeNull();
    renameRoom(0, [20, 20], "ΠΟΥΘΕΝΑ");
    expect(store()).toMatchObject({ ui: { toast: null, error: "Δεν βρέθηκε χώρος στο σημείο." } });
    // Outside it there is no balcony.
    toggleOpening(bim(), openingsOn(1)[0]);
    expect(store().ui.error).toBe("Η πόρτα θα άνοιγε στο κενό: χρειάζεται μπαλκόνι μπροστά της.");
    expect(store().project).toBe(project);
    expect(store().history).toBe(history);
  });

  it("of an opening's kind holds for that opening, and not for the next one in its place", () => {
    const [window] = openingsOn(0);
    toggleOpening(bim(), window);
    toggleOpening(bim(), openingsOn(0)[0]);
    expect(overrides()[0]?.openingKinds).toEqual([{ x: window.center[0], y: window.center[1], kind: "window" }]);
    toggleOpening(bim(), openingsOn(0)[0]);
    expect(openingsOn(0)[0].kind).toBe("door");
    removeOpening(bim(), openingsOn(0)[0]);
    addOpening(0, "window", window.center, 1);
    expect(openingsOn(0).map(({ kind }) => kind)).toEqual(["window"]);
  });
});

it("an opening that was added goes alone when it is removed, and takes no other one's kind along", () => {
  const [drawn] = openingsOn(0);
  toggleOpening(bim(), drawn);
  const [x, y] = drawn.center;
  const id = addOpening(0, "window", [x + drawn.width / 2 + 0.4, y], 0.6);
  expect(openingsOn(0)).toHaveLength(2);
  removeOpening(bim(), bim().openings.find((one) => one.id === id) as Opening);
  expect(openingsOn(0)).toMatchObject([{ kind: "door", width: drawn.width }]);
  expect(overrides()[0]?.removedOpenings).toEqual([]);
});

it("an opening over others takes their place for good, and says so", () => {
  const [{ center, width }] = openingsOn(0);
  const [x, y] = center;
  addOpening(0, "window", [x + width / 2 + 0.4, y], 0.6);
  const id = addOpening(0, "window", [x + 0.4, y], 2);
  expect(openingsOn(0)).toMatchObject([{ id, width: 2 }]);
  expect(store().ui.toast).toMatch(/, στη θέση 2 ανοιγμάτων$/);
  removeOpening(bim(), openingsOn(0)[0]);
  expect(openingsOn(0)).toEqual([]);
});

it("openings of the elevations are corrected where they are stored", () => {
  const entry = { storey: 0, y: 4, width: 1, kind: "window" as const, sill: 0.9, height: 1.2 };
  store().setFit({
    ...EMPTY_FIT(),
    added: [
      { ...entry, x: 1 },
      { ...entry, x: 3 },
    ],
  });
  store().rebuildBim();
  const fitted = () => bim().openings.filter(({ id }) => id.startsWith("OF"));
  toggleOpening(bim(), fitted()[1]);
  expect(fitted()[1]).toMatchObject({ kind: "door", sill: 0, height: 2.1 });
  removeOpening(bim(), fitted()[0]);
  expect(fitted().map(({ kind }) => kind)).toEqual(["door"]);
});

it("the user's word on an opening counts for more than the elevations'", () => {
  const [x, y] = openingsOn(0)[0].center;
  store().setFit({
    ...EMPTY_FIT(),
    openings: [{ storey: 0, x, y, sill: 1.4, height: 0.8 }],
    removed: [{ storey: 2, x, y }],
  });
  store().rebuildBim();
  const { fit } = store().project;
  const shown = () => [openingsOn(0)[0].sill, openingsOn(2).map(({ kind, width }) => `${kind} ${width}`)];
  expect(shown()).toEqual([1.4, []]);
  toggleOpening(bim(), openingsOn(0)[0]);
  addOpening(2, "door", [x + 0.1, y], 1);
  store().rebuildBim();
  expect(shown()).toEqual([0, ["door 1"]]);
  expect(store().project.fit).toMatchObject({ openings: [], removed: [] });
  for (let step = 0; step < 3; step++) store().undo();
  expect(store().project.fit).toBe(fit);
  expect(shown()).toEqual([1.4, []]);
});

it("an imported room is renamed on the storey that was clicked", () => {
  open({ source: "ifc", bim: house() });
  renameRoom(1, [2, 6], "ΓΡΑΦΕΙΟ");
  expect(
    bim()
      .spaces.filter(({ name }) => name === "ΓΡΑΦΕΙΟ")
      .map(({ storey }) => storey),
  ).toEqual([1]);
  expect(store().ui.toast).toBe("Χώρος «Παιδικό» → «ΓΡΑΦΕΙΟ»");
});
