import { expect, it } from "vitest";
import { arc, line, polyline, text } from "../../dxf/fixtures/drawing";
import type { RoomLabel } from "../../interpretation/record";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { analyzePlan } from "./analyzePlan";

/** Plans in which everybody sees a wall, though not all of it is drawn as one. */

const areasOf = (...plan: Parameters<typeof planOf>) =>
  analyzePlan(planOf(...plan))
    .faceSpaces.map(({ area }) => Number(area.toFixed(1)))
    .sort((a, b) => a - b);

/** 8 × 6 m. */
const HOUSE = ["0 0, 8 0.25", "0 5.75, 8 6", "0 0, 0.25 6", "7.75 0, 8 6"];

it.each([
  ["the other face is the back of a cupboard", [line("4.1 0.25, 4.1 3", "furniture")]],
  ["the other face is the side of a stair", [line("4.1 0.25, 4.1 3", "stair")]],
  [
    "the other face was drawn while the layer of the lengths was the current one",
    [line("4.1 0.25, 4.1 3", "dimension")],
  ],
  ["the one face runs on over another layer", [line("4 0.25, 4 5.75", "hatch"), line("4.1 0.25, 4.1 3", "hatch")]],
])("reads a wall of which %s", (_, others) => {
  const walls = [...outlineOf([...HOUSE, "0.25 3, 4.1 3.1", "4 3, 4.1 5.75"]), line("4 0.25, 4 3", "wall")];
  expect(areasOf(walls)).toHaveLength(2);
  expect(areasOf([...walls, ...others])).toEqual([9.9, 10.3, 20.1]);
});

it("finds the other face of a wall that ends at a doorway, among the lines of a carpet", () => {
  const carpet = [0.4, 0.8, 1.2, 1.6, 2, 2.4, 2.8, 3.2, 3.6, 4].flatMap((y) => [
    line(`4.4 ${y}, 7.6 ${y + 1.6}`, "wall"),
    line(`4.4 ${y + 1.6}, 7.6 ${y}`, "wall"),
  ]);
  const walls = outlineOf([...HOUSE, "0.25 3, 4.1 3.1", "4 3, 4.1 5.75"]);
  const faces = [line("4 0.25, 4 2.1", "wall"), line("4.1 0.25, 4.1 2.1", "0")];
  const layers = [
    { name: "wall", role: "wall" as const, confidence: 0.4 },
    { name: "0", role: "ignore" as const, confidence: 0.3 },
  ];
  expect(areasOf([...walls, ...faces, ...carpet], { layers })).toEqual([9.9, 10.3, 20.1]);
});

it.each([
  ["BEDROOM", "KITCHEN", 2],
  ["LIVING ROOM", "KITCHEN", 1],
])("%s and %s on either side of a single line are %d", (left, right, count) => {
  const rooms: RoomLabel[] = [
    { name: left, position: [2, 3] },
    { name: right, position: [6, 3] },
  ];
  const { faceSpaces, axes } = analyzePlan(planOf([...outlineOf(HOUSE), line("4 0.25, 4 5.75", "wall")], { rooms }));
  expect([faceSpaces.length, axes.length]).toEqual([count, 3 + count]);
});

it("keeps lifts that are drawn in single lines apart, from each other and from their lobby", () => {
  const shafts = ["0.25 3.5, 3.25 3.5", "1.75 3.5, 1.75 5.75", "3.25 3.5, 3.25 5.75"].map((ends) => line(ends, "wall"));
  const names = [text("Lift 1", "0.6 4.5"), text("Lift 2", "2.1 4.5"), text("Hall", "5 2")];
  expect(areasOf([...outlineOf(HOUSE), ...shafts])).toEqual([41.3]);
  expect(areasOf([...outlineOf(HOUSE), ...shafts, ...names])).toEqual([3.3, 3.3, 34.5]);
});

it("parts two rooms at a single line only where a door stands in it", () => {
  const partition = ["4 0.25, 4 2", "4 2.9, 4 5.75"].map((ends) => line(ends, "wall"));
  const door = [arc("4 2", 0.9, 0, 90, "door"), line("4 2, 4.9 2", "door")];
  expect(areasOf([...outlineOf(HOUSE), line("4 0.25, 4 5.75", "wall")])).toEqual([41.3]);
  expect(areasOf([...outlineOf(HOUSE), ...partition, ...door])).toHaveLength(2);
});

it("takes partitions that hold a door for walls, whatever their layer is for", () => {
  const partition = [3.9, 4].flatMap((x) => [line(`${x} 0.25, ${x} 4`, "0"), line(`${x} 4.9, ${x} 5.75`, "0")]);
  const door = [arc("4 4", 0.9, 0, 90, "door"), line("4 4, 4.9 4", "door")];
  expect(areasOf([...outlineOf(HOUSE), ...partition])).toEqual([41.3]);
  expect(areasOf([...outlineOf(HOUSE), ...partition, ...door])).toEqual([20.1, 20.6]);
  const inCorner = [3.9, 4].map((x) => line(`${x} 1.2, ${x} 5.75`, "0"));
  const openAlongWall = [arc("4 0.3", 0.9, 0, 90, "door"), line("4 0.3, 4.9 0.3", "door")];
  expect(areasOf([...outlineOf(HOUSE), ...inCorner, ...openAlongWall])).toEqual([20.1, 20.6]);
});

it("finds the door between two nibs that are shorter than a wall is thick", () => {
  const corridor = [...HOUSE, "3 0.25, 3.1 5.75", "4 0.25, 4.1 5.75"];
  const widthsIn = (bodies: string[]) => analyzePlan(planOf(outlineOf(bodies))).placed.map(({ width }) => width);
  expect(widthsIn(corridor)).toEqual([]);
  expect(widthsIn([...corridor, "3.1 3, 3.18 3.1", "3.92 3, 4 3.1"])).toEqual([expect.closeTo(0.74)]);
});

it("finds a door where a wall stops before the next one, in a plan that shows none", () => {
  const window = polyline("1 0, 2 0, 2 0.25, 1 0.25", "window", { closed: true });
  const { faceSpaces, placed } = analyzePlan(planOf([...outlineOf([...HOUSE, "4 0.25, 4.25 4.55"]), window]));
  expect([faceSpaces.length, placed.map(({ kind }) => kind)]).toEqual([2, ["window", "door"]]);
});

it("finds a door where only one face of a wall stops and goes on, but not at a column", () => {
  const parting = [line("4 0.25, 4 5.75", "wall"), line("4.2 0.25, 4.2 3", "wall"), line("4.2 3.9, 4.2 5.75", "wall")];
  const column = polyline("4 3.2, 4.3 3.2, 4.3 3.6, 4 3.6", "column", { closed: true });
  const doorsOf = (...more: string[]) =>
    analyzePlan(planOf([...outlineOf(HOUSE), ...parting, ...more])).placed.map(({ kind, width }) => [kind, width]);
  expect(doorsOf()).toEqual([["door", expect.closeTo(0.9)]]);
  expect(doorsOf(column)).toEqual([]);
});

it("ends a wall where it is drawn to end, also where a switch board hangs there", () => {
  const walls = outlineOf([...HOUSE, "0.25 3, 3 3.25", "4.2 0, 4.45 6"]);
  const board = polyline("2.76 3.25, 3 3.25, 3 3.36, 2.76 3.36", "wall", { closed: true });
  expect(areasOf([...walls, board])).toEqual(areasOf(walls));
  expect(areasOf(walls)).toHaveLength(3);
});
