import { expect, it } from "vitest";
import type { PlanCheck } from "../ai/planReading";
import type { Point } from "../geometry/vector";
import type { WeldedPlan, WeldedWall } from "../reading/plan/weldedPlan";
import { firstNumbers, fixStepOf } from "./planCheck";

const wall = (a: Point, b: Point): WeldedWall => ({ a, b, thickness: 0.1, exterior: false, n: 1 });
const planWith = (walls: WeldedWall[], openings = 0, stairs = 0) =>
  ({
    walls,
    openings: Array.from({ length: openings }, (_, i) => ({ kind: "door", a: [i, 0], b: [i + 1, 0], wall: 0 })),
    stairs: Array.from({ length: stairs }, (_, i) => ({
      polygon: [
        [i, 0],
        [i + 1, 0],
        [i + 1, 3],
        [i, 3],
      ],
    })),
  }) as unknown as WeldedPlan;

const NOTHING: PlanCheck = {
  ok: false,
  ...{ removeWalls: [], addWalls: [], removeOpenings: [], addOpenings: [], removeStairs: [], addStairs: [] },
  notes: "",
  model: "",
};

it.each([
  [0, 0, { opening: 101, stair: 201 }],
  [100, 100, { opening: 101, stair: 201 }],
  [101, 3, { opening: 201, stair: 301 }],
  [40, 101, { opening: 101, stair: 301 }],
])("gives each of %i walls and %i openings a number of its own", (walls, openings, first) => {
  const plan = planWith(
    Array.from({ length: walls }, (_, i) => wall([i, 0], [i, 1])),
    openings,
    1,
  );
  expect(firstNumbers(plan)).toEqual(first);
  const step = fixStepOf({ ...NOTHING, removeOpenings: [first.opening], removeStairs: [first.stair, 999] }, plan);
  expect(step?.removeOpenings).toEqual(openings > 0 ? [[0.5, 0]] : []);
  expect(step?.removeStairs).toEqual([[0.5, 1.5]]);
});

it("names the wall that goes, not a place that others lie on, too", () => {
  const step = fixStepOf(
    { ...NOTHING, removeWalls: [2] },
    planWith([wall([0, 0], [8, 0]), wall([3, 0.1], [3.5, 0.1])]),
  );
  expect(step).toMatchObject({ removeWalls: [], struckWalls: [{ a: [3, 0.1], b: [3.5, 0.1] }] });
});

it("changes nothing for numbers that no wall has", () => {
  expect(fixStepOf({ ...NOTHING, removeWalls: [7] }, planWith([wall([0, 0], [1, 0])]))).toBeNull();
});
