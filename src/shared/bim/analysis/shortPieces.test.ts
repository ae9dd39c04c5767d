import { describe, expect, it } from "vitest";
import { axisOf } from "../fixtures/analysisOf";
import { withoutGlazing, withoutInnerPieces } from "./shortPieces";

describe("beside a long wall", () => {
  const wall = axisOf("0 0, 6 0", { thickness: 0.3 });
  const gap = { wallIndex: 1, offset: 0.2, width: 0.8, center: [1, 0] as [number, number] };

  it.each([
    ["a piece that it has grown over", "2 0, 3 0", 0.3, 1],
    ["the sill of its last window", "5 -0.14, 6.05 -0.14", 0.1, 1],
    ["a basin before it", "2 0.2, 3 0.2", 0.7, 1],
    ["a thicker wall in which it ends", "5 0.2, 9 0.2", 0.7, 2],
    ["the deep frame of its opening", "0.4 0.2, 1.6 0.2", 0.7, 2],
    ["a wall along its face", "2 0.2, 4 0.2", 0.1, 2],
    ["a thinner wall in which it goes on", "5 0.05, 9 0.05", 0.1, 2],
    ["a wall across", "3 0, 3 4", 0.1, 2],
  ])("%s", (_, axis, thickness, left) => {
    const { walls, gaps } = withoutInnerPieces([axisOf(axis, { thickness }), wall], [gap]);
    expect(walls).toHaveLength(left);
    expect(gaps).toEqual([{ ...gap, wallIndex: left - 1 }]);
  });
});

it("begins a thinner wall where the thicker one ends that covers its first stretch", () => {
  const thick = axisOf("0 0, 6 0", { thickness: 0.3 });
  const { walls } = withoutInnerPieces([thick, axisOf("8 0.1, 5 0.1", { thickness: 0.1 })], []);
  expect(walls).toEqual([thick, axisOf("8 0.1, 6 0.1", { thickness: 0.1 })]);
});

it.each([
  ["a stretch of it", "8 0.12, 10.3 0.12", 0],
  ["a wall that goes on in its line", "9 0, 14 0", 1],
  ["a wall behind it", "3 0.4, 5 0.4", 1],
  ["a partition that ends at it", "5 0, 5 3", 1],
])("tells at a curtain wall %s", (_, axis, left) => {
  const front = axisOf("0 0, 10 0");
  expect(withoutGlazing([axisOf(axis, { thickness: 0.13 })], [], [front]).walls).toHaveLength(left);
});
