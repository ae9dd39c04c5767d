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

it("knows a leaf that lies on another layer than its swing, and the other side of its board", () => {
  const swing = { id: 1, layer: "arcs", center: [0, 0] as Point, radius: 0.9, mid: [0.64, 0.64] as Point };
  const ends: [Point, Point] = [
    [0.9, 0],
    [0, 0.9],
  ];
  const lineAt = (x: number, layer: string) => ({ a: [x, 0] as Point, b: [x, 0.9] as Point, ids: [], layer });
  const face = lineAt(-0.05, "walls");
  expect(withoutLeaves([lineAt(0, "0"), lineAt(0.05, "0"), face], [{ ...swing, ends }])).toEqual([face]);
});
