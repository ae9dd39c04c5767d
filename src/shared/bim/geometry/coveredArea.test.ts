import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { coveredArea } from "./coveredArea";

const polygon = (...rings: string[]) => rings.map(points);
const house = polygon("0 0, 10 0, 10 10, 0 10", "4 4, 4 6, 6 6, 6 4");

it.each([
  ["one with a hole", [house], 96],
  ["wings side by side", [polygon("0 0, 5 0, 5 4, 0 4"), polygon("5 0, 9 0, 9 3, 5 3")], 32],
  ["a lid over the hole", [house, polygon("5 3, 7 3, 7 7, 5 7")], 98],
  ["one twice, drawn the other way round", [house, house.map((ring) => [...ring].reverse())], 96],
  ["slanted ones that cross", [polygon("0 0, 4 4, 0 4"), polygon("0 0, 4 0, 0 4")], 12],
  ["none", [], 0],
])("measures %s", (_, polygons, area) => expect(coveredArea(polygons)).toBeCloseTo(area, 9));
