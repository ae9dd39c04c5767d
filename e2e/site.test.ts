/*
 * Tests the ground around a building: a bought satellite picture with the footprint on it, and a
 * surveyed plot. The setup writes a project with a finished house and scene and opens it, and both
 * tests work on it in turn. The first signs in through the page's own interface, buys a picture
 * with credits of the test backend and drags the building; the second loads a survey and undoes
 * each change to it. Positions and figures are read from saved projects, and the footprint also
 * from the pixels drawn.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { type BackendStandIn, startBackend } from "../src/main/backend/standIn";
import { buildBimFromPlans } from "../src/shared/bim/assembly/buildBim";
import { drawnHouse } from "../src/shared/bim/fixtures/drawnHouse";
import { defaultParams } from "../src/shared/bim/params";
import type { Project } from "../src/shared/project/project";
import { emptyProject } from "../src/shared/project/projectRecord";
import { defaultSceneSetup } from "../src/shared/scene/defaultSetup";
import { surveyText } from "../src/shared/site/fixtures/survey";
import { modelToPixel } from "../src/shared/site/satellite";
import { type App, startApp } from "./app";

const EMAIL = "maria@grafeio.gr";

let app: App;
let backend: BackendStandIn;
beforeAll(async () => {
  backend = await startBackend();
  app = await startApp();
  const params = defaultParams();
  const bim = buildBimFromPlans([drawnHouse()], params);
  // Without a graphics card every effect takes a second a frame.
  const scene = { ...defaultSceneSetup(bim, params), realtime: { quality: "fast" } };
  const path = join(app.userData, "σπίτι.tirva.json");
  writeFileSync(path, JSON.stringify({ ...emptyProject(), params, bim, scene }));
  await app.page.getByRole("button", { name: "Άνοιγμα έργου" }).click();
  await app.choosePath(path);
});
afterAll(() => Promise.all([app?.stop(), backend?.stop()]));

/**
 * Gives every save a file of its own, since the tests below save several times and compare.
 */
let files = 0;
const saved = (): Promise<Project> => app.saveProject(join(app.userData, `${++files}.tirva.json`));

async function openSurvey(name: string, text: string): Promise<void> {
  const path = join(app.userData, name);
  writeFileSync(path, text);
  // The button has another name once a survey is loaded, and the pattern fits both.
  await app.page.getByRole("button", { name: /Άνοιγμα τοπογραφικού|^Αντικατάσταση…/ }).click();
  await app.choosePath(path);
}

it("buys a picture from above, and keeps the building on it where it is dragged", async () => {
  const { page } = app;
  // The address is stored before the login starts, so the request goes to the test backend.
  // Function and values travel into the page separately, which is why both are passed as
  // arguments.
  await page.evaluate(
    async ([base, email]) => {
      await window.tirva.prefs.set({ trelvixApiBase: base });
      await window.tirva.account.startLogin(email);
    },
    [backend.base, EMAIL] as const,
  );
  // A second call, because the code comes from the backend on this side and exists only once the
  // login has been started.
  await page.evaluate(([email, code]) => window.tirva.account.verifyLogin(email, code), [
    EMAIL,
    backend.codeFor(EMAIL),
  ] as const);
  // One picture costs 2 credits, so 3 pay for the first and leave 1, too little for a second.
  backend.give(EMAIL, 3);
  await page.getByRole("button", { name: "Σκηνή & υλικά →" }).click();
  await page.getByRole("tab", { name: "Περιβάλλων χώρος" }).click();
  // Decimal commas, with a space between latitude and longitude.
  await page.getByLabel("Σημείο", { exact: true }).fill("37,98376 23,72754");
  await page.keyboard.press("Enter");
  const overlay = page.getByLabel("Δορυφορική εικόνα με το αποτύπωμα του κτιρίου");
  await overlay.waitFor();
  expect(backend.accountOf(EMAIL)?.ledger[0]).toMatchObject({ type: "charge", credits: -2 });

  // Works out from the saved project where a corner of the floor slab must lie, and waits until
  // the canvas shows the footprint's colour there. So the stored anchor and the drawing are
  // checked against each other.
  const cornerIsDrawn = async () => {
    const { ai, bim, params } = await saved();
    const { satellite } = ai.site!;
    // In the west no camera's name lies over it.
    const [corner] = bim!.slabs.find(({ kind }) => kind === "floor")!.polygon[0].toSorted(([a], [b]) => a - b);
    const pixel = modelToPixel(satellite!, corner, params!.northAngleDeg);
    const colorThere = () =>
      overlay.evaluate((canvas: HTMLCanvasElement, pixel) => {
        // Pixels are counted on a picture 1280 wide, while the canvas may have another width: on
        // one of 640, place 640 becomes 320.
        const [x, y] = pixel.map((place) => (place * canvas.width) / 1280);
        const [red, green, blue] = canvas.getContext("2d")!.getImageData(x, y, 1, 1).data;
        // Small deviations are allowed, since the colour on the canvas needn't be exact to the
        // last digit.
        return [red > 250, Math.abs(green - 140) < 8, blue < 8];
      }, pixel);
    // The footprint's orange, as soon as the picture is drawn.
    await expect.poll(colorThere, { timeout: 10_000 }).toEqual([true, true, true]);
    return satellite!;
  };
  // The middle of the 1280-pixel picture, where the building lies before it is dragged.
  expect((await cornerIsDrawn()).anchorPx).toEqual([640, 640]);
  // The mouse works in coordinates of the window, so the picture has to be in view before its box
  // is measured.
  await overlay.scrollIntoViewIfNeeded();
  const box = (await overlay.boundingBox())!;
  await page.mouse.move(box.x + 80, box.y + 40);
  await page.mouse.down();
  // A tenth of the shown width is 128 of the picture's 1280 pixels, so the anchor goes from 640 to
  // 768, whatever size the picture has on the page.
  await page.mouse.move(box.x + 80 + box.width / 10, box.y + 40, { steps: 4 });
  await page.mouse.up();
  expect((await cornerIsDrawn()).anchorPx[0]).toBeCloseTo(768, 0);

  // The last credit isn't enough for another one.
  await page.getByRole("button", { name: "Google Maps δορυφορική" }).click();
  await page.getByRole("alert").getByText("credits").waitFor();
  // The refused purchase must leave the old picture and the dragged place as they were.
  expect((await saved()).ai.site?.satellite?.anchorPx[0]).toBeCloseTo(768, 0);
});

it("lays a house on its surveyed ground, and takes every step back", async () => {
  const { page } = app;
  await page.getByRole("button", { name: "Εισαγωγή μοντέλου" }).click();
  // A letter under a drawing's extension, so the reader itself has to refuse it.
  await openSurvey("Γράμμα.dxf", "Αγαπητέ συνάδελφε");
  await page.getByRole("alert").getByText("Σφάλμα ανάγνωσης τοπογραφικού").waitFor();
  await openSurvey("Τοπογραφικό.dxf", surveyText({ elevations: "half" }));
  await page.getByText("περίγραμμα κτιρίου ναι").waitFor();
  // Nine per cent of the 1200 m² plot checked below is 108 m².
  await page.getByText("κάλυψη 9.0 %").waitFor();
  const { site, bim } = await saved();
  expect(bim?.site).toMatchObject({ plotArea: 1200, terrain: { method: "tin" }, earthworks: { platformLevel: -0.15 } });

  // Makes one change, waits for its effect, and undoes it. Without the first wait the undo could
  // come before the change and take back something else.
  const step = async (change: () => Promise<unknown>, after: string) => {
    await change();
    await page.getByText(after).waitFor();
    await page.keyboard.press("Control+Z");
    await page.getByText("περίγραμμα κτιρίου ναι").waitFor();
  };
  await step(() => page.getByLabel("Ρόλος του ΚΤΙΡΙΑ").selectOption("ignore"), "περίγραμμα κτιρίου όχι");
  await step(() => page.getByLabel("Παρεμβολή").selectOption("idw"), "(IDW)");
  await step(() => page.getByRole("button", { name: "✕ Αφαίρεση" }).click(), "Τοπογραφικό (προαιρετικό)");
  // The page shows only a part of the survey, so the whole stored site is compared with the one
  // saved before the three changes.
  expect((await saved()).site).toEqual(site);
});
