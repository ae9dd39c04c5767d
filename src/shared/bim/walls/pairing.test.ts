/*
 * Checks how drawn lines become walls: collinear pieces are joined first, then parallel faces are
 * paired, thinnest pair first, and each pair claims the stretches it uses. Single-line plans skip
 * the pairing. Ids follow the order in which lines are written, so an expected id list shows which
 * lines ended up together.
 */
import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import type { PlanSegment } from "../plan/types";
import { mergeCollinearSegments } from "./mergeSegments";
import { centerlineWalls, DEFAULT_WALL_OPTIONS, pairWalls } from "./pairing";

/** Lines written "x y, x y", numbered from 1. */
const lines = (...texts: string[]): PlanSegment[] =>
  texts.map((text, i) => {
    const [a, b] = points(text);
    return { a, b, ids: [i + 1], layer: "WALLS" };
  });

describe("pairing wall faces", () => {
  it("puts the axis midway between two faces, running as the first was drawn", () => {
    const { walls, coverage } = pairWalls(lines("5 0, 0 0", "0 0.25, 5 0.25"), false);
    expect(walls).toEqual([
      { start: [5, 0.125], end: [0, 0.125], thickness: 0.25, ids: [1, 2], partition: false, startExt: 0, endExt: 0 },
    ]);
    expect(coverage).toBe(1);
  });

  // Each partner misses one default limit: 0.75 m and 0.04 m of thickness, 0.12 m of overlap, 2°
  // between the faces.
  it.each([
    ["too far apart", "0 0.8, 5 0.8"],
    ["too close", "0 0.03, 5 0.03"],
    ["side by side for 10 cm only", "4.9 0.25, 9 0.25"],
    ["3° askew", "0 0.2, 5 0.462"],
  ])("makes no wall of faces %s", (_, other) => {
    expect(pairWalls(lines("0 0, 5 0", other), false)).toEqual({ walls: [], coverage: 0 });
  });

  it("gives a face to the thinnest wall it can bound", () => {
    const { walls } = pairWalls(lines("0 0, 5 0", "0 0.1, 5 0.1", "0 0.35, 5 0.35"), true);
    expect(walls.map((wall) => [wall.thickness, wall.ids, wall.partition])).toEqual([[0.1, [1, 2], true]]);
  });

  it("lets one long face serve two walls side by side", () => {
    const { walls } = pairWalls(lines("0 0, 10 0", "0 0.2, 5 0.2", "5 0.3, 10 0.3"), false);
    expect(walls.map((wall) => [wall.start[0], wall.end[0], wall.thickness])).toEqual([
      [0, 5, 0.2],
      [5, 10, 0.3],
    ]);
  });

  // The 0.1 m wall claims 2 of the first face's 4 m. That share of 0.5 does not exceed the limit,
  // so the 0.3 m pair still gets it.
  it("still takes a face of which exactly half is in use", () => {
    const { walls } = pairWalls(lines("0 0, 4 0", "0 0.1, 2 0.1", "0 -0.3, 4 -0.3"), false);
    expect(walls.map((wall) => wall.thickness)).toEqual([0.1, 0.3]);
  });

  // The lower axis lies at y = 0.1 and is refused before it can claim a face; the upper one, at
  // 2.1, passes.
  it("asks before it keeps an axis", () => {
    const accept = (start: readonly number[]) => start[1] > 1;
    const { walls } = pairWalls(lines("0 0, 5 0", "0 0.2, 5 0.2", "0 2, 5 2", "0 2.2, 5 2.2"), false, {
      ...DEFAULT_WALL_OPTIONS,
      accept,
    });
    expect(walls.map((wall) => wall.ids)).toEqual([[3, 4]]);
  });

  it("finds the same walls in national grid coordinates", () => {
    const far = lines("0 0, 5 0", "0 0.25, 5 0.25").map((line) => ({
      ...line,
      a: [line.a[0] + 476_000, line.a[1] + 4_200_000] as [number, number],
      b: [line.b[0] + 476_000, line.b[1] + 4_200_000] as [number, number],
    }));
    // Doubles near 4,200,000 are about 1e-9 apart, so the thickness cannot be expected to be
    // exact.
    expect(pairWalls(far, false).walls[0].thickness).toBeCloseTo(0.25, 6);
  });
});

describe("collinear pieces", () => {
  it("become one segment with all their ids, whatever their order and direction", () => {
    const merged = mergeCollinearSegments(lines("4 0, 2.01 0", "9 9, 9 8", "0 0, 2 0", "3 0.003, 6 0.003"));
    expect(merged.map((line) => line.ids)).toEqual([[1, 3, 4], [2]]);
    const [from, to] = [merged[0].a[0], merged[0].b[0]].sort();
    expect([from, to]).toEqual([0, 6]);
  });

  // In the corner case both ends of the 4 mm piece lie within the 5 mm offset, so the angle alone
  // keeps it apart.
  it.each([
    ["a door's width apart", "0 0, 2 0", "2.8 0, 5 0"],
    ["the two faces of a thin wall", "0 0, 2 0", "0 0.04, 2 0.04"],
    ["around a corner", "0 0, 2 0", "2 0, 2 0.004"],
  ])("stay apart %s", (_, a, b) => {
    const drawn = lines(a, b);
    expect(mergeCollinearSegments(drawn)).toEqual(drawn);
  });

  // Each 5 cm chord turns by 0.005 radians. Angle and offset are measured from the chain's longest
  // piece, not from the neighbour, so small turns cannot add up.
  it("do not creep round a finely drawn curve", () => {
    const at = (i: number) => `${10 * Math.cos(i / 200)} ${10 * Math.sin(i / 200)}`;
    const curve = lines(...Array.from({ length: 300 }, (_, i) => `${at(i)}, ${at(i + 1)}`));
    for (const { a, b } of mergeCollinearSegments(curve)) {
      expect(Math.hypot(b[0] - a[0], b[1] - a[1])).toBeLessThan(1);
    }
  });
});

// The stub of exactly 10 cm is dropped, and the two long pieces are joined before their length is
// tested.
it("makes every line longer than 10 cm an axis when walls are single lines", () => {
  const walls = centerlineWalls(lines("0 0, 3 0", "3 0, 3 0.1", "3 0, 5 0"), 0.25, false);
  expect(walls.map((wall) => [wall.start, wall.end, wall.thickness])).toEqual([[[0, 0], [5, 0], 0.25]]);
});
