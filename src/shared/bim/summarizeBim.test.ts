import { expect, it } from "vitest";
import { bimOf, spaceOf, wallOf } from "./fixtures/bimOf";
import type { ImportedMesh, Roof } from "./model";
import { DEFAULT_PARAMS } from "./params";
import { summarizeBim } from "./summarizeBim";

const roof: Roof = {
  id: "roof",
  type: "gable",
  footprint: [],
  elevation: 3,
  pitchDeg: 25,
  overhang: 0.5,
  ridgeHeight: 1,
  faces: [],
};

it("describes a house with a basement", () => {
  const bim = bimOf({
    storeys: [
      { index: 0, name: "Υπόγειο", elevation: -2.6, height: 2.6 },
      { index: 1, name: "Ισόγειο", elevation: 0, height: 3 },
    ],
    walls: [
      wallOf("0 0, 1 0", { isExterior: true }),
      wallOf("0 0, 1 0", { storey: 1, isExterior: true }),
      wallOf("0 0, 0 1", { storey: 1, isExterior: true }),
      wallOf("0 1, 1 1", { storey: 1 }),
    ],
    spaces: [spaceOf("Κουζίνα", "0 0, 1 0, 1 1", { storey: 1, area: 12.5, centroid: [2.04, -1] })],
    roof,
    bbox: { minX: -0.25, minY: 0, maxX: 10.25, maxY: 8 },
    bbox3: { min: [0, 0, -2.9], max: [0, 0, 4.66] },
    warnings: ["ένα", "δύο"],
    stats: { plans: 2, walls: 4, doors: 1, windows: 2, columns: 0, footprintArea: 84, totalArea: 12.5 },
  });
  expect(summarizeBim(bim, DEFAULT_PARAMS)).toBe(
    `Building footprint ≈ 10.5 × 8.0 m, bbox x -0.3…10.3, y 0.0…8.0, height to top 4.7 m (z up).
Storeys: 2 × 2.6 m (2 distinct plans). Walls: 4 (exterior 2 on ground floor). Doors 1, windows 2, columns 0, stairs 0, balconies 0.
Roof: gable 25°. Footprint area 84 m², net room area 12.5 m².
Rooms (Ισόγειο): Κουζίνα 12.5 m² @(2.0,-1.0)
North: 0° from +Y (CW). Location: Αθήνα (37.98, 23.73).
Warnings: ένα | δύο`,
  );
});

it("says nothing of what an imported model lacks", () => {
  const text = summarizeBim(bimOf({ storeys: [], stats: { walls: 0 } }));
  expect(text).toContain("Storeys: 0 × 3 m (1 distinct plans)");
  expect(text).toContain("Roof: none.");
  expect(text).not.toMatch(/Rooms|North|Warnings/);
  const mesh = { ifcType: "IFCROOF" } as ImportedMesh;
  const model = bimOf({ storeys: [], imported: [mesh], stats: { plans: 0 } });
  expect(summarizeBim(model)).toMatch(/^Storeys: 0 × 3 m\. Walls.*\nRoof: as in the imported model\./m);
});
