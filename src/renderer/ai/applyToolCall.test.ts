/*
 * Calls the assistant's tools by name, as a chat answer would, and checks both the Greek line that
 * comes back and what the store holds afterwards. The line is compared word for word in many
 * cases, because it is how a tool tells what it changed, refused or didn't find. The cases go from
 * a drawing with one or two floors to an imported model and to the surroundings. Tools write to
 * the project without rebuilding the model, so a test that looks at openings or rooms afterwards
 * calls rebuildBim first.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { defaultParams } from "../../shared/bim/params";
import { house } from "../../shared/scene/fixtures/house";
import type { SurroundingItem } from "../../shared/scene/surroundings";
import { open, planOf } from "../store/fixtures/opened";
import { store } from "../store/store";
import { applyToolCall } from "./applyToolCall";

const floor = () => store().project.floors[0];

describe("on a drawing", () => {
  beforeEach(() => {
    open({ params: defaultParams() });
    store().loadDxf(planOf(), "a.dxf");
    // Tools that look for rooms or openings need a model, and loading the drawing is followed by
    // an explicit build here.
    store().rebuildBim();
  });

  it("roles change where they are known, and the user is told which", () => {
    // One batch with four outcomes: a known layer, the same layer again, a known layer with an
    // unknown role, and a layer that the drawing lacks. The first entry for WALLS counts and the
    // second isn't reported; the bad entries don't stop the good one.
    const layers = [
      { name: "WALLS", role: "ignore" },
      { name: "WALLS", role: "wall" },
      { name: "TEXT", role: "poetry" },
      { name: "ΤΟΙΧΟΙ", role: "wall" },
    ];
    const before = floor().interpretation.layers.find(({ name }) => name === "TEXT");
    // Found while the layers gave no rooms: it would hide what they mean from now on.
    store().updateInterpretation((old) => ({ ...old, plan: { walls: [], openings: [], found: true } }));
    expect(applyToolCall("set_layer_roles", { layers })).toBe(
      "Ρόλοι layers: WALLS→ignore · άγνωστος ρόλος poetry · δεν υπάρχει «ΤΟΙΧΟΙ»",
    );
    const { source, plan, layers: after } = floor().interpretation;
    // The roles now count as the user's, and the plan that was found earlier is dropped, so that
    // the next build goes by the layers again.
    expect([source, plan]).toEqual(["user", undefined]);
    expect(after).toContainEqual(expect.objectContaining({ name: "WALLS", role: "ignore", confidence: 1 }));
    expect(after).toContainEqual(before);
  });

  // The width is held between limits and not refused: 10 becomes 6 and 0.1 becomes 0.4. A door
  // without a width gets 0.9.
  it.each([
    [{ kind: "window", x: 1, y: 0.1, width: 10 }, 6],
    [{ kind: "door", x: 1, y: 0.1, width: 0.1 }, 0.4],
    [{ kind: "door", x: 1, y: 0.1 }, 0.9],
  ])("an opening %j is %f m wide", (input, width) => {
    applyToolCall("add_opening", input);
    expect(floor().interpretation.overrides?.extraOpenings.at(-1)?.width).toBe(width);
  });

  // Input that is malformed, out of range, aimed at something that isn't there, or without effect.
  // Numbers out of range are named together with the range that is allowed, so that the assistant
  // can try again.
  it.each([
    ["add_opening", { kind: "door", x: "a", y: 1 }, "Μη έγκυρη θέση."],
    ["add_annotation", { x: 1, y: 1, text: " " }, "Μη έγκυρη σημείωση."],
    ["remove_annotation", { n: 0 }, "Δεν βρέθηκε σημείωση."],
    ["set_floor_alignment", { floorId: "στέγη" }, "Άγνωστος όροφος στέγη"],
    ["set_floor_alignment", { floorId: "Ισόγειο", offset: [0, 0] }, "Ευθυγράμμιση Ισόγειο: χωρίς αλλαγές"],
    [
      "set_wall_thickness",
      { exterior: 25, interior: -1 },
      "Πάχη τοίχων: χωρίς αλλαγές · δεν γίνεται: exterior 25 (από 0.03 έως 1.5) · δεν γίνεται: interior -1 (από 0.03 έως 1.5)",
    ],
    ["set_site_alignment", { auto: true }, "Δεν υπάρχει τοπογραφικό."],
    ["rename_room", { x: 1, y: 1, name: " " }, "Κενό όνομα χώρου"],
    ["rename_room", { x: -140, y: 1, name: "ΠΟΥΘΕΝΑ" }, "Δεν βρέθηκε χώρος στο σημείο."],
    [
      "rename_room",
      { x: 1, y: 1, name: "ΠΟΥΘΕΝΑ", storey: 7 },
      "Δεν άλλαξε τίποτα: δεν υπάρχει όροφος 7 (0 = Ισόγειο).",
    ],
    ["remove_opening", { x: -5, y: -30 }, "Δεν βρέθηκε άνοιγμα κοντά στο (-5.00, -30.00): δεν αφαιρέθηκε κανένα."],
    [
      "set_layer_roles",
      { layers: [{ name: "Χ", role: "wall" }] },
      "Ρόλοι layers: δεν άλλαξε κανένας · δεν υπάρχει «Χ»",
    ],
    [
      "update_params",
      { patch: { storeyHeight: -3, storeys: 200 } },
      "Παράμετροι: χωρίς αλλαγές · δεν γίνεται: storeyHeight -3 (από 2 έως 8), storeys 200 (από 1 έως 30)",
    ],
    ["add_annotation", { x: 1, y: 1, text: "τζάκι", storey: 7 }, "Δεν προστέθηκε: δεν υπάρχει όροφος 7 (0 = Ισόγειο)."],
  ])("%s refuses %j", (tool, input, line) => {
    const { project } = store();
    expect(applyToolCall(tool, input)).toBe(line);
    // Compared by identity: a refused call must leave the very same project object, not write an
    // equal copy.
    expect(store().project).toBe(project);
  });

  it("openings and rooms are those of the storey that is named", () => {
    store().loadDxf(planOf("ΓΡΑΦΕΙΟ", "ΛΟΥΤΡΟ"), "b.dxf", "add");
    const bim = store().rebuildBim();
    // Wall ids carry the storey after the W, so this prefix picks an opening of the added floor.
    const [window] = bim?.openings.filter(({ wallId }) => wallId.startsWith("W1-")) ?? [];
    const [x, y] = window.center;
    // A point 0.3 beside the centre still finds the opening, while the far point in the table
    // above finds none.
    applyToolCall("remove_opening", { x: x + 0.3, y, storey: 1 });
    applyToolCall("rename_room", { x: 2, y: 2, name: "ΥΠΝΟΔΩΜΑΤΙΟ", storey: 1 });
    const now = store().rebuildBim();
    // The character after the W is the storey. Only the opening on storey 0 is left, so the
    // removal didn't reach the floor below.
    expect(now?.openings.map(({ wallId }) => wallId[1])).toEqual(["0"]);
    expect(now?.spaces.map(({ storey, name }) => `${storey} ${name}`)).toEqual(
      expect.arrayContaining(["0 ΣΑΛΟΝΙ", "1 ΥΠΝΟΔΩΜΑΤΙΟ"]),
    );
  });

  it("floors are laid in rooms that there are, however their names are written", () => {
    const floor = { ...store().ensureScene()?.materials.floor, name: "Μάρμαρο" };
    const tell = (patch: object) => applyToolCall("update_scene", { patch });
    // «Σαλόνι» finds the room ΣΑΛΟΝΙ despite case and accent, and the floor is stored under the
    // model's spelling. The room that doesn't exist is reported and doesn't hold up the other.
    expect(tell({ spaceFloorOverrides: { Σαλόνι: floor, Πισίνα: floor } })).toBe(
      "Σκηνή: spaceFloorOverrides · δεν υπάρχει χώρος «Πισίνα»",
    );
    const { project, history } = store();
    expect(project.scene?.spaceFloorOverrides).toMatchObject({ ΣΑΛΟΝΙ: { name: "Μάρμαρο" } });
    expect(tell({ spaceFloorOverrides: { Πισίνα: floor }, activeCameraId: "drone" })).toBe(
      "Σκηνή: χωρίς αλλαγές · δεν υπάρχει χώρος «Πισίνα»",
    );
    // A patch of which nothing remains must not add a step to the undo history either. The unknown
    // camera is dropped without a word in the answer.
    expect([store().project, store().history]).toEqual([project, history]);
  });

  it("a plan that states its openings takes no other", () => {
    // Unlike the plan in the test of the roles, this one isn't marked as found, and its list of
    // openings is taken as complete even when empty.
    store().updateInterpretation((old) => ({ ...old, plan: { walls: [], openings: [] } }));
    const { project } = store();
    expect(applyToolCall("add_opening", { kind: "door", x: 1, y: 0.1 })).toContain("δεν δέχεται νέα ανοίγματα");
    expect(store().project).toBe(project);
  });
});

it("an imported model has no drawing to change, and names its rooms itself", () => {
  open({ source: "ifc", params: defaultParams(), bim: house() });
  expect(applyToolCall("set_wall_thickness", { exterior: 0.3, interior: 0.1 })).toContain("Δεν υπάρχει η κάτοψη");
  // One of each kind: the north angle can be set on an imported model, while the number of storeys
  // belongs to its file. The patch is applied in part and the rest is named.
  const patch = { storeys: 3, northAngleDeg: 20 };
  expect(applyToolCall("update_params", { patch })).toBe(
    "Παράμετροι: northAngleDeg · το εισαγόμενο μοντέλο τα έχει από το αρχείο του: storeys",
  );
  expect(store().project.params).toMatchObject({ northAngleDeg: 20, storeys: defaultParams().storeys });
  expect(applyToolCall("rename_room", { x: 3, y: 3, name: "ΓΡΑΦΕΙΟ", storey: 0 })).toBe("Χώρος «ΣΑΛΟΝΙ» → «ΓΡΑΦΕΙΟ»");
});

it("surroundings take the place of the same kind in the same direction", () => {
  open();
  const items = () => store().project.ai.surroundings?.items.map(({ dir, kind, text }) => [dir, kind, text]);
  // The cast lets a test pass directions and kinds that the type forbids, as the assistant's input
  // isn't checked by the compiler.
  const item = (dir: string, kind: string, text: string): Partial<SurroundingItem> =>
    ({ dir, kind, text }) as SurroundingItem;
  applyToolCall("set_surroundings", {
    neighbourhood: "Κηφισιά",
    items: [item("N", "road", "στενός"), item("N", "neighbour", "διώροφο"), item("up", "road", "")],
  });
  expect(applyToolCall("set_surroundings", { items: [item("N", "road", "λεωφόρος")] })).toBe(
    "Περιβάλλων χώρος: north: road — λεωφόρος",
  );
  // The new road replaces the old one and moves to the end. The neighbour in the same direction
  // stays, being of another kind, and the entry with the direction "up" and no text was never
  // taken in.
  expect(items()).toEqual([
    ["N", "neighbour", "διώροφο"],
    ["N", "road", "λεωφόρος"],
  ]);
  // The second call names no neighbourhood, which leaves the earlier one in place.
  expect(store().project.ai.surroundings).toMatchObject({ neighbourhood: "Κηφισιά", source: "mixed" });
});
