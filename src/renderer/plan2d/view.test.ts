/*
 * Pins the pixel arithmetic of the plan view with numbers that can be worked out by hand.
 */
import { expect, it } from "vitest";
import { fitView, toPx, toWorld, zoomed } from "./view";

it("puts the box in the middle, upright", () => {
  const view = fitView({ minX: 10, minY: 20, maxX: 20, maxY: 25 }, 248, 148);
  // The default pad of 24 leaves 200 by 100 pixels for a box of 10 by 5, and both sides give 20.
  expect(view.scale).toBe(20);
  expect(toPx(view, [10, 25])).toEqual([24, 24]);
  expect(toPx(view, [20, 20])).toEqual([224, 124]);
});

it("keeps a long thin drawing upright and inside a canvas lower than its margins", () => {
  const box = { minX: 0, minY: 0, maxX: 1000, maxY: 20 };
  // 25 isn't more than twice the pad, so the drawing gets half of it: 12.5 / 20 = 0.625 pixels per
  // unit.
  const view = fitView(box, 1268, 25, 20);
  const [[left, top], [right, bottom]] = [toPx(view, [0, 20]), toPx(view, [1000, 0])];
  expect([left < right, top < bottom, left >= 0, top >= 0, right <= 1268, bottom <= 25]).not.toContain(false);
});

it("zooms about the pointer", () => {
  const view = zoomed({ scale: 2, ox: 30, oy: 90, width: 200, height: 100 }, 1.15, 70, 20);
  expect(view.scale).toBeCloseTo(2.3, 12);
  // Before the zoom, (70 - 30) / 2 = 20 and (90 - 20) / 2 = 35 lay under this pixel.
  const [x, y] = toWorld(view, 70, 20);
  expect([x, y]).toEqual([expect.closeTo(20, 9), expect.closeTo(35, 9)]);
});
