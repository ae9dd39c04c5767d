/*
 * Runs boxes through the grip and drag geometry and compares the results with fixed numbers. The
 * two fixtures share their middle and size and differ by a quarter turn, so mixing up plan axes
 * and object axes would show.
 */
import { describe, expect, it } from "vitest";
import type { Point } from "../../shared/geometry/vector";
import { draggedBox, footprint, type Grip, gripsOf, type ObjectBox } from "./objectEdit";

const BOX: ObjectBox = { position: [1, 1], size: { w: 2, d: 1, h: 0.8 }, rotationDeg: 0 };
const TURNED = { ...BOX, rotationDeg: 90 };

it("names corners and grips along the object's own axes", () => {
  expect(footprint(TURNED)).toEqual([closeTo(1.5, 0), closeTo(1.5, 2), closeTo(0.5, 2), closeTo(0.5, 0)]);
  expect(gripsOf(TURNED, 0.3).map(({ grip, point }) => [grip, point])).toEqual([
    ["w+", closeTo(1, 2)],
    ["w-", closeTo(1, 0)],
    ["d+", closeTo(0.5, 1)],
    ["d-", closeTo(1.5, 1)],
    ["turn", closeTo(0.2, 1)],
  ]);
});

/**
 * Called from inside a test body, so it may stand below its first use. Nine digits absorb that the
 * computed cosine of 90° isn't exactly 0.
 */
const closeTo = (x: number, y: number) => [expect.closeTo(x, 9), expect.closeTo(y, 9)];

describe("a drag", () => {
  it("moves by whole centimetres", () => {
    expect(draggedBox(BOX, "move", [3, 3], [3.123, 2.544], true)).toEqual({ ...BOX, position: [1.12, 0.54] });
  });

  // The knob points north at 0°, so east gives 0 - 90 = -90, wrapped to 270. Freely, 89.98° gives
  // 359.98, which rounds to 360 and has to come out as 0.
  it.each<[string, Point, boolean, number]>([
    ["east", [5, 1], false, 270],
    ["north", [1, 9], false, 0],
    ["7° north of east", polar(7), false, 270],
    ["7° north of east, freely", polar(7), true, 277],
    ["a hair east of north, freely", polar(89.98), true, 0],
  ])("turns the knob to the pointer in the %s", (_, to, free, angle) => {
    expect(draggedBox(BOX, "turn", [0, 0], to, free)).toEqual({ ...BOX, rotationDeg: angle });
  });

  // For "w+" the left side stays at x = 0: a reach of 1.13 rounds to 23 steps of 0.05, so 1.15,
  // and its middle 0.575 to 0.58.
  it.each<[Grip, Point, boolean, Partial<ObjectBox["size"]>, Point]>([
    ["w+", [1.12, 5], false, { w: 1.1 }, [0.55, 1]],
    ["w+", [1.13, 5], false, { w: 1.15 }, [0.58, 1]],
    ["w+", [1.14, 5], true, { w: 1.14 }, [0.57, 1]],
    ["w+", [0.03, 1], true, { w: 0.05 }, [0.03, 1]],
    ["w+", [-4, 1], false, { w: 0.05 }, [0.03, 1]],
    ["d-", [7, -0.5], false, { d: 2 }, [1, 0.5]],
  ])("at %s to %s stretches that side only", (grip, to, free, size, position) => {
    expect(draggedBox(BOX, grip, [0, 0], to, free)).toEqual({ ...BOX, position, size: { ...BOX.size, ...size } });
  });

  it("stretches a turned object along its own width", () => {
    const { size, position } = draggedBox(TURNED, "w+", [0, 0], [9, 3], false);
    expect([size.w, ...position]).toEqual([3, 1, 1.5]);
  });
});

/** Four metres from the middle of the box. */
function polar(degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  return [1 + 4 * Math.cos(angle), 1 + 4 * Math.sin(angle)];
}
