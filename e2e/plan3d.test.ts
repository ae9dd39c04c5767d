/*
 * Drives the running application from a drawing with two floor plans to a 3D plan, its PDF and
 * corrections made by hand. Both tests share one app and one project, and their order matters: the
 * first ends by undoing the plan, and the second begins by redoing that same step. Texts on the
 * page mostly serve as signals to wait for, while the results are read from the PDF and from
 * project files saved on the way.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { dxf } from "../src/shared/dxf/fixtures/drawing";
import { drawnPlan } from "../src/shared/reading/fixtures/drawnPlan";
import { type App, startApp } from "./app";

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

const press = (name: string) => app.page.getByRole("button", { name, exact: true }).click();

it("makes a 3D plan of two floors with one button, and a page of each", async () => {
  const { page } = app;
  const drawing = join(app.userData, "Κατοικία.dxf");
  // Both plans go into one drawing, the second moved 20 units to the right, so the app has to find
  // two storeys on one sheet.
  const plans = ["ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ", "ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ"].flatMap((title, i) => drawnPlan(20 * i, 0, [5, 4], 6, title));
  writeFileSync(drawing, dxf({ units: 6, entities: plans }));
  await page.keyboard.press("Control+O");
  await app.choosePath(drawing);
  await press("Δημιουργία 3D κάτοψης (2 όροφοι)");
  await page.getByText("WebGL").waitFor();

  const pdf = join(app.userData, "κατοικία.pdf");
  await press("PDF");
  await page.locator("dialog.paths").waitFor({ timeout: 60_000 });
  await app.choosePath(pdf);
  await page.getByRole("status").getByText("Το PDF (2 σελίδες) αποθηκεύτηκε").waitFor();
  // Latin-1 gives one character for each byte, so the binary file can be searched as text. The
  // word boundary keeps /Type /Pages, the node above the pages, out of the count.
  expect(readFileSync(pdf, "latin1").match(/\/Type \/Page\b/g)).toHaveLength(2);

  const project = await app.saveProject(join(app.userData, "κατοικία.tirva.json"));
  expect(project).toMatchObject({ name: "Κατοικία", activeFloorId: "p1", plan3d: { wallHeight: 1.1 } });
  expect(project.bim?.stats).toMatchObject({ spaces: 2, doors: 1 });
  // Making it was one step, and its pages none.
  await press("↶");
  await page.getByText("Σχέδια που βρέθηκαν (2)").waitFor();
  expect(await page.getByRole("button", { name: "↶" }).isDisabled()).toBe(true);
});

it("corrects the plan by clicks and drags on its drawing, each taken back by one step", async () => {
  const { page } = app;
  await press("↷");
  // The slider's last step.
  await page.getByRole("slider", { name: "Ύψος τοίχων" }).press("End");
  await page.getByText("2.80 m · με οροφή").waitFor();
  await press("1,10");
  const plan = page.getByLabel("Κάτοψη", { exact: true });
  await page.getByLabel("Έπιπλο", { exact: true }).selectOption("armchair");
  const { x, y, width, height } = (await plan.boundingBox())!;
  const middle = [x + width / 2, y + height / 2] as const;
  await page.mouse.click(...middle);
  await page.getByText("Έπιπλο που πρόσθεσες").waitFor();
  await page.mouse.move(...middle);
  await page.mouse.down();
  await page.mouse.move(middle[0] + 30, middle[1], { steps: 3 });
  await page.mouse.up();
  // A length that is still being typed counts when the plan is pressed.
  await page.getByLabel("Μήκος (m)").fill("1,25");
  // This lands three pixels inside the corner, away from the armchair in the middle. As fill sends
  // no Enter, this press is what ends the typing.
  await page.mouse.click(x + 3, y + 3);
  await page.getByText("0 έπιπλα από 0 αριθμημένα αντικείμενα και 1 που προστέθηκε.").waitFor();

  const pieces = async (name: string) =>
    (await app.saveProject(join(app.userData, name))).plan3d?.sheets[0]?.extraFurniture;
  const [moved] = (await pieces("a.tirva.json")) ?? [];
  expect(moved).toMatchObject({ kind: "armchair", size: [1.25, 0.85] });
  // The first undo takes back the length, from 1.25 to 0.85, and the second the drag, so the piece
  // is again as the click placed it.
  await press("↶");
  await press("↶");
  const [placed] = (await pieces("b.tirva.json")) ?? [];
  expect(placed.size).toEqual([0.85, 0.85]);
  expect(moved.center[0]).toBeGreaterThan(placed.center[0] + 0.1);
});
