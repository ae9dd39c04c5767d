/*
 * Checks which way labelled objects turn, which labels give no piece, and which of the user's
 * edits take effect. The cases share one set of walls, and the drawn objects are boxes of 2 by 0.9
 * m at angle 0.
 */
import { expect, it } from "vitest";
import type { Point } from "../../geometry/vector";
import { readWall } from "../fixtures/linework";
import type { FurnitureCandidate } from "./candidates";
import { furnitureFromLabels } from "./labels";

const drawn = (center: Point, size: Point = [2, 0.9]): FurnitureCandidate => ({
  n: 1,
  center,
  size,
  angle: 0,
  corners: [],
  source: "outline",
  ids: [],
  lengthM: 5,
});
/** A room's walls left and right, and one below. */
const WALLS = [readWall("0 0, 0 9", 0.2), readWall("9 0, 9 9", 0.2), readWall("0 0, 9 0", 0.2)];

// A bed's back is its short -x end. At x = 7.9 that end lies at 6.9 while the other touches the
// wall's face at 8.9, so the bed turns by 180 degrees. A table has no back and stays.
it.each<[string, Point, number]>([
  ["bed", [1.1, 4], 0],
  ["bed", [7.9, 4], 180],
  ["sofa", [4.5, 0.6], 180],
  ["table", [7.9, 4], 0],
])("turns the back of a %s at %s to the wall", (is, center, degrees) => {
  expect(furnitureFromLabels([drawn(center)], [{ n: 1, is }], WALLS)).toMatchObject([
    { id: "c1", kind: is, angle: expect.closeTo((degrees * Math.PI) / 180, 4) },
  ]);
});

it.each([
  ["part", {}, []],
  ["round_table", {}, [{ kind: "round_table", size: [2, 2] }]],
  ["other", { label: " νησίδα ", height: 1.1 }, [{ kind: "generic", label: "νησίδα", height: 1.1 }]],
  [
    "bed",
    { label: "νησίδα", center: [5, 5] as Point, look: "plain" },
    [{ kind: "bed", center: [5, 5], look: "plain" }],
  ],
])("makes what the user says of an object called %s", (is, edit, pieces) => {
  const found = furnitureFromLabels([drawn([4, 4])], [{ n: 1, is }], WALLS, [], { 1: edit });
  expect(found).toMatchObject(pieces);
  // toMatchObject lets extra properties pass, so a label left on the bed would show only here.
  expect(found.some((piece) => piece.kind === "bed" && "label" in piece)).toBe(false);
});

it("lays pieces that are drawn nowhere along their longer side", () => {
  // The first is deeper than wide, so its sides swap and it turns by 90 degrees; the second is
  // dropped because a width must exceed 0.2.
  const extra = (size: Point) => ({ kind: "rug", center: [4, 4] as Point, size, angleDeg: 0 });
  expect(furnitureFromLabels([], [], WALLS, [extra([0.6, 2]), extra([0.2, 1])])).toEqual([
    { id: "x1", kind: "rug", center: [4, 4], size: [2, 0.6], angle: 1.5708, from: "claude" },
  ]);
});
