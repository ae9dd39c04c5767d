import { writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, it } from "vitest";
import { drawnHouse } from "../src/shared/bim/fixtures/drawnHouse";
import { emptyProject } from "../src/shared/project/projectRecord";
import { type App, startApp } from "./app";

let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(() => app?.stop());

it("keeps nothing of a project once another one is open", async () => {
  const { page } = app;
  const { dxf, interp: interpretation } = drawnHouse();
  const floor = { id: "f1", name: "Ισόγειο", dxf, interpretation, offset: [0, 0], rotationDeg: 0 };
  for (const name of ["πρώτο", "δεύτερο"]) {
    const path = join(app.userData, `${name}.tirva.json`);
    writeFileSync(path, JSON.stringify({ ...emptyProject(), name, floors: [floor] }));
    await page.getByRole("button", { name: "Άνοιγμα έργου" }).click();
    await app.choosePath(path);
    await page.getByText(`Φορτώθηκε: ${name}`).waitFor();
    await page.getByRole("heading", { name: /Ερμηνεία/ }).waitFor();
  }
  // The last one may still be on its way to the disk.
  await expect.poll(() => countInterpretations(page), { timeout: 30_000, interval: 500 }).toBe(1);
});

/** Those that are alive in the page, whoever holds them. */
async function countInterpretations(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  const { result: prototype } = await session.send("Runtime.evaluate", { expression: "Object.prototype" });
  const { objects } = await session.send("Runtime.queryObjects", { prototypeObjectId: prototype.objectId! });
  const { result } = await session.send("Runtime.callFunctionOn", {
    objectId: objects.objectId!,
    functionDeclaration: "function () { return this.filter((one) => Object.hasOwn(one, 'wallThicknessHints')).length }",
    returnByValue: true,
  });
  await session.detach();
  return result.value;
}
