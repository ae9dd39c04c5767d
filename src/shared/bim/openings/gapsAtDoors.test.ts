import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { axisOf } from "../fixtures/analysisOf";
import { gapsAtDoors } from "./gapsAtDoors";

const doorAlong = (line: string) => {
  const [a, b] = points(line);
  return { a, b, arcs: [] };
};

it.each<[gap: string, doors: string[], stretches: string[]]>([
  ["two doors, back to back", ["1 0, 1.9 0", "3 0.1, 2.1 0.1"], ["1.0–1.9", "2.1–3.0"]],
  ["a door beside a wall that wasn't read", ["1.1 0, 2 0"], ["1.1–2.0"]],
  ["a door in its frame", ["1.1 0, 2.9 0"], ["1.0–3.0"]],
  ["a door of the wall across", ["1 0, 1 0.9"], ["1.0–3.0"]],
])("a gap is as wide as what hangs in it: %s", (_, doors, stretches) => {
  const gap = { wallIndex: 0, offset: 1, width: 2, center: points("2 0")[0] };
  const found = gapsAtDoors([gap], [axisOf("0 0, 5 0")], doors.map(doorAlong));
  expect(found.map(({ offset, width }) => `${offset.toFixed(1)}–${(offset + width).toFixed(1)}`)).toEqual(stretches);
});
