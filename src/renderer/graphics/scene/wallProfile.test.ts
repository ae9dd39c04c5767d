import type { Shape } from "three";
import { expect, it } from "vitest";
import { wallProfile } from "./wallProfile";

const area = (shapes: Shape[]) => {
  const ringArea = (points: { x: number; y: number }[]) =>
    Math.abs(points.reduce((sum, a, i) => sum + a.x * points.at(i - 1)!.y - a.y * points.at(i - 1)!.x, 0)) / 2;
  return shapes.map((shape) =>
    shape.holes.reduce((sum, hole) => sum - ringArea(hole.getPoints()), ringArea(shape.getPoints())).toFixed(2),
  );
};

// A wall of 5 × 2.5 m.
it.each([
  ["none", [], ["12.50"], 0],
  ["a window", [{ a: 1, b: 2, z0: 0.9, z1: 2.2 }], ["11.20"], 1],
  [
    "windows that overlap",
    [
      { a: 1, b: 2, z0: 0.5, z1: 2 },
      { a: 1.5, b: 2.5, z0: 0.5, z1: 2 },
    ],
    ["10.25"],
    1,
  ],
  ["a door", [{ a: 1, b: 2, z0: 0, z1: 2 }], ["10.50"], 0],
  [
    "doors side by side, open to the top",
    [
      { a: 1, b: 1.9, z0: 0, z1: 9 },
      { a: 1.9000001, b: 3, z0: 0, z1: 9 },
    ],
    ["2.50", "5.00"],
    0,
  ],
  ["an opening across the end", [{ a: 4, b: 7, z0: 1, z1: 9 }], ["11.00"], 0],
])("cuts out %s", (_, cuts, areas, holes) => {
  const shapes = wallProfile(0, 5, 2.5, cuts);
  expect(area(shapes)).toEqual(areas);
  expect(shapes.flatMap((shape) => shape.holes)).toHaveLength(holes);
});
