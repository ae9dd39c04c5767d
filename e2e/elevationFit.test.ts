import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, beforeAll, expect, it } from "vitest";
import { type BackendStandIn, startBackend } from "../src/main/backend/standIn";
import { buildBimFromPlans } from "../src/shared/bim/assembly/buildBim";
import { elevationViews } from "../src/shared/bim/elevations/views";
import { drawnElevation } from "../src/shared/bim/fixtures/drawnElevation";
import { drawnHouse, houseText } from "../src/shared/bim/fixtures/drawnHouse";
import { defaultParams } from "../src/shared/bim/params";
import { type App, startApp } from "./app";
import { signIn } from "./signIn";

let app: App;
let backend: BackendStandIn;
beforeAll(async () => {
  backend = await startBackend();
  app = await startApp();
  await signIn(app, backend);
});
afterAll(() => Promise.all([app?.stop(), backend?.stop()]));

/** Two floors, and the four sides of the same house: 3.5 and 3.2 m high, with all windows 1.1 m above the floor. */
function writeHouse(folder: string): void {
  mkdirSync(folder);
  writeFileSync(join(folder, "Κάτοψη ισογείου.dxf"), houseText());
  writeFileSync(join(folder, "Κάτοψη Α΄ ορόφου.dxf"), houseText());
  const params = { ...defaultParams(), storeys: 2, storeyHeights: [3.5, 3.2], windowSill: 1.1 };
  // The elevations are drawn from a model with the true heights, while the application gets only
  // the drawings.
  const real = buildBimFromPlans([drawnHouse()], params);
  for (const view of elevationViews(real)) {
    // The offset places the drawing away from the origin, so its coordinates can't be taken for
    // heights as they stand.
    const drawing = drawnElevation(real, view, { title: view.label, at: [37.3, 12.1] });
    writeFileSync(join(folder, `${view.label}.dxf`), drawing);
  }
}

it("fits a house to its elevations in two rounds, and lets go of them again", async () => {
  const { page } = app;
  const press = (name: string) => page.getByRole("button", { name, exact: true }).click();
  const folder = join(app.userData, "Σπίτι");
  // Made inside the user data, so it goes when the application stops.
  writeHouse(folder);
  await press("3D κάτοψη από DXF / DWG →");
  await press("Φάκελος με κατόψεις…");
  await app.choosePath(folder);
  await app.asBuilding();
  await press("Αποδοχή ερμηνείας → Παράμετροι");
  await page
    .getByRole("button", { name: /Μοντέλο BIM/ })
    .first()
    .click();

  // Levels, not heights: the storeys become 3.6 - 0 = 3.6 and 6.8 - 3.6 = 3.2 high.
  const storeyLevels = [0, 3.6, 6.8];
  const openings = [{ n: 3, sill: 1.1, head: 2.4 }];
  // As the answer says that it isn't done, a second round follows, which gets the same answer and
  // ends the fit.
  backend.answerTool("submit_elevation_fit", { storeyLevels, openings, done: false, notes: "" });
  await page.getByRole("button", { name: /Προσαρμογή στις όψεις ≈/ }).click();
  // The parent element also holds the details and the button that removes the fit.
  const note = page.getByText("Προσαρμοσμένο στις όψεις").locator("..");
  await note.getByText("(2 γύροι, claude-opus-5-5): 1 ποδιές/ανώφλια").waitFor();
  const asked = backend.requests.filter(({ path }) => path.endsWith("/messages"));
  // Two requests, each with four pictures.
  expect(asked.map(({ body }) => JSON.stringify(body).match(/"type":"image"/g)?.length)).toEqual([4, 4]);

  let saved = 0;
  // Counts the windows whose sill is exactly 1.1, the value given for the one opening in the fit.
  const heights = async () => {
    const { bim } = await app.saveProject(join(app.userData, `${++saved}.tirva.json`));
    const sills = bim?.openings.filter(({ kind }) => kind === "window").map(({ sill }) => sill);
    return { storeys: bim?.storeys.map(({ height }) => height), raised: sills?.filter((sill) => sill === 1.1).length };
  };
  // A rebuild makes the model anew, and the fit has to survive it.
  await press("↻ Επανακατασκευή");
  expect(await heights()).toEqual({ storeys: [3.6, 3.2], raised: 1 });
  await note.getByRole("button", { name: "αφαίρεση" }).click();
  // Exact names heed capitals, so this is another button than the "αφαίρεση" before it.
  await press("Αφαίρεση");
  await note.waitFor({ state: "detached" });
  // Letting go of the fit takes back the sill, but the storey heights stay as fitted.
  expect(await heights()).toEqual({ storeys: [3.6, 3.2], raised: 0 });
});
