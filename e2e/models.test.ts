import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { gridHouse } from "../src/shared/ifc/fixtures/buildings";
import { type App, startApp } from "./app";
import { dropFile } from "./dropFile";

/** A box of 8 × 6 m and 3 m high, in one colour; y is up. */
const OBJ = `mtllib σπίτι.mtl
v 0 0 0
v 8 0 0
v 8 0 -6
v 0 0 -6
v 0 3 0
v 8 3 0
v 8 3 -6
v 0 3 -6
o Volume
usemtl red
f 4 3 2 1
f 5 6 7 8
f 1 2 6 5
f 2 3 7 6
f 3 4 8 7
f 4 1 5 8`;

const folder = mkdtempSync(join(tmpdir(), "tirva-models-"));
let app: App;
beforeAll(async () => {
  app = await startApp();
  writeFileSync(join(folder, "σπίτι.obj"), OBJ);
  writeFileSync(join(folder, "σπίτι.mtl"), "newmtl red\nKd 1 0 0\nmap_Kd wall.jpg");
});
afterAll(async () => {
  await app?.stop();
  rmSync(folder, { recursive: true });
});

const button = (name: string) => app.page.getByRole("button", { name, exact: true });
const showsModel = () => app.page.getByRole("heading", { name: "Μοντέλο BIM" }).waitFor();
const goTo = (stage: RegExp) => app.page.getByRole("button", { name: stage }).first().click();

it("says of a dropped file that is no building what is wrong with it", async () => {
  await dropFile(app.page, "φωτογραφία.ifc", "\ufffdJFIF");
  await app.page.getByText("Σφάλμα εισαγωγής μοντέλου: Το αρχείο δεν περιέχει γεωμετρία (meshes).").waitFor();
});

it("makes a dropped IFC the building, which is saved, undone and done again", async () => {
  await dropFile(app.page, "ΠΟΛΥΚΑΤΟΙΚΙΑ.IFC", gridHouse());
  await showsModel();
  const { bim, source } = await app.saveProject(join(folder, "a.tirva.json"));
  expect([source, bim?.walls.length, bim?.spaces.map(({ name }) => name)]).toEqual([
    "ifc",
    8,
    ["Σαλόνι 0", "Σαλόνι 1"],
  ]);
  await button("↶").click();
  await app.page.getByText("χωρίς αρχείο").waitFor();
  await button("↷").click();
  await app.page.getByText("8 τοίχοι, 2 χώροι").waitFor();
});

it("opens an OBJ with its materials, and reads it again in another unit", async () => {
  await goTo(/Εισαγωγή μοντέλου/);
  await button("Άλλο αρχείο…").click();
  await app.choosePath(join(folder, "σπίτι.obj"));
  await showsModel();
  await goTo(/Εισαγωγή μοντέλου/);
  await app.page.getByText("8.0 × 6.0 × 3.0 m", { exact: true }).waitFor();
  await app.page.getByText("χρώμα #ff0000").waitFor();
  await app.page.getByLabel("Μονάδες αρχείου").selectOption("cm");
  await button("Επανεισαγωγή").click();
  await showsModel();
  await goTo(/Εισαγωγή μοντέλου/);
  await app.page.getByText("0.1 × 0.1 × 0.0 m", { exact: true }).waitFor();
});
