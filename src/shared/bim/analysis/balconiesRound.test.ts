import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { polygonArea } from "../../geometry/polygon";
import { balconiesRound } from "./balconiesRound";

const HOUSE = points("0 0, 12 0, 12 9, 0 9");

it.each([
  ["round a corner", ["0 5, -1.5 5, -1.5 -1.5, 8 -1.5, 8 0"], [21.75]],
  ["round three sides", ["0 7, -1.5 7, -1.5 -1.5, 13.5 -1.5, 13.5 7, 12 7"], [43.5]],
  ["along the front, from one neighbour to the other", ["0 -1.5, 12 -1.5"], [18]],
  [
    "with the inner line of its parapet",
    ["0 5, -1.5 5, -1.5 -1.5, 8 -1.5, 8 0", "0 4.8, -1.3 4.8, -1.3 -1.3, 7.8 -1.3, 7.8 0"],
    [21.75],
  ],
  ["no line in a room", ["2 2, 5 2"], []],
  ["no line in the garden", ["2 -9, 5 -9"], []],
])("closes a balcony along the house: %s", (_, edges, areas) => {
  const balconies = balconiesRound(
    edges.map((edge) => points(edge)),
    [HOUSE],
  );
  expect(balconies.map((balcony) => Math.abs(polygonArea(balcony.points)))).toEqual(areas);
});
