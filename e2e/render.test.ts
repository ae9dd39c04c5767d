/*
 * Checks the two things that the photorealistic step puts out, a walkthrough video and a
 * path-traced picture, by opening the saved files again. The setup leads a one-room drawing
 * through interpretation, building and scene once, and both tests work on that project. Each
 * starts its output, hands the save dialog to a shared helper that returns the proposed file name,
 * and then measures the file: the video by playing it in the page, the picture by its size and
 * brightness.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { createCanvas, type Image, loadImage } from "@napi-rs/canvas";
import { afterAll, beforeAll, expect, it } from "vitest";
import { type App, startApp } from "./app";
import { ROOM_PLAN } from "./roomPlan";

let app: App;
beforeAll(async () => {
  app = await startApp();
  const { page } = app;
  const path = join(app.userData, "σπίτι.dxf");
  writeFileSync(path, ROOM_PLAN);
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
  // The slash is there on purpose: it can't stand in a file name, and the proposals checked below
  // have an underscore in its place.
  await page.getByRole("textbox", { name: "Όνομα έργου" }).fill("Σπίτι/Α");
});
afterAll(() => app?.stop());

/** Saves what the application offers, and answers the name that it proposed. */
async function save(path: string): Promise<string> {
  const name = app.page.getByRole("dialog").getByLabel("Όνομα", { exact: true });
  const proposed = await name.inputValue();
  await app.choosePath(path);
  // Callers read the file straight afterwards, so this waits until the status names its path.
  await app.page.getByRole("status").getByText(path).waitFor();
  return proposed;
}

/** Mean brightness of the middle tenth of the picture, from so far down. */
function lightOf(picture: Image, top: number): number {
  const { width, height } = picture;
  const context = createCanvas(width, height).getContext("2d");
  context.drawImage(picture, 0, 0);
  // For 1280 × 720 and a top of 0.45 this reads 128 × 72 pixels from (576, 324).
  const { data } = context.getImageData(0.45 * width, top * height, 0.1 * width, 0.1 * height);
  // Every fourth value is alpha and would lift the mean, so it is left out of the sum, and only
  // three quarters of the values are divided by.
  return data.reduce((sum, value, i) => (i % 4 === 3 ? sum : sum + value), 0) / (0.75 * data.length);
}

it("films the building as a video that plays, and seeks, in the size that was chosen", async () => {
  const { page } = app;
  const path = join(app.userData, "film.webm");
  await page.getByRole("button", { name: "🎬 Βίντεο περιήγησης" }).click();
  await page.getByLabel("περιστροφή γύρω από το κτίριο").check();
  await page.getByLabel("διάρκεια (s)").fill("0.5");
  await page.getByLabel("Καρέ ανά δευτερόλεπτο").selectOption("24");
  await page.getByRole("button", { name: "🎬 Δημιουργία βίντεο" }).click();
  expect(await save(path)).toBe("Σπίτι_Α-walkthrough.webm");

  // The function runs in the page, where nothing of this module can be reached, so the film goes
  // along as base64 text.
  const played = await page.evaluate(
    async (base64) => {
      const video = document.createElement("video");
      // The listener comes before the source, so the event can't pass unheard; the seek below
      // keeps the same order.
      const loaded = new Promise((resolve) => video.addEventListener("loadeddata", resolve));
      video.src = `data:video/webm;base64,${base64}`;
      await loaded;
      const seeked = new Promise((resolve) => video.addEventListener("seeked", resolve));
      video.currentTime = 0.3;
      await seeked;
      return { size: [video.videoWidth, video.videoHeight], seconds: video.duration, at: video.currentTime };
    },
    readFileSync(path, "base64"),
  );
  expect(played).toMatchObject({ size: [1280, 720], at: 0.3 });
  // Close means within 0.005 s here, less than one frame at 24 a second.
  expect(played.seconds).toBeCloseTo(0.5);
});

it("traces a picture and saves it as a PNG", async () => {
  const { page } = app;
  const path = join(app.userData, "όψη.png");
  await page.getByLabel("Μέγεθος").selectOption("1280 × 720 (γρήγορο)");
  await page.getByLabel("Ποιότητα", { exact: true }).selectOption("Πρόχειρο");
  await page.getByLabel("Δείγματα", { exact: true }).fill("2");
  await page.getByLabel("Ανακλάσεις").fill("2");
  await page.getByRole("button", { name: "● Render (path tracing)" }).click();
  // Zero switches off the time limit of this wait, as tracing may take long on a slow machine.
  await page.getByText("Render ολοκληρώθηκε (2 δείγματα).").waitFor({ timeout: 0 });
  await page.getByRole("button", { name: "💾 PNG" }).click();
  expect(await save(path)).toMatch(/^Σπίτι_Α-.+\.png$/);

  const picture = await loadImage(path);
  expect([picture.width, picture.height]).toEqual([1280, 720]);
  // The house in the middle is neither black nor as bright as the sky over it.
  const [house, sky] = [lightOf(picture, 0.45), lightOf(picture, 0)];
  expect(house).toBeGreaterThan(40);
  // Either of the two may be the brighter one, so only the distance counts.
  expect(Math.abs(house - sky)).toBeGreaterThan(5);
});
