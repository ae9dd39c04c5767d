import { describe, expect, it } from "vitest";
import { arc, line, polyline } from "../../dxf/fixtures/drawing";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { analyzePlan } from "./analyzePlan";

/** The outer walls of a house of 8 × 6 m, 25 cm thick. */
const HOUSE = ["0 0, 8 0.25", "0 5.75, 8 6", "0 0, 0.25 6", "7.75 0, 8 6"];
/** The same without its upper right corner, where two windows of 1.65 m meet. */
const OPEN_CORNER = ["0 0, 8 0.25", "0 5.75, 6 6", "0 0, 0.25 6", "7.75 0, 8 4"];

const box = (x0: number, y0: number, x1: number, y1: number, layer: string) =>
  polyline(`${x0} ${y0}, ${x1} ${y0}, ${x1} ${y1}, ${x0} ${y1}`, layer, { closed: true });
const CORNER_WINDOWS = [box(6, 5.75, 7.65, 6, "window"), box(7.75, 4, 8, 5.65, "window")];

/** The clear areas of the rooms, smallest first, and how many openings there are. */
function read(entities: string[]) {
  const { faceSpaces, placed } = analyzePlan(planOf(entities));
  return [faceSpaces.map((room) => Number(room.area.toFixed(1))).sort((a, b) => a - b), placed.length];
}

describe("every room closes", () => {
  it.each<[where: string, entities: string[], areas: number[], openings: number]>([
    [
      "where two walls meet a third one from both sides, a little apart",
      [
        ...outlineOf([...HOUSE, "4 0, 4.2 6", "0 3, 4 3.2", "4.2 2.7, 4.3 2.9", "5.1 2.7, 8 2.9"]),
        arc("4.3 2.9", 0.8, 0, 90, "door"),
      ],
      [8.7, 9.6, 10.1, 10.3],
      1,
    ],
    [
      "where walls of two thicknesses turn away from one spot",
      outlineOf([
        ...["0 0, 8 0.25", "0 0, 0.25 6", "0 5.75, 5 6", "4.75 3.25, 5 6", "4.75 3.25, 8 3.5", "7.75 0, 8 3.5"],
        ...["0 3.15, 4.9 3.25", "4.8 0, 4.9 3.25"],
      ]),
      [8.6, 11.3, 13.2],
      0,
    ],
    [
      "in a corner of which windows leave only a pier",
      [...outlineOf([...OPEN_CORNER, "7.65 5.65, 8 6"]), ...CORNER_WINDOWS],
      [41.3],
      2,
    ],
    [
      "in a corner with a column between windows",
      [...outlineOf(OPEN_CORNER), box(7.65, 5.65, 8, 6, "column"), ...CORNER_WINDOWS],
      [41.3],
      2,
    ],
    [
      "round a core that stands apart from all walls, behind fronts of glass",
      [
        ...outlineOf(["0 0, 5 0.2", "0 3.8, 5 4", "0 0, 0.2 4", "4.8 0, 5 4", "10 0.5, 14 0.7", "10 3.3, 14 3.5"]),
        ...outlineOf(["10 0.7, 10.2 3.3", "13.8 0.7, 14 3.3"]),
        ...[1, 2, 3].map((x) => arc(`${x} 0.2`, 0.8, 0, 90, "door")),
        ...[box(5, 0, 16, 0.1, "window"), box(5, 3.9, 16, 4, "window"), box(15.9, 0.1, 16, 3.9, "window")],
      ],
      // Past the core one hardly gets from one side of the hall to the other.
      [8.4, 9.4, 16.6, 20.3],
      6,
    ],
    [
      "in an old stone house, with walls of 50 to 70 cm whose faces aren't parallel",
      [
        polyline("0 0, 9.1 -0.25, 9.25 5.05, -0.1 4.85", "wall", { closed: true }),
        polyline("0.65 0.55, 4.2 0.4, 4.3 4.3, 0.6 4.35", "wall", { closed: true }),
        polyline("4.75 0.4, 8.5 0.3, 8.65 4.5, 4.85 4.3", "wall", { closed: true }),
      ],
      [14, 15.3],
      0,
    ],
    [
      "at a partition too thin to be seen as an area",
      outlineOf([...HOUSE, "0 3, 8 3.1", "4 0, 4.06 3"]),
      [10.2, 10.3, 19.9],
      0,
    ],
    [
      "behind the nib between a door and a column",
      [
        ...outlineOf([
          "0 0, 0.5 0.25",
          "3.5 0, 3.9 0.25",
          "4.25 0, 8 0.25",
          ...HOUSE.slice(1),
          "4 1.2, 4.2 6",
          "4 0.3, 4.2 0.375",
        ]),
        box(0.5, 0, 3.5, 0.25, "window"),
        box(3.9, -0.05, 4.25, 0.3, "column"),
        line("4.2 0.375, 5.025 0.375", "door"),
        arc("4.2 0.375", 0.825, 0, 90, "door"),
      ],
      [19.5, 20.6],
      2,
    ],
    [
      "behind a door that is drawn as an open leaf",
      [...outlineOf([...HOUSE, "4 1.25, 4.1 6", "4 0, 4.1 0.35"]), line("4.1 0.35, 5 0.35", "door")],
      [20.1, 20.6],
      1,
    ],
    [
      "between single lines, beside doors in their corners",
      [
        ...["0 0, 8 0", "8 0, 8 6", "8 6, 0 6", "0 6, 0 0", "4 0, 4 0.2", "4 1.1, 4 6"].map((axis) =>
          line(axis, "wall"),
        ),
        arc("4 0.2", 0.9, 0, 90, "door"),
      ],
      [22, 22],
      1,
    ],
  ])("%s", (_, entities, areas, openings) => {
    expect(read(entities)).toEqual([areas, openings]);
  });
});

it("takes the steps round a landing before the door for no walls", () => {
  const steps = ["4 -0.6, 5 -0.6", "3.75 -0.85, 5.25 -0.85", "3.5 -1.1, 5.5 -1.1"].map((front) => {
    const [x0, y, x1] = front.split(/[ ,]+/).map(Number);
    return polyline(`${x0} 0, ${x0} ${y}, ${x1} ${y}, ${x1} 0`, "wall");
  });
  const walls = outlineOf(["0 0, 4.05 0.25", "4.95 0, 8 0.25", ...HOUSE.slice(1)]);
  const { axes } = analyzePlan(planOf([...walls, ...steps, arc("4.05 0.25", 0.9, 0, 90, "door")]));
  expect(axes).toHaveLength(4);
});

it("leaves a porch open behind its steps", () => {
  const house = outlineOf(["0 0, 0.25 8", "0 7.75, 8 8", "7.75 3, 8 8", "0 3, 3 3.25", "3.9 3, 8 3.25", "4 0, 4.25 3"]);
  const steps = [0, 0.3, 0.6, 0.9].map((y) => line(`0.25 ${y}, 4 ${y}`, "wall"));
  const { axes } = analyzePlan(planOf([...house, ...steps]));
  expect(axes.filter(({ start, end }) => start[1] < 1 && end[1] < 1)).toEqual([]);
});

it("leaves a porch open at its post", () => {
  const house = ["0 0, 7 0.25", "0 0, 0.25 8", "0 7.75, 10 8", "9.75 3, 10 8", "6.75 0, 7 3.25", "6.75 3, 10 3.25"];
  expect(read(outlineOf([...house, "9.7 0, 10 0.3"]))).toEqual([[62.3], 0]);
  expect(read([...outlineOf(house), box(9.7, 0, 10, 0.3, "column")])).toEqual([[62.3], 0]);
});

it("leaves a bay open to its room", () => {
  const outside = "0 0, 3 0, 4 -1, 5 -1, 6 0, 9 0, 9 6, 0 6";
  const inside = "0.25 0.25, 3.104 0.25, 4.104 -0.75, 4.896 -0.75, 5.896 0.25, 8.75 0.25, 8.75 5.75, 0.25 5.75";
  const faces = [outside, inside].map((ring) => polyline(ring, "wall", { closed: true }));
  expect(read(faces)).toEqual([[48.5], 0]);
});

it("reads a wall and its insulation as one", () => {
  const layers = [0.1, 0.15].map((depth) => box(depth, depth, 8 - depth, 6 - depth, "wall"));
  const { axes } = analyzePlan(planOf([...outlineOf(HOUSE), ...layers]));
  expect(axes.map((wall) => wall.thickness)).toEqual([0.25, 0.25, 0.25, 0.25]);
});

it("keeps the lines of two walls that a crossing one divides", () => {
  // The upper one stands 5 cm to the right; a door lies between it and the crossing wall.
  const walls = outlineOf([...HOUSE, "0 3, 8 3.1", "4 0, 4.1 3", "4.05 4, 4.15 6"]);
  const { axes } = analyzePlan(planOf([...walls, arc("4.15 3.1", 0.9, 0, 90, "door")]));
  const upright = axes.filter(({ start, end }) => Math.abs(start[0] - end[0]) < 0.01).map(({ start }) => start[0]);
  expect(upright.sort((a, b) => a - b)).toEqual([0.125, 4.05, 4.1, 7.875].map((x) => expect.closeTo(x, 2)));
});

it.each([25, 36, 65, 83])("reads a partition of 8 cm whole in a house turned by %i°", (rotationDeg) => {
  const { faceSpaces } = analyzePlan({ ...planOf(outlineOf([...HOUSE, "4.03 0, 4.11 6"])), rotationDeg });
  expect(faceSpaces).toHaveLength(2);
});
