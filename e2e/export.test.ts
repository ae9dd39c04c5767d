/*
 * Takes a drawn house through every step up to the export, once for all tests, and then saves each
 * kind of file and looks into it. The shared save helper presses a button, compares the proposed
 * file name, saves under it in the user data and answers the path, so that a test can read the
 * file at once. The first test also needs the export step to be still unfinished, so it has to run
 * before the others.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { loadImage } from "@napi-rs/canvas";
import { afterAll, beforeAll, expect, it } from "vitest";
import { houseText } from "../src/shared/bim/fixtures/drawnHouse";
import { importIfc } from "../src/shared/ifc/import/importIfc";
import { type App, startApp } from "./app";

let app: App;
beforeAll(async () => {
  app = await startApp();
  const { page } = app;
  const path = join(app.userData, "σπίτι.dxf");
  writeFileSync(path, houseText());
  await page.keyboard.press("Control+O");
  await app.choosePath(path);
  await app.asBuilding();
  await page.getByRole("button", { name: /Αποδοχή ερμηνείας/ }).click();
  await page.getByRole("button", { name: "Δημιουργία BIM →" }).click();
  await page.getByRole("button", { name: "Σκηνή & υλικά →" }).click();
  // Without a graphics card every effect takes a second a frame.
  await page.getByRole("tab", { name: "Φως & έκθεση" }).click();
  await page.getByLabel("Ποιότητα προεπισκόπησης / περιήγησης").selectOption("fast");
  await page.getByRole("button", { name: "Φωτορεαλισμός →" }).click();
  // The slash can't stand in a file name, so the names proposed later begin with "Σπίτι_Α".
  await page.getByRole("textbox", { name: "Όνομα έργου" }).fill("Σπίτι/Α");
  await page.getByLabel("Μέγεθος").selectOption("1280 × 720 (γρήγορο)");
  await page
    .getByRole("button", { name: /Γρήγορη λήψη/ })
    .first()
    .click();
  // A timeout of 0 lifts Playwright's own limit, as rendering without a graphics card can take
  // very long; only the limit of the test runner remains.
  await page.getByText("Γρήγορη λήψη αποθηκεύτηκε.").waitFor({ timeout: 0 });
  await page.getByRole("button", { name: /Εξαγωγή/ }).click();
});
afterAll(() => app?.stop());

/**
 * The button's name carries the state of the step, so the pattern takes both, in progress and
 * completed.
 */
const step = () => app.page.getByRole("button", { name: /Εξαγωγή (σε εξέλιξη|ολοκληρώθηκε)/ });

/** Saves what a button offers, under the name that it proposes; answers where it lies. */
async function save(button: string | RegExp, proposed: string): Promise<string> {
  const { page } = app;
  await page.getByRole("button", { name: button }).click();
  const name = page.getByRole("dialog").getByLabel("Όνομα", { exact: true });
  // The wait has no limit of its own, because an export may need long before its dialog opens.
  await name.waitFor({ timeout: 0 });
  expect(await name.inputValue()).toBe(proposed);
  const path = join(app.userData, proposed);
  await app.choosePath(path);
  // The status names the path once the file is written; reading it earlier could find it missing
  // or incomplete.
  await page.getByRole("status").getByText(path).waitFor();
  return path;
}

it("says why a file can't be written, and tries again", async () => {
  const { page } = app;
  await page.getByRole("button", { name: /Εξαγωγή \.ifc/ }).click();
  // On Linux no file can be created directly under /proc, so this write fails even for an
  // administrator.
  await app.choosePath("/proc/house.ifc");
  await page.getByRole("alert").waitFor();
  // A failed export must not complete the step.
  expect(await step().textContent()).toContain("σε εξέλιξη");

  const path = await save(/Εξαγωγή \.ifc/, "Σπίτι_Α.ifc");
  // The successful second try also has to clear the alert of the first.
  expect(await page.getByRole("alert").count()).toBe(0);
  expect(await step().textContent()).toContain("ολοκληρώθηκε");
  // Reading the file back with the importer checks its content and not just that it exists. Names
  // are sorted, since their order doesn't matter here.
  const { bim } = importIfc(readFileSync(path, "utf8"), "house.ifc", { storeyHeight: 3 });
  expect(bim.spaces.map(({ name }) => name).sort()).toEqual(["ΚΟΥΖΙΝΑ", "ΣΑΛΟΝΙ", "ΥΠΝΟΔΩΜΑΤΙΟ", "ΧΩΛ"]);

  await page.getByRole("menuitem", { name: "Αρχείο" }).click();
  await page.getByRole("menuitem", { name: "Εξαγωγή IFC…" }).click();
  // Another name than before, so the status can't be mistaken for that of the earlier export.
  await app.choosePath(join(app.userData, "menu.ifc"));
  await page.getByRole("status").getByText("menu.ifc").waitFor();
});

it("saves the scene, its elevations and a presentation", async () => {
  const { page } = app;
  // At once: the view still builds its scene.
  const sheet = await loadImage(await save(/Εξαγωγή όψεων/, "Σπίτι_Α-elevations.png"));
  expect([sheet.width, sheet.height]).toEqual([3248, 3188]);
  // In latin1 every byte is one character, so the first four are the mark that opens a binary glTF
  // file.
  expect(readFileSync(await save(/Εξαγωγή \.glb/, "Σπίτι_Α.glb"), "latin1").slice(0, 4)).toBe("glTF");
  const obj = readFileSync(await save(/Εξαγωγή \.obj/, "Σπίτι_Α.obj"), "utf8");
  // The material file has to be named with the same replaced slash, or the reference would lead
  // nowhere.
  expect(obj).toContain("\nmtllib Σπίτι_Α.mtl\n");

  // Without the elevations the number of pages is down to the four counted below.
  await page.getByLabel("όψεις", { exact: true }).uncheck();
  const pdf = readFileSync(await save(/Εξαγωγή παρουσίασης/, "Σπίτι_Α-presentation.pdf"), "latin1");
  // Cover, plan, render and areas.
  expect(pdf).toContain("/Count 4 >>");
});

it("saves quantities, report and model as texts", async () => {
  expect(readFileSync(await save(/CSV/, "Σπίτι_Α-quantities.csv"), "utf8")).toContain('"Χώρος";"Ισόγειο";"ΣΑΛΟΝΙ"');
  expect(readFileSync(await save(/Markdown/, "Σπίτι_Α-quantities.md"), "utf8")).toContain("## Σύνολα");
  expect(readFileSync(await save(/Αναφορά/, "Σπίτι_Α-report.md"), "utf8")).toContain("- ΣΑΛΟΝΙ: ");
  // The same four rooms that the IFC file gave back.
  expect(JSON.parse(readFileSync(await save(/JSON/, "Σπίτι_Α-bim.json"), "utf8")).spaces).toHaveLength(4);
});
