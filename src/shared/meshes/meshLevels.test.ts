/*
 * Builds small houses from boxes and checks the floors and storey heights that detectLevels reads
 * from their faces, with a plan box of 100 m² throughout.
 */
import { expect, it } from "vitest";
import { mergeMeshes, type TriMesh } from "../geometry/triMesh";
import { boxes } from "./fixtures/meshHouse";
import { detectLevels } from "./meshLevels";

const PLAN = "0 0, 10 10";
/**
 * Here z is the top, where one stands: slab(3) fills 2.8 to 3, right on top of walls(0).
 */
const slab = (z: number, corners = PLAN) => boxes(z - 0.2, z, [corners]);
const walls = (z: number, height = 2.8) => boxes(z, z + height, ["0 0, 10 0.2", "0 9.8, 10 10", "0 0, 0.2 10"]);

// Under the roof slab the upper storey is 6.4 - 3 = 3.4 high; under the sky it takes the default
// of 2.9. The table's 1 m² misses the 12 m² that a floor needs here.
it.each<[string, TriMesh[], number[], number[]]>([
  ["two storeys under a roof slab", [slab(0), walls(0), slab(3), walls(3), slab(6.4)], [0, 3], [3, 3.4]],
  ["two storeys under the sky", [slab(0), walls(0), slab(3), walls(3)], [0, 3], [3, 2.9]],
  ["a floor that no lawn may cover", [slab(0.13), walls(0.13)], [0.13], [2.9]],
  ["parquet on a slab", [slab(0), walls(0), slab(0.2, "0 0, 8 8")], [0.2], [2.9]],
  ["a house without a ground slab", [walls(0), slab(3), walls(3)], [0, 3], [3, 2.9]],
  ["a gallery", [slab(0), walls(0), slab(1.5, "0 0, 5 5"), walls(1.5)], [0], [2.9]],
  ["a plinth", [slab(0, "0 0, 8 8"), walls(0), slab(0.6), walls(0.6)], [0.6], [2.9]],
  ["a table", [slab(0), walls(0), slab(3, "1 1, 2 2"), walls(3)], [0], [2.8]],
])("finds the floors of %s", (_, meshes, floors, heights) => {
  // One mesh or many: only the faces count.
  for (const given of [meshes, [mergeMeshes(meshes)]]) {
    expect(detectLevels(given, 100, { defaultHeight: 2.9 })).toMatchObject({ floors, heights });
  }
});

it("counts storeys by the walls of a model without floors, and finds none in an empty one", () => {
  // Floors go up from 0.5 by the default 3: at 3.5 more than 1.5 m are left below the top at 7, at
  // 6.5 they aren't.
  const shell = boxes(0.5, 7, ["0 0, 0.01 10", "9.99 0, 10 10"]);
  const { floors, notes } = detectLevels([shell], 100);
  expect([floors, notes[0]]).toEqual([[0.5, 3.5], expect.stringContaining("από τη βάση των τοίχων")]);
  expect(detectLevels([], 100)).toMatchObject({ floors: [0], heights: [3], notes: ["χωρίς γεωμετρία"] });
});
