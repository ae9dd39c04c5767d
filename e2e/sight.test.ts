/*
 * Checks the work with the assistant on a plan whose layers are all named alike, from reading the
 * walls to furnishing an empty room. No real service is asked: a backend started here hands out
 * prepared answers, and the app is signed in to it first. The test keeps the saved project from
 * after the first reading as its measure. Each later change is saved, compared with it and undone
 * before the next begins, so the numbers at the end must equal those at the start.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { type BackendStandIn, startBackend } from "../src/main/backend/standIn";
import { dxf, polyline } from "../src/shared/dxf/fixtures/drawing";
import type { Project } from "../src/shared/project/project";
import { drawnPlan } from "../src/shared/reading/fixtures/drawnPlan";
import { type App, startApp } from "./app";
import { signIn } from "./signIn";

let app: App;
let backend: BackendStandIn;
// The backend has to run before the sign-in, which gives its address to the app.
beforeAll(async () => {
  backend = await startBackend();
  app = await startApp();
  await signIn(app, backend);
});
// The question marks let the cleanup run even if the setup broke off before one of the two had
// started.
afterAll(() => Promise.all([app?.stop(), backend?.stop()]));

/** Two rooms and a bed, all on one layer. */
const PLAN = dxf({
  units: 6,
  entities: [...drawnPlan(0, 0, [5, 4], 6), polyline("0.25 2.5, 2.25 2.5, 2.25 4.1, 0.25 4.1", "0", { closed: true })],
}).replaceAll(/ΤΟΙΧΟΙ|ΠΟΡΤΕΣ/g, "0");

/** As someone reads them who only sees the plan. */
const SEEN = {
  ...{ widthM: 9.6, depthM: 6, scaleEvidence: "", confidence: 0.8, notes: "" },
  walls: [
    [0, 0.2, 9.6, 0.2, 0.25],
    [0, 5.8, 9.6, 5.8, 0.25],
    [0.2, 0, 0.2, 6, 0.25],
    [9.4, 0, 9.4, 6, 0.25],
    [5.2, 0, 5.2, 6, 0.1],
  ].map(([x1, y1, x2, y2, thickness]) => ({ x1, y1, x2, y2, thickness, exterior: thickness > 0.2 })),
  openings: [{ kind: "door", x: 5.3, y: 1.5, width: 0.9 }],
  rooms: [
    { name: "ΥΠΝΟΔΩΜΑΤΙΟ", x: 2, y: 2 },
    { name: "ΓΡΑΦΕΙΟ", x: 7, y: 2 },
  ],
  ...{ stairs: [], balconies: [], columns: [] },
};

/**
 * Finds by a part of the name; where only the plain undo arrow is meant, the test asks the page
 * with exact instead.
 */
const button = (name: string | RegExp) => app.page.getByRole("button", { name });
const saved = (name: string): Promise<Project> => app.saveProject(join(app.userData, `${name}.tirva.json`));
const piecesIn = ({ bim }: Project) => bim?.furniture.length;

it("furnishes a plan whose layers say nothing, and takes back what the assistant did", async () => {
  const { page } = app;
  const drawing = join(app.userData, "Σπίτι.dxf");
  writeFileSync(drawing, PLAN);
  await page.keyboard.press("Control+O");
  await app.choosePath(drawing);
  await button("Χωρισμός φύλλου με Claude").click();
  // The title appears in a field and not as text, so the wait looks at the value attribute, which
  // must begin with this word.
  await page.getByRole("textbox", { name: "Τίτλος" }).and(page.locator("[value^=ΔΩΜΑΤΙΟ]")).waitFor();
  await page.getByLabel("Τοίχοι πάντα με Claude").check();
  // The answer is laid ready before the button is pressed, as the request goes out with the press.
  backend.answerTool("submit_plan_trace", SEEN);
  await button("Δημιουργία 3D κάτοψης").click();
  // The bed reaches from x = 0.25 to 2.25, left of the partition at 5.2, so only the room on the
  // right stays empty.
  await page.getByText("1 χώρος δεν έχει έπιπλα: ΓΡΑΦΕΙΟ").waitFor();

  const read = await saved("σπίτι");
  expect(read.plan3d?.sheets[0]).toMatchObject({ mode: "claude", labels: { 1: "bed" }, fix: { rounds: 1 } });
  // The model lacks a window, which another look finds.
  const NOTHING = { remove_walls: [], add_walls: [], remove_openings: [], remove_stairs: [], add_stairs: [] };
  // At x = 7.5 the window lies beyond the partition at 5.2, in the outer wall along y = 0.
  const window = { kind: "window", x: 7.5, y: 0.125, width: 1.2 };
  // The empty lists say that nothing else changes, so the window count can only come from the one
  // opening added.
  backend.answerTool("submit_plan_check", { ok: false, ...NOTHING, add_openings: [window], notes: "Έλειπε παράθυρο." });
  await button("Έλεγχος με Claude").click();
  await page.getByRole("status").getByText("έγιναν διορθώσεις. Έλειπε παράθυρο.").waitFor();
  expect((await saved("με παράθυρο")).bim?.stats.windows).toBe(1);
  // Takes the window back, so that the furnishing starts from the plan as it was first read.
  await page.getByRole("button", { name: "↶", exact: true }).click();

  await button("Επίπλωση άδειων χώρων με Claude").click();
  await page.getByText("μπήκαν 1.").waitFor();
  expect(piecesIn(await saved("επιπλωμένο"))).toBe((piecesIn(read) ?? 0) + 1);
  await page.getByRole("button", { name: "↶", exact: true }).click();
  await page.getByText("1 χώρος δεν έχει έπιπλα: ΓΡΑΦΕΙΟ").waitFor();
  const { bim } = await saved("πριν");
  // Both changes are undone: as many pieces as after the first reading, and no window.
  expect([bim?.furniture.length, bim?.stats.windows]).toEqual([piecesIn(read), 0]);
});
