/*
 * Checks which thing `hitAt` picks where several lie on top of each other, and how its reach
 * depends on the zoom. Small builders make objects and pieces that lie square to the axes, and
 * `hit` passes a sheet through `shownSheet` with one large room before asking. The room lies
 * behind the fixtures, so getting it back means that nothing in front of it was hit.
 */
import { expect, it } from "vitest";
import type { Point } from "../../../shared/geometry/vector";
import { sheetOf } from "../../../shared/plan3d/fixtures/sheetOf";
import type { Plan3DSheet } from "../../../shared/plan3d/types";
import type { FurnitureCandidate } from "../../../shared/reading/furniture/candidates";
import type { PlanPiece } from "../../../shared/reading/furniture/labels";
import { type Hit, hitAt } from "./hits";
import { isOn, type ShownRoom, shownSheet } from "./shownSheet";

/**
 * The corners and the size must agree: `hitAt` finds an object by its corners but ranks
 * overlapping ones by the area of its size.
 */
const objectAt = (n: number, [x, y]: Point, [w, d]: Point): FurnitureCandidate => {
  const corners: Point[] = [
    [x - w / 2, y - d / 2],
    [x + w / 2, y - d / 2],
    [x + w / 2, y + d / 2],
    [x - w / 2, y + d / 2],
  ];
  return { n, center: [x, y], size: [w, d], angle: 0, corners, source: "outline", ids: [], lengthM: 1 };
};
const pieceAt = (id: string, kind: PlanPiece["kind"], center: Point, size: Point): PlanPiece => ({
  id,
  kind,
  center,
  size,
  angle: 0,
  from: "user",
});

const room: ShownRoom = {
  id: "room",
  name: "ΣΑΛΟΝΙ",
  area: 100,
  outline: [
    [0, 0],
    [20, 0],
    [20, 20],
    [0, 20],
  ],
  middle: [10, 10],
};
/** An outer wall of the house runs along y = 0.125, up to 12 m. */
const drawn = {
  cands: [objectAt(1, [3, 3], [2, 2]), objectAt(2, [3, 3], [0.5, 0.5]), objectAt(3, [6, 3], [1, 1])],
  labels: { 3: "part" },
  extraFurniture: [
    pieceAt("rug", "rug", [9, 3], [1, 1]),
    pieceAt("bed", "bed", [9, 3], [2, 1.6]),
    pieceAt("lamp", "plant", [9.6, 3], [0.4, 0.4]),
  ],
  userOpenings: { remove: [], add: [{ kind: "window", position: [2, 0.125], width: 1 }] },
} satisfies Partial<Plan3DSheet>;

/**
 * At the default 100 pixels per metre the padding of 3 pixels is 0.03 m.
 */
const hit = (sheet: Plan3DSheet, at: Point, scale = 100) => hitAt(shownSheet(sheet, [room]), at, scale);

// The bed spans x from 8 to 10, the rug from 8.5 to 9.5 and the lamp from 9.4 to 9.8. At 9.6 the
// lamp's 0.16 square metres beat the bed's 3.2. At 9.1 the rug's 1 square metre would win by size,
// so the bed comes first only because rugs are sorted last. Object 3 is labelled "part", which
// keeps it out of the shown objects and leaves the room.
it.each<[string, Point, Hit | null]>([
  ["the smaller of two pieces", [9.6, 3], { is: "piece", id: "lamp" }],
  ["what stands on a rug, though the rug is smaller", [9.1, 3], { is: "piece", id: "bed" }],
  ["the smaller of two objects", [3.1, 3], { is: "object", n: 2 }],
  ["the room behind part of another piece", [6, 3], { is: "room", id: "room" }],
  ["nothing outside", [30, 3], null],
])("finds %s", (_, at, expected) => {
  expect(hit(sheetOf(drawn), at)).toEqual(expected);
});

it("finds openings beside their line, the farther away the smaller they look", () => {
  const sheet = sheetOf(drawn);
  // The point is 0.275 m from the window's position. At scale 100 the reach is 0.16 + 0.03 = 0.19
  // m, which misses; at scale 20 it is 0.16 + 0.15 = 0.31 m, which finds it.
  expect(hit(sheet, [2, 0.4])).toMatchObject({ is: "room" });
  expect(hit(sheet, [2, 0.4], 20)).toMatchObject({ is: "opening" });
});

it("finds walls only where they were read, also those taken out", () => {
  const wall = (a: Point, b: Point) => ({ a, b, thickness: 0.25, exterior: true });
  const reading = {
    widthM: 12,
    depthM: 9,
    walls: [wall([0, 0.125], [12, 0.125]), wall([11.875, 0], [11.875, 9])],
    openings: [],
    rooms: [],
    stairs: [],
    balconies: [],
    columns: [],
    scaleEvidence: "",
    confidence: 1,
    notes: "",
    model: "",
  };
  const sheet = sheetOf({ mode: "claude", reading, review: null });
  const found = hit(sheet, [11.9, 5]);
  // The number is taken from the hit, so the test does not depend on how walls are numbered.
  const n = found?.is === "wall" ? found.n : 0;
  expect(isOn(shownSheet(sheet, []), n)).toBe(true);
  // A wall switched off here stays in the numbered list with `isOn` false. It must remain
  // hittable, or no click could put it back.
  const without = { ...sheet, wallChoice: { [n]: false } };
  expect([hit(without, [11.9, 5]), isOn(shownSheet(without, []), n)]).toEqual([{ is: "wall", n }, false]);
  expect(hit(sheetOf(), [11.9, 5])).toMatchObject({ is: "room" });
});
