import { expect, it } from "vitest";
import type { Point3 } from "../../../shared/bim/model";
import { faceGeometry } from "./faceGroups";

const SLOPE = Math.SQRT1_2;

it.each<[string, Point3[], number, number[]]>([
  [
    "slope",
    [
      [0, 0, 0],
      [4, 0, 0],
      [4, 2, 2],
      [0, 2, 2],
    ],
    2,
    [0, -SLOPE, SLOPE],
  ],
  [
    "hip",
    [
      [0, 0, 0],
      [2, 2, 2],
      [0, 4, 0],
    ],
    1,
    [-SLOPE, 0, SLOPE],
  ],
  [
    "face whose first corners lie in line",
    [
      [2, 0, 0],
      [4, 0, 0],
      [4, 4, 0],
      [0, 4, 0],
      [0, 0, 0],
    ],
    3,
    [0, 0, 1],
  ],
])("lays the texture of a %s upright and in metres", (_, face, triangles, normal) => {
  const geometry = faceGeometry(face);
  const position = geometry.getAttribute("position");
  const uv = geometry.getAttribute("uv");
  expect(position.count).toBe(triangles * 3);
  expect([...geometry.getAttribute("normal").array.slice(0, 3)].map((n) => n + 0)).toEqual(
    normal.map((n) => expect.closeTo(n, 5)),
  );
  for (let i = 1; i < position.count; i++) {
    const [dx, dy, dz] = [0, 1, 2].map((axis) => position.getComponent(i, axis) - position.getComponent(0, axis));
    const [du, dv] = [uv.getX(i) - uv.getX(0), uv.getY(i) - uv.getY(0)];
    expect(Math.hypot(du, dv)).toBeCloseTo(Math.hypot(dx, dy, dz), 5);
    // The way up a slope of 45° is longer than the height by half.
    if (normal[2] < 1) expect(dv).toBeCloseTo(dz * Math.SQRT2, 5);
  }
});
