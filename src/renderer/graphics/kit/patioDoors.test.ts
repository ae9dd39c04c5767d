import { expect, it } from "vitest";
import { bimOf, openingOf, spaceOf, wallOf } from "../../../shared/bim/fixtures/bimOf";
import type { Opening } from "../../../shared/bim/model";
import { isPatioDoor } from "./patioDoors";

it.each<[string, string, number, Opening["swing"], boolean]>([
  ["a wide door without a swing", "Σαλόνι", 1.8, undefined, true],
  ["one with a leaf", "Σαλόνι", 1.8, { hinge: "start", side: "plus", angleDeg: 90 }, false],
  ["a front door", "Σαλόνι", 1, undefined, false],
  ["the gate of a garage", "GARAGE", 2.7, undefined, false],
])("%s: %s, %d m", (_, room, width, swing, isGlass) => {
  const wall = wallOf("0 0, 5 0", { isExterior: true });
  const bim = bimOf({ walls: [wall], spaces: [spaceOf(room, "0 0.1, 5 0.1, 5 4, 0 4")] });
  expect(isPatioDoor({ ...openingOf("door", width, 2.1), offset: 1, swing }, wall, bim)).toBe(isGlass);
});
