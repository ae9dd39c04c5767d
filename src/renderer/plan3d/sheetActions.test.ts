/*
 * Runs the actions on 3D plan sheets against the real store, with small drawings parsed in memory.
 * Most tests create a plan with `createPlan3D`, change it through an action, and compare the
 * project, its model, the assembled walls and openings, or the history of steps. The store is
 * shared by all of them, which is why each begins with `open()`.
 */
import { beforeEach, expect, it, vi } from "vitest";
import { midpoint } from "../../shared/bim/walls/measures";
import { dxf, insert, line, polyline } from "../../shared/dxf/fixtures/drawing";
import { parseDxf } from "../../shared/dxf/parse";
import { dist } from "../../shared/geometry/vector";
import { emptyOverrides } from "../../shared/interpretation/record";
import { drawnPlan } from "../../shared/reading/fixtures/drawnPlan";
import type { FolderItem } from "../../shared/reading/study/records";
import { open, planOf } from "../store/fixtures/opened";
import { store } from "../store/store";
import { createPlan3D } from "./createPlan3D";
import { usePlan3D } from "./progress";
import {
  addFurniture,
  addWall,
  changeOpening,
  editPiece,
  nameRoom,
  putOpening,
  setWallHeight,
  showSheet,
} from "./sheetActions";
import { assemblyOf } from "./sheetCache";

// Timers call the work, so code that waits for a frame goes on where nothing is painted.
vi.stubGlobal("requestAnimationFrame", (work: () => void) => setTimeout(work));

const item = (title: string, storey: number | null, text = planOf()): FolderItem =>
  ({
    sheet: { id: title, title, file: `${title}.dxf`, storey, kind: "plan", use: true },
    dxf: parseDxf(text),
    toMeters: 1,
  }) as FolderItem;

/**
 * Functions, not values: a change puts new objects in the store, and a sheet kept from before
 * would show the old state.
 */
const sheets = () => store().project.plan3d?.sheets ?? [];
const sheet = () => sheets()[0];
const assembly = () => assemblyOf(sheet());
const rooms = () =>
  store()
    .project.bim?.spaces.map(({ name }) => name)
    .sort();

beforeEach(() => open());

it("reads plans from the ground floor up, then down, and goes on where one has no walls", async () => {
  // Given out of order on purpose; the storeys below decide the order of reading.
  const names = ["Α", "Υπόγειο", "Ισόγειο", "Κενό", "Β υπόγειο"];
  const storeys = [1, -1, 0, 0, -2];
  // A drawing with a single line on a layer X, in which no walls are found.
  const empty = "0\nSECTION\n2\nENTITIES\n0\nLINE\n8\nX\n10\n0\n20\n0\n11\n1\n21\n1\n0\nENDSEC\n0\nEOF\n";
  await createPlan3D(
    names.map((name, i) => item(name, storeys[i], name === "Κενό" ? empty : undefined)),
    "Σπίτι",
  );
  // Ids follow the order of reading, and a plan that fails uses up its own: "Κενό" was second, so
  // p2 is missing.
  expect(sheets().map(({ id, title }) => `${id} ${title}`)).toEqual([
    "p1 Ισόγειο",
    "p3 1ος όροφος",
    "p4 Υπόγειο",
    "p5 2ο υπόγειο",
  ]);
  expect(rooms()).toEqual(["ΚΟΥΖΙΝΑ", "ΣΑΛΟΝΙ"]);
  const { log, busy, error } = usePlan3D.getState();
  // The second line of the log, as "Κενό" is read right after the other plan of storey 0.
  expect(log[1]).toMatch(/^«Κενό»: δεν διαβάστηκε \(δεν βρέθηκαν τοίχοι/);
  // Four plans and a failure make one step of history, and the failure isn't left as an error.
  expect([busy, error, store().history.length]).toEqual([null, null, 1]);
});

it("stands furnished at once where the drawing's blocks have names", async () => {
  const ring = (x: number, y: number) => polyline(`0 0, ${x} 0, ${x} ${y}, 0 ${y}`, "0", { closed: true });
  // One block has a name that tells what it is, the other has not: both become candidates, but
  // just the bed gets a label and stands in the model.
  const blocks = { ΚΡΕΒΑΤΙ: [ring(2, 1.6), line("1.5 0, 1.5 1.6")], A$C1: [ring(1, 1), line("0 0, 1 1")] };
  const entities = [...drawnPlan(0, 0, [5, 4], 6), insert("ΚΡΕΒΑΤΙ", "1 1"), insert("A$C1", "6 4")];
  await createPlan3D([item("Ισόγειο", 0, dxf({ units: 6, blocks, entities }))], "Σπίτι");
  expect([sheet().cands.length, store().project.bim?.furniture.map(({ kind }) => kind)]).toEqual([2, ["bed"]]);
  expect(sheet().notes).toContain("Έπιπλα: 1 από τα 2 αριθμημένα αντικείμενα του σχεδίου, από τα ονόματά τους.");
});

it("leaves a project alone that was opened while plans were read", async () => {
  // Not awaited yet, so that the new project is opened while the reading is still going on.
  const created = createPlan3D([item("Ισόγειο", 0)], "Σπίτι");
  store().newProject();
  await created;
  expect(store().project.plan3d).toBeUndefined();
  expect(store().ui.error).toMatch(/άλλο έργο/);
});

it("takes every change back with one step, the plan with its model", async () => {
  await createPlan3D([item("Ισόγειο", 0), item("Α", 1, planOf("ΓΡΑΦΕΙΟ", "ΛΟΥΤΡΟ"))], "Σπίτι");
  // Every entry has to be exactly one step. The wall added first stays in place for the later
  // ones, because each round ends with a redo.
  const steps: [string, () => unknown][] = [
    ["a wall", () => addWall("p1", [2, 0.2], [2, 4], 0.1)],
    ["an opening", () => putOpening("p1", "door", [5, 2], 0.9)],
    ["a piece", () => addFurniture("p1", "sofa", [2, 3.4], [2, 0.9], 0)],
    ["a name", () => nameRoom("p1", [2, 3], "Βιβλιοθήκη", [[2, 2]])],
    ["the cut", () => setWallHeight(2.85)],
  ];
  for (const [what, change] of steps) {
    const { project, history } = store();
    change();
    // The label is compared with itself so that a failure names the change it belongs to.
    expect([what, store().history.length - history.length]).toEqual([what, 1]);
    // Another object, so the model was built again; without that, the undo below would prove
    // little about it.
    expect(store().project.bim).not.toBe(project.bim);
    store().undo();
    expect(store().project).toEqual(project);
    store().redo();
  }
  // The cut asked for at 2.85 is kept as 2.8, with the ceiling on.
  expect(store().project.params?.plan3d).toEqual({ wallHeight: 2.8, ceiling: true });

  // Looking at another floor is no step, and ends no way forward.
  store().undo();
  // Done after an undo, when a new step would throw away what can be redone.
  showSheet("p2");
  expect(rooms()).toEqual(["ΓΡΑΦΕΙΟ", "ΛΟΥΤΡΟ"]);
  expect(store().project.bim?.storeys.map(({ name }) => name)).toEqual(["1ος όροφος"]);
  // Creating the plan and five changes make 6 steps, less the one undone: 5. Showing p2 has added
  // none.
  expect(store().history).toHaveLength(steps.length);
  store().redo();
  // The redo also returns to the floor on which the change was made.
  expect(store().project).toMatchObject({ activeFloorId: "p1", plan3d: { ceiling: true } });
});

it("finds the user's own opening again, though it was clicked beside its wall", async () => {
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι");
  putOpening("p1", "window", [4, 0.55], 0.5);
  // Looks for the middle of an opening within 0.1 of x = 4 and leaves y out, since the click was
  // beside the wall.
  const own = () => assembly().welded.openings.filter(({ a, b }) => Math.abs((a[0] + b[0]) / 2 - 4) < 0.1);
  expect(own()).toMatchObject([{ kind: "window" }]);
  const [{ a, b }] = own();
  // Describes the opening by where it lies now, with the y of its wall and not the 0.55 of the
  // click; the action has to recognise it from that.
  const drawn = { kind: "window" as const, position: [(a[0] + b[0]) / 2, a[1]] as [number, number], width: 0.5 };
  changeOpening("p1", drawn, { kind: "door" });
  expect(own()).toMatchObject([{ kind: "door" }]);
  // The kind is given as door, which is what the opening has become by then.
  changeOpening("p1", { ...drawn, kind: "door" }, "remove");
  expect(own()).toEqual([]);
});

it("takes no opening without a wall, and leaves none behind that another one had replaced", async () => {
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι");
  const { project, history } = store();
  // A point inside a room, away from the walls. The refusal has to leave both project and history
  // as they were, not add an empty step.
  expect(putOpening("p1", "window", [2, 2], 1)).toBe(false);
  expect(store().ui.error).toBe("Δεν χώρεσε άνοιγμα εκεί: κάνε κλικ πάνω σε τοίχο.");
  expect([store().project, store().history]).toEqual([project, history]);

  const [drawn] = assembly().welded.openings;
  const middle = midpoint(drawn.a, drawn.b);
  // 0.4 wider than the drawn opening and around the same middle, so the new one covers it
  // entirely.
  const width = dist(drawn.a, drawn.b) + 0.4;
  const count = assembly().welded.openings.length;
  putOpening("p1", "window", middle, width);
  changeOpening("p1", { kind: "window", position: middle, width }, "remove");
  // One fewer than at the start: removing the window must not bring back the drawn opening it had
  // replaced.
  expect(assembly().welded.openings).toHaveLength(count - 1);
});

it("keeps what was corrected in the model, until the sheet says otherwise of the same place", async () => {
  await createPlan3D([item("Ισόγειο", 0)], "Σπίτι");
  const roomNames = [
    { x: 2, y: 3, name: "Παλιό" },
    { x: 7, y: 3, name: "Μένει" },
  ];
  // Written straight into the overrides, as corrections made in the model: two room names and an
  // opening removed at x = 2.
  store().updateOverrides(() => ({ ...emptyOverrides(), roomNames, removedOpenings: [{ x: 2, y: 0.125 }] }));
  const id = addFurniture("p1", "sofa", [2, 3.4], [2, 0.9], 0) ?? "";
  // Adding a sofa builds the model again, and both names have to survive that.
  expect(rooms()).toEqual(["Μένει", "Παλιό"]);
  nameRoom("p1", [3, 1], "Νέο", [[2, 2]]);
  // The name at x = 2 gives way to the new one, while the one at x = 7 is another place and stays.
  expect(rooms()).toEqual(["Μένει", "Νέο"]);
  // 0.1 and 0.075 away from the removed opening, which is near enough to be the same place, so its
  // entry has to go.
  putOpening("p1", "window", [2.1, 0.2], 1);
  expect(store().project.floors[0].interpretation.overrides).toMatchObject({ removedOpenings: [] });
  editPiece("p1", id, { label: "", look: "plain", angle: 1 });
  // The piece is found by the id that adding it returned, and keeps that id through the edit.
  expect(sheet().extraFurniture).toMatchObject([{ id, angle: 1, look: "plain", from: "user" }]);
});
