import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import type { PlanSegment } from "../plan/types";
import { otherFaces } from "./otherFaces";

const lines = (...drawn: string[]): PlanSegment[] =>
  drawn.map((ends) => {
    const [a, b] = points(ends);
    return { a, b, ids: [], layer: "" };
  });

it("finds the other face of a wall among steps, counters and the edge of a terrace", () => {
  const walls = lines("0 0, 8 0", "0 0.2, 8 0.2", "0 0, 0 6", "0.2 0.2, 0.2 6", "7.8 0.2, 7.8 6");
  const face = lines("8 0, 8 6");
  const others = lines("7.2 0.2, 7.2 6", "7.6 2, 7.6 3", "8 -9, 8 -3", "3 3, 7 3");
  expect(otherFaces(walls, [...others, ...face])).toEqual(face);
  expect(otherFaces([...walls, ...face], others)).toEqual([]);
});

it("finds the outer face of a wall whose inner one is drawn twice in places", () => {
  const partitions = lines("2 5, 7.8 5", "2 5.2, 7.8 5.2");
  const face = lines("8 0, 8 10");
  expect(otherFaces([...partitions, ...lines("7.8 0.2, 7.8 9.8", "7.81 5.2, 7.81 6.4")], face)).toEqual(face);
});
