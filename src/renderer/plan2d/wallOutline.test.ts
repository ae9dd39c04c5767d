import { expect, it } from "vitest";
import { wallOf } from "../../shared/bim/fixtures/bimOf";
import { dist } from "../../shared/geometry/vector";
import { outlineWalls } from "./wallOutline";

/** Metres of outline that each wall has of its own. */
const lengths = (...walls: ReturnType<typeof wallOf>[]) =>
  outlineWalls(walls).map(({ outline }) => outline.reduce((sum, { a, b }) => sum + dist(a, b), 0));

it("leaves a lone wall its whole outline", () => {
  expect(lengths(wallOf("0 0, 5 0"))).toEqual([expect.closeTo(10.4, 2)]);
});

it("joins walls that meet in a corner, in a T and end to end", () => {
  // Each is 5.1 m long outside and 4.9 m inside, and has one free end.
  const corner = lengths(wallOf("0 0, 5 0", { startExt: 0.1 }), wallOf("0 0, 0 5", { startExt: 0.1 }));
  expect(corner[0] + corner[1]).toBeCloseTo(2 * (5.1 + 4.9 + 0.2), 1);
  const [through, stem] = lengths(wallOf("-5 0, 5 0"), wallOf("0 0, 0 5"));
  expect([through, stem]).toEqual([expect.closeTo(20.4 - 0.2, 1), expect.closeTo(4.9 * 2 + 0.2, 1)]);
  expect(lengths(wallOf("0 0, 5 0"), wallOf("5 0, 9 0"))).toEqual([expect.closeTo(10.2, 1), expect.closeTo(8.2, 1)]);
});
