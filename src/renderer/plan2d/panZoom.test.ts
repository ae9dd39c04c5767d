/*
 * Drives a real PanZoom with events on a fake canvas and reads the outcome from the view last
 * handed to `paint`. Browser globals are replaced before the instance is built, since its
 * constructor already uses them. Time stands still except where a test advances it, so a requested
 * frame is painted after 16 milliseconds, while a resize paints at once. The `view`, `clicks` and
 * `resize` variables are shared by the tests and set anew before each.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { PanZoom, type PlanScene, type Spot } from "./panZoom";
import { type PlanView, toPx } from "./view";

/** As much of a canvas as the class touches; its corner lies at (10, 20) of the window. */
class FakeCanvas extends EventTarget {
  width = 0;
  height = 0;
  readonly style = {};
  readonly dataset = {};
  readonly parentElement = {};
  getContext = () => ({ setTransform() {} });
  getBoundingClientRect = () => ({ left: 10, top: 20 });
  setPointerCapture() {}
}

let canvas: FakeCanvas;
let panZoom: PanZoom;
let view: PlanView;
let resize: (width: number, height: number) => void;
const clicks: Spot[] = [];
const scene: PlanScene = {
  bounds: { minX: 0, minY: 0, maxX: 100, maxY: 50 },
  paint: (_, painted) => {
    view = painted;
  },
  click: (spot) => clicks.push(spot),
};

beforeEach(() => {
  // Has to come first: `clearTimeout` is handed over by value below, and the real one couldn't
  // cancel a frame that was requested on the fake clock.
  vi.useFakeTimers();
  vi.stubGlobal("window", Object.assign(globalThis, { devicePixelRatio: 2 }));
  vi.stubGlobal("document", { fonts: new EventTarget() });
  vi.stubGlobal("requestAnimationFrame", (paint: () => void) => setTimeout(paint, 16));
  vi.stubGlobal("cancelAnimationFrame", clearTimeout);
  vi.stubGlobal(
    "ResizeObserver",
    class {
      /**
       * PanZoom creates its observer while it is constructed, so `resize` can be called from then
       * on.
       */
      constructor(tell: (entries: unknown[]) => void) {
        resize = (width, height) => tell([{ contentRect: { width, height } }]);
      }
      observe() {}
      disconnect() {}
    },
  );
  canvas = new FakeCanvas();
  panZoom = new PanZoom(canvas as unknown as HTMLCanvasElement);
  // There is no view yet, so this just stores the scene; the resize after it fits and paints.
  panZoom.show(scene);
  resize(248, 148);
  clicks.length = 0;
});
afterEach(() => {
  // Disposing cancels the frame and the zoom timer, so it needs the stubs and the fake clock still
  // in place.
  panZoom.dispose();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Sends an event at a pixel of the canvas and lets the next frame come. */
function send(type: string, [x, y]: [number, number], more: object = {}): Event {
  // Adding the canvas's corner lets the tests speak in canvas pixels. Without `cancelable`,
  // `defaultPrevented` would stay false whatever the handler does.
  const event = Object.assign(new Event(type, { cancelable: true }), { clientX: x + 10, clientY: y + 20, button: 0 });
  canvas.dispatchEvent(Object.assign(event, more));
  vi.advanceTimersByTime(16);
  return event;
}

describe("a plan on a canvas", () => {
  it("stays fitted when the window changes, until the user has zoomed, moved or clicked it", () => {
    // 24 pixels stay free at each side: (248 - 48) / 100 = 2 pixels per unit. The canvas itself
    // has twice the box's pixels because the ratio is 2.
    expect([view.scale, canvas.width, canvas.height]).toEqual([2, 496, 296]);
    resize(448, 300);
    expect(view).toMatchObject({ scale: 4, ox: 24 });
    send("pointerdown", [24, 124]);
    send("pointerup", [24, 124]);
    resize(448, 250);
    expect(view).toMatchObject({ scale: 4, ox: 24, height: 250 });
    send("keydown", [0, 0], { key: "ArrowLeft" });
    resize(248, 148);
    expect(view).toMatchObject({ scale: 4, ox: 84, width: 248 });
    // Other bounds fit the plan again even after the user has moved it: 200 / 10 = 20. This frame
    // is requested, not painted at once, so the clock has to go on.
    panZoom.show({ ...scene, bounds: { minX: 0, minY: 0, maxX: 10, maxY: 5 } });
    vi.advanceTimersByTime(16);
    expect(view.scale).toBe(20);
  });

  it("zooms about the pointer by a step of the wheel, and the page doesn't scroll", () => {
    // 100 / 40 would be 2.5 steps, but one event counts for one at most: 2 * 1.15 = 2.3.
    const wheel = send("wheel", [24, 24], { deltaY: -100 });
    expect(wheel.defaultPrevented).toBe(true);
    expect(view.scale).toBeCloseTo(2.3, 9);
    expect(toPx(view, [0, 50])).toEqual([expect.closeTo(24, 9), expect.closeTo(24, 9)]);
    send("wheel", [100, 100], { deltaY: 120 });
    expect(view.scale).toBeCloseTo(2, 9);
  });

  it("takes a press that hardly moves for a click, and a longer way for a move of the plan", () => {
    send("pointerdown", [24, 124]);
    send("pointermove", [26, 124]);
    send("pointerup", [26, 124]);
    // The plan has followed the pointer by 2 pixels, and the click is worked out in the moved
    // view, so it still hits [0, 0].
    expect(clicks.map(({ point }) => point)).toEqual([[0, 0]]);
    send("pointerdown", [50, 50]);
    send("pointermove", [53, 50]);
    send("pointerup", [53, 50]);
    expect(clicks).toHaveLength(1);
    expect(view.ox).toBe(24 + 2 + 3);
  });

  it("gives a drag to what was grabbed, but only with the main button", () => {
    const drag = { move: vi.fn(), end: vi.fn() };
    panZoom.show({ ...scene, grab: () => drag });
    for (const button of [0, 2]) {
      send("pointerdown", [50, 50], { button });
      send("pointermove", [60, 50]);
      send("pointerup", [60, 50]);
    }
    // The main button's drag went to `grab`; the other one moved the plan by 10 pixels, from 24 to
    // 34.
    expect([drag.move.mock.calls.length, drag.end.mock.calls.length, view.ox]).toEqual([1, 1, 34]);
    send("pointerdown", [50, 50], { button: 2 });
    send("pointerup", [50, 50]);
    expect(clicks).toEqual([]);
  });

  it("lets go of a drag without effect where the pointer leaves, unless the drag goes on out there", () => {
    const drag = { move: vi.fn(), end: vi.fn(), drop: vi.fn() };
    panZoom.show({ ...scene, grab: () => drag });
    send("pointerdown", [50, 50]);
    send("pointermove", [60, 50]);
    // 260 is beyond the width of 248, so the drag is dropped here. Coming back doesn't resume it,
    // and the release finds nothing to end.
    send("pointermove", [260, 50]);
    send("pointermove", [60, 50]);
    send("pointerup", [60, 50]);
    expect([drag.move, drag.end, drag.drop].map(({ mock }) => mock.calls.length)).toEqual([1, 0, 1]);
    send("pointerdown", [50, 50]);
    panZoom.drop();
    send("pointerup", [50, 50]);
    expect([drag.end, drag.drop].map(({ mock }) => mock.calls.length)).toEqual([0, 2]);
  });

  it("takes no press for a click that has once gone too far, where that is asked", () => {
    const moved = vi.fn();
    panZoom.show({ ...scene, clickRadius: 4, moved });
    const press = (...way: [number, number][]) => {
      send("pointerdown", [50, 50]);
      for (const at of way) send("pointermove", at);
      send("pointerup", way.at(-1) ?? [50, 50]);
    };
    press([54, 50]);
    expect([clicks.length, view.ox, moved.mock.calls.length]).toEqual([1, 24, 0]);
    // The 5 pixels exceed the radius and move the plan; coming back undoes that but doesn't make
    // it a click. `moved` isn't told of the way back, as it ends less than 3 pixels from the
    // press.
    press([55, 50], [50, 50]);
    expect([clicks.length, view.ox, moved.mock.calls.length]).toEqual([1, 24, 1]);
  });

  it("zooms within its limits", () => {
    panZoom.show({ ...scene, scales: [1.5, 3] });
    const turn = (deltaY: number) => {
      for (let i = 0; i < 9; i++) send("wheel", [24, 24], { deltaY });
      return view.scale;
    };
    // The order matters: the second turn starts from 3. Upwards the third step would give 3.04 and
    // is held at 3.
    expect([turn(-100), turn(100)]).toEqual([3, 1.5]);
  });

  it("moves by the keys, unless they belong to a shortcut", () => {
    send("keydown", [0, 0], { key: "+" });
    send("keydown", [0, 0], { key: "ArrowRight" });
    // Zooming about the middle, 124, takes the left edge from 100 to 115 pixels away from it; the
    // arrow then moves the plan 60 to the left.
    expect([view.scale, view.ox]).toEqual([expect.closeTo(2.3, 9), expect.closeTo(124 - 115 - 60, 9)]);
    expect(send("keydown", [0, 0], { key: "0", ctrlKey: true }).defaultPrevented).toBe(false);
    send("keydown", [0, 0], { key: "0" });
    expect(view).toMatchObject({ scale: 2, ox: 24 });
  });
});
