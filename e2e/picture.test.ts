import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { it } from "vitest";
import { buildBimFromPlans } from "../src/shared/bim/assembly/buildBim";
import { defaultParams } from "../src/shared/bim/params";
import { emptyProject } from "../src/shared/project/projectRecord";
import { applyPreset } from "../src/shared/scene/applyPreset";
import { defaultSceneSetup } from "../src/shared/scene/defaultSetup";
import { STYLE_PRESETS } from "../src/shared/scene/stylePresets";
import { recomputeSun } from "../src/shared/scene/sun";
import { startApp } from "./app";
import { villa } from "./villa";

const picture = process.env.TIRVA_PICTURE;

it.runIf(picture)("takes the picture of the README", { timeout: 300_000 }, async () => {
  // The sun's time is read in the zone of the computer.
  process.env.TZ = "Europe/Athens";
  const app = await startApp();
  const { page } = app;
  await page.setViewportSize({ width: 1400, height: 860 });

  const params = { ...defaultParams(), storeys: 2 };
  params.roof.type = "hip";
  const bim = buildBimFromPlans([villa()], params);
  const scene = recomputeSun(applyPreset(defaultSceneSetup(bim, params), STYLE_PRESETS[1]), params);
  Object.assign(scene.context, { ground: true, trees: true });
  Object.assign(scene.cameras[0], { position: [21, -11, 3.2], target: [6.5, 4.6, 3.4], fov: 42 });
  scene.activeCameraId = scene.cameras[0].id;
  const path = join(app.userData, "house.tirva.json");
  writeFileSync(path, JSON.stringify({ ...emptyProject(), name: "Κατοικία στην Κηφισιά", params, bim, scene }));

  await page.getByRole("button", { name: "Άνοιγμα έργου" }).click();
  await app.choosePath(path);
  await page.getByRole("button", { name: "Σκηνή & υλικά →" }).click();
  await page.getByText("Ετοιμάζεται η προβολή 3D…").waitFor({ state: "hidden", timeout: 120_000 });
  await page.getByRole("button", { name: "Απόκρυψη" }).click();
  // The first frame of the software renderer.
  await page.waitForTimeout(20_000);
  await page.screenshot({ path: picture, timeout: 120_000 });
  await app.stop();
});
