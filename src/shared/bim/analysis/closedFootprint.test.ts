import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { bboxOfPoints } from "../../geometry/box";
import { pointInPolygon, polygonArea } from "../../geometry/polygon";
import { closedFootprint, simplify } from "./closedFootprint";

/** Walls of 25 cm along the points. */
const along = (text: string) => {
  const corners = points(text);
  return corners.slice(1).map((end, i) => ({ start: corners[i], end, thickness: 0.25 }));
};

describe("closedFootprint", () => {
  it("follows the outer faces", () => {
    const ring = closedFootprint(along("0 0, 10 0, 10 8, 0 8, 0 0")) ?? [];
    const { minX, minY, maxX, maxY } = bboxOfPoints(ring) ?? { minX: 0, minY: 0, maxX: 0, maxY: 0 };
    for (const [edge, face] of [
      [minX, -0.125],
      [minY, -0.125],
      [maxX, 10.125],
      [maxY, 8.125],
    ]) {
      expect(Math.abs(edge - face)).toBeLessThan(0.1);
    }
    expect(Math.abs(polygonArea(ring) - 10.25 * 8.25)).toBeLessThan(2);
  });

  it.each([
    [1, "closes", true],
    [3, "notches", true],
    [8, "doesn't close", false],
  ])("%s m of missing wall: %s", (gap, _, closed) => {
    const left = 5 - gap / 2;
    const ring = closedFootprint(along(`${left} 0, 0 0, 0 8, 10 8, 10 0, ${10 - left} 0`)) ?? [];
    expect(pointInPolygon([5, 4], ring)).toBe(closed);
    // The notch of the wide gap reaches 87 cm in.
    if (closed) expect(pointInPolygon([5, 0.2], ring)).toBe(gap === 1);
    expect(polygonArea(ring)).toBeGreaterThan(0);
  });

  it("fills a courtyard", () => {
    const walls = [...along("0 0, 20 0, 20 20, 0 20, 0 0"), ...along("6 6, 14 6, 14 14, 6 14, 6 6")];
    expect(polygonArea(closedFootprint(walls) ?? [])).toBeGreaterThan(400);
  });

  it.each([
    ["two walls", along("0 0, 10 0, 10 8")],
    ["scraps", along("0 0, 0.04 0, 0.04 0.04, 0 0.04, 0 0")],
    ["a shed", along("0 0, 1 0, 1 1, 0 1, 0 0")],
    ["a town", along("0 0, 300 0, 300 300, 0 300, 0 0")],
  ])("finds no building in %s", (_, walls) => expect(closedFootprint(walls)).toBeNull());
});

it("simplifies a ring between its two farthest points", () => {
  const ring = points("0 0, 2 0.05, 4 0, 8 0, 8 3, 4 3.05, 0 3");
  expect(simplify(ring, 0.12)).toEqual(points("0 0, 8 0, 8 3, 0 3"));
});
