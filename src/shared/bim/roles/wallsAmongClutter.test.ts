import { expect, it } from "vitest";
import type { Point } from "../../geometry/vector";
import type { PlanSegment } from "../plan/types";
import { wallsAmongClutter } from "./wallsAmongClutter";

const line = (a: Point, b: Point): PlanSegment => ({ a, b, ids: [], layer: "0" });
const wiring = Array.from({ length: 20 }, (_, i) => line([1, 1 + i / 10], [5 + i / 5, 4]));

it("keeps the thin walls of a house of logs, which are short between its windows", () => {
  const log = (from: number, to: number, y: number) => [0, 0.055].map((t) => line([from, y + t], [to, y + t]));
  const facades = [0, 5].flatMap((y) => [log(0, 0.9, y), log(3, 4.8, y), log(7, 8, y)].flat());
  const sides = [0, 0.055, 7.945, 8].map((x) => line([x, 0], [x, 5.055]));
  expect(wallsAmongClutter([...facades, ...sides, ...wiring], new Set(["0"]))).toEqual([...facades, ...sides]);
});

/** The outline of a house, so far within its outer faces. */
const box = (inset: number) => {
  const [from, far, deep] = [inset, 8 - inset, 5 - inset];
  const corners: Point[] = [
    [from, from],
    [far, from],
    [far, deep],
    [from, deep],
  ];
  return corners.map((p, i) => line(p, corners[(i + 1) % 4]));
};

it("takes no shelf before a wall for the face of a thicker one", () => {
  const walls = [...box(0), ...box(0.15), ...[4, 4.1].map((x) => line([x, 0.15], [x, 4.85]))];
  const shelf = line([4.4, 0.15], [4.4, 1.5]);
  expect(wallsAmongClutter([...walls, shelf], new Set(["0"]))).toEqual(walls);
});

it("keeps walls with a footing just inside their faces", () => {
  const walls = [...box(0), ...box(0.15), ...box(0.2)];
  expect(wallsAmongClutter([...walls, ...wiring], new Set(["0"]))).toEqual(walls);
});

it("tells a short wall from furniture by the door that hangs at it", () => {
  const house = [...box(0), ...box(0.15)];
  const short = [3, 3.1].map((x) => line([x, 1.5], [x, 3]));
  const hinge: Point = [3.05, 3.05];
  const swing = {
    center: hinge,
    radius: 0.9,
    id: 1,
    mid: [3.7, 3.7] as Point,
    ends: [
      [3.95, 3.05],
      [3.05, 3.95],
    ] as [Point, Point],
  };
  const drawn = [...house, ...short, ...wiring];
  expect(wallsAmongClutter(drawn, new Set(["0"]), [])).toEqual(house);
  expect(wallsAmongClutter(drawn, new Set(["0"]), [swing])).toEqual([...house, ...short]);
});

it("tells the walls of a classroom from the chairs in it, though these are more and stand in long rows", () => {
  const walls = [...box(0), ...box(0.15)];
  const chairs = [1, 2, 3, 4].flatMap((y) =>
    Array.from({ length: 10 }, (_, i) =>
      [0, 0.1].map((t) => line([1 + 0.6 * i, y + t], [1.4 + 0.6 * i, y + t])),
    ).flat(),
  );
  expect(wallsAmongClutter([...walls, ...chairs, ...wiring], new Set(["0"]))).toEqual(walls);
});
