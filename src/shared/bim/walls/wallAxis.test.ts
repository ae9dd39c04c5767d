/*
 * Checks the corners of a wall's solid and the limits by which short walls are kept, turned into
 * piers or dropped.
 */
import { describe, expect, it } from "vitest";
import { splitShortWalls, type WallAxis, wallPolygon } from "./wallAxis";

const wall = (length: number, thickness: number): WallAxis => ({
  start: [0, 0],
  end: [length, 0],
  thickness,
  ids: [],
  partition: false,
  startExt: 0,
  endExt: 0,
});

it("draws a wall's solid with its corner fill", () => {
  expect(wallPolygon({ ...wall(4, 0.2), startExt: 0.1 })).toEqual([
    [-0.1, -0.1],
    [4, -0.1],
    [4, 0.1],
    [-0.1, 0.1],
  ]);
});

describe("short walls", () => {
  // At 0.7 thick, 0.5 is long enough for a pier but exceeds the 0.6 limit; 0.36 is exactly 1.2
  // times 0.3.
  it.each([
    [0.3, 0.3, "pier"],
    [0.1, 0.3, "dropped"],
    [0.5, 0.7, "dropped"],
    [0.9, 0.8, "wall"],
    [0.36, 0.3, "wall"],
  ])("%d m long and %d m thick: %s", (length, thickness, expected) => {
    const { walls, piers } = splitShortWalls([wall(length, thickness)]);
    expect(walls.length ? "wall" : piers.length ? "pier" : "dropped").toBe(expected);
  });
});
