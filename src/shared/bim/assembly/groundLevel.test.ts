import { expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { pointInPolygon } from "../../geometry/polygon";
import type { Point } from "../../geometry/vector";
import type { PlanAnalysis } from "../analysis/types";
import type { Annotation } from "../annotation";
import { analysisOf, axisOf, flightAt, pathOf, polygonOf } from "../fixtures/analysisOf";
import type { BimModel, Stair } from "../model";
import { noteFoot } from "../noteFoot";
import type { PlacedOpening } from "../openings/placeOpenings";
import { defaultParams } from "../params";
import type { StairCluster } from "../plan/types";
import { assembleModel } from "./assembleModel";

const build = (plan: PlanAnalysis, basements = 0) =>
  assembleModel(Array(1 + basements).fill(plan), { ...defaultParams(), basements });

const doorIn = (wallIndex: number, offset: number): PlacedOpening => ({
  kind: "door",
  wallIndex,
  offset,
  width: 1,
  center: [0, 0],
  sourceIds: [],
});

/** Steps before the front, whose last line lies 0.3 m before the wall. */
const stepsTo = (x: number, count: number) => flightAt(x, -0.4 - (count - 1) * 0.28, count);

/** Treads across a flight before the front that begins `x` metres from the corner. */
function alongWall(x: number, count: number): StairCluster {
  const { segments, ...rest } = flightAt(0, x, count);
  const turned = ([a, b]: Point): Point => [b, -0.2 - a];
  const across = segments.map((segment) => ({ ...segment, a: turned(segment.a), b: turned(segment.b) }));
  return { ...rest, segments: across, points: across.flatMap(({ a, b }) => [a, b]) };
}

const levels = ({ steps }: Stair) => [
  steps[0].elevation,
  steps[steps.length - 1].elevation + steps[steps.length - 1].height,
];

it("lies as many risers below the floor as steps lead down from a door, for all that stands in the garden", () => {
  const plan = analysisOf(
    { axes: [...analysisOf().axes, axisOf("15 0, 15 6")], placed: [doorIn(0, 2), doorIn(0, 6), doorIn(2, 3)] },
    {
      stairs: [stepsTo(2, 5), stepsTo(6, 3)],
      balconyPolys: [polygonOf("10.1 2, 12 2, 12 6, 10.1 6")],
      fencePaths: [pathOf("-5 -5, 20 -5, 20 12")],
      poolPolys: [polygonOf("12 -4, 14 -4, 14 -1, 12 -1")],
      pergolaPolys: [polygonOf("2 10, 5 10, 5 13, 2 13")],
    },
  );
  const model = build(plan);
  expect(model).toMatchObject({ groundLevel: -0.85, bbox3: { min: [-0.1, -0.1, -0.85] } });
  // Both drawn flights, and one before the door at the back.
  expect(model.stairs.map(levels)).toEqual(Array(3).fill([-0.85, expect.closeTo(0)]));
  expect(model.stairs.map(({ steps }) => steps.length)).toEqual([5, 5, 5]);
  expect(model.stairs[2].polygon.every(([, y]) => y > 8)).toBe(true);
  const fences = model.walls.filter(({ kind }) => kind === "fence");
  expect(new Set(fences.map(({ elevation }) => elevation))).toEqual(new Set([-0.85]));
  expect(model.siteElements?.map(({ kind, elevation, height }) => [kind, elevation, elevation + height])).toEqual([
    ["pergola", -0.85, 2.6],
    ["pool", -0.9, expect.anything()],
  ]);
  expect(tops(model)).toEqual(new Set([-0.3, -0.18]));
  const chair = { storey: 0, z: 0 } as Annotation;
  const feet = points("5 4, 11 4, 5 -4").map((position) => noteFoot({ ...chair, position }, model));
  expect(feet).toEqual([0, 0, -0.85]);
});

/** Of the plinth. */
const tops = ({ walls }: BimModel) =>
  new Set(
    walls
      .filter(({ kind }) => kind === "plinth")
      .map(({ elevation, height }) => Number((elevation + height).toFixed(3))),
  );

it.each([
  ["a landing before the door", flightAt(2, -0.4 - 1.2 - 4 * 0.28, 5), 0],
  ["a landing beside the stair, which runs along the wall", alongWall(4, 5), 1],
])("lies below %s", (_, steps, beside) => {
  const model = build(analysisOf({ placed: [doorIn(0, 2)] }, { stairs: [steps] }));
  expect(model.groundLevel).toBe(-0.85);
  const [stair, ...others] = model.stairs;
  expect(others).toEqual([]);
  const landing = stair.steps[4];
  expect(landing.elevation + landing.height).toBeCloseTo(0);
  expect(pointInPolygon([2.5, beside ? -0.5 : -0.2], landing.polygon)).toBe(true);
});

it("is where a stair to the upper floor begins outside the house", () => {
  const plan = analysisOf({ placed: [doorIn(0, 2)] }, { stairs: [stepsTo(2, 5), flightAt(-1.4, 1), flightAt(4, 1)] });
  const [, outside, inside] = assembleModel([plan, plan], defaultParams()).stairs;
  expect([outside, inside].map(levels)).toEqual([
    [-0.85, expect.closeTo(3)],
    [0, expect.closeTo(3)],
  ]);
  const tops = outside.steps.map(({ elevation, height }) => elevation + height);
  expect(Math.max(...tops.slice(1).map((top, k) => top - tops[k]))).toBeLessThan(0.18);
});

it("is carried by a cellar where there is one", () => {
  const plan = analysisOf({ placed: [doorIn(0, 2)] }, { stairs: [stepsTo(2, 5)] });
  expect([...tops(build(plan, 1))]).toEqual([]);
  expect([...tops(build(plan))]).toEqual([-0.3]);
});

it.each([
  ["before a blank wall", stepsTo(7, 4)],
  ["in the garden", flightAt(2, -6, 4)],
])("stays level with the floor where lines lie %s", (_, steps) => {
  const model = build(analysisOf({ placed: [doorIn(0, 2)] }, { stairs: [steps] }));
  expect(model.groundLevel).toBeUndefined();
  expect(tops(model).size).toBe(0);
});
