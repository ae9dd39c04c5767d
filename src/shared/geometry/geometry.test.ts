import { describe, expect, it } from "vitest";
import { points } from "../fixtures/points";
import {
  arcPoints,
  bearingOf,
  bulgePolyline,
  cleanRing,
  compassOf,
  convexHull,
  orientedBBox,
  type Point,
  polygonArea,
  polygonCentroid,
  rotate,
  round,
  segAngle,
} from "../scene/compass";

const SQUARE = points("0 0, 2 0, 2 2, 0 2");

describe("compass", () => {
  it.each([
    [0, 1, 0, 0, "N"],
    [1, 0, 0, 90, "E"],
    [0, -1, 0, 180, "S"],
    [0, 1, 30, 330, "NW"],
  ])("reads the direction (%d, %d) with north at %d°", (dx, dy, north, bearing, name) => {
    expect(bearingOf(dx, dy, north)).toBeCloseTo(bearing, 9);
    expect(compassOf(bearingOf(dx, dy, north))).toBe(name);
  });

  it("gives a half-way bearing to the next direction", () => {
    expect([22.4, 22.5, 337.5, -90, 720].map(compassOf)).toEqual(["N", "NE", "N", "W", "N"]);
  });
});

describe("polygons", () => {
  it("keeps area and centroid exact far from the origin", () => {
    // A room of 3 × 4 m, turned, in national grid coordinates.
    const far = ([x, y]: Point): Point => {
      const [rx, ry] = rotate([x, y], 0.3);
      return [rx + 475123, ry + 4205322];
    };
    const room = points("0 0, 3 0, 3 4, 0 4").map(far);
    const [cx, cy] = polygonCentroid(room);
    const [ex, ey] = far([1.5, 2]);
    expect(Math.hypot(cx - ex, cy - ey)).toBeLessThan(1e-6);
    expect(polygonArea(room)).toBeCloseTo(12, 6);
  });

  it("takes the extent's centre for a ring without area", () => {
    expect(polygonCentroid(points("0 0, 1 1, 4 4"))).toEqual([2, 2]);
    expect(polygonCentroid([])).toEqual([0, 0]);
  });

  it("drops repeated points, also across the ring's end", () => {
    expect(cleanRing(points("0 0, 0 0, 1 0, 0 0"))).toEqual(points("0 0, 1 0"));
  });
});

describe("enclosing rectangle", () => {
  it("finds a turned square", () => {
    const box = orientedBBox(SQUARE.map((p) => rotate(p, Math.PI / 6)));
    expect(box.width).toBeCloseTo(2, 9);
    expect(box.height).toBeCloseTo(2, 9);
    expect(Math.abs(((box.angle - Math.PI / 6) % (Math.PI / 2)) / Math.PI)).toBeLessThan(1e-9);
  });

  it("stands equal, collinear and missing points", () => {
    expect(orientedBBox(points("3 3, 3 3, 3 3"))).toMatchObject({ width: 0, height: 0 });
    expect(orientedBBox([])).toMatchObject({ width: 1, height: 1, angle: 0 });
    expect(convexHull(points("2 2, 0 0, 1 1"))).toEqual(points("0 0, 2 2"));
  });
});

describe("curves", () => {
  it("draws an arc through angle 0 with both ends", () => {
    const arc = arcPoints([0, 0], 1, 1.5 * Math.PI, 0.5 * Math.PI, 2);
    expect(arc).toHaveLength(3);
    expect(arc[1][0]).toBeCloseTo(1, 9);
    expect(arc[2][1]).toBeCloseTo(1, 9);
  });

  it.each([
    [0, 2 * Math.PI],
    [0.5, 0.5],
    [0.5, 0.5 + 2 * Math.PI],
    [0.5, 0.5000000000000002],
    [0, 6.28319],
  ])("closes a full circle from %d to %d on its first point", (start, end) => {
    const circle = arcPoints([475123.4, 4205322.7], 3, start, end, 4);
    expect(circle[4]).toEqual(circle[0]);
    expect(circle[2][0]).not.toBeCloseTo(circle[0][0], 1);
  });

  it("puts a bulged segment on its circle, on the right of the chord for a counter-clockwise bulge", () => {
    const half = bulgePolyline(points("0 0, 2 0"), [1, 0], false);
    for (const [x, y] of half) expect(Math.hypot(x - 1, y)).toBeCloseTo(1, 9);
    expect(Math.min(...half.map((p) => p[1]))).toBeCloseTo(-1, 9);
  });

  it("keeps a bulge that is only rounding on its straight line", () => {
    const ends = points("475123.5 4205322.25, 475133.5 4205322.25");
    expect(bulgePolyline(ends, [1e-18, 0], false)).toEqual([ends[0], [475128.5, 4205322.25], ends[1]]);
  });

  it("follows the last vertex's bulge back to the start of a closed line", () => {
    const open = bulgePolyline(points("0 0, 2 0"), [0, 1], false);
    expect(open).toHaveLength(2);
    expect(bulgePolyline(points("0 0, 2 0"), [0, 1], true).length).toBeGreaterThan(4);
  });
});

it("gives one angle to both directions of a line, and rounds halves up", () => {
  expect(segAngle({ a: [1, 0], b: [0, 0] })).toBe(0);
  expect(segAngle({ a: [0, 0], b: [0, -1] })).toBeCloseTo(Math.PI / 2, 12);
  expect([round(2.5, 0), round(-2.5, 0), round(1.25, 1)]).toEqual([3, -2, 1.3]);
  expect(Object.is(round(-0.00001), 0)).toBe(true);
});
