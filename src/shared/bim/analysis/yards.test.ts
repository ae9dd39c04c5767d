import { expect, it } from "vitest";
import { arc, line, polyline } from "../../dxf/fixtures/drawing";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { analyzePlan } from "./analyzePlan";

/** Two wings of 4 × 8 m and what joins them, with a line from one end to the other, and 4 × 5 m between them. */
const HOUSE = [
  ...outlineOf(["0 0, 12 0.25", "0 0, 0.25 8", "11.75 0, 12 8", "0 7.75, 4 8", "8 7.75, 12 8"]),
  ...outlineOf(["3.75 3, 4 8", "8 3, 8.25 8", "0.25 2.75, 5 3", "5.9 2.75, 11.75 3"]),
  line("4 8, 8 8", "wall"),
];
const windowAt = (x: number, y: number) =>
  polyline(`${x} ${y}, ${x + 0.25} ${y}, ${x + 0.25} ${y + 1}, ${x} ${y + 1}`, "window", { closed: true });
const WINDOWS = [windowAt(3.75, 4), windowAt(3.75, 6), windowAt(8, 5)];
const DOOR = [arc("5 3", 0.9, 0, 90, "door"), line("5 3, 5 3.9", "door")];
const WALLED_UP = outlineOf(["5 2.75, 5.9 3"]);

it.each([
  ["is none where windows look out on it", [...WINDOWS, ...WALLED_UP], 3],
  ["is one where a door leads there, as to a porch", [...WINDOWS, ...DOOR], 4],
])("what a line closes between two wings of a house %s", (_, openings, rooms) => {
  expect(analyzePlan(planOf([...HOUSE, ...openings])).faceSpaces).toHaveLength(rooms);
});
