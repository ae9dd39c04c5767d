/*
 * Checks that regionWallFaces turns drawn wall outlines into filled bodies and gives faces back on
 * the drawn lines. Corner texts become closed rings of segments, optionally rotated, and the faces
 * found are measured against the input lines by the length they cover. Other cases probe inBody at
 * points in and out of walls, and the limits below which nothing is found.
 */
import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import type { Segment } from "../../geometry/segment";
import { dist, type Point, rotate } from "../../geometry/vector";
import { regionWallFaces } from "./regionFaces";

/**
 * The modulo closes the ring, so four corners give four lines in drawing order: for a wall listed
 * from its lower left, indices 0 and 2 are the long faces.
 */
const ring = (text: string): Segment[] => {
  const corners = points(text);
  return corners.map((a, i) => ({ a, b: corners[(i + 1) % corners.length] }));
};

const turned = (lines: Segment[], angle: number): Segment[] =>
  lines.map(({ a, b }) => ({ a: rotate(a, angle), b: rotate(b, angle) }));

/** How much of the line lies under faces; a face counts only when it runs on the line itself. */
function lengthUnderFaces(line: Segment, faces: Segment[]): number {
  // The line must have length, or the direction becomes NaN.
  const length = dist(line.a, line.b);
  const direction: Point = [(line.b[0] - line.a[0]) / length, (line.b[1] - line.a[1]) / length];
  const along = (p: Point) => (p[0] - line.a[0]) * direction[0] + (p[1] - line.a[1]) * direction[1];
  const across = (p: Point) => (p[0] - line.a[0]) * direction[1] - (p[1] - line.a[1]) * direction[0];
  // Each face is clipped to the stretch from 0 to length, so one that lies beyond adds 0.
  // Overlapping faces would count twice, which is why callers compare with the exact length.
  return faces
    .filter((f) => Math.abs(across(f.a)) < 1e-6 && Math.abs(across(f.b)) < 1e-6)
    .map((f) => [along(f.a), along(f.b)].sort((s, t) => s - t))
    .reduce((sum, [from, to]) => sum + Math.max(0, Math.min(length, to) - Math.max(0, from)), 0);
}

/** A wall of 25 cm with a door in it: each part is closed by its jambs. */
const DOORWAY = [...ring("0 0, 2 0, 2 0.25, 0 0.25"), ...ring("2.9 0, 6 0, 6 0.25, 2.9 0.25")];

describe("regionWallFaces", () => {
  it("gives the faces back where they were drawn, broken at the door", () => {
    const { faces, coverage, inBody } = regionWallFaces(DOORWAY);
    for (const line of DOORWAY) expect(lengthUnderFaces(line, faces)).toBeCloseTo(dist(line.a, line.b), 6);
    expect(faces).toHaveLength(8);
    // Exactly 1 can be expected, since covered and total length sum the same numbers in the same
    // order.
    expect(coverage).toBe(1);
    expect([inBody([1, 0.12]), inBody([2.4, 0.12]), inBody([1, 1]), inBody([500, 0])]).toEqual([
      true,
      false,
      false,
      false,
    ]);
  });

  // The step is drawn in the upper face; turned, it lies in the left, lower and right one.
  const STEPPED = ring("0 0, 6 0, 6 0.25, 3.1 0.25, 3.1 0.28, 0 0.28");
  it.each([0, 90, 180, 270, 30])("keeps a step of 3 cm in a face turned by %d°", (degrees) => {
    const wall = turned(STEPPED, (degrees * Math.PI) / 180);
    const { faces } = regionWallFaces(wall);
    // These are the long faces on both levels; the 3 cm step itself is shorter than 2.5 cells of 2
    // cm and gets no face.
    for (const line of [wall[0], wall[2], wall[4]]) {
      expect(Math.abs(lengthUnderFaces(line, faces) - dist(line.a, line.b))).toBeLessThan(0.05);
    }
  });

  it.each([
    [28, 0.25],
    [45, 0.1],
  ])("keeps a wall at %d° and a straight one on their lines beside each other", (degrees, thickness) => {
    const slanted = turned(ring(`9 0, 17 0, 17 ${thickness}, 9 ${thickness}`), (degrees * Math.PI) / 180);
    const walls = [...ring("0 0, 9 0, 9 0.25, 0 0.25"), ...slanted];
    // Drops the end caps of 0.25 m and 0.1 m, leaving two long faces per wall.
    const faces = regionWallFaces(walls).faces.filter((face) => dist(face.a, face.b) > 0.3);
    expect(faces).toHaveLength(4);
    for (const line of [walls[0], walls[2], walls[4], walls[6]]) {
      expect(Math.abs(lengthUnderFaces(line, faces) - dist(line.a, line.b))).toBeLessThan(0.08);
    }
  });

  it("fills a pocket only when it is narrow enough for a wall", () => {
    // Half of 0.7 is 0.35, above the default maxHalf of 0.3 but below 0.4.
    const pocket = ring("0 0, 5 0, 5 0.7, 0 0.7");
    expect(regionWallFaces(pocket).faces).toEqual([]);
    expect(regionWallFaces(pocket, { maxHalf: 0.4 }).inBody([2, 0.35])).toBe(true);
  });

  it("keeps thin walls on a site too large for fine cells", () => {
    // Some 35 by 30 m in 200,000 cells means cells of about 7 cm, coarser than COARSEST_CELL; four
    // times as many bring them under 4 cm.
    const walls = [...ring("0 0, 5 0, 5 0.1, 0 0.1"), ...ring("30 30, 35 30, 35 30.25, 30 30.25")];
    expect(regionWallFaces(walls, { maxCells: 200_000 }).inBody([2, 0.05])).toBe(true);
  });

  it("fills the narrow arm of a shaft, not its core", () => {
    const { inBody } = regionWallFaces(ring("0 0, 9 0, 9 0.2, 1 0.2, 1 1, 0 1"));
    expect([inBody([6, 0.1]), inBody([0.5, 0.5])]).toEqual([true, false]);
  });

  // Three lines miss the minimum of four, and lines without length are dropped before that count.
  it.each([
    ["walls drawn as single lines", ring("0 0, 5 0, 5 4, 0 4")],
    ["too few lines", ring("0 0, 5 0, 5 0.2")],
    ["lines without length", ring("1 1, 1 1, 1 1, 1 1")],
  ])("finds nothing in %s", (_, lines) => {
    const { faces, coverage, inBody } = regionWallFaces(lines);
    expect([faces, coverage, inBody([1, 1])]).toEqual([[], 0, false]);
  });
});
