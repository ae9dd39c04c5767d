import { expect, it } from "vitest";
import { arc, dxf, line, polyline, text } from "../dxf/fixtures/drawing";
import { parseDxf } from "../dxf/parse";
import { drawnPlan } from "../reading/fixtures/drawnPlan";
import { tellSheets } from "./readSheets";

const box = (x: number, y: number, width: number, height: number) =>
  polyline(`${x} ${y}, ${x + width} ${y}, ${x + width} ${y + height}, ${x} ${y + height}`, "0", { closed: true });

/** Five storeys of panes in their frames. */
const glassFront = Array.from({ length: 40 }, (_, i) => [1.5 * (i % 8), 1.5 * Math.floor(i / 8)]).flatMap(([x, y]) => [
  box(x, y, 1.35, 1.35),
  box(x + 0.1, y + 0.1, 1.15, 1.15),
]);

const namedRooms = [0, 5, 10, 15].flatMap((x) => [
  box(x, 0, 5, 5),
  box(x + 0.1, 0.1, 4.8, 4.8),
  text(`BEDROOM ${x / 5 + 1}`, `${x + 1} 2`),
]);

/** 2.2 × 2.2 m. */
const cabin = [
  polyline("0.5 0, 0 0, 0 2.2, 2.2 2.2, 2.2 0, 1.3 0, 1.3 0.15, 2 0.15, 2 2, 0.15 2, 0.15 0.15, 0.5 0.15", "0", {
    closed: true,
  }),
  line("0.5 0, 0.5 -0.8"),
  arc("0.5 0", 0.8, 270, 360),
];

/** Two flights of treads beside each other, in a unit that makes a house of them. */
const stair = Array.from({ length: 20 }, (_, i) => box(4 * (i % 10), 20 * Math.floor(i / 10), 4, 20));

it.each([
  ["rooms with a door", drawnPlan(0, 0, [5, 4], 8), "plan"],
  ["a cabin with its door", cabin, "plan"],
  ["the same below the class of a student", drawnPlan(0, 0, [5, 4], 8, "SECTION: G"), "plan"],
  ["rooms without doors that have names", namedRooms, "plan"],
  ["a stair that is called a plan", [...stair, text("PLAN", "0 -2", "0", 0.5)], "other"],
  ["the same that is called a section", [...stair, text("SECTION A-A", "0 -2", "0", 0.5)], "section"],
  ["panes in their frames", glassFront, "other"],
  ["the same under a title", [...glassFront, text("FRONT VIEW", "0 -2", "0", 0.5)], "elevation"],
])("takes a single drawing for what it shows: %s", (_, entities, kind) => {
  const { sheets } = tellSheets(parseDxf(dxf({ units: 6, entities }), "drawing.dxf"));
  expect(sheets.map(({ guess }) => guess.kind)).toEqual([kind]);
});

it("takes boards of switches for no storeys, though they are called after them", () => {
  const board = (x: number) =>
    Array.from({ length: 36 }, (_, i) => line(`${x + i / 4} ${i % 3}, ${x + i / 4} ${6 + (i % 5)}`));
  const boards = ["GROUND FLOOR SB", "FIRST FLOOR SB"].flatMap((title, i) => [
    ...board(20 * i),
    line(`${20 * i} 8, ${20 * i + 9} 8`),
    ...[1, 2, 3].map((k) => text(`S${k}`, `${20 * i + 2 * k} 7`)),
    text(title, `${20 * i} -1`, "0", 0.5),
  ]);
  const { sheets } = tellSheets(parseDxf(dxf({ units: 6, entities: boards }), "drawing.dxf"));
  expect(sheets.map(({ guess }) => guess.kind)).not.toContain("plan");
});
