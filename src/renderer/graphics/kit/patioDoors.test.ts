import { expect, it } from "vitest";
import { bimOf, openingOf, spaceOf, wallOf } from "../../../shared/bim/fixtures/bimOf";
import type { Opening, Slab } from "../../../shared/bim/model";
import { points } from "../../../shared/fixtures/points";
import { isPatioDoor } from "./patioDoors";

const leaf: Opening["swing"] = { hinge: "start", side: "plus", angleDeg: 90 };
const balcony: Slab = {
  ...{ id: "BL", storey: 0, kind: "balcony", thickness: 0.2, elevation: 0 },
  polygon: [points("0 -1.5, 5 -1.5, 5 0, 0 0")],
};

it.each<[string, string, number, Opening["swing"], Slab[], boolean]>([
  ["a wide door without a swing", "Σαλόνι", 1.8, undefined, [], true],
  ["one with a leaf", "Σαλόνι", 1.8, leaf, [], false],
  ["a front door", "Σαλόνι", 1, undefined, [], false],
  ["the gate of a garage", "GARAGE", 2.7, undefined, [], false],
  ["a door with a leaf to a balcony", "Υπνοδωμάτιο", 0.8, leaf, [balcony], true],
  ["a front door on a veranda", "Είσοδος", 1, leaf, [balcony], false],
])("%s: %s, %d m", (_, room, width, swing, slabs, isGlass) => {
  const wall = wallOf("0 0, 5 0", { isExterior: true });
  const bim = bimOf({ walls: [wall], slabs, spaces: [spaceOf(room, "0 0.1, 5 0.1, 5 4, 0 4")] });
  expect(isPatioDoor({ ...openingOf("door", width, 2.1), offset: 1, swing }, wall, bim)).toBe(isGlass);
});
