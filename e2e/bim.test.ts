/*
 * Drives one running application through its BIM step, on a model of two storeys that both come
 * from the same drawing. The setup builds that model once, and the tests then edit it in turn, so
 * later ones count on what earlier ones left: the door added first is still there when the 3D test
 * counts two openings on the ground floor. Plans are worked with the mouse by turning model points
 * into screen pixels. Results are mostly checked by saving the project and reading its file, after
 * the page's status message has told that the edit is done.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Locator } from "playwright-core";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { fitView, type PlanView, toPx } from "../src/renderer/plan2d/view";
import type { BimModel } from "../src/shared/bim/model";
import type { Point } from "../src/shared/geometry/vector";
import type { Project } from "../src/shared/project/project";
import { type App, startApp } from "./app";
import { ROOM_PLAN } from "./roomPlan";

/** Of the plan. */
const EXTENT = { minX: 0, minY: 0, maxX: 8, maxY: 6 };

const folder = mkdtempSync(join(tmpdir(), "tirva-bim-"));
let app: App;
// The helpers used here are declared further down, which works because the hook runs only after
// the whole module has been evaluated.
beforeAll(async () => {
  app = await startApp();
  const path = join(folder, "σπίτι.dxf");
  writeFileSync(path, ROOM_PLAN);
  await press("Κάτοψη DXF / DWG");
  await app.choosePath(path);
  await app.asBuilding();
  // The floor above has a drawing of its own, which looks the same.
  await press("+ Όροφος (DXF)");
  await app.choosePath(path);
  await button("1ος όροφος").waitFor();
  await app.page.getByRole("button", { name: /Μοντέλο BIM/ }).click();
  await app.page.getByRole("heading", { name: "Μοντέλο BIM" }).waitFor();
});
// The application may never have started, so it is stopped only if it exists; the folder is
// removed either way.
afterAll(async () => {
  await app?.stop();
  rmSync(folder, { recursive: true });
});

/**
 * Names match exactly: a click fails when more than one button fits, and a loose match would also
 * take longer names that contain this one.
 */
const button = (name: string) => app.page.getByRole("button", { name, exact: true });
const press = (name: string) => button(name).click();
const showTab = (name: RegExp) => app.page.getByRole("tab", { name }).click();
const told = (words: string) => app.page.getByRole("status").getByText(words).waitFor();

/**
 * Each save needs a new name, because saveProject counts a file as saved as soon as it exists.
 * With a name used before, it would read the older project.
 */
let saved = 0;

/** The project as its file has it. */
const project = () => app.saveProject(join(folder, `${++saved}.tirva.json`)) as Promise<Project & { bim: BimModel }>;

/**
 * Lists a storey's openings in model order. The hyphen ends the storey's number, so W1- doesn't
 * take walls of a storey 10. Rounding the centre to one decimal gives texts such as "window 2 @
 * 4.0 0.1".
 */
const openingsOf = ({ openings }: BimModel, storey: number) =>
  openings
    .filter(({ wallId }) => wallId.startsWith(`W${storey}-`))
    .map(({ kind, width, center: [x, y] }) => `${kind} ${width} @ ${x.toFixed(1)} ${y.toFixed(1)}`);

/** The pointer over a plan that shows this extent, moved by points of the model. */
async function planPointer(canvas: Locator, extent: typeof EXTENT) {
  // Measured once, so a pointer holds only while the canvas keeps its place and size. The box is
  // null when the canvas isn't visible.
  const box = await canvas.boundingBox();
  if (!box) throw new Error("No plan to click on");
  const view: PlanView = fitView(extent, box.width, box.height);
  // toPx answers pixels within the canvas, while the mouse wants those of the page: axis 0 gets
  // the left edge of the box added, axis 1 its top edge. This hits the right spot only if the
  // extent is the one that the page itself fits into the canvas.
  const place = (point: Point) => toPx(view, point).map((px, axis) => px + (axis ? box.y : box.x)) as Point;
  const { mouse } = app.page;
  return {
    click: (x: number, y: number) => mouse.click(...place([x, y])),
    async drag(from: Point, to: Point) {
      await mouse.move(...place(from));
      await mouse.down();
      // The move is split into five, so that the page sees the pointer travel with its button down
      // instead of a single jump.
      await mouse.move(...place(to), { steps: 5 });
      await mouse.up();
    },
  };
}

describe("on the drawing", () => {
  // Each test chooses the tab and the storey again and measures the canvas anew, so it doesn't
  // depend on the view that the test before it left open.
  const openPlan = async () => {
    await showTab(/Διόρθωση/);
    await press("Ισόγειο");
    return planPointer(app.page.getByLabel("Κάτοψη", { exact: true }), EXTENT);
  };

  it("adds an opening where there is a wall, and says so where there is none", async () => {
    const plan = await openPlan();
    await press("+ Πόρτα");
    // The plan ends at x = 8, so 7.9 lies in its right wall. The next click, at (4, 3), falls in
    // the middle of the plan, where no wall is near enough.
    await plan.click(7.9, 3);
    await told("Προστέθηκε πόρτα 0.9 m");
    await plan.click(4, 3);
    const refusal = app.page.getByRole("alert");
    await refusal.getByText("Δεν χώρεσε άνοιγμα εκεί").waitFor();
    await refusal.getByRole("button", { name: "Κλείσιμο" }).click();
    const { bim, floors } = await project();
    expect(openingsOf(bim, 0)).toEqual(["window 2 @ 4.0 0.1", "door 0.9 @ 7.9 3.0"]);
    expect(openingsOf(bim, 1)).toHaveLength(1);
    // The upper floor has no overrides at all, hence undefined and not 0: an edit of one storey
    // must leave the other untouched although their drawings are alike.
    expect(floors.map(({ interpretation }) => interpretation.overrides?.extraOpenings.length)).toEqual([1, undefined]);
  });

  it("turns and removes an opening by a click anywhere on it, each in one step back", async () => {
    const plan = await openPlan();
    await press("⇄ Παράθυρο ↔ Πόρτα");
    // The window is 2 wide around x = 4 and so reaches from 3 to 5. This click at 3.2 and the
    // later one at 4.8 lie near its two ends, far from the centre.
    await plan.click(3.2, 0.12);
    await told("Το άνοιγμα 2.00 m έγινε πόρτα");
    expect(openingsOf((await project()).bim, 0)[0]).toBe("door 2 @ 4.0 0.1");
    await press("− Άνοιγμα");
    await plan.click(4.8, 0.12);
    await told("Αφαιρέθηκε άνοιγμα");
    expect(openingsOf((await project()).bim, 0)).toHaveLength(1);
    // The first step back returns the removed opening, still as a door; the second makes it a
    // window again.
    await press("↶");
    await press("↶");
    expect(openingsOf((await project()).bim, 0)[0]).toBe("window 2 @ 4.0 0.1");
  });

  it("names a room", async () => {
    const plan = await openPlan();
    await press("Αa Όνομα χώρου");
    await app.page.getByPlaceholder("Όνομα χώρου").fill("Βιβλιοθήκη");
    await plan.click(2, 4);
    await told("«Βιβλιοθήκη»");
    // Both storeys have one room of the same name in their drawings. Only that of the ground
    // floor, which comes first, may change.
    expect((await project()).bim.spaces.map(({ name }) => name)).toEqual(["Βιβλιοθήκη", "ΣΑΛΟΝΙ"]);
  });
});

// The window O1-0 is selected by name on the upper floor, and then the ground floor is chosen. The
// removal must therefore follow what was clicked, not the chosen storey. A window of the same
// drawing lies straight below it.
it("removes the window that was clicked in 3D, and not the one under it", async () => {
  const { page } = app;
  await showTab(/Στοιχεία/);
  await press("1ος όροφος");
  await press("Παράθυρο O1-0");
  await press("Ισόγειο");
  await showTab(/3D/);
  // The frame around what is selected tells where to click.
  const frame = page.locator("svg path[d^=M]");
  // Measures the frame anew for each click, and does nothing while it has no box.
  const clickFrame = async () => {
    const box = await frame.boundingBox();
    if (box) await page.mouse.click(box.x + box.width / 2, box.y + box.height / 2);
  };
  await frame.waitFor();
  // Clicks again on each try until the page names O1-0 exactly once, since a single click could
  // come before the view answers to it.
  await expect
    .poll(async () => {
      await clickFrame();
      return page.getByText(/ O1-0 · /).count();
    })
    .toBe(1);

  await press("− Άνοιγμα");
  await clickFrame();
  await told("Αφαιρέθηκε άνοιγμα");
  const { bim, floors } = await project();
  expect(openingsOf(bim, 1)).toEqual([]);
  // The window and the door from the first test.
  expect(openingsOf(bim, 0)).toHaveLength(2);
  // The ground floor has overrides because of its added door, but its removal was taken back, so
  // it counts 0 and not undefined.
  expect(floors.map(({ interpretation }) => interpretation.overrides?.removedOpenings.length)).toEqual([0, 1]);
});

it("places an object on the chosen storey, and drags it in one step back", async () => {
  const { page } = app;
  await showTab(/Αντικείμενα/);
  await page.getByLabel("Όροφος:").selectOption("1ος όροφος");
  await page.getByLabel("Είδος αντικειμένου").selectOption("κρεβάτι");
  const { bbox } = (await project()).bim;
  // This plan shows the model's box with 1.5 more on every side, unlike the plan for corrections:
  // a side from 0 to 8 would be shown from -1.5 to 9.5. With EXTENT the clicks would land
  // elsewhere.
  const grown = { minX: bbox.minX - 1.5, minY: bbox.minY - 1.5, maxX: bbox.maxX + 1.5, maxY: bbox.maxY + 1.5 };
  const plan = await planPointer(page.getByLabel("Κάτοψη", { exact: true }), grown);
  await plan.click(4, 3);
  await page.getByRole("heading", { name: "Αντικείμενο #1" }).waitFor();
  await plan.drag([4, 3], [5, 4]);
  await told("Η σημείωση «κρεβάτι» μετακινήθηκε στο");
  const [bed] = (await project()).annotations;
  // The room keeps its drawn name here, as only the one on the ground floor was renamed.
  expect(bed).toMatchObject({ kind: "bed", storey: 1, room: "ΣΑΛΟΝΙ", size: { w: 2, d: 1.6 } });
  // With 0 digits anything less than 0.5 away passes, which leaves room for the rounding of
  // pixels.
  expect(bed.position[0]).toBeCloseTo(5, 0);
  await press("↶");
  expect((await project()).annotations[0].position[0]).toBeCloseTo(4, 0);
});

it("matches the designer's schedule to the openings", async () => {
  const path = join(folder, "κουφώματα.csv");
  // The schedule gives the width as 200 where the model has 2, so the code Π1 is matched only if
  // the units are brought together. The ground floor still has that window, as only the upper one
  // was removed.
  writeFileSync(path, "κωδικός;τύπος;πλάτος;ύψος;υλικό\nΠ1;παράθυρο;200;130;Αλουμίνιο\n");
  await showTab(/Στοιχεία/);
  await press("Ισόγειο");
  await press("📋 Πίνακας κουφωμάτων (CSV)…");
  await app.choosePath(path);
  await told("1 κωδικός κουφωμάτων φορτώθηκε.");
  await app.page.getByRole("cell", { name: "Π1 · Αλουμίνιο" }).waitFor();
});

it("shows its elevations and its scene to files before anybody has dressed it", async () => {
  await app.page.getByRole("button", { name: /Εξαγωγή/ }).click();
  // The locator takes only enabled buttons, so the wait ends when both exports can really be used.
  for (const name of [/όψεων/, /\.glb/]) await app.page.getByRole("button", { name, disabled: false }).waitFor();
});
