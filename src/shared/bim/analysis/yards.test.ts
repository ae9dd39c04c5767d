import { expect, it } from "vitest";
import { arc, line, polyline, text } from "../../dxf/fixtures/drawing";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { analyzePlan } from "./analyzePlan";

/** Two wings of 4 × 8 m, what joins them, and 4 × 5 m between them. */
const HOUSE = ["0 0, 12 0.25", "0 0, 0.25 8", "11.75 0, 12 8", "0 7.75, 4 8", "8 7.75, 12 8"];
const WINGS = [...HOUSE, "3.75 3, 4 8", "8 3, 8.25 8", "0.25 2.75, 5 3", "5.9 2.75, 11.75 3"];
const LINE = [line("4 8, 8 8", "wall")];
const WALLED_UP = "5 2.75, 5.9 3";
const windowAt = (x: number, y: number) =>
  polyline(`${x} ${y}, ${x + 0.25} ${y}, ${x + 0.25} ${y + 1}, ${x} ${y + 1}`, "window", { closed: true });
const WINDOWS = [windowAt(3.75, 4), windowAt(3.75, 6), windowAt(8, 5)];
const DOOR = [arc("5 3", 0.9, 0, 90, "door"), line("5 3, 5 3.9", "door")];

it.each<[what: string, walls: string[], others: string[], rooms: number]>([
  ["a yard where windows look out on it", [...WINGS, WALLED_UP], LINE, 3],
  ["a light well where a wall closes it", [...WINGS, WALLED_UP, "4 7.75, 8 8"], [], 3],
  ["a porch where a door leads there", WINGS, [...LINE, ...DOOR], 4],
  ["a garden where it is called so", WINGS, [...LINE, ...DOOR, text("ΚΗΠΟΣ", "5.5 5", "text", 0.2)], 3],
])("what lies between two wings of a house is %s", (_, walls, others, rooms) => {
  expect(analyzePlan(planOf([...outlineOf(walls), ...WINDOWS, ...others])).faceSpaces).toHaveLength(rooms);
});
