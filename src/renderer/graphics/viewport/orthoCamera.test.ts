/*
 * Checks the cameras for elevations and plans against a simple house, and the sheet that covers
 * what lies below ground. Places are given in the drawing's axes, with z up, and `toV3` takes them
 * to the engine's. Projected points run from -1 to 1 across the paper.
 */
import { Box3, Vector3 } from "three";
import { expect, it } from "vitest";
import { points } from "../../../shared/fixtures/points";
import { rotate } from "../../../shared/geometry/vector";
import type { OrthoSide } from "../frame/types";
import { toV3 } from "../kit/axes";
import { orthoCamera, paperBelowGround } from "./orthoCamera";

const house = { extents: { x: [0, 12], y: [0, 8], z: [0, 6] }, radius: 12 } satisfies Parameters<typeof orthoCamera>[1];

it.each<[OrthoSide, number, string, number]>([
  ["S", 0, "0 -1 0", 12],
  ["E", 0, "1 0 0", 8],
  ["N", 90, "1 0 0", 8],
  ["top", 0, "0 0 1", 12],
])("looks at the side %s, with north at %i°, from %s", (side, north, from, width) => {
  const camera = orthoCamera(side, house, 4, north);
  const [x, y, z] = from.split(" ").map(Number);
  expect(
    camera.position
      .clone()
      .sub(toV3([6, 4, 3]))
      .normalize()
      .distanceTo(toV3([x, y, z])),
  ).toBeCloseTo(0);
  // The height decides on wide paper.
  const seenHeight = side === "top" ? 8 : 6;
  // With an aspect of 4 the south side needs (3 + 0.8) * 4 = 15.2, more than the 7.2 its width
  // asks for.
  expect(camera.right).toBeCloseTo(Math.max(width / 2 + 1.2, (seenHeight / 2 + 0.8) * 4));
  expect(camera.right / camera.top).toBeCloseTo(4);
});

it("draws all sides in one scale", () => {
  // Each side takes the larger of its width and its depth, which only swap places from one side to
  // the next.
  const widths = (["N", "E", "S", "W"] as const).map((side) => orthoCamera(side, house, 1.5, 20).right);
  for (const width of widths) expect(width).toBeCloseTo(widths[0]);
});

it("fills the paper with a house that is drawn askew, its middle in the middle", () => {
  const turn = Math.PI / 6;
  const outline = points("0 0, 12 0, 12 8, 0 8").map((p) => rotate(p, turn));
  const camera = orthoCamera("S", { ...house, outline }, 1.5, -30);
  camera.updateMatrixWorld();
  // The outline gives the wall's true 12 m; the upright extents, seen at this angle, would span
  // about 14.4 m.
  expect(camera.right).toBeCloseTo(12 / 2 + 1.2);
  // The first two corners end the long wall, so they lie equally far from the middle.
  const sides = outline.slice(0, 2).map((p) => new Vector3().copy(toV3([...p, 3])).project(camera).x);
  expect(sides[0]).toBeCloseTo(-sides[1]);
});

it("draws a plan with the drawing's top at the top", () => {
  const camera = orthoCamera("top", house, 1, 0);
  // Projecting uses the inverse of the world matrix, which is stale until this call.
  camera.updateMatrixWorld();
  const corner = new Vector3().copy(toV3([12, 8, 6])).project(camera);
  expect(corner.x).toBeGreaterThan(0.5);
  expect(corner.y).toBeGreaterThan(0.5);
});

it("ends an elevation at the ground, and hides nothing from above", () => {
  const withCellar = { ...house, extents: { ...house.extents, z: [-3, 6] as [number, number] }, groundAt: () => -0.3 };
  const paperOf = (side: OrthoSide) => {
    const camera = orthoCamera(side, withCellar, 1.5, 20);
    // The sheet is placed relative to the camera, so it must be its child before its box is
    // measured in the world.
    camera.add(paperBelowGround(withCellar, camera)).updateMatrixWorld();
    return { camera, ...new Box3().setFromObject(camera) };
  };
  const { camera, min, max } = paperOf("S");
  expect(min.y).toBeCloseTo(camera.position.y + camera.bottom);
  expect(max.y).toBeCloseTo(-0.3);
  const above = paperOf("top");
  // From above, the ground lies far below the picture's lower edge in height, so the sheet's
  // height is clamped to 0.
  expect(above.max.z - above.min.z).toBeCloseTo(0);
});
