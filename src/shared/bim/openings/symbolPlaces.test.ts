import { expect, it } from "vitest";
import type { Point } from "../../geometry/vector";
import { symbolOf } from "../fixtures/analysisOf";
import { singleSymbols, symbolsApart, symbolsInPlace } from "./symbolPlaces";

/** A window's glass from (x, 0) to (x + 1, 0.25), with a sill that reaches `sill` metres farther on both sides. */
const windowAt = (x: number, sill = 0) =>
  symbolOf("window", `${x - sill} 0, ${x + 1 + sill} 0, ${x + 1} 0.25, ${x} 0.25`);

it("parts windows of one row whose sills overlap", () => {
  const row = symbolsApart([windowAt(0, 0.1), windowAt(1.1, 0.1), windowAt(4, 0.1)]);
  expect(row.map(({ jambs }) => jambs?.map(([x]) => Number(x.toFixed(3))))).toEqual([
    [-0.1, 1.025],
    [1.075, 2.2],
    undefined,
  ]);
});

it("takes a corner of glass for its windows, where these have symbols of their own", () => {
  const corner = symbolOf("window", "0 0, 3.5 0, 3.5 3");
  const [left, right] = [windowAt(0.5), windowAt(2)];
  expect(singleSymbols([corner, left, right])).toEqual([left, right]);
  expect(singleSymbols([corner, left])).toEqual([corner, left]);
});

it("keeps a window whose frame lies flush with the wall's face, and no sill that lies before it", () => {
  const isSolid = ([, y]: Point) => y >= 0 && y <= 0.15;
  const frame = symbolOf("window", "0 0.01, 1 0.01, 1 0.04, 0 0.04");
  const sill = symbolOf("window", "3 -0.04, 4 -0.04, 4 -0.01, 3 -0.01");
  expect(symbolsInPlace([frame, sill], [], isSolid)).toEqual([frame]);
});

it("keeps the leaf of a door that is drawn shut before its wall, beside a swing of its own", () => {
  const isSolid = ([, y]: Point) => y >= 0 && y <= 0.1;
  const leaf = symbolOf("door", "0 -0.05, 0.8 -0.05");
  const swing = { center: [0, -0.05] as Point, radius: 0.8, mid: [0.57, 0.52] as Point, id: 7 };
  const door = { a: leaf.points[0], b: leaf.points[1], arcs: [swing] };
  expect(symbolsInPlace([leaf], [], isSolid)).toEqual([]);
  expect(symbolsInPlace([leaf], [door], isSolid)).toEqual([{ ...leaf, jambs: leaf.points }]);
});
