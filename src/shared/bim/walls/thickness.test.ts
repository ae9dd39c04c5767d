/*
 * Checks how wall thicknesses are evened out and how pieces of one wall become a single record.
 * The first group passes walls through regularizeThickness; the second gives mergeWalls and
 * fuseCollinearWalls pairs on either side of their limits for gap, step and thickness.
 */
import { describe, expect, it } from "vitest";
import { axisOf } from "../fixtures/analysisOf";
import { fuseCollinearWalls } from "./fuseWalls";
import { mergeWalls } from "./mergeWalls";
import { regularizeThickness } from "./thickness";

describe("thickness modes", () => {
  it("even out drawing noise, the commonest thickness first", () => {
    const walls = [
      axisOf("0 0, 10 0", { thickness: 0.248 }),
      axisOf("0 5, 10 5", { thickness: 0.252 }),
      axisOf("0 0, 0 5", { thickness: 0.1 }),
    ];
    const result = regularizeThickness(walls);
    // 0.248 and 0.252 have equal lengths, so their mean is 0.25; 20 of the 25 m give the share of
    // 0.8.
    expect(result.modes).toEqual([
      { thickness: 0.25, length: 20, share: 0.8 },
      { thickness: 0.1, length: 5, share: 0.2 },
    ]);
    expect(result.walls.map((wall) => wall.thickness)).toEqual([0.25, 0.25, 0.1]);
    // Identity, not equality: a wall already at its mode's thickness keeps its record.
    expect(result.walls[2]).toBe(walls[2]);
  });

  it("leave walls of other thicknesses alone", () => {
    // 25 mm apart exceeds the tolerance of 15 mm, so each forms its own mode.
    const walls = [axisOf("0 0, 9 0", { thickness: 0.1 }), axisOf("0 0, 0 9", { thickness: 0.125 })];
    expect(regularizeThickness(walls).walls).toEqual(walls);
  });

  it("are none without walls", () => {
    expect(regularizeThickness([])).toEqual({ walls: [], modes: [] });
  });
});

describe("pieces of one wall", () => {
  it.each([
    ["5 cm apart", "2.05 0, 4 0", 0.26, 1],
    ["7 cm apart", "2.07 0, 4 0", 0.25, 2],
    ["of another thickness", "2 0, 4 0", 0.27, 2],
  ])("merge when %s", (_, second, thickness, count) => {
    const merged = mergeWalls([axisOf("0 0, 2 0", { thickness: 0.25 }), axisOf(second, { thickness })]);
    expect(merged).toHaveLength(count);
    // The first wall's thickness stays; it isn't averaged with 0.26.
    expect(merged[0].thickness).toBe(0.25);
  });

  it("fuse over a small step, with the weight of their lengths", () => {
    const long = axisOf("0 0, 2 0", { thickness: 0.25, startExt: 0.1 });
    // Drawn the other way round: its start is the far end.
    const short = axisOf("2.6 0.025, 2 0.025", { thickness: 0.3, startExt: 0.2 });
    const [wall, ...rest] = fuseCollinearWalls([long, short]);
    expect(rest).toEqual([]);
    expect(wall.thickness).toBeCloseTo((0.25 * 2 + 0.3 * 0.6) / 2.6);
    // The 2.5 cm step is shared by length too: 0.6 of 2.6 m moves the axis about 6 mm.
    expect(wall.start[1]).toBeCloseTo((0.025 * 0.6) / 2.6);
    // The short wall's startExt lies at x = 2.6, so it becomes the endExt of the fused wall.
    expect([wall.end[0], wall.startExt, wall.endExt]).toEqual([2.6, 0.1, 0.2]);
  });

  it.each([
    ["two long ones that differ", "3 0.025, 6 0.025", 0.3, 2],
    ["the same wall with 25 cm missing", "3.25 0.01, 6 0.01", 0.255, 1],
    ["the same wall with 35 cm missing", "3.35 0.01, 6 0.01", 0.255, 2],
  ])("%s", (_, second, thickness, count) => {
    const walls = [axisOf("0 0, 3 0", { thickness: 0.25 }), axisOf(second, { thickness })];
    expect(fuseCollinearWalls(walls)).toHaveLength(count);
  });
});
