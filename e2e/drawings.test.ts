/*
 * Asks the page's own window.tirva interface to read DWG files from a temporary folder, without
 * going through the screens. One file is large and readable, the other is of a version that needs
 * an external converter.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { dwg } from "../src/shared/dwg/fixtures/dwg";
import { line } from "../src/shared/dwg/fixtures/shapes";
import { type App, startApp } from "./app";

const folder = mkdtempSync(join(tmpdir(), "tirva-drawings-"));
let app: App;
beforeAll(async () => {
  app = await startApp();
});
afterAll(async () => {
  await app?.stop();
  rmSync(folder, { recursive: true });
});

it("reads a DWG as DXF text, and answers other requests meanwhile", async () => {
  const path = join(folder, "κάτοψη.DWG");
  // So many lines keep the reading busy long enough for other requests to be made beside it.
  writeFileSync(path, dwg({ entities: Array.from({ length: 20_000 }, (_, i) => line(`${i} 0.5, ${i} 9`)) }));
  const { drawing, answered } = await app.page.evaluate(async (path) => {
    let answered = 0;
    let isRead = false;
    const reading = window.tirva.dxf.readPath(path).finally(() => {
      isRead = true;
    });
    // Each round waits for one answer from the host, until the reading settles. If reading blocked
    // the host, hardly any round would finish and the count would stay low.
    for (; !isRead; answered++) await window.tirva.app.version();
    return { drawing: await reading, answered };
  }, path);
  expect(answered).toBeGreaterThan(50);
  expect(drawing).toMatchObject({
    path,
    name: "κάτοψη.dxf",
    note: "κάτοψη.DWG: DWG AutoCAD 2018: 20.000 οντότητες, 1 layers, 0 blocks (εγγενής ανάγνωση, χωρίς ODA).",
  });
  expect(drawing.text.match(/\nLINE\n/g)).toHaveLength(20_000);
});

it("says what to do with a DWG that only the external converter reads", async () => {
  const path = join(folder, "παλιό.dwg");
  // The version mark alone is enough to be refused.
  writeFileSync(path, "AC1014");
  const message = await app.page.evaluate(
    (path) => window.tirva.dxf.readPath(path).then(String, (error: Error) => error.message),
    path,
  );
  expect(message).toMatch(
    /^DWG R14 \(AC1014\): χωρίς εγγενή ανάγνωση\. Δεν βρέθηκε ο ODA File Converter\. .*CAD σου\.$/,
  );
});
