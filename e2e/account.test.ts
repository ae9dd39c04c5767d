import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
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

it("logs in by code, buys credits and logs out", async () => {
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

  await page.evaluate(() => window.tirva.account.logout());
  expect(await page.evaluate(() => window.tirva.account.status())).toMatchObject({ connected: false });
});
