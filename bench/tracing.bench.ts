import type { App } from "../e2e/app";
import { startViewport } from "../e2e/viewport/start";
import type { Benches } from "./bench";

/** On the processor WebGPU takes many times longer for a sample. */
const SIZES = {
  webgl: { width: 160, height: 90, samples: 64 },
  webgpu: { width: 64, height: 36, samples: 16 },
};

let app: Promise<App> | null = null;
let shown = "";

/** The page with the view on this engine; an engine holds until the page is loaded again. */
async function pageOn(engine: "webgl" | "webgpu") {
  app ??= startViewport();
  const { page } = await app;
  if (shown !== engine) {
    await page.evaluate((engine) => window.tirva.claude.setEngine(engine), engine);
    await page.reload();
    await page.waitForFunction(() => "view3d" in window);
    await page.evaluate(async () => void (await window.view3d.show()));
    shown = engine;
  }
  return page;
}

function still(engine: "webgl" | "webgpu") {
  const options = { ...SIZES[engine], bounces: 4, tiles: 1, denoise: false };
  return {
    run: async () => (await pageOn(engine)).evaluate((still) => window.view3d.handle!.pathTrace(still), options),
    yardstick: async () => (await pageOn(engine)).evaluate((still) => window.view3d.plainTrace(still), options),
    bar: 1.05,
  };
}

/** What users wait for longest, beside the path tracers' own loops. */
export default {
  "A path-traced still of a furnished room on WebGL": still("webgl"),
  "A path-traced still of a furnished room on WebGPU": still("webgpu"),
} satisfies Benches;

export const end = async (): Promise<void> => (await app)?.stop();
