import { expect, it } from "vitest";
import { arc, line, polyline } from "../../dxf/fixtures/drawing";
import { points } from "../../fixtures/points";
import { polygonArea, type Ring } from "../../geometry/polygon";
import { buildBimFromPlans } from "../assembly/buildBim";
import { axisOf } from "../fixtures/analysisOf";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { floorAreas } from "../floor/floorAreas";
import type { Barriers } from "../floor/floorRaster";
import { ringEdges } from "../geometry/ringEdges";
import { defaultParams } from "../params";
import { analyzePlan } from "./analyzePlan";
import { aroundRooms } from "./aroundRooms";

/** A house of 8 × 6 m with a door to the right, beyond which a line goes round 2.5 × 3 m. */
const PORCH = [
  ...outlineOf(["0 0, 8 0.25", "0 5.75, 8 6", "0 0, 0.25 6", "7.75 0, 8 2", "7.75 2.9, 8 6"]),
  arc("7.75 2", 0.9, 90, 180, "door"),
  line("7.75 2, 6.85 2", "door"),
  polyline("8 1, 10.5 1, 10.5 4, 8 4", "wall"),
];
const COLUMNS = [1, 3.7].map((y) =>
  polyline(`10.2 ${y}, 10.5 ${y}, 10.5 ${y + 0.3}, 10.2 ${y + 0.3}`, "column", { closed: true }),
);

const area = (ring: Ring | null) => Math.round(polygonArea(ring ?? []));

it("brings a porch on columns under the roof", () => {
  const { slabRing, faceSpaces, exteriorRefs } = analyzePlan(planOf([...PORCH, ...COLUMNS]));
  expect(faceSpaces).toHaveLength(2);
  expect(area(slabRing)).toBe(56);
  // The wall between house and porch is seen from outside too.
  expect(exteriorRefs.size).toBe(4);
});

it("keeps the corner of a house whose outer walls leave gaps", () => {
  const corners = points("0 0, 12 0, 12 5, 5 5, 5 10, 0 10");
  // The wall on the right is missing.
  const walls = ["0 0, 12 0", "12 5, 5 5", "5 5, 5 10", "5 10, 0 10", "0 10, 0 0"].map((axis) => axisOf(axis));
  const bridged = points("-0.1 -0.1, 12.1 -0.1, 12.1 5.1, 6.5 5.1, 5.1 6.5, 5.1 10.1, -0.1 10.1");
  const outline = {
    faces: [],
    exteriorRefs: new Set([0, 1, 2, 3, 4]),
    footprintClosed: false,
    slabRing: bridged,
    hasBridges: true,
  };
  const { slabRing } = aroundRooms(outline, [{ polygon: corners, boundary: corners }], walls, []);
  expect([slabRing?.length, area(slabRing)]).toEqual([6, 89]);
});

it("makes a balcony of what nothing carries a roof over", () => {
  const { slabs, railings, walls } = buildBimFromPlans([planOf(PORCH)], defaultParams());
  expect(slabs.map(({ kind, polygon }) => [kind, area(polygon[0])])).toEqual([
    ["balcony", 8],
    ["floor", 48],
    ["roof", 48],
  ]);
  expect(railings).not.toHaveLength(0);
  expect(walls.filter(({ id }) => id.startsWith("PW"))).toHaveLength(4);
});

const floorBetween = (parts: Partial<Barriers>) =>
  floorAreas({
    walls: [],
    columns: [],
    doors: [],
    panes: [],
    lines: [],
    names: [],
    thinWalls: [],
    openSides: { straight: [], corners: [] },
    showsDoors: true,
    ...parts,
  });

it("takes what is closed between a room and the open for masonry", () => {
  const walls = ["0 0, 3 0", "4.6 0, 8 0", "8 0, 8 6", "8 6, 0 6", "0 6, 0 0"].map((axis) => axisOf(axis));
  const chimney = points("3 -0.2, 4.6 -0.2, 4.6 0.7, 3 0.7");
  const { areas, masonry } = floorBetween({
    walls,
    lines: ringEdges(chimney),
  });
  expect(areas).toHaveLength(1);
  expect(masonry).toHaveLength(1);
  expect([masonry[0].width, masonry[0].height].sort()).toEqual([expect.closeTo(0.9, 1), expect.closeTo(1.6, 1)]);
});

it("parts rooms behind one outer wall, though the next room runs on between its faces", () => {
  const faces = [points("0 0, 8 0, 8 4, 0 4"), points("0.2 0.2, 7.8 0.2, 7.8 3.8, 0.2 3.8")].flatMap(ringEdges);
  const broken = faces.filter(({ a }) => a[0] !== 7.8 || a[1] !== 0.2);
  const { areas } = floorBetween({
    walls: [axisOf("4 0.2, 4 3.8")],
    lines: [...broken, { a: [7.8, 0.2], b: [7.8, 2] }],
  });
  expect(areas).toHaveLength(2);
});

it.each([
  ["parts two rooms at the end of a wall, though the nib across is a line", "3 0, 3 4.1", 2],
  ["leaves a nook to its room, though a frame stands out at its mouth", "5 1.25, 8 1.25", 1],
  ["leaves a wide passage open", "3 0, 3 3.7", 1],
  ["parts two rooms there if no door is drawn at all", "3 0, 3 3.7", 2, false],
])("where it is narrow between walls %s", (_, wall, count, showsDoors = true) => {
  const outer = ["0 0, 8 0", "8 0, 8 5", "8 5, 0 5", "0 5, 0 0"];
  const { areas } = floorBetween({
    walls: [...outer, wall].map((axis) => axisOf(axis)),
    columns: [points("5 1, 5.2 1, 5.2 1.2, 5 1.2")],
    lines: [{ a: [3, 4.9], b: [3, 4.75] }],
    showsDoors,
  });
  expect(areas).toHaveLength(count);
});

it("builds no walls in the air that lead on from an upper storey", () => {
  const house = outlineOf(["0 0, 11 0.25", "0 5.75, 8 6", "0 0, 0.25 6", "7.75 0, 8 6"]);
  const floor = (id: string) => ({ ...planOf(house), id });
  const { walls } = buildBimFromPlans([floor("a"), floor("b")], { ...defaultParams(), storeys: 2 });
  const reach = (storey: number) =>
    Math.max(...walls.filter((wall) => wall.storey === storey).flatMap(({ start, end }) => [start[0], end[0]]));
  expect([reach(0), reach(1)].map(Math.round)).toEqual([11, 8]);
});

it("takes rooms that stand free in a hall for no buildings of their own", () => {
  const hall = ["0 0, 30 0.25", "0 19.75, 30 20", "0 0, 0.25 20", "29.75 0, 30 20"];
  const core = ["10 8, 16 8.2", "10 12.8, 16 13", "10 8, 10.2 13", "15.8 8, 16 13"];
  const glass = polyline("3 0, 6 0, 6 0.25, 3 0.25", "window", { closed: true });
  const { slabRing, slabRings } = analyzePlan(planOf([...outlineOf([...hall, ...core]), glass]));
  expect([area(slabRing), slabRings]).toEqual([600, undefined]);
});
