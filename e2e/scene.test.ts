/*
 * Tests the scene step: styles and materials, the exposure slider, cameras and a photographed sky.
 * The setup builds a known house in code and opens it as a project file, so no drawing has to be
 * interpreted first. One app serves all tests, and each changes the scene on the page and then
 * reads it back either from the controls or from a freshly saved project file. Status messages
 * tell when a change has gone through.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { buildBimFromPlans } from "../src/shared/bim/assembly/buildBim";
import { knownHouse } from "../src/shared/bim/fixtures/knownHouse";
import { defaultParams } from "../src/shared/bim/params";
import { emptyProject } from "../src/shared/project/projectRecord";
import type { SceneSetup } from "../src/shared/scene/setup";
import { type App, startApp } from "./app";

let app: App;
beforeAll(async () => {
  app = await startApp();
  const params = defaultParams();
  const path = join(app.userData, "σπίτι.tirva.json");
  // The entries after the empty project replace its own, so the file opens with a finished
  // building.
  writeFileSync(path, JSON.stringify({ ...emptyProject(), params, bim: buildBimFromPlans([knownHouse()], params) }));
  // The helpers are declared further down, which works because this callback runs only after the
  // whole module has been evaluated.
  await press("Άνοιγμα έργου");
  await app.choosePath(path);
  await press("Σκηνή & υλικά →");
  await showTab("Φως & έκθεση");
  // Without a graphics card every effect takes a second a frame.
  await app.page.getByLabel("Ποιότητα προεπισκόπησης / περιήγησης").selectOption("fast");
  await app.page.getByText("WebGL").waitFor();
});
afterAll(() => app?.stop());

const showTab = (name: string) => app.page.getByRole("tab", { name }).click();
const press = (name: string) => app.page.getByRole("button", { name }).click();
const told = (words: string) => app.page.getByRole("status").getByText(words).waitFor();

/**
 * Counted up before each save, so the files are 1.tirva.json, 2.tirva.json and so on, and no save
 * meets the file of an earlier one.
 */
let saved = 0;

/** The scene as the project's file has it. */
async function scene(): Promise<SceneSetup> {
  const { scene } = await app.saveProject(join(app.userData, `${++saved}.tirva.json`));
  return scene as SceneSetup;
}

it("dresses the whole scene in a style, and single materials by a click on them", async () => {
  const { page } = app;
  await page.getByLabel("Ύφος", { exact: true }).selectOption("cycladic");
  await told("Ύφος «Κυκλαδίτικο»");
  await press("🎯 Υλικό με κλικ");
  const { x, y, width, height } = (await page.locator("canvas").boundingBox())!;
  // The scene is there when there is something to click on.
  await expect
    .poll(async () => {
      // The click is repeated at each poll, since a click on a canvas that is still empty hits
      // nothing and would not be made up for later.
      await page.mouse.click(x + width / 2, y + height / 2);
      return page.getByRole("status").textContent();
    })
    .toContain("Υλικό: Εξωτερικοί τοίχοι");
  await page.getByLabel("Μοτίβο: Εξωτερικοί τοίχοι").selectOption("brick");
  await page.getByLabel("Μοτίβο: ΣΑΛΟΝΙ").selectOption("marble");

  const { presetId, context, sun, materials, spaceFloorOverrides } = await scene();
  expect({ presetId, ground: context.ground, at: sun.dateTime }).toEqual({
    ...{ presetId: "cycladic", ground: true, at: "2026-07-15T13:00" },
  });
  // On the wall only the pattern changes and the style's material keeps its name. The floor of a
  // room gets the chosen material's name too, and is kept under the name of the room.
  expect(materials.exteriorWall).toMatchObject({ name: "Ασβέστης λευκός", pattern: "brick" });
  expect(spaceFloorOverrides).toMatchObject({ ΣΑΛΟΝΙ: { name: "Μάρμαρο", pattern: "marble" } });
});

it("takes one step back for a whole drag of a slider", async () => {
  const { page } = app;
  await showTab("Φως & έκθεση");
  // The pattern asks only for the beginning of the label, so whatever follows the word may differ.
  const slider = page.getByLabel(/^Έκθεση/);
  const before = await slider.inputValue();
  const { x, y, width, height } = (await slider.boundingBox())!;
  await page.mouse.move(x + width / 3, y + height / 2);
  await page.mouse.down();
  // Twelve moves bring many values on the way from a third to four fifths of the width; if each
  // were a step, the single undo below would not reach the old value.
  await page.mouse.move(x + width * 0.8, y + height / 2, { steps: 12 });
  await page.mouse.up();
  expect(Number(await slider.inputValue())).toBeGreaterThan(2);
  await page.getByRole("button", { name: "↶" }).click();
  expect(await slider.inputValue()).toBe(before);
});

it("keeps a view as a camera", async () => {
  const { page } = app;
  await showTab("Κάμερες");
  const cameras = page.getByLabel("Όνομα κάμερας");
  // The new number is counted from what is there, so the test doesn't depend on how many cameras
  // the scene starts with.
  const count = await cameras.count();
  await press("⤢ Όλο");
  await press("+ Νέα κάμερα από θέα");
  await told("Νέα αεροφωτογραφία κάμερα");
  expect(await cameras.count()).toBe(count + 1);
  // Exact, because a part of the label would fit more than one camera: "Κάμερα 1" is also in
  // "Κάμερα 10".
  await page.getByLabel(`FOV: Κάμερα ${count + 1}`, { exact: true }).fill("35");
  const { cameras: stored, activeCameraId } = await scene();
  expect(stored.at(-1)).toMatchObject({ id: activeCameraId, name: `Κάμερα ${count + 1}`, fov: 35 });
});

it("puts a photographed sky round the house, and says when a file is none", async () => {
  const { page } = app;
  await showTab("Φως & έκθεση");
  const sky = join(app.userData, "Δύση.hdr");
  // The right extension with content that is no picture, so the refusal has to come from reading
  // the file.
  writeFileSync(sky, "no sky");
  await press("🌅 Άνοιγμα .hdr…");
  await app.choosePath(sky);
  const refusal = page.getByRole("alert");
  await refusal.getByText("Ο ουρανός «Δύση.hdr» δεν φορτώθηκε").waitFor();
  await refusal.getByRole("button", { name: "Κλείσιμο" }).click();

  // Four bytes for each of 16 × 8 pixels make 512, and the size line of the header below has to
  // agree with that. Equal bytes give an even grey.
  const grey = Buffer.alloc(16 * 8 * 4, 128);
  writeFileSync(sky, Buffer.concat([Buffer.from("#?RADIANCE\nFORMAT=32-bit_rle_rgbe\n\n-Y 8 +X 16\n"), grey]));
  await press("🌅 Άνοιγμα .hdr…");
  await app.choosePath(sky);
  await told("HDRI «Δύση.hdr» φορτώθηκε");
  expect((await scene()).environment).toMatchObject({ hdriPath: sky, sunFromHdri: false });
  await press("Αφαίρεση HDRI");
  // After the removal the entry itself has to be gone from the file, not just its path.
  expect(await scene()).not.toHaveProperty("environment");
});
