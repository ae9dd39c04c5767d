/*
 * Checks unionRings by corner counts, areas and coordinates of the united outlines. Two
 * overlapping rectangles that form a cross serve as the main case, once along the axes and once
 * turned by 30 degrees.
 */
import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { polygonArea } from "../../geometry/polygon";
import { rotate } from "../../geometry/vector";
import { unionRings } from "./ringUnion";

const WIDE = points("0 0, 8.013 0, 8.013 3.007, 0 3.007");
const TALL = points("1.004 -2, 4 -2, 4 6.009, 1.004 6.009");

describe("unionRings", () => {
  it("joins two outlines on their exact edges", () => {
    const [cross, ...others] = unionRings([WIDE, TALL]);
    expect(others).toEqual([]);
    expect(cross).toHaveLength(12);
    const known = [...WIDE, ...TALL].flat();
    // Every coordinate of the cross must already occur in an input, which rules out corners
    // rounded to some step. Since x and y are pooled, it does not tell the axes apart.
    for (const v of cross.flat()) expect(Math.min(...known.map((w) => Math.abs(w - v)))).toBeLessThan(1e-9);
    expect(polygonArea(cross)).toBeCloseTo(8.013 * 3.007 + 2.996 * (8.009 - 3.007), 6);
  });

  it.each([0.6, 2.8, 3.5, 4.3])("leaves an edge whole that slants by %d m", (slant) => {
    const house = points(`0 0, 5 0, ${5 + slant} 5.19, 12 5.19, 12 12, 0 12`);
    const [united] = unionRings([house, points("1 11, 5 11, 5 13, 1 13")]);
    // Six corners of the house and four where the upper rectangle sticks out make ten; a slanting
    // edge broken into pieces would add more.
    expect(united).toHaveLength(10);
  });

  it("works in the direction of the outlines", () => {
    const [cross] = unionRings([WIDE, TALL].map((ring) => ring.map((p) => rotate(p, Math.PI / 6))));
    expect(polygonArea(cross)).toBeCloseTo(8.013 * 3.007 + 2.996 * (8.009 - 3.007), 6);
  });

  it("keeps separate outlines apart, drops courtyards and scraps", () => {
    const left = points("0 0, 6 0, 6 1, 1 1, 1 4, 6 4, 6 5, 0 5");
    const right = points("5.5 0, 7 0, 7 5, 5.5 5");
    const apart = points("10 0, 12 0, 12 2, 10 2");
    const scrap = points("20 0, 20.5 0, 20.5 0.5, 20 0.5");
    const areas = unionRings([left, right, apart, scrap]).map(polygonArea);
    expect(areas).toHaveLength(2);
    // The first two close round a courtyard of 4.5 by 3. The result is the full 7 by 5 = 35, not
    // 21.5, and the scrap of 0.25 is missing.
    expect(areas[0]).toBeCloseTo(35, 6);
    expect(areas[1]).toBeCloseTo(4, 6);
  });

  it("comes to an end with an outline that a damaged point draws out endlessly", () => {
    expect(() => unionRings([WIDE, points("1 0, 2 0, 2 1e16, 1 1e16")])).not.toThrow();
  });

  it("copies a ring that stands alone", () => {
    const rings = [WIDE, points("0 0, 1 1")];
    const result = unionRings(rings);
    expect(result).toEqual([WIDE]);
    // The result must be a new array, so that changing its list of points leaves the input alone.
    // The ring of two points is dropped.
    expect(result[0]).not.toBe(WIDE);
  });
});
