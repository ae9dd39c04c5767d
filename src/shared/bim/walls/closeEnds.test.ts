import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { closingLines } from "./closeEnds";

const closing = (...faces: string[]) =>
  closingLines(
    faces.map((face) => {
      const [a, b] = points(face);
      return { a, b };
    }),
  ).map(({ a, b }) => [a, b].map((p) => p.join(" ")).join(", "));

it.each([
  ["the open end of a wall", ["0 0, 4 0", "0 0.25, 4 0.25"], ["4 0, 4 0.25", "0 0.25, 0 0"]],
  [
    "all layers of an insulated wall at once",
    ["0 0, 4 0", "0 0.06, 4 0.06", "0 0.31, 3.9 0.31"],
    ["4 0, 3.9 0.31", "0 0.31, 0 0"],
  ],
  ["an opening that begins in the corner of a room", ["0 0, 0.25 0", "0.25 5, 0.25 0.25"], ["0.25 0.25, 0.25 0"]],
  ["no stairs", Array.from({ length: 6 }, (_, i) => `0 ${i * 0.28}, 1 ${i * 0.28}`), []],
  ["no opening between two jambs", ["1 0, 1 0.25", "1.9 0, 1.9 0.25"], []],
])("closes %s", (_, faces, expected) => {
  expect(closing(...faces)).toEqual(expected);
});
