import { expect, it } from "vitest";
import { boxInRing } from "./boxInRing";
import type { Point } from "./vector";

/** An L: a wide foot of 10 x 2 and a leg of 2 x 10 at its left end. */
const L: Point[] = [
  [0, 0],
  [10, 0],
  [10, 2],
  [2, 2],
  [2, 10],
  [0, 10],
];

it.each<[string, Point, width: number, height: number, place: Point | null]>([
  ["where it is wanted", [5, 1], 2, 1, [5, 1]],
  ["beside a wall that it would cross", [9.5, 1], 2, 1, [9, 1]],
  ["in the foot, where the leg is too narrow", [1, 4], 4, 1, [2, 1.25]],
  ["in the leg, where the foot is too low", [6, 1], 1, 4, [1.5, 2]],
  ["nowhere", [5, 1], 3, 3, null],
])("finds room for a box: %s", (_, wanted, width, height, place) => {
  const found = boxInRing(L, wanted, width, height);
  if (!place) expect(found).toBeNull();
  else expect(found?.map((value) => Math.round(value * 100) / 100)).toEqual(place);
});
