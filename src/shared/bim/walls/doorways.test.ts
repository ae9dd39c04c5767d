/*
 * Checks on small hand-made plans when a wall that stops short is run across a doorway to the wall
 * beyond, and which gap is recorded there. Most cases vary one pair of walls by width, by signs of
 * a door, or by a third wall.
 */
import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import type { Point } from "../../geometry/vector";
import { axisOf } from "../fixtures/analysisOf";
import type { DoorArc } from "../plan/types";
import { bridgeToWalls } from "./doorways";

/**
 * With `mid` at the hinge the swing has no direction, so only hinge and radius decide.
 */
const swing = (center: Point, radius: number): DoorArc => ({ center, radius, id: 1, mid: center });
describe("doorways between a wall's end and the next wall", () => {
  const nothing = { doorArcs: [], openings: [] };
  /** A wall that stops `width` short of the face of the wall at x = 5. */
  const stopping = (width: number) => [axisOf(`0 0, ${4.9 - width} 0`), axisOf("5 -3, 5 3")];

  it("close with a gap of a door's width", () => {
    const { walls, gaps, added } = bridgeToWalls(stopping(0.9), [], nothing);
    expect(added).toBe(1);
    expect(walls[0].end).toEqual([5, 0]);
    expect(gaps).toEqual([{ wallIndex: 0, offset: 4, width: expect.closeTo(0.9), center: [expect.closeTo(4.45), 0] }]);
  });

  // Above 1 m a sign is needed: at 1.3 m a radius of 1.2 is near enough. At 1.7 m not even a
  // fitting swing helps, as the limit is 1.6.
  it.each([
    [0.4, nothing, 0],
    [1.3, nothing, 0],
    [1.3, { doorArcs: [swing([3.7, 0], 1.2)], openings: [] }, 1],
    [1.3, { doorArcs: [], openings: [points("3.7 0.05, 4.8 0.05")] }, 1],
    [1.7, { doorArcs: [swing([3.7, 0], 1.6)], openings: [] }, 0],
  ])("of %d m", (width, evidence, added) => {
    expect(bridgeToWalls(stopping(width), [], evidence).added).toBe(added);
  });

  it("may lie at the end of a wall beside them, but not in it", () => {
    // The gap's middle is at 4.45, 0: a wall down to y = 0.1 stays clear of it, one down to -1
    // covers it.
    const beside = (end: number) => [...stopping(0.9), axisOf(`4.45 3, 4.45 ${end}`)];
    expect([0.1, -1].map((end) => bridgeToWalls(beside(end), [], nothing).added)).toEqual([1, 0]);
  });

  // The start moves from x = 1 to 0, so offset 2 becomes 3 while the gap itself stays in place.
  it("shift the gaps behind a start that moves", () => {
    const walls = [axisOf("1 0, 8 0"), axisOf("0 -3, 0 3")];
    const known = { wallIndex: 0, offset: 2, width: 1, center: [3.5, 0] as Point };
    const { gaps } = bridgeToWalls(walls, [known], nothing);
    expect(gaps.map((gap) => [gap.offset, gap.width])).toEqual([
      [3, 1],
      [expect.closeTo(0.1), expect.closeTo(0.9)],
    ]);
  });

  it("leave an end that meets a wall, unless the drawing shows a nib beyond it", () => {
    const corner = [...stopping(0.9), axisOf("3.9 -3, 3.9 0")];
    expect(bridgeToWalls(corner, [], nothing).added).toBe(0);
    // Wall up to x = 4.1 leaves 0.8 m to the face at 4.9.
    const inBody = (p: Point) => p[0] < 4.1;
    const { walls, gaps } = bridgeToWalls(corner, [], { ...nothing, inBody });
    expect(walls[0].end).toEqual([5, 0]);
    expect(gaps[0].width).toBeCloseTo(0.8, 1);
  });
});
