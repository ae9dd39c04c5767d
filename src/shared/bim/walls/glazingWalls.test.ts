import { describe, expect, it } from "vitest";
import { axisOf, symbolOf } from "../fixtures/analysisOf";
import { wallsAcrossSymbols } from "./glazingWalls";

describe("glazing between two walls", () => {
  const returns = [axisOf("0 -2, 0 0", { thickness: 0.25 }), axisOf("2.65 -2, 2.65 0", { thickness: 0.25 })];

  it("gets a wall along the middle of its band", () => {
    const window = symbolOf("window", "0.125 0.05, 2.525 0.05, 0.125 -0.05, 2.525 -0.05, 1 -0.05, 1.5 -0.05");
    const { walls, added } = wallsAcrossSymbols(returns, [window]);
    expect(added).toBe(1);
    const [start, end] = [walls[2].start, walls[2].end].sort((a, b) => a[0] - b[0]);
    expect(start).toEqual([expect.closeTo(0), expect.closeTo(0)]);
    expect(end).toEqual([expect.closeTo(2.65), expect.closeTo(0)]);
    expect(walls[2].thickness).toBe(0.25);
  });

  it.each([
    ["lies on a wall", "0 -1.8, 0 -0.3"],
    ["is too deep", "0.8 0.2, 1.8 0.2, 0.8 -0.2, 1.8 -0.2"],
    ["ends in the open", "0.125 0, 1.5 0"],
    ["is a point", "1 1"],
  ])("gets none when the symbol %s", (_, line) => {
    expect(wallsAcrossSymbols(returns, [symbolOf("window", line)]).added).toBe(0);
  });
});
