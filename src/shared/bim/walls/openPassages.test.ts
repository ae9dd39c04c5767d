/*
 * Cuts a wall over a 1.2 m gap in two unless a door swing is found there. The sign test is built
 * from real swings, while the other checks are stubs.
 */
import { expect, it } from "vitest";
import type { Point } from "../../geometry/vector";
import { axisOf } from "../fixtures/analysisOf";
import { emptyCollection } from "../plan/emptyCollection";
import { openPassages, signTest } from "./openPassages";

/** A wall over the way between two others, 1.2 m apart, which run on to both sides of it. */
const WALLS = ["0 0, 6 0", "2.4 -1, 2.4 1", "3.8 -1, 3.8 1"].map((axis) => axisOf(axis));
const GAP = { wallIndex: 0, offset: 2.5, width: 1.2, center: [3.1, 0] as Point };
/**
 * The points probed 5 cm past the gap's ends, x = 2.45 and 3.75, fall inside these bands.
 */
const isWalled = ([x]: Point) => Math.abs(x - 2.4) <= 0.1 || Math.abs(x - 3.8) <= 0.1;

it.each([
  ["opens where nothing is drawn", 0, 2],
  ["is opened by no wire that ends there", 1.5, 2],
  ["stays where a door hangs", 1.2, 1],
])("a wall from one side of a narrow room to the other %s", (_, radius, pieces) => {
  // A leaf may be at most 0.1 m wider than the gap: 1.2 is below 1.3, 1.5 is not.
  const swings = radius > 0 ? [{ center: [2.6, 0.1] as Point, radius, mid: [3.4, 0.9] as Point, id: 1 }] : [];
  const isSigned = signTest({ ...emptyCollection({ layers: [], blocks: [] }), swings }, []);
  const { walls } = openPassages(WALLS, [GAP], [], { isOpening: () => false, isSigned, isWalled });
  expect(walls.length - 2).toBe(pieces);
});
