import { expect, it } from "vitest";
import { cutByConvex } from "./convexCut";
import { extrude } from "./meshGenerators";
import type { Ring } from "./polygon";
import { translation } from "./rigidMatrix";
import { mergeMeshes, ownVolume, type TriMesh, transformMesh } from "./triMesh";
import type { Point3 } from "./vector3";

const prism = (outer: Ring, height: number, at: Point3 = [0, 0, 0]): TriMesh =>
  transformMesh(extrude({ outer, holes: [] }, [0, 0, 1], height), translation(at));
const box = (x: number, y: number, z: number, at?: Point3): TriMesh =>
  prism(
    [
      [0, 0],
      [x, 0],
      [x, y],
      [0, y],
    ],
    z,
    at,
  );

const wall = box(5, 0.25, 3);

it.each([
  ["flush with both faces", box(1, 0.25, 1, [2, 0, 1]), 3.5],
  ["reaching through", box(1, 2, 1, [2, -1, 1]), 3.5],
  ["open at the bottom", box(1, 0.25, 2, [2, 0, 0]), 3.25],
  ["a recess", box(1, 0.1, 1, [2, 0, 1]), 3.65],
  ["touching from outside", box(1, 1, 1, [2, 0.25, 1]), 3.75],
])("cuts an opening out of a wall: %s", (_, opening, left) => {
  const cut = cutByConvex(wall, opening, "outside")!;
  const kept = cutByConvex(wall, opening, "inside")!;
  expect(ownVolume(cut)).toBeCloseTo(left, 4);
  expect(ownVolume(cut) + ownVolume(kept)).toBeCloseTo(3.75, 4);
});

it("cuts again what it has cut", () => {
  let left = wall;
  for (const x of [0.5, 1.5, 1.5, 3]) left = cutByConvex(left, box(1, 0.25, 1, [x, 0, 1]), "outside")!;
  expect(ownVolume(left)).toBeCloseTo(3, 4);
});

it("leaves other solids to others", () => {
  const notch: Ring = [
    [0, 0],
    [2, 0],
    [1, 0.1],
    [0, 2],
  ];
  expect(cutByConvex(wall, prism(notch, 1), "outside")).toBeUndefined();
  expect(cutByConvex(wall, mergeMeshes([box(1, 1, 1), box(1, 1, 1, [3, 0, 0])]), "outside")).toBeUndefined();
});
