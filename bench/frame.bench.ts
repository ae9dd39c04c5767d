import type { App } from "../e2e/app";
import { startViewport } from "../e2e/viewport/start";
import { defaultSceneSetup } from "../src/shared/scene/defaultSetup";
import { params } from "../src/shared/scene/fixtures/house";
import type { Benches } from "./bench";
import { largeHouse } from "./largeHouse";

const bim = largeHouse();
const house = { bim, params, setup: { ...defaultSceneSetup(bim, params), furnitureVolumes: false } };

let app: App | null = null;

/** A page that shows all of a furnished house. */
async function page() {
  if (app) return app.page;
  app = await startViewport();
  await app.page.evaluate(async (house) => {
    const { view3d } = window;
    await view3d.show(house);
    await view3d.frames(2);
    await view3d.handle!.whenSettled();
    view3d.handle!.fitAll();
  }, house);
  return app.page;
}

/** Answers what a frame took by itself. */
const work = async (isPlain: boolean) => (await page()).evaluate((plain) => window.view3d.frameWork(plain), isPlain);
const picture = async (isPlain: boolean) => (await page()).evaluate((plain) => window.view3d.picture(plain), isPlain);

/** Beside the engine's plain picture of the same scene. */
export default {
  "The page's work for a frame while a house of 5 storeys turns": {
    run: () => work(false),
    yardstick: () => work(true),
    bar: 0.25,
  },
  "A frame of that house with all effects, until it is drawn": {
    run: () => picture(false),
    yardstick: () => picture(true),
    // Its materials ask only for the lamps that reach them.
    bar: 0.7,
  },
} satisfies Benches;

export const end = async (): Promise<void> => app?.stop();
