import { expect, it } from "vitest";
import { arc, line, polyline } from "../../dxf/fixtures/drawing";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { analyzePlan } from "./analyzePlan";

/** Two rooms of 4 × 4 m that open to the street, with a door between them, and walls round the plot behind them. */
const houseBefore = (depth: number) =>
  outlineOf([
    "0 0, 8 0.2",
    "0 0, 0.2 4",
    "7.8 0, 8 4",
    "3.9 0, 4.1 4",
    "0 3.8, 8 4",
    `0 4, 0.2 ${depth}`,
    `7.8 4, 8 ${depth}`,
    `0 ${depth - 0.2}, 8 ${depth}`,
  ]);
const windowAt = (x: number, y: number) =>
  polyline(`${x} ${y}, ${x + 1} ${y}, ${x + 1} ${y + 0.2}, ${x} ${y + 0.2}`, "window", { closed: true });
const doorAt = (x: number, y: number) => [
  arc(`${x} ${y}`, 0.9, 0, 90, "door"),
  line(`${x} ${y}, ${x} ${y + 0.9}`, "door"),
];
const STREET = [...doorAt(0.6, 0.2), windowAt(2.4, 0), ...doorAt(4.6, 0.2), windowAt(6.4, 0)];
const GARDEN = [windowAt(2.4, 3.8), windowAt(6.4, 3.8)];

it.each([
  ["a light well on which the rooms look", 6, GARDEN, 2],
  ["a garden with a door", 14, [...GARDEN, ...doorAt(0.6, 4)], 2],
  ["a room with a door", 6, [...GARDEN, ...doorAt(0.6, 4)], 3],
  ["a room with a window of its own", 6, [...GARDEN, windowAt(3, 5.8)], 3],
])("tells what walls close behind a house: %s", (_, depth, openings, rooms) => {
  expect(analyzePlan(planOf([...houseBefore(depth), ...STREET, ...openings])).faceSpaces).toHaveLength(rooms);
});
