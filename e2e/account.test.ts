import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import type { Tirva } from "../src/bridge/tirva";
import { FULL, PIXEL } from "../src/main/ai/fixtures/requests";
import { type BackendStandIn, startBackend } from "../src/main/backend/standIn";
import { type App, startApp } from "./app";

const EMAIL = "maria@grafeio.gr";

let app: App;
let backend: BackendStandIn;
let programs: string;
beforeAll(async () => {
  backend = await startBackend();
  // The program that opens links on a machine without a desktop.
  programs = mkdtempSync(join(tmpdir(), "tirva-programs-"));
  writeFileSync(join(programs, "xdg-open"), `#!/bin/sh\necho "$1" > ${programs}/opened`, { mode: 0o755 });
  app = await startApp({ PATH: `${programs}:${process.env.PATH}` });
});
afterAll(async () => {
  await Promise.all([app?.stop(), backend?.stop()]);
  rmSync(programs, { recursive: true, force: true });
});

it("logs in by code and buys credits", async () => {
  const { page } = app;
  await page.evaluate((base) => window.tirva.account.setApiBase(base), backend.base);
  const early = page.evaluate((email) => window.tirva.account.startLogin(email), EMAIL);
  await expect(early).rejects.toThrow("Αποδεχθείτε πρώτα τους Όρους χρήσης");

  expect(await page.evaluate(() => window.tirva.terms.accept())).toMatchObject({ accepted: true });
  await page.evaluate((email) => window.tirva.account.startLogin(email), EMAIL);
  const login = [EMAIL, backend.codeFor(EMAIL)] as const;
  const status = await page.evaluate((login) => window.tirva.account.verifyLogin(...login), login);
  expect(status).toMatchObject({ connected: true, email: EMAIL });

  const link = await page.evaluate(() => window.tirva.account.buy("tirva.pack50.once"));
  expect(readFileSync(join(programs, "opened"), "utf8").trim()).toBe(link);
  await fetch(link, { method: "POST" });
  expect(await page.evaluate(() => window.tirva.account.credits())).toMatchObject({ balance: 5000 });
  expect(await page.evaluate(() => window.tirva.claude.getSettings())).toMatchObject({ hasKey: true, keyHint: EMAIL });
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
