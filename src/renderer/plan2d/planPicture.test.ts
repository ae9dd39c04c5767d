/*
 * Compares what `PlanPicture` leaves on a canvas with the same plan painted at once by `drawPlan`.
 * The `show` calls of one `shownPlan` share a picture and a screen, so each builds on what the
 * earlier ones left.
 */
import { expect, it, vi } from "vitest";
import { dxf, line } from "../../shared/dxf/fixtures/drawing";
import { parseDxf } from "../../shared/dxf/parse";
import { drawPlan, type PlanLook } from "./drawPlan";
import { pictureOf } from "./fixtures/canvas";
import { PlanPicture } from "./planPicture";
import { panned, zoomed } from "./view";

const VIEW = { scale: 5, ox: 0, oy: 100, width: 100, height: 100 };
/**
 * One object for all calls: the picture compares looks by identity, and a fresh copy would make it
 * start over.
 */
const LOOK: PlanLook = {
  colorMode: "role",
  roles: new Map([["WALLS", "wall"]]),
  background: "#000000",
  showTexts: false,
};

/** Lines that are cut where two parts meet are smoothed a little otherwise. */
const SEAMS = 0.01;

/** Shows a drawing of so many lines, twice as sharp as the screen counts pixels. */
function shownPlan(lineCount: number) {
  // The ends repeat after 20 lines, so 30,000 lines are 20 different ones painted 1,500 times
  // each: much work, but a simple image.
  const entities = Array.from({ length: lineCount }, (_, i) => line(`${i % 20} 0, ${(i * 7) % 20} 20`, "WALLS"));
  const model = parseDxf(dxf({ entities }), "plan.dxf");
  const picture = new PlanPicture();
  const screen = pictureOf(200, 200);
  screen.ctx.scale(2, 2);
  const show = (view: typeof VIEW, isZooming = false) => {
    const again = vi.fn();
    picture.show(screen.ctx, { model, look: LOOK, view }, { isZooming, again });
    // A call of `again` means that the picture is unfinished and wants another frame.
    return again.mock.calls.length > 0;
  };
  /** The share of the screen that looks otherwise than the plan painted at once. */
  const difference = (view: typeof VIEW) => {
    const anew = pictureOf(200, 200);
    anew.ctx.scale(2, 2);
    drawPlan(anew.ctx, model, view, LOOK);
    const expected = anew.bytes();
    return screen.bytes().filter((value, i) => Math.abs(value - expected[i]) > 16).length / expected.length;
  };
  return { show, difference };
}

// 11.5 is 23 canvas pixels at this sharpness, still a whole number. 300 exceeds the view's width
// of 100, so nothing of the old picture can be reused.
it.each([
  [7, -3],
  [-20, 11.5],
  [300, 0],
])("moves by %d, %d as if it were painted anew", (dx, dy) => {
  const { show, difference } = shownPlan(20);
  show(VIEW);
  show(panned(VIEW, dx, dy));
  expect(difference(panned(VIEW, dx, dy))).toBeLessThan(SEAMS);
});

it("paints a large drawing in several frames although it moves on, and stretches it while it zooms", () => {
  const { show, difference } = shownPlan(30_000);
  const framesFrom = (view: typeof VIEW) => {
    let frames = 1;
    while (show(panned(view, frames, 0))) frames++;
    // `frames` hasn't grown since the last `show`, so this is the view on the screen.
    expect(difference(panned(view, frames, 0))).toBeLessThan(SEAMS);
    return frames;
  };
  expect(framesFrom(VIEW)).toBeGreaterThan(1);
  const near = zoomed(VIEW, 1.3, 50, 50);
  // While zooming, the old picture is stretched and no further frame is asked for, hence false
  // together with a visible difference.
  expect([show(near, true), difference(near) > SEAMS]).toEqual([false, true]);
  expect(framesFrom(near)).toBeGreaterThan(1);
});
