import { expect, it } from "vitest";
import type { Point } from "../../geometry/vector";
import { withoutLeaves } from "./leaves";

it("tells a leaf that doesn't quite meet the end of its swing, but no wall that begins beside the hinge", () => {
  const ends: [Point, Point] = [
    [0.9, 0],
    [0.85, 0.3],
  ];
  const swing = { id: 1, layer: "wall", center: [0, 0] as Point, radius: 0.9, mid: [0.88, 0.15] as Point, ends };
  const lineTo = (b: Point, a: Point = [0, 0]) => ({ a, b, ids: [], layer: "wall" });
  const leaf = lineTo([0.87, 0.22]);
  const walls = [lineTo([0.6, 0.7]), lineTo([0.87, 0.32], [0, 0.1])];
  expect(withoutLeaves([leaf, ...walls], [swing])).toEqual(walls);
});
