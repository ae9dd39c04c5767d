import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import type { PlanSegment } from "../plan/types";
import { looseWalls } from "./looseWalls";

const lines = (layer: string, ...drawn: string[]): PlanSegment[] =>
  drawn.map((ends) => {
    const [a, b] = points(ends);
    return { a, b, ids: [], layer };
  });

const partitions = lines("inner", "4 0.25, 4 5.75", "4.1 0.25, 4.1 5.75", "7 0.25, 7 5.75", "7.1 0.25, 7.1 5.75");
const outer = lines("0", "0 0, 10 0", "0.25 0.25, 9.75 0.25", "0 0, 0 6", "0.25 0.25, 0.25 5.75");

it("finds the outer walls at which the partitions end", () => {
  const eaves = lines("0", "-0.6 -0.6, 10.6 -0.6");
  expect(looseWalls(partitions, [...outer, ...eaves])).toEqual(outer);
});

it.each([
  ["a beam from wall to wall", lines("beams", "0.25 3, 4 3", "0.25 3.2, 4 3.2")],
  ["lines of two layers", [...lines("a", "0 0, 10 0"), ...lines("b", "0.25 0.25, 9.75 0.25")]],
  ["what lies on a wall that is known", lines("areas", "4 0, 4 6", "4.1 0, 4.1 6")],
])("leaves %s alone", (_, loose) => {
  expect(looseWalls(partitions, loose)).toEqual([]);
});
