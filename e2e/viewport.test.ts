import { afterAll, beforeAll, expect, it } from "vitest";
import { openingOf } from "../src/shared/bim/fixtures/bimOf";
import type { App } from "./app";
import { startViewport } from "./viewport/start";

/**
 * The tests share this page and its single view. Props, camera and engine carry over from one test
 * to the next, which is why several of them put things back at their end.
 */
let app: App;
beforeAll(async () => {
  app = await startViewport();
});
afterAll(() => app?.stop());

/**
 * Small enough to trace within a test. It is handed to `evaluate` as an argument, because
 * functions that run in the page can't see the constants of this module.
 */
const STILL = { width: 64, height: 36, samples: 4, bounces: 3, tiles: 1 };
/** The path tracers' shaders are made on the processor here. */
const SHADERS_MS = 180_000;
/**
 * Expected twice: as the message of the interrupted still and as the text of the alert.
 */
const LOST = "Η κάρτα γραφικών διέκοψε τη σχεδίαση. Δοκίμασε ξανά σε λίγο.";

it("builds a scene anew only when it would look different", async () => {
  const seen = await app.page.evaluate(async () => {
    const { view3d } = window;
    const { setup } = view3d.props;
    const { viewport, ...view } = await view3d.show();
    // A rebuild puts a new object into `built`, so comparing identity tells whether one took
    // place.
    const first = viewport!.built;
    await view3d.show({ setup: { ...setup, exposure: 2 } });
    // That nothing happens can't be waited for, so the view gets a fixed time in which a wrong
    // rebuild would show.
    await new Promise((resolve) => setTimeout(resolve, 300));
    const afterExposure = viewport!.built === first;
    await view3d.show({ setup: { ...setup, presetId: "cycladic" } });
    // Another preset does change the look. Without a rebuild this loop would run until the test
    // times out.
    while (viewport!.built === first) await view3d.frames(1);
    return { afterExposure, engine: view.engine, pose: view.cameraPose() };
  });
  expect(seen).toMatchObject({ afterExposure: true, engine: "webgl", pose: { position: [2.5, -4, 1.6] } });
  // The page renders in StrictMode, which in development mounts a component twice; one canvas must
  // remain.
  expect(await app.page.locator("canvas").count()).toBe(1);
});

it("tells a click on the model from a turn of the camera", async () => {
  const { page } = app;
  const hits: string[] = [];
  // Puts a function on the page's `window` that runs here, so picks made in the page land in
  // `hits`.
  await page.exposeFunction("hit", (name: string) => hits.push(name));
  await page.evaluate(async () => {
    const { hit } = window as unknown as { hit(name: string): void };
    await window.view3d.show({ onPick: ({ name }) => hit(name) });
  });
  const canvas = page.locator("canvas");
  // The room is open to the south and the camera looks north, so the click passes through the open
  // side and meets W1, the wall along y = 4.
  await canvas.click({ position: { x: 160, y: 75 } });
  // `canvas.click` counts from the canvas corner but `page.mouse` from the page's, hence the box
  // is added.
  const { x, y } = (await canvas.boundingBox())!;
  await page.mouse.move(x + 160, y + 75);
  await page.mouse.down();
  // Five pixels between press and release make it a turn, which must not add a second hit.
  await page.mouse.move(x + 165, y + 75);
  await page.mouse.up();
  await expect.poll(() => hits).toEqual(["wall:W1:ext"]);
});

it("draws the view from nearer after one turn of the wheel", async () => {
  // Reads the renderer's own frame counter after three display frames. It stands still while the
  // view has nothing new to draw.
  const drawn = () =>
    app.page.evaluate(async () => {
      const { viewport } = window.view3d.handle!;
      await window.view3d.frames(3);
      return viewport!.engine === "webgl" ? viewport!.renderer.info.render.frame : 0;
    });
  await app.page.locator("canvas").hover();
  // What is left of an earlier turn would draw on for a while.
  await app.page.evaluate(() => window.view3d.handle!.viewport!.fitAll());
  let resting = await drawn();
  // Waits until two readings in a row agree. With 40, 43, 45, 45 the loop ends with `resting` at
  // 45, and any later rise is due to the wheel.
  for (let next = await drawn(); next !== resting; next = await drawn()) resting = next;
  await app.page.mouse.wheel(0, -100);
  await expect.poll(drawn, { timeout: 20_000 }).toBeGreaterThan(resting);
  // Puts the camera back, since later tests rely on its first pose.
  await app.page.evaluate(() => window.view3d.handle!.setCamera(window.view3d.props.setup.cameras[0]));
});

it("walks with the keys until the mouse is let go", async () => {
  const { page } = app;
  const pose = () => page.evaluate(() => window.view3d.handle!.cameraPose()!);
  const hint = page.getByText("Πρώτο πρόσωπο");
  // Browsers catch the mouse only after a click.
  await page.locator("canvas").click({ position: { x: 5, y: 5 } });
  await page.evaluate(() => window.view3d.handle!.toggleFirstPerson());
  await hint.waitFor();
  const { position } = await pose();
  await page.keyboard.down("KeyW");
  // The camera looks along +y, so walking forward raises `position[1]`: from −4 it has to pass
  // −3.8.
  await expect.poll(async () => (await pose()).position[1]).toBeGreaterThan(position[1] + 0.2);
  await page.keyboard.up("KeyW");
  // Letting go of the pointer is what ends the walk; no second toggle is called.
  await page.evaluate(() => document.exitPointerLock());
  await hint.waitFor({ state: "detached" });
  const { position: eye, target } = await pose();
  // Afterwards the target to turn around lies 3 from the eye. The second 3 is the number of
  // decimals, so the distance may be off by less than 0.0005.
  expect(Math.hypot(...eye.map((value, axis) => value - target[axis]))).toBeCloseTo(3, 3);
});

it("captures a view with its guidance maps, its sides and the same view in another light", async () => {
  const pictures = await app.page.evaluate(async () => {
    const { handle, look, props } = window.view3d;
    const view = handle!;
    // The maps come as bare base64, unlike the other captures, so `png` adds the prefix that
    // `look` needs.
    const { base, depth, line } = await view.captureMaps(96, 54);
    const dusk = { ...props.setup, exposure: 0.2 };
    // The two captures run one after the other, as the second `await` starts when the first is
    // done.
    const [darker, south] = [await view.captureWithSetup(dusk, 96, 54), await view.captureOrtho("S", 80, 50)];
    const png = (data: string) => look(`data:image/png;base64,${data}`);
    return {
      ...{ base: await png(base), depth: await png(depth), line: await png(line) },
      ...{ darker: await look(darker), south: await look(south) },
    };
  });
  for (const map of ["base", "depth", "line", "darker"] as const) expect(pictures[map].size).toBe("96 × 54");
  // `light` is the mean green value out of 255. With a base of 150, the view at exposure 0.2 has
  // to stay below 105.
  expect(pictures.darker.light).toBeLessThan(0.7 * pictures.base.light);
  expect(pictures.depth.light).toBeGreaterThan(20);
  // Thin lines cover few pixels, so the bound is low; an entirely black map would score 0.
  expect(pictures.line.light).toBeGreaterThan(2);
  expect(pictures.south.size).toBe("80 × 50");
});

it("traces on WebGL, and leaves the view as it was whatever the end", { timeout: SHADERS_MS }, async () => {
  const seen = await app.page.evaluate(async (still) => {
    const { handle, look, frames } = window.view3d;
    const view = handle!;
    const viewport = view.viewport!;
    // Gathers what a still may change for its own use, as one string that can be compared before
    // and after.
    const state = () => {
      const { sun, scene } = viewport.built!;
      return JSON.stringify([viewport.mode, viewport.canvas.width, sun.visible, sun.intensity, scene.children.length]);
    };
    const before = state();
    const realtime = await look(await view.captureRealtime(still.width, still.height));
    let last = "";
    // Keeps the picture as of the latest progress report, to set it against the finished one that
    // `pathTrace` answers.
    const keepLast = () => {
      last = viewport.snapshot();
    };
    const picture = await view.pathTrace({ ...still, samples: 16, sunAngularDeg: 0.53, onProgress: keepLast });
    const [raw, smooth] = [await look(last), await look(picture)];

    // Too many samples to finish within the test, so these stills end by `stop`, by replacement or
    // by `finish`.
    const endless = { ...still, samples: 1e6 };
    // Turns a rejection into its message, and does so at once, so that no promise is left rejected
    // and unhandled while the others run.
    const outcome = (picture: Promise<string>) =>
      picture.then(
        () => "a picture",
        (error: Error) => error.message,
      );
    const atOnce = outcome(view.pathTrace(endless));
    // Comes in the same turn as the start, so it also covers a stop before the first sample.
    view.stop();
    const later = outcome(view.pathTrace(endless));
    await frames(5);
    // Starting this still cancels the one before it. From its second sample on it asks to finish
    // early, which yields a picture and not an error.
    const replaced = outcome(view.pathTrace({ ...endless, onProgress: (samples) => samples >= 2 && view.finish() }));
    const outcomes = [await atOnce, await later, await replaced];
    // Gives the view a few frames to settle before its state is compared.
    await frames(5);
    return { realtime, raw, smooth, outcomes, isRestored: state() === before };
  }, STILL);
  expect(seen.raw.size).toBe("64 × 36");
  expect(Math.abs(seen.raw.light - seen.realtime.light)).toBeLessThan(60);
  // `noise` is the mean difference in green between neighbouring pixels, so the finished picture
  // must be smoother than the last progress shot.
  expect(seen.smooth.noise).toBeLessThan(seen.raw.noise);
  expect(seen.outcomes).toEqual(["Ακυρώθηκε", "Ακυρώθηκε", "a picture"]);
  expect(seen.isRestored).toBe(true);
});

it("films in one size and one scene, whatever comes meanwhile", async () => {
  const seen = await app.page.evaluate(async () => {
    const { view3d } = window;
    const { setup } = view3d.props;
    const view = view3d.handle!;
    const viewport = view.viewport!;
    // Both are kept from before the film: the scene to compare with in each frame, the pose as the
    // base of the three shots.
    const [scene, pose] = [viewport.built, view.cameraPose()!];
    const frames: string[] = [];
    await view.renderSequence([pose, { ...pose, fov: 30 }, { ...pose, fov: 20 }], {
      ...{ width: 32, height: 18, mode: "pathtrace", samples: 1, bounces: 2 },
      async onFrame(image, index) {
        const { width, height } = image as HTMLCanvasElement;
        frames.push(`${width} × ${height}${viewport.built === scene ? "" : ", another scene"}`);
        // The disturbance comes once, after the first frame, so that the other two have to
        // withstand it.
        if (index > 0) return;
        // A narrower page and a night setup: one asks for another canvas size, the other for
        // another scene.
        document.getElementById("root")!.style.width = "300px";
        await view3d.show({ setup: { ...setup, night: true } });
        // The page notices the change when it has drawn it.
        await view3d.frames(3);
        await view.whenSettled();
      },
    });
    // What was held back during the film has to apply after it: the new scene and the width of
    // 300. The field of view must be back at 50, not at the film's last 20.
    return { frames, hasNewScene: viewport.built !== scene, width: viewport.canvas.width, fov: view.cameraPose()?.fov };
  });
  expect(seen).toMatchObject({ frames: Array(3).fill("32 × 18"), hasNewScene: true, width: 300, fov: 50 });
});

it("says so when the graphics card is lost, and goes on when it is back", async () => {
  const { page } = app;
  const outcome = await page.evaluate(async (still) => {
    const view = window.view3d.handle!;
    const { viewport } = view;
    // The `catch` is attached right away, because the still fails while nobody awaits it yet.
    const picture = view
      .pathTrace({ ...still, samples: 1e6, sunAngularDeg: 0.53 })
      .catch((error: Error) => error.message);
    // Lets the still get under way, so that the loss strikes in the middle of it.
    await window.view3d.frames(10);
    if (viewport?.engine === "webgl") viewport.renderer.forceContextLoss();
    return picture;
  }, STILL);
  expect(outcome).toBe(LOST);
  expect(await page.getByRole("alert").textContent()).toBe(LOST);
  await page.evaluate(() => {
    const { viewport } = window.view3d.handle!;
    if (viewport?.engine === "webgl") viewport.renderer.forceContextRestore();
  });
  await page.getByRole("alert").waitFor({ state: "detached" });
  const picture = await page.evaluate(async () => {
    const { handle, look } = window.view3d;
    return look(await handle!.captureRealtime(64, 36));
  });
  expect(picture.light).toBeGreaterThan(5);
});

it("leaves nothing of itself in memory once it is closed, even after such a loss", async () => {
  const { page } = app;
  await page.evaluate(async () => {
    const { view3d } = window;
    // A weak reference lets the test ask after the viewport without keeping it alive.
    const closed = new WeakRef(view3d.handle!.viewport!);
    // React can hold on to the tree it replaced last until it renders again, so the view is closed
    // and opened twice.
    for (let i = 0; i < 2; i++) {
      view3d.hide();
      await view3d.frames(2);
      await view3d.show();
    }
    Object.assign(window, { isGone: () => closed.deref() === undefined });
  });
  const session = await page.context().newCDPSession(page);
  const isGone = async () => {
    // Page script can't force a collection, so the debugging protocol does it.
    await session.send("HeapProfiler.collectGarbage");
    return page.evaluate(() => (window as unknown as { isGone(): boolean }).isGone());
  };
  // Asks repeatedly, in separate calls, because `deref` itself keeps its object alive until the
  // current job ends.
  await expect.poll(isGone, { timeout: 10_000 }).toBe(true);
});

it("goes on with WebGL where WebGPU fails", async () => {
  const { page } = app;
  await page.evaluate(() => window.tirva.claude.setEngine("webgpu"));
  // The engine is chosen afresh after a reload. The page shows no view by itself, which leaves
  // time to patch the adapter before `show`.
  await page.reload();
  await page.waitForFunction(() => "view3d" in window);
  await page.evaluate(() => {
    const { requestDevice } = GPUAdapter.prototype;
    // Fails once and puts the real method back at the first call, so a view that opens later gets
    // its device.
    GPUAdapter.prototype.requestDevice = () => {
      GPUAdapter.prototype.requestDevice = requestDevice;
      return Promise.reject(new Error("no device"));
    };
    void window.view3d.show();
  });
  await page.waitForFunction(() => window.view3d.handle?.engine === "webgl");
  // A canvas that has given out one kind of context can't give another, so going over to WebGL may
  // take a new canvas; the failed one must not stay beside it.
  expect(await page.locator("canvas").count()).toBe(1);
});

it("draws on WebGPU, before a plan's own backdrop, and sides of the building off the screen", async () => {
  const { page } = app;
  const seen = await page.evaluate(async () => {
    const { view3d } = window;
    const { bim } = view3d.props;
    // The view that fell back to WebGL is closed first, so that the next one opens afresh and
    // tries WebGPU again.
    view3d.hide();
    await view3d.frames(2);
    const view = await view3d.show({ bim: { ...bim, plan3d: { wallHeight: 1.2 } } });
    const plan = await view3d.look(await view.captureRealtime(64, 36));
    const south = await view3d.look(await view.captureOrtho("S", 80, 50));
    view3d.hide();
    await view3d.frames(2);
    // `show` merges changes into the earlier props, so the plan would stay for later tests unless
    // the room is given back.
    await view3d.show({ bim });
    return { engine: view.engine, plan, south };
  });
  expect(seen).toMatchObject({
    ...{ engine: "webgpu", plan: { corner: "238, 240, 242" }, south: { size: "80 × 50", corner: "255, 255, 255" } },
  });
  // An empty white sheet would score 255, so the building has to be on it.
  expect(seen.south.light).toBeLessThan(250);
});

it("lights a room on WebGPU as on WebGL, by day and by its lamp", async () => {
  const opening = { ...openingOf("window", 2, 1.2), wallId: "W1", offset: 2 };
  const pairs = await app.page.evaluate(async (opening) => {
    const { view3d } = window;
    const { look } = view3d;
    const { bim, setup } = view3d.props;
    const sunlit = { ...bim, openings: [opening] };
    const day: typeof setup = { ...setup, realtime: { quality: "fast" } };
    const night = { ...day, night: true, interiorLights: { ...setup.interiorLights, enabled: true } };
    // Answers the view once the new setup is in place, so that no capture shows the scene before
    // it.
    const show = async (shown: typeof setup) => {
      const view = await view3d.show({ bim: sunlit, setup: shown });
      // The page notices the change when it has drawn it.
      await view3d.frames(3);
      await view.whenSettled();
      return view;
    };
    const pairs: [number[], number[]][] = [];
    for (const shown of [day, night]) {
      const view = await show(shown);
      // Stands inside the room and looks towards the wall with the window, so that daylight and
      // lamp both count.
      view.setCamera({ ...setup.cameras[0], position: [4.5, 0.3, 1.6], target: [1, 4, 1.2] });
      const own = await look(await view.captureRealtime(64, 36));
      // Pictures of another setup are drawn on WebGL.
      const other = await look(await view.captureWithSetup(shown, 64, 36));
      pairs.push([own.color, other.color]);
    }
    // Restores room, setup and camera, because all three outlive this test.
    const view = await view3d.show({ bim, setup });
    view.setCamera(setup.cameras[0]);
    await view3d.frames(3);
    await view.whenSettled();
    return pairs;
  }, opening);
  for (const [own, other] of pairs) {
    // Compares the mean red, green and blue one by one: 120 against 122 passes, 120 against 123
    // doesn't.
    for (const [i, value] of own.entries()) expect(Math.abs(value - other[i])).toBeLessThan(3);
  }
});

it("traces on WebGPU with the neural denoiser, and ends with its view", { timeout: SHADERS_MS }, async () => {
  const { page } = app;
  const seen = await page.evaluate(async (still) => {
    const { view3d } = window;
    const { look } = view3d;
    const view = await view3d.show();
    const { viewport } = view;
    const realtime = await look(await view.captureRealtime(still.width, still.height));
    const raw = await look(await view.pathTrace({ ...still, denoise: false }));
    const denoised = await look(await view.pathTrace(still));
    // Read after stills of 64 pixels, so 320 shows that the canvas is back at its display size.
    const { width } = viewport!.canvas;
    const unmounted = view.pathTrace({ ...still, samples: 1e6 }).catch((error: Error) => error.message);
    await view3d.frames(5);
    // Closing the view in the middle of a still has to settle its promise, or the `await` below
    // would hang.
    view3d.hide();
    return { engine: view.engine, realtime, raw, denoised, width, unmounted: await unmounted };
  }, STILL);
  expect(seen).toMatchObject({ engine: "webgpu", width: 320, unmounted: "Ακυρώθηκε" });
  expect(Math.abs(seen.raw.light - seen.realtime.light)).toBeLessThan(60);
  // With a raw noise of 10, the denoised picture has to stay below 6.
  expect(seen.denoised.noise).toBeLessThan(0.6 * seen.raw.noise);
  expect(await page.locator("canvas").count()).toBe(0);
});
