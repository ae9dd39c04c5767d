import { expect, it } from "vitest";
import { points } from "../fixtures/points";
import { roadsBetween } from "./roads";

const found = (...lines: string[]) =>
  roadsBetween(lines.map(points)).map(({ line, width }) => [width, line[0], line[line.length - 1]]);

it.each([
  ["two kerbs", ["0 0, 50 0", "0 7, 50 7"], [[7, [0, 3.5], [50, 3.5]]]],
  [
    "two kerbs with their pavements",
    ["0 0, 50 0", "0 7, 50 7", "0 -2, 50 -2", "0 9, 50 9"],
    [[7, [0, 3.5], [50, 3.5]]],
  ],
  [
    "a middle line",
    ["0 0, 50 0", "20 3, 20 90"],
    [
      [5, [0, 0], [50, 0]],
      [5, [20, 3], [20, 90]],
    ],
  ],
  [
    "a kerb that a side street cuts",
    ["0 0, 60 0", "0 6, 24 6", "32 6, 60 6"],
    [
      [6, [0, 3], [24, 3]],
      [6, [32, 3], [60, 3]],
    ],
  ],
])("finds the road by %s", (_, lines, roads) => {
  expect(found(...lines)).toEqual(roads);
});
