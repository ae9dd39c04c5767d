import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { type CataloguesStandIn, startCatalogues } from "../src/main/library/fixtures/catalogues";
import { buildBimFromPlans } from "../src/shared/bim/assembly/buildBim";
import { knownHouse } from "../src/shared/bim/fixtures/knownHouse";
import { defaultParams } from "../src/shared/bim/params";
import { emptyProject } from "../src/shared/project/projectRecord";
import { defaultSceneSetup } from "../src/shared/scene/defaultSetup";
import { type App, startApp } from "./app";

let app: App;
let catalogues: CataloguesStandIn;
beforeAll(async () => {
  catalogues = await startCatalogues();
  app = await startApp({ TIRVA_CATALOGUES: catalogues.origin });
  await openHouse();
});
afterAll(async () => {
  await app?.stop();
  await catalogues?.stop();
});

const press = (name: string | RegExp) => app.page.getByRole("button", { name }).first().click();
const told = (words: string | RegExp) => app.page.getByRole("status").getByText(words).waitFor();

async function openHouse(): Promise<void> {
  const params = defaultParams();
  const bim = buildBimFromPlans([knownHouse()], params);
  // Without a graphics card every effect takes a second a frame.
  const scene = { ...defaultSceneSetup(bim, params), realtime: { quality: "fast" } };
  const path = join(app.userData, "σπίτι.tirva.json");
  writeFileSync(path, JSON.stringify({ ...emptyProject(), params, bim, scene }));
  await press("Άνοιγμα έργου");
  await app.choosePath(path);
  await press("Σκηνή & υλικά →");
}

it("finds a material, tells why it doesn't come, and dresses a room in it when it does", async () => {
  const { page } = app;
  await press("Βιβλιοθήκη: ΣΑΛΟΝΙ");
  const dialog = page.getByRole("dialog", { name: /για «Δάπεδο ΣΑΛΟΝΙ»/ });
  await dialog.getByLabel("Αναζήτηση").fill("WoodFloor051");
  await dialog.getByText("1 αποτέλεσμα").waitFor();
  // The catalogue's own picture may be loaded, unlike any other of the web.
  const picture = dialog.getByRole("article").locator("img");
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(128);

  catalogues.fault("login page", /download/, 1);
  await dialog.getByRole("button", { name: "⬇ Λήψη & εφαρμογή" }).click();
  await told(/^Αποτυχία: WoodFloor051: Το πακέτο έφτασε κατεστραμμένο/);
  await dialog.getByRole("button", { name: "⬇ Λήψη & εφαρμογή" }).click();
  await dialog.waitFor({ state: "detached" });
  const { scene } = await app.saveProject(join(app.userData, "1.tirva.json"));
  expect(scene?.spaceFloorOverrides.ΣΑΛΟΝΙ).toMatchObject({ textureSet: "WoodFloor051", patternScale: 2 });
});

it("dresses nothing once the dialog is closed, and fetches what a project from another machine wears", async () => {
  const { page } = app;
  catalogues.fault("slow", /download/);
  await press("Βιβλιοθήκη: Εξωτερικοί τοίχοι");
  const dialog = page.getByRole("dialog", { name: /για «Εξωτερικοί τοίχοι»/ });
  // The wall's plaster has suggested another category.
  await dialog.getByLabel("Αναζήτηση").fill("Bricks075A");
  await dialog.getByRole("button", { name: "⬇ Λήψη & εφαρμογή" }).click();
  await page.keyboard.press("Escape");
  catalogues.endFaults();
  const here = () => page.evaluate(() => window.tirva.library.installed().then(Object.keys));
  await expect.poll(here, { timeout: 60_000 }).toContain("ambientcg:Bricks075A");
  const project = await app.saveProject(join(app.userData, "2.tirva.json"));
  expect(project.scene?.materials.exteriorWall.textureSet).toBeUndefined();

  const received = join(app.userData, "3.tirva.json");
  const floor = { ...project.scene?.materials.floor, textureSet: "Tiles074", library: "ambientcg:Tiles074" };
  const scene = { ...project.scene, materials: { ...project.scene?.materials, floor } };
  writeFileSync(received, JSON.stringify({ ...project, id: "received", scene }));
  await press("Άνοιγμα έργου");
  await app.choosePath(received);
  await expect.poll(here, { timeout: 60_000 }).toContain("ambientcg:Tiles074");
  await press("Σκηνή & υλικά →");
});

it("fetches the library behind the user's work, until he stops it", async () => {
  const { page } = app;
  // As slow as the real ones, so that there is something to stop.
  catalogues.fault("slow", /download/);
  await press("⬇ Λήψη βιβλιοθήκης…");
  await press(/^⬇ Έναρξη λήψης \(≈ 1,7 GB/);
  await page.getByText(/Λήψη βιβλιοθήκης: υλικά \d+\/260/).waitFor();
  await press("λεπτομέρειες");
  await press("✕ Διακοπή");
  await press("Κλείσιμο");
  await page.getByText(/Λήψη βιβλιοθήκης: /).waitFor({ state: "detached" });
  expect(await page.evaluate(() => window.tirva.library.fetchStatus())).toMatchObject({
    running: false,
    progress: { phase: "cancelled" },
  });
});
