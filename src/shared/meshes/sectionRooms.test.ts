/*
 * Checks how rooms are derived from a cut through a building's meshes, from closing doorway gaps
 * up to rereading a whole model. Most cases add a few boxes to the same house and compare the
 * areas, names or floor heights of the rooms. The last one also follows the model's own walls,
 * slabs and old rooms as they are lowered and placed on new storeys.
 */
import { expect, it } from "vitest";
import { axisOf } from "../bim/fixtures/analysisOf";
import { spaceOf, wallOf } from "../bim/fixtures/bimOf";
import type { Slab } from "../bim/model";
import { points } from "../fixtures/points";
import { closeDoorwayGaps } from "./doorwayGaps";
import { boxes, importedOf, meshHouse } from "./fixtures/meshHouse";
import { rederiveImportedModel } from "./rederive";
import { withDerivedRooms } from "./sectionRooms";

// The first wall stops 0.9 m, 1.3 m and 0.05 m short of the one at x = 4; only the 0.9 m gap is
// closed.
it.each([
  ["runs over a door beside a corner", "0 0, 3.1 0", [4, 0]],
  ["leaves a wide passage open", "0 0, 2.7 0", [2.7, 0]],
  ["leaves a wall that stands on the other one", "0 0, 3.95 0", [3.95, 0]],
])("%s", (_, wall, end) => {
  const [closed] = closeDoorwayGaps([axisOf(wall), axisOf("4 -3, 4 3"), axisOf("0 -3, 0 3")]);
  expect(closed).toMatchObject({ start: [0, 0], end });
});

it("finds the rooms between walls that are only faces, and names them after what stands in them", () => {
  const bim = meshHouse();
  // The wardrobes reach across the whole left room and above the 1.2 m cut: taken for walls, they
  // would split it.
  const things = [
    importedOf("Kitchen_Cabinet", boxes(0, 0.8, ["1 1, 2 2"])),
    importedOf("Kitchen_Table", boxes(0, 0.8, ["7 1, 8 2"])),
    { ...importedOf("Wardrobes", boxes(0, 2.4, ["0.25 3, 5.9 3.3"])), ifcType: "IFCFURNITURE" },
    // Open, it would close the way between the rooms at its own place.
    importedOf("Door leaf", boxes(0, 2.1, ["5 6.85, 5.9 6.9"])),
  ];
  const { bim: found, added } = withDerivedRooms({ ...bim, imported: [...bim.imported!, ...things] });
  expect(added).toBe(2);
  // Both rooms hold a kitchen mesh, but roomNamer uses a hint once, so the other room falls back
  // to its number.
  expect(found.spaces.map(({ name, area }) => [name, Math.round(area)])).toEqual([
    ["ΚΟΥΖΙΝΑ", 28],
    ["Χώρος 2", 42],
  ]);
  // Storeys that have rooms are skipped, so a second run adds no duplicates.
  expect(withDerivedRooms(found)).toEqual({ bim: found, added: 0, warnings: [] });
});

it("finds the room behind a front of glass, which stands in the thickness of the wall beside it", () => {
  const floors = meshHouse().imported!.filter(({ name }) => name === "floors");
  const walls = boxes(0, 2.8, ["0 0, 10 0.25", "0 7.75, 10 8", "0 0, 0.25 8", "9.75 0, 10 2", "5.9 0.25, 6 7.75"]);
  // Each pane is under the 3.5 m of a glass wall; only merged across their 0.1 m gap do they
  // count, 5.75 m long. Their line at about x = 9.91 must then move onto the wall's axis at 9.875.
  const panes = boxes(0, 2.8, ["9.9 2, 9.92 4.8", "9.9 4.9, 9.92 7.75"]);
  const imported = [...floors, importedOf("walls", walls), { ...importedOf("panes", panes), opacity: 0.3 }];
  const { spaces } = withDerivedRooms({ ...meshHouse(), storeys: [meshHouse().storeys[0]], imported }).bim;
  expect(spaces.map(({ area }) => Math.round(area)).sort()).toEqual([28, 42]);
});

it("lays the floors of rooms onto the coverings that the file has on its slabs, not into them or onto rugs", () => {
  const bim = meshHouse();
  const things = [
    importedOf("Covering", boxes(0, 0.006, ["0.25 0.25, 5.9 7.75"])),
    importedOf("Rug", boxes(0, 0.02, ["7 3, 9 5"])),
  ];
  const { spaces } = withDerivedRooms({ ...bim, imported: [...bim.imported!, ...things] }).bim;
  const onGround = spaces.filter(({ storey }) => storey === 0).sort((a, b) => a.centroid[0] - b.centroid[0]);
  // floorLevel takes the median over the middle and the corners. The rug lies under the middle
  // alone, so four zeros outvote its 0.02.
  expect(onGround.map(({ elevation }) => elevation)).toEqual([0.006, 0]);
});

it("reads storeys and rooms anew, keeps their names, and lowers the whole building with its ground floor", () => {
  const wall = wallOf("2 0.25, 2 3", { elevation: 4, height: 2.8 });
  const slab: Slab = {
    id: "S0",
    storey: 0,
    kind: "floor",
    thickness: 0.2,
    elevation: 4,
    polygon: [points("0 0, 10 0, 10 8, 0 8")],
  };
  // Both old rooms share one centroid, so only their heights, less the shift of 1, tell which new
  // room gets which name.
  const spaces = [1, 4].map((elevation) => spaceOf(`Από ${elevation}`, "", { centroid: [4, 5], elevation }));
  const old = { ...meshHouse(1), walls: [wall], slabs: [slab], spaces };
  const { bim, shiftZ, notes } = rederiveImportedModel(old);
  expect([shiftZ, notes[0]]).toEqual([
    1,
    "2 όροφοι από τις στάθμες δαπέδου (+1.00 m, ύψος 3.00 m; +4.00 m, ύψος 3.00 m)",
  ]);
  expect(bim.storeys.map(({ name, elevation }) => [name, elevation])).toEqual([
    ["Ισόγειο", 0],
    ["1ος όροφος", 3],
  ]);
  // The slab's underside comes to 3 - 0.2 = 2.8, just below the upper floor, and must still count
  // as that storey.
  expect([...bim.walls, ...bim.slabs].map(({ storey, elevation }) => [storey, elevation])).toEqual([
    [1, 3],
    [1, 3],
  ]);
  const named = bim.spaces.filter(({ name }) => name.startsWith("Από"));
  expect(named.map(({ name, storey }) => [name, storey])).toEqual([
    ["Από 1", 0],
    ["Από 4", 1],
  ]);
  expect(bim.bbox3.max[2]).toBe(6);
});
