import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import type { Tirva } from "../src/bridge/tirva";
import { FULL, PIXEL } from "../src/main/ai/fixtures/requests";
import { type BackendStandIn, startBackend } from "../src/main/backend/standIn";
import { type App, startAsNewcomer } from "./app";

const EMAIL = "maria@grafeio.gr";

let app: App;
let backend: BackendStandIn;
let programs: string;
beforeAll(async () => {
  backend = await startBackend();
  // The program that opens links on a machine without a desktop.
  programs = mkdtempSync(join(tmpdir(), "tirva-programs-"));
  writeFileSync(join(programs, "xdg-open"), `#!/bin/sh\necho "$1" > ${programs}/opened`, { mode: 0o755 });
  app = await startAsNewcomer({ PATH: `${programs}:${process.env.PATH}` });
});
afterAll(async () => {
  await Promise.all([app?.stop(), backend?.stop()]);
  rmSync(programs, { recursive: true, force: true });
});

it("leads a newcomer from the terms over the guide and the login to credits", async () => {
  const { page } = app;
  const dialog = (name: string) => page.getByRole("dialog", { name });
  const gate = dialog("Αποδοχή των όρων χρήσης");
  const guide = dialog("Οδηγός πρώτης χρήσης");
  const settings = dialog("Ρυθμίσεις");

  // Nothing leads past the gate: no key, no menu, no press beside it.
  await gate.waitFor();
  for (let press = 0; press < 4; press++) await page.keyboard.press("Escape");
  await page.keyboard.press("Control+H");
  await page.mouse.click(5, 300);
  const early = page.evaluate((email) => window.tirva.account.startLogin(email), EMAIL);
  await expect(early).rejects.toThrow("Αποδεχθείτε πρώτα τους Όρους χρήσης");
  expect(await page.getByRole("dialog").count()).toBe(1);

  await gate.getByRole("button", { name: "Όρους χρήσης" }).click();
  expect(await page.locator("section[id^=terms-]").count()).toBe(8);
  await page.keyboard.press("Escape");
  await gate.getByLabel("Τους διάβασα και τους αποδέχομαι").check();
  await gate.getByRole("button", { name: "Συνέχεια" }).click();

  await guide.waitFor();
  expect(await settings.count()).toBe(0);
  await page.keyboard.press("ArrowLeft");
  for (let step = 1; step < 12; step++) await page.keyboard.press("ArrowRight");
  await guide.getByText("9 / 9").waitFor();
  await page.keyboard.press("Escape");

  await settings.getByText("Για προχωρημένους").click();
  await settings.getByLabel("Διεύθυνση server").fill(backend.base);
  await settings.getByLabel("email", { exact: true }).fill(EMAIL);
  await page.keyboard.press("Enter");
  const code = settings.getByLabel("κωδικός");
  await code.fill("12 34-5x");
  expect(await settings.getByRole("button", { name: "Σύνδεση" }).isDisabled()).toBe(true);
  await code.fill("000000");
  await page.keyboard.press("Enter");
  await settings.getByRole("alert").getByText("λάθος ή παλιός κωδικός").waitFor();
  await code.fill(backend.codeFor(EMAIL));
  await page.keyboard.press("Enter");

  await settings.getByText("Δεν υπάρχουν διαθέσιμα credits").waitFor();
  await settings.getByRole("button", { name: "Αγορά →" }).first().click();
  const opened = join(programs, "opened");
  await expect.poll(() => existsSync(opened) && readFileSync(opened, "utf8")).toContain("/open/");
  const { headers } = await fetch(readFileSync(opened, "utf8").trim(), { redirect: "manual" });
  const shop = headers.get("location") ?? "";
  expect(shop).toContain("pack50");
  await fetch(shop, { method: "POST" });
  // Whoever comes back from the shop needn't ask for what he bought.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await settings.getByText("Υπόλοιπο 5.000 credits").waitFor();

  await settings.getByLabel("Όνομα γραφείου / μηχανικού").fill("Γραφείο Ω");
  await settings.getByRole("button", { name: "Αποθήκευση" }).click();
  await page.getByRole("contentinfo").getByText("5.000 cr.").waitFor();
});

it("asks the assistant everything that there is to ask, and keeps the login to itself", async () => {
  const { page } = app;
  for (const [channel, request] of Object.entries(FULL)) {
    const operation = channel.replace("claude:", "") as keyof Tirva["claude"];
    const answer = await page.evaluate(
      ([name, question]) => (window.tirva.claude[name] as (request: unknown) => Promise<object>)(question),
      [operation, request] as const,
    );
    expect(Object.keys(answer).length, channel).toBeGreaterThan(1);
  }
  const pictures = await page.evaluate(
    async ([image, product]) => {
      const { image: images, site, refs, claude } = window.tirva;
      const made = await images.generate({ prompt: "A house.", width: 3, height: 2, baseImage: image });
      const map = await site.fetchSatellite({ lat: 37.1, lon: 25.4, zoom: 18 });
      const tests = [await claude.test(), await images.test()];
      return { info: made.info, width: map.width, link: await refs.fetchLink(product), tests };
    },
    [PIXEL, `${backend.origin}/product`] as const,
  );
  expect(pictures).toMatchObject({
    ...{ info: "OpenAI gpt-image-2.6-sunburst · 1536x1024 · medium", width: 1280 },
    link: { title: "Καναπες L'atelier", dataUrl: expect.any(String) },
    tests: [{ ok: true, models: expect.arrayContaining(["claude-sonnet-5-5"]) }, { ok: true }],
  });
  const picked = page.evaluate(() => window.tirva.refs.pickImages());
  await app.choosePath(join(import.meta.dirname, "../docs/tirva.png"));
  expect(await picked).toMatchObject([{ name: "tirva.png" }]);

  const charges = backend.accountOf(EMAIL)?.ledger.filter(({ type }) => type === "charge") ?? [];
  expect(charges).toHaveLength(Object.keys(FULL).length + 3);
  const token = String(backend.requests.at(-1)?.headers.authorization).replace("Bearer ", "");
  const files = readdirSync(app.userData, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  const holders = files.filter((file) => readFileSync(join(file.parentPath, file.name)).includes(token));
  expect([token.length > 20, holders.map(({ name }) => name)]).toEqual([true, []]);
});

it("tests the connection from the menu, and logs out", async () => {
  const { page } = app;
  const testFromMenu = async () => {
    await page.getByRole("menuitem", { name: "Claude" }).click();
    await page.getByRole("menuitem", { name: "Έλεγχος σύνδεσης" }).click();
  };
  await testFromMenu();
  await page.getByText("Σύνδεση ΟΚ (claude-sonnet-5-5) — ΟΚ").waitFor();
  await page.evaluate(() => window.tirva.account.logout());
  expect(await page.evaluate(() => window.tirva.account.status())).toMatchObject({ connected: false });
  await testFromMenu();
  await page.getByText("Δεν υπάρχει σύνδεση με λογαριασμό Trelvix").waitFor();
});

it("asks neither for terms nor for the guide again", async () => {
  await app.restart();
  const { page } = app;
  // Where the system keeps no secrets the login has ended with the application.
  const settings = page.getByRole("dialog", { name: "Ρυθμίσεις" });
  await settings.waitFor();
  expect(await page.getByRole("dialog").count()).toBe(1);
  await expect.poll(() => settings.getByLabel("Όνομα γραφείου / μηχανικού").inputValue()).toBe("Γραφείο Ω");
});
