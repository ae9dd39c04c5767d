import { execFileSync, spawnSync } from "node:child_process";
import { existsSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { afterAll, beforeAll, expect, it } from "vitest";
import { dxf, polyline } from "../src/shared/dxf/fixtures/drawing";
import { type App, startApp } from "./app";

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

const inData = (name: string) => join(app.userData, name);
const autosaved = (): string => JSON.parse(readFileSync(inData("autosave/current.tirva.json"), "utf8")).name;
const rename = (name: string) => app.page.getByRole("textbox", { name: "Όνομα έργου" }).fill(name);

/** By the button of the history, which doesn't wait for a pause in the work. */
async function autosave(): Promise<void> {
  await app.page.keyboard.press("Control+H");
  await app.page.getByRole("button", { name: "Αυτόματη αποθήκευση τώρα" }).click();
  await app.page.keyboard.press("Escape");
}

async function restore(name: string): Promise<void> {
  const offer = app.page.getByRole("region", { name: "Επαναφορά αυτόματης αποθήκευσης" });
  await offer.getByText(name).waitFor();
  await offer.getByRole("button", { name: "Επαναφορά" }).first().click();
  await app.page.getByText(`Επαναφέρθηκε η αυτόματη αποθήκευση: ${name}`).waitFor();
}

it("works on when the drawing it came from is gone", async () => {
  const drawing = inData("Οικία.dxf");
  writeFileSync(drawing, dxf({ units: 6, entities: [polyline("0 0, 9 0, 9 8, 0 8", "A-WALL", { closed: true })] }));
  await app.page.keyboard.press("Control+O");
  await app.choosePath(drawing);
  await app.asBuilding();
  rmSync(drawing);
  await autosave();
  await expect.poll(autosaved).toBe("Οικία");
});

it("brings a page back that has crashed, and offers its work", async () => {
  await app.crashPage();
  await restore("Οικία");
});

it("leaves the work to the application that is open already", async () => {
  const env = { ...process.env, TIRVA_BROWSER: process.env.TIRVA_BROWSER || "chromium", TIRVA_USER_DATA: app.userData };
  const second = spawnSync(process.execPath, ["out/host/index.js"], { env, encoding: "utf8" });
  expect(second).toMatchObject({ status: 0, stdout: "Η Tirva είναι ήδη ανοιχτή.\n" });
});

it("makes its folder anew when somebody takes it away", async () => {
  renameSync(inData("autosave"), inData("elsewhere"));
  await rename("Οικία στο Πήλιο");
  await autosave();
  await expect.poll(() => existsSync(inData("autosave/current.tirva.json")) && autosaved()).toBe("Οικία στο Πήλιο");
});

/** A small disk in place of the folder, which only root of a whole machine may put there. */
const mayMount = process.platform === "linux" && spawnSync("unshare", ["--mount", "true"]).status === 0;

it.skipIf(!mayMount)("keeps what is saved on a full disk, says so, and saves again when there is room", async () => {
  const { page } = app;
  const folder = inData("autosave");
  execFileSync("mount", ["-t", "tmpfs", "-o", "size=8k", "tmpfs", folder]);
  try {
    const file = join(folder, "Οικία.tirva.json");
    for (const path of [file, join(folder, "full")]) writeFileSync(path, "saved");
    const full = /: Ο δίσκος είναι γεμάτος: ελευθέρωσε χώρο και δοκίμασε ξανά \(.*\)\./;
    await autosave();
    await page
      .getByRole("alert")
      .getByText(/^Αυτόματη αποθήκευση/)
      .getByText(full)
      .waitFor();

    await page.keyboard.press("Control+S");
    await page.getByRole("dialog").getByLabel("Όνομα", { exact: true }).fill(file);
    await page.keyboard.press("Enter");
    await page.getByRole("button", { name: "Αντικατάσταση" }).click();
    await page
      .getByRole("alert")
      .getByText(/^Σφάλμα αποθήκευσης/)
      .getByText(full)
      .waitFor();
    expect(readFileSync(file, "utf8")).toBe("saved");

    // Closing the window now would lose the work without a word.
    await rename("Οικία στον Βόλο");
    await page.getByRole("menuitem", { name: "Αρχείο" }).click();
    await page.getByRole("menuitem", { name: "Έξοδος" }).click();
    await page
      .getByRole("alert")
      .getByText(/^Αυτόματη αποθήκευση/)
      .waitFor();
    await pause(1000);
  } finally {
    execFileSync("umount", [folder]);
  }
  await autosave();
  await expect.poll(autosaved).toBe("Οικία στον Βόλο");
});

it("loses nothing that is saved when it ends in the middle of a save", async () => {
  const { page } = app;
  const project = JSON.parse(readFileSync(inData("autosave/current.tirva.json"), "utf8"));
  const render = { id: "R1", cameraId: "", createdAt: "", samples: 1, width: 1, height: 1, dataUrl: "A".repeat(1.5e7) };
  const file = inData("μεγάλο.tirva.json");
  writeFileSync(file, JSON.stringify({ ...project, renders: [render] }));
  await page.keyboard.press("Control+Shift+O");
  await app.choosePath(file);
  await page.getByText("Φορτώθηκε").waitFor();
  await rename("Μισό");
  autosave().catch(() => {});
  while (!readdirSync(inData("autosave")).some((name) => name.endsWith(".tmp"))) await pause(5);
  await app.restart();
  await restore("Οικία στον Βόλο");
});
