import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { dividedBands } from "./dividedBands";

/** The front of a house, from which the other lines are so far away. */
const bandsAt = (...places: number[]) => {
  const lines = ["0 0, 8 0", ...places.map((y) => `3 ${y}, 5 ${y}`)].map((ends) => {
    const [a, b] = points(ends);
    return { a, b, ids: [], layer: "0" };
  });
  return dividedBands(lines).map(({ a }) => a[1]);
};

it.each<[what: string, places: number[], found: number[]]>([
  ["two steps before a door", [-0.3, -0.6], [-0.3, -0.6]],
  ["the band between two pillars", [0.22, 0.44], [0.22, 0.44]],
  ["no window in a thick wall", [0.15, 0.3, 0.45], []],
  ["no pane in the middle of a wall", [0.15, 0.3], []],
  ["no stair", [-0.3, -0.6, -0.9], []],
])("finds %s", (_, places, found) => {
  expect(bandsAt(...places)).toEqual(found);
});
