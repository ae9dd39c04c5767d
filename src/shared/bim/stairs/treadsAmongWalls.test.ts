import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import type { PlanSegment } from "../plan/types";
import { splitTreads } from "./treadsAmongWalls";

const lines = (...drawn: string[]): PlanSegment[] =>
  drawn.map((ends) => {
    const [a, b] = points(ends);
    return { a, b, ids: [], layer: "" };
  });

it("takes a flight whole that is broken off behind its third tread, and leaves the walls round it", () => {
  const walls = lines("0 0, 0 4", "1.2 0, 1.2 4", "0 4, 1.2 4", "-1 -0.1, 3 -0.1");
  const whole = [0.5, 0.78, 1.06, 1.9, 2.18, 2.46, 2.74].map((y) => `0 ${y}, 1.2 ${y}`);
  const broken = ["0 1.34, 0.5 1.34", "0.8 1.62, 1.2 1.62", "0 1.2, 1.2 1.6", "0 1.35, 1.2 1.75"];
  expect(splitTreads([...walls, ...lines(...whole, ...broken)]).others).toEqual(walls);
});

it("takes the way that one walks with its flight, also beyond the last tread, but no wall beside it", () => {
  const flight = [0, 0.25, 0.5, 0.75, 1, 1.25].map((y) => `0 ${y}, 1.2 ${y}`);
  const wall = lines("1.2 0, 1.2 1.8");
  expect(splitTreads([...lines(...flight, "0.6 0, 0.6 1.8"), ...wall]).others).toEqual(wall);
});

it("takes the steps across both flights, though the lower one is dashed, but no wall behind a flight", () => {
  const flight = [0, 0.25, 0.5, 0.75, 1, 1.25].map((y) => `0 ${y}, 1.2 ${y}`);
  const across = (depth: number) => lines(...[1.5, 1.5 + depth].map((y) => `0 ${y}, 2.5 ${y}`));
  const othersWith = (depth: number) => splitTreads([...lines(...flight), ...across(depth)]).others;
  expect([othersWith(0.25), othersWith(0.2)]).toEqual([[], across(0.2)]);
});
