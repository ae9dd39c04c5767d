import type { App } from "../e2e/app";
import { startViewport } from "../e2e/viewport/start";
import type { Benches } from "./bench";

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

export default {
  "A path-traced still on WebGPU, beside the path tracer's plain loop": still("webgpu"),
  "A path-traced still on WebGL, beside the path tracer's plain loop": still("webgl"),
} satisfies Benches;

export const end = async (): Promise<void> => {
  for (const app of apps) await (await app).stop();
};
