import { describe, expect, it } from "vitest";
import type { PlanSegment } from "../plan/types";
import { buildStair } from "./buildStair";
import { looseStairs } from "./looseStairs";

/** Level lines at these heights. */
const treads = (heights: number[], { x = 0, layer = "0", width = 1 } = {}): PlanSegment[] =>
  heights.map((y, i) => ({ a: [x, y], b: [x + width, y], ids: [i], layer }));
const row = (count: number, step: number, from = 0) => Array.from({ length: count }, (_, i) => from + i * step);
const sizes = (segments: PlanSegment[], inside = true) =>
  looseStairs(segments, () => inside).map((stair) => stair.segments.length);

describe("stairs on layers without a role", () => {
  it.each([
    ["six even treads", treads(row(6, 0.28)), [6]],
    ["four treads", treads(row(4, 0.28)), []],
    ["two flights of four side by side", [...treads(row(4, 0.28)), ...treads(row(4, 0.28), { x: 1.3 })], [8]],
    ["treads over two flights", treads(row(9, 0.28), { width: 2.4 }), [9]],
    ["the shelves of a wide cupboard", treads(row(6, 0.28), { width: 2.4 }), []],
    ["seven treads without the fourth", treads([0, 0.28, 0.56, 1.12, 1.4, 1.68]), []],
    ["treads with a nosing beside each", treads([...row(6, 0.28), ...row(6, 0.28, 0.04)]), [12]],
    ["treads drawn twice", treads([...row(6, 0.28), ...row(6, 0.28)]), [6]],
    ["floor boards 15 cm wide", treads(row(9, 0.15)), []],
    ["boards 9 cm wide", treads(row(30, 0.09)), []],
    ["a hatch", treads(row(6, 0.28), { layer: "HATCH" }), []],
  ])("%s", (_, segments, expected) => {
    expect(sizes(segments)).toEqual(expected);
  });

  it.each([
    [3.5, 0],
    [-1.2, 2.24],
  ])("turn before the wall at %d m, where a line parts their treads", (wall, foot) => {
    const between: PlanSegment = { a: [1.2, 0], b: [1.2, 2.24], ids: [], layer: "" };
    const [stair] = looseStairs(treads(row(9, 0.28), { width: 2.4 }), () => true, [
      between,
      ...treads([wall], { x: -1, width: 5 }),
    ]);
    expect(stair.segments).toContain(between);
    expect(stair.foot?.[1]).toBeCloseTo(foot, 9);
    const options = { rise: 3, riserMax: 0.18, flip: false, foot: stair.foot };
    const landing = buildStair(stair, "ST0-0", 0, 0, options, [])?.steps.at(-1);
    const reach = landing?.polygon.map(([, y]) => Math.abs(y - foot)) ?? [];
    expect(Math.max(...reach)).toBeGreaterThan(3);
  });

  it("are looked for inside the building only", () => {
    expect(sizes(treads(row(6, 0.28)), false)).toEqual([]);
  });
});
