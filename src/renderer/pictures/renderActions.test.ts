/*
 * Drives single renders, batches, critique renders and sun studies against a fake viewport, a real
 * desk and the opened store. Path traces stay pending in `traces` until a test resolves or rejects
 * them, and timers are fake, so each test decides when a step ends. Results are read from the
 * project's renders, the desk's state and the toast and error that `told` returns. Every test
 * starts with a new desk and a newly opened house.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { defaultParams } from "../../shared/bim/params";
import type { Critique } from "../../shared/project/project";
import { defaultSceneSetup } from "../../shared/scene/defaultSetup";
import { house } from "../../shared/scene/fixtures/house";
import type { SceneSetup } from "../../shared/scene/setup";
import type { PathTraceOptions } from "../graphics/frame/types";
import type { Viewport3DHandle } from "../graphics/view/viewport3DHandle";
import { composeSheet } from "../lib/composeSheet";
import { open } from "../store/fixtures/opened";
import { store } from "../store/store";
import { changeSettings, type Desk, isAtWork, openDesk } from "./desk";
import { applyAdjustments, cancelTrace, renderActiveCamera, renderAllCameras, stopBatch } from "./renderActions";
import { presetSettings, RES } from "./settings";
import { studySun } from "./sunStudy";

// No sheet is drawn: the study test reads the cells, columns and title from the arguments of this
// mock.
vi.mock("../lib/composeSheet", () => ({ composeSheet: vi.fn(async () => "data:sheet") }));

/** The path trace that runs. */
interface Trace {
  /**
   * What the path tracer was given, including the `onProgress` through which a test can report
   * samples.
   */
  options: PathTraceOptions;
  resolve(image: string): void;
  reject(error: Error): void;
}

let desk: Desk;
let traces: Trace[];
/**
 * Each scene setup that `captureWithSetup` was asked to draw, in order.
 */
let setups: SceneSetup[];
let shown: string;
/** A scene that is on its way. */
let loading: Promise<void>;

beforeEach(() => {
  // Renders wait for a timer before they use the view; with fake timers a test moves them on by
  // hand.
  vi.useFakeTimers();
  desk = openDesk();
  traces = [];
  setups = [];
  shown = "";
  loading = Promise.resolve();
  desk.getState().view.current = {
    setCamera({ id }) {
      // Remembered so that a quick capture can put the camera's id in its data URL, which shows
      // whose picture was taken.
      shown = id;
    },
    // Reads `loading` at the time of the call, so a test can put in a pending promise after this
    // setup.
    whenSettled: () => loading,
    captureRealtime: async (width, height) => `data:${shown},${width}x${height}`,
    async captureWithSetup(setup, width, height) {
      setups.push(setup);
      return `data:${width}x${height}`;
    },
    // Stays pending until a test settles the entry that it pushes.
    pathTrace: (options) => new Promise((resolve, reject) => traces.push({ options, resolve, reject })),
    // Rejects the newest trace with the message that stands for a cancelled one. Before any trace
    // has begun it does nothing.
    stop: () => traces.at(-1)?.reject(new Error("Ακυρώθηκε")),
  } as Partial<Viewport3DHandle> as Viewport3DHandle;

  const bim = house();
  open({ name: "Σπίτι", bim, scene: defaultSceneSetup(bim, defaultParams()) });
  // Removes a toast left from before, so `told` starts with nothing in its first place.
  store().toast(null);
});
afterEach(() => vi.useRealTimers());

const scene = () => store().project.scene!;
/**
 * The same filter as in `renderAllCameras`, which leaves out views from the air.
 */
const views = () => scene().cameras.filter(({ type }) => type !== "aerial");
const renders = () => store().project.renders;
const told = () => [store().ui.toast, store().ui.error];
/**
 * As long as the batch waits for a camera to settle, so one call brings a quick batch one camera
 * further.
 */
const goOn = () => vi.advanceTimersByTimeAsync(400);

test("a batch keeps each render as soon as it is done, and ends after the camera at which it is stopped", async () => {
  const [first, second, ...rest] = views();
  // A third camera is needed, or a batch that ends after the second would prove nothing about
  // stopping.
  expect(rest.length).toBeGreaterThan(0);
  const batch = renderAllCameras(desk, "fast");
  await goOn();
  expect(renders()).toMatchObject([{ cameraId: first.id, samples: 1, dataUrl: `data:${first.id},1920x1080` }]);
  expect(desk.getState().batch).toEqual({ position: 2, count: views().length, name: second.name });
  expect(isAtWork(desk.getState())).toBe(true);
  // The next camera makes nothing out of date.
  expect(store().ui.stale).toEqual({ render: false });
  // The second camera is still settling at this point. It gets its render all the same, and the
  // third is never begun.
  stopBatch(desk);
  await goOn();
  await batch;
  // The newest render comes first in the project.
  expect(renders().map(({ cameraId }) => cameraId)).toEqual([second.id, first.id]);
  // An id ends with the camera's index in the batch, which keeps two renders of the same
  // millisecond apart.
  expect(renders().map(({ id }) => id.at(-1))).toEqual(["1", "0"]);
  expect(scene().activeCameraId).toBe(second.id);
  expect(desk.getState()).toMatchObject({ batch: null, selectedId: renders()[0].id });
  expect(told()).toEqual([`Batch renders: 2/${views().length}.`, null]);
});

test("a batch of more views than the project keeps says so first, loses none of its own, and goes on the next time", async () => {
  // Thirty views that differ in id and name only, more than the 24 renders that the project is
  // expected to have room for.
  const many = Array.from({ length: 30 }, (_, i) => ({ ...views()[0], id: `v${i}`, name: `Θέα ${i}` }));
  store().setScene({ ...scene(), cameras: many, activeCameraId: "v0" });
  const madeBy = async () => {
    const batch = renderAllCameras(desk, "fast");
    await goOn();
    // Read after the first render, because the closing message later replaces the warning about
    // the room.
    const [first] = told();
    // More rounds than the batch needs; those after its end change nothing.
    for (let i = 0; i < many.length; i++) await goOn();
    await batch;
    return first;
  };
  expect(await madeBy()).toMatch(/χώρο για 24 από τα 30/);
  expect(renders().map(({ cameraId }) => cameraId)).toEqual(
    many
      .slice(0, 24)
      .map(({ id }) => id)
      .reverse(),
  );
  expect(told()[0]).toMatch(/^Batch renders: 24\/30\. Το έργο δεν χωράει άλλα/);
  // The second run sorts cameras without a render to the front, so v24 to v29 come first and their
  // renders are among those kept.
  await madeBy();
  expect(renders().map(({ cameraId }) => cameraId)).toEqual(expect.arrayContaining(["v24", "v29"]));
});

// Each row tells how the second trace ends and which toast and error follow. The first and the
// last row reject with the same message; only the cancel flag on the desk makes one silent and
// gives the other a toast.
test.each([
  ["given up", () => cancelTrace(desk), [null, null]],
  ["broken off", () => traces[1].reject(new Error("lost")), [null, "lost"]],
  [
    "overtaken by a new scene",
    () => traces[1].reject(new Error("Ακυρώθηκε")),
    ["Η σκηνή άλλαξε και το render σταμάτησε.", null],
  ],
])("a path trace that is %s ends the batch; what was done stays", async (_, end, says) => {
  const batch = renderAllCameras(desk, "pathtrace");
  await goOn();
  traces[0].resolve("data:first");
  await goOn();
  end();
  await batch;
  expect(renders()).toMatchObject([{ dataUrl: "data:first", samples: 400 }]);
  // The second trace was the last to start: an error leaves the loop, so no further camera is
  // tried.
  expect(traces).toHaveLength(2);
  expect(told()).toEqual(says);
  expect(isAtWork(desk.getState())).toBe(false);
});

test("a quick capture has the view to itself, too", async () => {
  const capture = renderActiveCamera(desk, "fast");
  // Checked before anything is awaited: the view has to be taken in the same turn as the call, or
  // a second action could begin.
  expect(isAtWork(desk.getState())).toBe(true);
  // Even a settling time of 0 goes through a timer, so the fake clock has to move.
  await goOn();
  await capture;
  expect(isAtWork(desk.getState())).toBe(false);
});

test("views from the air alone make an empty batch", async () => {
  const aerial = scene().cameras.filter(({ type }) => type === "aerial");
  store().setScene({ ...scene(), cameras: aerial, activeCameraId: aerial[0].id });
  await renderAllCameras(desk, "fast");
  // The loop has no camera to visit, yet the closing message still comes and no error is set.
  expect(told()).toEqual(["Batch renders: 0/0.", null]);
});

test("the render with a critique's changes waits until the view has loaded them", async () => {
  // Replaced by the promise's `resolve` below, so the test chooses when the scene has loaded.
  let loaded = () => {};
  loading = new Promise((resolve) => {
    loaded = resolve;
  });
  const adjustments = { exposure: 0.7 } as NonNullable<Critique["adjustments"]>;
  const render = applyAdjustments(desk, adjustments);
  // Far longer than the 400 ms of settling: what still holds the trace back is `whenSettled`, not
  // the timer.
  await vi.advanceTimersByTimeAsync(5000);
  expect(scene().exposure).toBe(0.7);
  expect(traces).toHaveLength(0);
  loaded();
  await goOn();
  traces[0].options.onProgress?.(12.4, 400);
  // The desk gets the count as it was reported, unrounded.
  expect(desk.getState().trace).toEqual({ samples: 12.4, target: 400 });
  traces[0].resolve("data:better");
  await render;
  expect(renders()).toMatchObject([{ dataUrl: "data:better", cameraId: scene().activeCameraId }]);
  expect(told()).toEqual(["Render ολοκληρώθηκε (400 δείγματα).", null]);
});

test("a render that is given up before the view is ready never starts", async () => {
  const render = applyAdjustments(desk, {});
  // No trace exists that `stop` could reject. The flag on the desk is what counts: `takeRender`
  // looks at it once the view has settled and throws before tracing.
  cancelTrace(desk);
  // Until then nothing else may begin.
  expect(isAtWork(desk.getState())).toBe(true);
  await goOn();
  await render;
  expect(traces).toHaveLength(0);
  expect(store().ui.error).toBeNull();
});

test("a project that was opened meanwhile doesn't get the render of the old one", async () => {
  const render = renderActiveCamera(desk, "pathtrace");
  await goOn();
  // Another project replaces the one that the render remembered at its start, so `keepRender`
  // throws a cancellation instead of adding the picture.
  open({ bim: house() });
  traces[0].resolve("data:old");
  await render;
  expect(renders()).toEqual([]);
});

// Pairs of chosen settings and expected options. With the ultra preset changed to 20 samples and
// no soft sun, the tiles still come from the preset, while samples and sun follow the choice. Zero
// samples and bounces are raised to 1.
test.each([
  [{}, { samples: 400, bounces: 6, sunAngularDeg: 0.53, tiles: 3, filterGlossy: 0.4, width: 1920, height: 1080 }],
  [presetSettings("draft"), { samples: 64, bounces: 3, sunAngularDeg: 0, filterGlossy: 0.5 }],
  [presetSettings("ultra"), { samples: 1500, bounces: 10, sunAngularDeg: 0.53, tiles: 4, filterGlossy: 0.25 }],
  [
    { ...presetSettings("ultra"), samples: 20, softSun: false },
    { samples: 20, sunAngularDeg: 0, tiles: 4 },
  ],
  [{ depthOfField: true, fStop: 2.8 }, { fStop: 2.8 }],
  [
    { samples: 0, bounces: 0 },
    { samples: 1, bounces: 1 },
  ],
])("what is chosen reaches the path tracer: %j", async (chosen, options) => {
  changeSettings(desk, chosen);
  const render = renderActiveCamera(desk, "pathtrace");
  await goOn();
  expect(traces[0].options).toMatchObject({ denoise: true, ...options });
  // `toMatchObject` ignores extra keys, so this checks that `fStop` is absent unless depth of
  // field is on.
  expect("fStop" in traces[0].options).toBe("fStop" in options);
  // The trace would stay pending for ever otherwise, and the next line would never finish.
  cancelTrace(desk);
  await render;
});

// Label, size of one cell and size of the sheet. Cells lie two by two, so 1280 × 720 gives 2560 ×
// 1440; the 4K choice gets these smaller cells, while 1080 × 1350 is used as it is.
test.each([
  ["3840 × 2160 (4K, αργό)", [1280, 720], [2560, 1440]],
  ["1080 × 1350 (κατακόρυφο)", [1080, 1350], [2160, 2700]],
])("a sun study shows four hours of the chosen day: %s", async (label, cell, [width, height]) => {
  // A night scene with another hour and a raised exposure, so the study passes only if it sets its
  // own values for all three.
  store().patchScene({ sun: { dateTime: "2026-03-02T11:11" }, night: true, exposure: 1.6 });
  const before = scene();
  changeSettings(desk, { size: RES.findIndex((size) => size.label === label) });
  await studySun(desk);
  expect(setups.map(({ sun }) => sun.dateTime.slice(-5))).toEqual(["09:00", "12:00", "15:00", "18:00"]);
  expect(setups.every(({ night, exposure }) => !night && exposure < 1.6)).toBe(true);
  const azimuths = setups.map(({ sun }) => sun.azimuthDeg);
  // `toSorted` returns a copy, so this fails unless the sun moves on in one direction from 09:00
  // to 18:00.
  expect(azimuths).toEqual(azimuths.toSorted((a, b) => a - b));

  const [cells, columns, ...rest] = vi.mocked(composeSheet).mock.lastCall!;
  const camera = before.cameras.find(({ id }) => id === before.activeCameraId)!;
  expect([columns, ...rest]).toEqual([2, ...cell, `Ηλιακή μελέτη — Σπίτι — ${camera.name}`]);
  expect(cells[1].label).toMatch(/^2026-03-02 12:00 — ήλιος αζ\. \d+°, ύψος \d+°$/);
  expect(cells[1].dataUrl).toBe(`data:${cell.join("x")}`);
  expect(renders()).toMatchObject([{ width, height, samples: 1, dataUrl: "data:sheet" }]);
  // Compared by identity: the study hands changed setups to the view and leaves the project's
  // scene untouched.
  expect(scene()).toBe(before);
  expect(store().ui).toMatchObject({ busy: null, toast: "Η ηλιακή μελέτη προστέθηκε στα renders." });
});
