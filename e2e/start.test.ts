import { afterAll, beforeAll, expect, it } from "vitest";
import { type App, startApp } from "./app";

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

it("keeps a preference over a restart", async () => {
  const set = await app.page.evaluate(() => window.tirva.prefs.set({ officeName: "Γραφείο Ω" }));
  expect(set.officeName).toBe("Γραφείο Ω");
  await app.restart();
  expect(await app.page.evaluate(() => window.tirva.prefs.get())).toMatchObject({ officeName: "Γραφείο Ω" });
  await app.page.screenshot({ path: "/tmp/shot1.png" });
});
