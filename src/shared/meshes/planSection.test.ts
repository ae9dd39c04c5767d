/*
 * Checks which triangles leave a segment in a level cut, and what is reported for all meshes, cut
 * or not. Plain numbers are packed into mesh records, put in a model and cut by planSection at a
 * height above a storey's floor.
 */
import { expect, it } from "vitest";
import { bimOf } from "../bim/fixtures/bimOf";
import type { ImportedMesh } from "../bim/model";
import { encodeF32, encodeU32 } from "../geometry/meshEncoding";
import { planSection } from "./planSection";

function meshOf(positions: number[], indices: number[]): ImportedMesh {
  const buffers = { positions: encodeF32(positions), indices: encodeU32(indices), triangles: indices.length / 3 };
  return { id: "M1", name: "wall", ifcType: "mesh", storey: 0, ...buffers };
}

const storeys = [
  { index: 0, name: "Ισόγειο", elevation: 0.5, height: 3 },
  { index: 1, name: "Όροφος", elevation: 3.5, height: 3 },
];

it("cuts upright faces above the storey's own floor", () => {
  // Two triangles that stand on the line from (0, 0) to (4, 0), 3 m high.
  const wall = meshOf([0, 0, 0, 4, 0, 0, 4, 0, 3, 0, 0, 3], [0, 1, 2, 0, 2, 3]);
  const bim = bimOf({ storeys, imported: [wall, meshOf([1, 9, 0, 2, 9, 0, 2, 8, 0], [0, 1, 2])] });
  const { segments, zCut, triangles, outline } = planSection(bim, 0);
  // The plane lies at 0.5 + 1.2 = 1.7. The flat mesh at z = 0 isn't cut but still counts: 2 + 1
  // triangles, and four outline corners, as (2, 8) falls inside.
  expect([zCut, triangles, outline.length]).toEqual([1.7, 3, 4]);
  const ends = segments.flat().map(([x]) => x);
  expect([Math.min(...ends), Math.max(...ends)]).toEqual([expect.closeTo(0, 6), expect.closeTo(4, 6)]);
  expect(planSection(bim, 1).segments).toEqual([]);
  expect(planSection(bim, 0)).toBe(planSection(bim, 0, 1.2));
});

it.each([
  ["a corner, whichever comes first", [0, 1, 2], 1],
  ["a corner, whichever comes first", [1, 2, 0], 1],
  ["a corner, whichever comes first", [2, 0, 1], 1],
  ["a level face", [3, 4, 5], 0],
])("through %s: %j", (_, indices, count) => {
  const corners = [0, 0, 1, 4, 0, 2, 4, 0, 3, 0, 0, 2, 1, 0, 2, 1, 1, 2];
  const bim = bimOf({ imported: [meshOf(corners, indices)] });
  // Two edges meet the plane in the same corner, (4, 0), and the third at (2, 0), so one segment
  // must remain. A level face has no crossing edge.
  expect(planSection(bim, 0, 2).segments).toHaveLength(count);
});
