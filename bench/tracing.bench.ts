import type { App } from "../e2e/app";
import { startViewport } from "../e2e/viewport/start";
import { defaultSceneSetup } from "../src/shared/scene/defaultSetup";
import { params } from "../src/shared/scene/fixtures/house";
import type { Benches } from "./bench";
import { largeHouse } from "./largeHouse";

type Engine = "webgl" | "webgpu";

/** Small, for the processor traces it here. */
const STILLS = {
  webgl: { width: 64, height: 36, samples: 64, bounces: 4, tiles: 1, denoise: false },
  webgpu: { width: 32, height: 18, samples: 16, bounces: 4, tiles: 1, denoise: false },
};

const apps: Promise<App>[] = [];

/** A page that shows a furnished room on this engine, with its path tracer's shaders made. */
async function tracing(engine: Engine) {
  const app = startViewport();
  apps.push(app);
  const { page } = await app;
  await page.evaluate((engine) => window.tirva.claude.setEngine(engine), engine);
  await page.reload();
  await page.waitForFunction(() => "view3d" in window);
  await page.evaluate(async (still) => (await window.view3d.show()).pathTrace(still), STILLS[engine]);
  return page;
}

// WebGL's shaders take most of a minute: the others are timed meanwhile.
const pages = { webgpu: tracing("webgpu"), webgl: tracing("webgl") };

const still = (engine: Engine) => ({
  run: async () => (await pages[engine]).evaluate((still) => window.view3d.handle!.pathTrace(still), STILLS[engine]),
  yardstick: async () => (await pages[engine]).evaluate((still) => window.view3d.plainTrace(still), STILLS[engine]),
  bar: 1.05,
});

const bim = largeHouse();
const house = { bim, setup: defaultSceneSetup(bim, params) };
let shown: Promise<unknown> | null = null;

/** Answers what a frame took by itself. */
async function frame(isPlain: boolean): Promise<number> {
  const page = await pages.webgl;
  shown ??= page.evaluate(async (house) => {
    const { view3d } = window;
    await view3d.show(house);
    await view3d.frames(2);
    await view3d.handle!.whenSettled();
    view3d.handle!.fitAll();
  }, house);
  await shown;
  return page.evaluate((isPlain) => window.view3d.frameWork(isPlain), isPlain);
}

export default {
  "A path-traced still on WebGPU, beside the path tracer's plain loop": still("webgpu"),
  "A path-traced still on WebGL, beside the path tracer's plain loop": still("webgl"),
  "The page's work for a frame while a house of 5 storeys turns": {
    run: () => frame(false),
    // The engine's plain picture of the same scene.
    yardstick: () => frame(true),
    bar: 0.25,
  },
} satisfies Benches;

export const end = async (): Promise<void> => {
  for (const app of apps) await (await app).stop();
};
