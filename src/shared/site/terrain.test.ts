import { describe, expect, it } from "vitest";
import { terrainHeightAt } from "../bim/terrainHeight";
import { points } from "../fixtures/points";
import { polygonArea } from "../geometry/polygon";
import type { Point } from "../geometry/vector";
import { autoAnchor } from "./autoAnchor";
import { delaunay } from "./delaunay";
import { buildingToSite } from "./placement";
import { buildTerrain } from "./terrain";
import type { SiteData } from "./types";

/** Land in the Greek Grid that rises by a tenth to the east, with a height every 10 m. */
const EAST = 476500;
const NORTH = 4203200;
const slope: SiteData = {
  contours: [],
  spots: Array.from({ length: 63 }, (_, i) => {
    const [x, y] = [10 * (i % 9), 10 * Math.floor(i / 9)];
    return { p: [EAST + x, NORTH + y], z: 100 + x / 10 };
  }),
  boundary: null,
  buildingOutline: null,
  neighbours: [],
  neighbourHeights: [],
  roads: [],
  trees: [],
  bbox: null,
  warnings: [],
};
const U_SHAPE = points("30 20, 50 20, 50 35, 42 35, 42 26, 40 26, 40 35, 30 35");
const options = { footprint: U_SHAPE, flattenMargin: 1.5, groundLevel: null };

describe("the ground of a house", () => {
  const { terrain, earthworks } = buildTerrain(slope, { anchor: [EAST, NORTH], rotationDeg: 0 }, options);
  const at = (x: number, y: number) => (terrain ? terrainHeightAt(terrain, x, y) : Number.NaN);

  it("is level under it and in its narrow yard, and runs out into the slope", () => {
    for (const [x, y] of points("30 20, 50 35, 41 30, 45 28")) expect(at(x, y)).toBeCloseTo(-0.15, 3);
    // The middle of the house is 104 m high, ±0.00 a step of 0.3 m above it.
    expect(at(10, 30)).toBeCloseTo(-3.3, 1);
    expect(at(75, 30)).toBeCloseTo(3.2, 1);
  });

  it.each([
    ["as high as the steps before the house need it", null, -0.85, -1],
    ["as the user says, and dug no pit for the steps", 104.5, -0.35, -0.5],
  ])("is set %s", (_, groundLevel, level, natural) => {
    const placement = { anchor: [EAST, NORTH] as Point, rotationDeg: 0 };
    const built = buildTerrain(slope, placement, { ...options, groundLevel, footLevel: -0.85 });
    expect(built.earthworks?.platformLevel).toBeCloseTo(level, 1);
    expect(104 - built.datum).toBeCloseTo(natural, 1);
  });

  it("costs about as much digging as filling, less the step", () => {
    expect(earthworks?.platform).toHaveLength(4);
    const { cut, fill } = earthworks ?? { cut: 0, fill: 0 };
    expect(fill - cut).toBeGreaterThan(0.15 * 23 * 18);
    expect(fill - cut).toBeLessThan(0.15 * 29 * 24);
  });

  it("is level under a garage beside the house, too", () => {
    const beside = [points("60 25, 66 25, 66 31, 60 31")];
    const both = buildTerrain(slope, { anchor: [EAST, NORTH], rotationDeg: 0 }, { ...options, beside }).terrain;
    expect([terrain, both].map((one) => one && terrainHeightAt(one, 63, 28))).toEqual([
      expect.closeTo(2, 0),
      expect.closeTo(-0.15),
    ]);
  });

  it("stays small when the survey lies elsewhere", () => {
    const far = buildTerrain(slope, { anchor: [0, 0], rotationDeg: 0 }, options).terrain;
    expect(far?.heights.length).toBeLessThan(100_000);
  });
});

it("has no cliffs where the surveyed land bends inwards", () => {
  // Two far corners, and between them a border that lies 3 m higher.
  const land = points("0 0, 40 0, 0 20, 10 19, 20 18.5, 30 19, 40 20");
  const spots = land.map((p): { p: Point; z: number } => ({ p, z: p[1] > 18 && p[1] < 20 ? 103 : 100 }));
  const flat = { footprint: null, flattenMargin: 0, groundLevel: 100 };
  const { terrain } = buildTerrain({ ...slope, spots }, { anchor: [0, 0], rotationDeg: 0 }, flat);
  expect(terrain && terrainHeightAt(terrain, 20, 19.9)).toBeGreaterThan(2.5);
});

it("triangulates a regular grid far from the origin without gaps", () => {
  const { points: corners, triangles } = delaunay(
    Array.from({ length: 900 }, (_, i) => ({ x: EAST + 2 * (i % 30), y: NORTH + 2 * Math.floor(i / 30), z: 0 })),
  );
  let area = 0;
  for (let t = 0; t < triangles.length; t += 3) {
    area += polygonArea([0, 1, 2].map((k): Point => [corners[triangles[t + k]].x, corners[triangles[t + k]].y]));
  }
  expect(area).toBeCloseTo(58 * 58, 6);
});

it.each([0, 33, 100, 205, 290])("lays a house on its outline in a survey that is turned by %d°", (degrees) => {
  const ell = points("0 0, 12 0, 12 5, 5 5, 5 9, 0 9");
  const turned = { anchor: [0, 0] as Point, rotationDeg: -degrees };
  const outline = ell.map((p): Point => {
    const [x, y] = buildingToSite(p, turned);
    return [x + EAST, y + NORTH];
  });
  const placement = autoAnchor({ buildingOutline: outline, boundary: null, bbox: null }, ell);
  for (const [i, corner] of ell.entries()) {
    const [x, y] = buildingToSite(corner, placement);
    expect(Math.hypot(x - outline[i][0], y - outline[i][1])).toBeLessThan(0.02);
  }
});
