/*
 * Checks on the section of a walled house that scattered segments are joined into rings and that
 * the inner ring is recognised as a hole. A second case makes sure that huge coordinates don't
 * keep the search from ending.
 */
import { expect, it } from "vitest";
import { points } from "../fixtures/points";
import { polygonArea } from "../geometry/polygon";
import type { Point } from "../geometry/vector";
import { areHoles, closedRings, type Segment } from "./closedRings";

/**
 * Joins each point to the next and the last to the first, so four corners give four segments.
 */
const sides = (ring: string): Segment[] => points(ring).map((p, i, all) => [p, all[(i + 1) % all.length]]);

it("joins the segments of a section, whichever way they run, and tells the rooms in a wall", () => {
  const house = [...sides("0 0, 8 0, 8 6, 0 6"), ...sides("0.3 0.3, 7.7 0.3, 7.7 5.7, 0.3 5.7")];
  // As files round: half a millimetre apart.
  const rounded = house.map(([a, b], i): Segment => (i % 2 ? [b, [a[0] + 4e-4, a[1]] as Point] : [a, b]));
  const loose: Segment = [
    [1, 1],
    [2, 1],
  ];
  const { rings, open } = closedRings([loose, ...rounded]);
  expect(open).toEqual([loose]);
  // The outer ring is 8 × 6 = 48; the inner one is 7.4 × 5.4 = 39.96, rounded to 40.
  expect(rings.map((ring) => Math.round(Math.abs(polygonArea(ring))))).toEqual([48, 40]);
  expect(areHoles(rings)).toEqual([false, true]);
});

it("comes to an end with points beyond the moon", () => {
  const house = sides("0 0, 8 0, 8 6, 0 6");
  // At this size adding 1 to a cell number changes nothing, so a loop that counted up through the
  // neighbouring cells would never finish.
  expect(closedRings([...house, [points("1 1")[0], points("-1e300 0")[0]]]).rings).toHaveLength(1);
});
