import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import type { Point } from "../../geometry/vector";
import { axisOf, symbolOf } from "../fixtures/analysisOf";
import { columnJoins } from "./columnJoins";
import { joinWalls } from "./joinWalls";
import { stepJoins } from "./stepJoins";
import { wallComponents } from "./wallComponents";

const exterior = (axis: string) => axisOf(axis, { thickness: 0.25 });

describe("corner joins", () => {
  it("run two walls to their corner and fill it", () => {
    const [a, b] = joinWalls([exterior("0 0, 4.9 0"), exterior("5 0.1, 5 4")]);
    expect(a).toEqual({ ...exterior("0 0, 5 0"), end: [expect.closeTo(5), 0], endExt: 0.125 });
    expect(b).toEqual({ ...exterior("5 0, 5 4"), start: [expect.closeTo(5), 0], startExt: 0.125 });
  });

  it("run the stem of a T to the axis of the wall across, which stays", () => {
    const [bar, stem] = joinWalls([exterior("0 0, 5 0"), exterior("2 0.125, 2 3")]);
    expect(bar).toEqual(exterior("0 0, 5 0"));
    expect(stem).toEqual({ ...exterior("2 0, 2 3"), startExt: 0.125 });
  });

  it.each([
    ["nearly in line", "5 0.1, 9 0.45"],
    ["half a metre short", "5.5 0.5, 5.5 4"],
    ["across its middle", "2 -3, 2 3"],
    ["across with a nib behind it", "2 -0.23, 2 3"],
  ])("leave a wall alone that lies %s", (_, other) => {
    const walls = [exterior("0 0, 4.9 0"), exterior(other)];
    expect(joinWalls(walls)).toEqual(walls);
  });

  it("never turn a short wall round", () => {
    const [stub] = joinWalls([axisOf("0.4 0, 0.15 0"), axisOf("0 -3, 0 3", { thickness: 0.4 })]);
    expect(stub.start[0]).toBeGreaterThan(stub.end[0]);
  });
});

describe("step joins", () => {
  const inBody = () => true;
  const step = (aside: number, ahead: number) => [exterior("0 0, 5 0"), exterior(`${5 + ahead} ${aside}, 9 ${aside}`)];

  it("add the return between two walls that end side by side", () => {
    const { walls, added } = stepJoins(step(0.5, 0.3), inBody, []);
    expect(added).toBe(1);
    expect(walls[2].start).toEqual(walls[0].end);
    expect(walls[2].end).toEqual(walls[1].start);
    expect(walls[2].end[1] - walls[2].start[1]).toBeCloseTo(0.5);
  });

  it.each([
    ["10 cm apart", step(0.1, 0.3), inBody],
    ["1.6 m apart", step(1.6, 0.3), inBody],
    ["without wall between them", step(0.5, 0.3), () => false],
    ["1.5 m ahead of each other", step(0.5, 1.5), inBody],
  ])("add none for walls %s", (_, walls, body) => {
    expect(stepJoins(walls, body, []).added).toBe(0);
  });

  it("reach farther along an opening", () => {
    expect(stepJoins(step(0.5, 1.5), inBody, [symbolOf("window", "5.3 0, 6.3 0")]).added).toBe(1);
    expect(stepJoins(step(0.5, 1.5), inBody, [symbolOf("window", "5.3 0, 6 0")]).added).toBe(0);
  });
});

describe("column joins", () => {
  const column = points("4.8 -0.2, 5.2 -0.2, 5.2 0.2, 4.8 0.2");
  const endOf = (across: string, ring: Point[]) => columnJoins([axisOf("0 0, 5 0"), axisOf(across)], [ring])[0].end[0];

  it("run a wall through a column to the next axis, as far as the column and 20 cm reach", () => {
    expect(endOf("5.5 -2, 5.5 2", column)).toBeCloseTo(5.5);
    expect(endOf("5.7 -2, 5.7 2", column)).toBe(5);
  });

  it("take a long rectangle for no column", () => {
    expect(endOf("5.5 -2, 5.5 2", points("4 -0.15, 5.5 -0.15, 5.5 0.15, 4 0.15"))).toBe(5);
  });
});

it("groups walls that hang together, in the order of their first walls", () => {
  const walls = ["0 0, 4 0", "9 9, 9 12", "4.4 0, 4.4 3", "9 12.4, 12 12.4"].map((axis) => axisOf(axis));
  expect(wallComponents(walls, 0.3)).toEqual([
    [0, 2],
    [1, 3],
  ]);
  expect(wallComponents(walls, 0.1)).toHaveLength(4);
});
