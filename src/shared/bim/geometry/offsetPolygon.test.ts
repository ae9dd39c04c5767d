/*
 * Checks offsets by area and distance, so the order of the resulting vertices is not tied down.
 * Degenerate rings need only give finite numbers.
 */
import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { polygonArea } from "../../geometry/polygon";
import { dist, type Point } from "../../geometry/vector";
import { offsetPolygon } from "./offsetPolygon";

const RECTANGLE = points("0 0, 4 0, 4 2, 0 2");

describe("offsetPolygon", () => {
  it.each([
    ["counter-clockwise", RECTANGLE],
    ["clockwise", [...RECTANGLE].reverse()],
  ])("grows and shrinks a %s rectangle", (_, ring) => {
    // Each side grows by twice the distance, 4 to 4.2 and 2 to 2.2. The sign is dropped because a
    // clockwise ring stays clockwise and has a negative area.
    expect(Math.abs(polygonArea(offsetPolygon(ring, 0.1)))).toBeCloseTo(4.2 * 2.2, 9);
    expect(Math.abs(polygonArea(offsetPolygon(ring, -0.1)))).toBeCloseTo(3.8 * 1.8, 9);
  });

  it("caps the mitre of a spike", () => {
    const half = (5 * Math.PI) / 180;
    const tip: Point = [10, 0];
    const ring: Point[] = [tip, [0, 10 * Math.tan(half)], [0, -10 * Math.tan(half)]];
    const moved = offsetPolygon(ring, 0.5)[0];
    // Uncapped, the mitre would reach 0.5 / sin 5°, about 5.74. The default limit of 4 holds it to
    // 4 · 0.5 = 2, at (12, 0).
    expect(dist(moved, tip)).toBeCloseTo(2, 9);
    expect(moved[1]).toBeCloseTo(0, 9);
  });

  it("stays finite where the ring doubles back or repeats a point", () => {
    for (const ring of [points("0 0, 4 0, 2 0"), points("0 0, 4 0, 4 0, 4 4")]) {
      expect(offsetPolygon(ring, 0.2).flat().every(Number.isFinite)).toBe(true);
    }
  });
});
