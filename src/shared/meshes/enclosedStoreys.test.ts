/*
 * Checks that the floor area follows the walls wherever slabs end elsewhere, and that a model
 * whose slabs already fit comes back equal. Each case of the first test puts other slabs into the
 * same walled house, runs it through withEnclosedStoreys and reads the gross area from
 * computeQuantities.
 */
import { expect, it } from "vitest";
import { bimOf, spaceOf, wallOf } from "../bim/fixtures/bimOf";
import type { BimModel, Slab } from "../bim/model";
import { computeQuantities } from "../export/quantities";
import { points } from "../fixtures/points";
import { withEnclosedStoreys } from "./enclosedStoreys";

const slabOf = (...rings: string[]): Slab => ({
  id: "S0",
  storey: 0,
  polygon: rings.map(points),
  thickness: 0.2,
  elevation: 0,
  kind: "floor",
});

/** 10 × 8 m along its outer faces, with a garage that the file has no room for. */
const house = (parts: Partial<BimModel>) =>
  bimOf({
    walls: [...["0.1 0.1, 9.9 0.1", "9.9 0.1, 9.9 7.9", "9.9 7.9, 0.1 7.9", "0.1 7.9, 0.1 0.1", "6 0.1, 6 7.9"]].map(
      (axis, i) => wallOf(axis, { id: `W0-${i}` }),
    ),
    spaces: [spaceOf("Living room", "0.2 0.2, 5.9 0.2, 5.9 7.8, 0.2 7.8", { area: 43.3, centroid: [3, 4] })],
    ...parts,
  });

const OUTER = "0 0, 10 0, 10 8, 0 8";
/**
 * Must add nothing to the total: counted as a storey of its own, its 80 m² would make 160.
 */
const DECK = { ...slabOf(OUTER), storey: 1, elevation: 3 };

// The first plate is 16 × 14 m, or 224 m², yet 80 count. The void runs from the gallery's edge at
// y = 4 to the inner face at 7.8, so 3.7 × 3.8 = 14.06 m² go off and 65.94 remain.
it.each([
  ["one plate for house and terrace", [slabOf("-3 -3, 13 -3, 13 11, -3 11")], 80],
  [
    "plates between the walls",
    [slabOf("0.2 0.2, 5.9 0.2, 5.9 7.8, 0.2 7.8"), slabOf("6.1 0.2, 9.8 0.2, 9.8 7.8, 6.1 7.8")],
    80,
  ],
  [
    "a void beside a gallery",
    [slabOf("0.2 0.2, 5.9 0.2, 5.9 7.8, 0.2 7.8"), slabOf("6.1 0.2, 9.8 0.2, 9.8 4, 6.1 4")],
    80 - 3.7 * 3.8,
  ],
  ["plates that are only faces", [], 80],
  ["the plate under the roof on a level of its own", [slabOf(OUTER), DECK], 80],
])("counts what the walls enclose in a file with %s", (_, slabs, area) => {
  const storeys = [0, 3].map((elevation, index) => ({ index, name: `${index}`, elevation, height: 3 }));
  const bim = withEnclosedStoreys(house({ slabs, storeys, stats: { footprintArea: 80 } }));
  expect(computeQuantities(bim, { northAngleDeg: 0 }).totals.grossArea).toBeCloseTo(area, 1);
  // Holds for the void too, since the footprint is taken from outer rings alone.
  expect(bim.stats.footprintArea).toBe(80);
});

it("leaves slabs that end at the outer faces as the file has them, with their stairwell", () => {
  const bim = house({ slabs: [slabOf(OUTER, "1 1, 1 3, 2 3, 2 1")] });
  expect(withEnclosedStoreys(bim)).toEqual(bim);
});
