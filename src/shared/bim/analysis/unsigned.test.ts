import { describe, expect, it } from "vitest";
import { arc, line, polyline, text } from "../../dxf/fixtures/drawing";
import type { DxfEntity } from "../../dxf/model";
import { emptyOverrides, type RoomLabel } from "../../interpretation/record";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import { analyzePlan } from "./analyzePlan";

/** Drawings that say little: everything lies on one layer, and openings have no sign of their own. */

const areasOf = (...plan: Parameters<typeof planOf>) =>
  analyzePlan(planOf(...plan))
    .faceSpaces.map(({ area }) => Number(area.toFixed(1)))
    .sort((a, b) => a - b);
const openingsOf = (...plan: Parameters<typeof planOf>) =>
  analyzePlan(planOf(...plan)).placed.map(({ kind, width }) => `${kind} ${width.toFixed(1)}`);

const box = (x0: number, y0: number, x1: number, y1: number, layer = "wall") =>
  polyline(`${x0} ${y0}, ${x1} ${y0}, ${x1} ${y1}, ${x0} ${y1}`, layer, { closed: true });

/** 8 × 6 m, without the lower side. */
const SIDES = ["0 5.75, 8 6", "0 0, 0.25 6", "7.75 0, 8 6"];

describe("a room that lies open to the outside", () => {
  it.each<[where: string, bodies: string[], areas: number[], openings: string[]]>([
    ["behind a gap as wide as a garage door", [...SIDES, "0 0, 1.5 0.25", "6.5 0, 8 0.25"], [41.3], ["door 5.0"]],
    ["behind a glass front without a line", [...SIDES, "3.9 0.3, 4.1 6"], [20.6, 20.6], ["door 3.8", "door 3.8"]],
    [
      "beside the corner of the next one",
      ["0 5.75, 8 6", "0 0, 0.25 6", "3.9 0, 4.1 6", "7.75 0, 8 6", "3.9 0, 8 0.25"],
      [20.1, 20.5],
      ["door 3.8"],
    ],
  ])("is one: %s", (_, bodies, areas, openings) => {
    const rooms: RoomLabel[] = [2, 6].map((x) => ({ name: `Χώρος ${x}`, position: [x, 3] }));
    expect(areasOf(outlineOf(bodies), { rooms })).toEqual(areas);
    expect(openingsOf(outlineOf(bodies), { rooms })).toEqual(openings);
  });

  it("ends at a thin front, but not at the border of a carpet", () => {
    const walls = ["0 5.75, 8 6", "0 -2, 0.25 6", "3.9 -2, 4.1 6", "7.75 -2, 8 6"];
    const front = [line("0.25 0, 7.75 0", "0"), line("0.25 0.1, 7.75 0.1", "0")];
    const carpet = [box(1, 2, 3, 4, "0"), box(1.1, 2.1, 2.9, 3.9, "0")];
    const rooms: RoomLabel[] = [2, 6].map((x) => ({ name: `Χώρος ${x}`, position: [x, 3] }));
    expect(areasOf([...outlineOf(walls), ...front, ...carpet], { rooms })).toEqual([20.6, 20.6]);
  });

  it("ends at its gate, and not at a wall along the street", () => {
    const rooms: RoomLabel[] = [{ name: "GARAGE", position: [4, 3] }];
    const walls = outlineOf([...SIDES, "-1 -8.9, 9 -8.7"]);
    expect(areasOf([...walls, line("0.25 0, 7.75 0", "wall")], { rooms })).toEqual([43.1]);
  });

  it("is none where nothing says that this is a plan", () => {
    expect(areasOf(outlineOf([...SIDES, "0 0, 1.5 0.25", "6.5 0, 8 0.25"]))).toEqual([]);
  });

  it("is none between two walls that lead into the garden", () => {
    const house = [...SIDES, "0 0, 8 0.25"];
    expect(areasOf(outlineOf([...house, "0 -3, 0.2 0", "7.8 -3, 8 0"]))).toEqual([41.3]);
  });
});

it("takes an empty gap for the way in where windows show their panes", () => {
  const sides = ["0 0, 0.25 6", "7.75 0, 8 6", "0 0, 1 0.25", "2 0, 8 0.25"];
  const back = ["0 5.75, 1 6", "2.5 5.75, 5 6", "6.5 5.75, 8 6"];
  const panes = [1, 5].flatMap((x) => [5.85, 5.9].map((y) => line(`${x} ${y}, ${x + 1.5} ${y}`, "0")));
  const kinds = (...lines: string[]) => openingsOf([...outlineOf([...sides, ...back]), ...lines]).sort();
  expect(kinds(...panes)).toEqual(["door 1.0", "window 1.5", "window 1.5"]);
  expect(kinds()).toEqual(["window 1.0", "window 1.5", "window 1.5"]);
});

it("takes a gap in a wall for an opening where a line runs on past it, but a niche for none", () => {
  const front = outlineOf([...SIDES, "0 0, 3 0.25", "4.2 0, 8 0.25"]);
  const threshold = line("3 0, 4.2 0", "wall");
  expect(openingsOf([...front, threshold])).toEqual(["window 1.2"]);
  const inside = outlineOf([...SIDES, "0 0, 8 0.25", "3.9 0, 4.1 1", "3.9 2, 4.1 4", "3.9 5, 4.1 6"]);
  expect(openingsOf([...inside, line("3.9 0, 3.9 6", "wall")])).toEqual(["door 1.0", "door 1.0"]);
  const niche = outlineOf([...SIDES, "0 0, 8 0.25", "0 0.25, 3 0.5", "4.2 0.25, 8 0.5"]);
  expect(openingsOf(niche)).toEqual([]);
});

it("gives a room that nothing leads into the door that a line across its wall marks", () => {
  const walls = outlineOf([...SIDES, "0 0, 8 0.25", "3.9 0.2, 4.1 5.8"]);
  const mark = line("3.9 1.25, 4.1 1.25", "wall");
  const rest = line("3.9 4.75, 4.1 4.75", "wall");
  const swings = [arc("1 0.25", 0.9, 0, 90, "wall"), arc("6 0.25", 0.9, 0, 90, "wall")];
  const leaves = [line("1 0.25, 1 1.15", "wall"), line("6 0.25, 6 1.15", "wall")];
  const jambs = [1, 1.9, 6, 6.9].map((x) => line(`${x} 0, ${x} 0.25`, "wall"));
  expect(openingsOf(walls)).toEqual([]);
  expect(openingsOf([...walls, mark])).toEqual(["door 1.0"]);
  expect(openingsOf([...walls, mark, rest])).toEqual(["door 1.0"]);
  expect(openingsOf([...walls, mark, ...swings, ...leaves, ...jambs])).toEqual(["door 0.9", "door 0.9"]);
});

it("leaves the lobby whole before two doors that shut at the end of one wall", () => {
  const walls = outlineOf([...SIDES, "0 0, 8 0.25", "3.9 1.1, 4.1 6", "0 1.1, 3 1.3", "5 1.1, 8 1.3"]);
  const doors = [arc("3 1.3", 0.9, 0, 90, "wall"), arc("5 1.3", 0.9, 90, 180, "wall")];
  const leaves = [line("3 1.3, 3 2.2", "wall"), line("5 1.3, 5 2.2", "wall")];
  expect(areasOf([...walls, ...doors, ...leaves])).toEqual([6.4, 16.2, 16.2]);
});

it.each([
  ["a doorway parts two rooms", 1.4, [20.1, 20.1], ["door 1.4"]],
  ["a wide passage leaves an open plan one room", 2.4, [41.3], []],
])("between two ends of a wall %s", (_, width, areas, openings) => {
  const plan = outlineOf([...SIDES, "0 0, 8 0.25", "3.9 0, 4.1 1.5", `3.9 ${1.5 + width}, 4.1 6`]);
  expect(areasOf(plan)).toEqual(areas);
  expect(openingsOf(plan)).toEqual(openings);
});

describe("a room inside another", () => {
  const living = [...SIDES, "0 0, 8 0.25"];
  const wc = ["3 2, 3.5 2.1", "4.3 2, 5 2.1", "3 3.9, 5 4", "3 2, 3.1 4", "4.9 2, 5 4"];
  const walls = [...outlineOf([...living, ...wc]), arc("3.5 2", 0.8, 270, 360, "door")];

  it.each([
    ["LIVING, then WC", [text("LIVING", "1 1"), text("WC", "4 3")]],
    ["WC, then LIVING", [text("WC", "4 3"), text("LIVING", "1 1")]],
  ])("has its own name and floor, in whatever order they are written: %s", (_, texts) => {
    const { faceSpaces } = analyzePlan(planOf([...walls, ...texts]));
    expect(faceSpaces.map(({ name, area }) => `${name} ${area.toFixed(1)}`).sort()).toEqual(["LIVING 37.3", "WC 3.2"]);
  });

  it("takes the name that the user gives to a point in it", () => {
    const overrides = { ...emptyOverrides(), roomNames: [{ x: 4, y: 3, name: "Λουτρό" }] };
    const { faceSpaces } = analyzePlan(planOf(walls, { overrides }));
    const named = faceSpaces.find(({ name }) => name === "Λουτρό");
    expect(named?.area).toBeCloseTo(3.2, 1);
  });
});

describe("among the lines of the walls", () => {
  const house = [...SIDES, "0 0, 8 0.25"];
  /** Two lines across the lower wall, and a pane between them. */
  const window = [line("2 0, 2 0.25", "wall"), line("3.5 0, 3.5 0.25", "wall"), line("2 0.12, 3.5 0.12", "wall")];
  /** Plaster along all inner faces. */
  const plaster = box(0.22, 0.22, 7.78, 5.78);

  it("finds a window, also where the walls are drawn with their plaster", () => {
    expect(openingsOf([...outlineOf(house), ...window])).toEqual(["window 1.5"]);
    expect(openingsOf([...outlineOf(house), plaster, ...window])).toEqual(["window 1.5"]);
  });

  it("finds a window that is no more than a rectangle over the wall, but takes a column there for none", () => {
    expect(openingsOf([...outlineOf(house), box(2, 0, 3.5, 0.25), box(5, 0, 5.4, 0.25)])).toEqual(["window 1.5"]);
  });

  it("finds a high window, which is dashed as it lies above the plan", () => {
    const { dxf, ...plan } = planOf([...outlineOf(house), ...window]);
    const walls = dxf.entities.length - window.length;
    const entities = dxf.entities.map((entity, i): DxfEntity => (i < walls ? entity : { ...entity, dashed: true }));
    const { placed } = analyzePlan({ ...plan, dxf: { ...dxf, entities } });
    expect(placed.map(({ kind, width }) => `${kind} ${width.toFixed(1)}`)).toEqual(["window 1.5"]);
  });

  it("finds a window beside the corner, whose two panes look like a thinner wall", () => {
    const panes = [0.05, 0.2].map((y) => line(`0.45 ${y}, 1.45 ${y}`, "wall"));
    const front = outlineOf([...SIDES, "0 0, 0.45 0.25", "1.45 0, 8 0.25"]);
    expect(openingsOf([...front, ...panes])).toEqual(["window 1.0"]);
  });

  it("finds a window whose jamb runs on as the side of a balcony", () => {
    const panes = [0.1, 0.14].map((y) => line(`2 ${y}, 3.5 ${y}`, "wall"));
    const jambs = [line("2 -0.8, 2 0.25", "wall"), line("3.5 0, 3.5 0.25", "wall")];
    expect(openingsOf([...outlineOf(house), ...panes, ...jambs])).toEqual(["window 1.5"]);
  });

  it("finds the windows of a house that is mostly glass, also where a line runs on past them in the wall", () => {
    const panes = (y: number) =>
      [1, 3.2, 5.4].flatMap((x) => [
        ...[x, x + 1.6].map((jamb) => line(`${jamb} ${y}, ${jamb} ${y + 0.25}`, "wall")),
        ...[0.1, 0.14].map((aside) => line(`${x} ${y + aside}, ${x + 1.6} ${y + aside}`, "wall")),
      ]);
    const rendering = box(0.04, 0.04, 7.96, 5.96);
    const windows = Array(6).fill("window 1.6");
    expect(openingsOf([...outlineOf(house), ...panes(0), ...panes(5.75)])).toEqual(windows);
    expect(openingsOf([...outlineOf(house), rendering, ...panes(0), ...panes(5.75)])).toEqual(windows);
  });

  it("tells the windows from the piers between them, also where the piers are narrower", () => {
    const deep = [1, 3.2, 5.4].flatMap((x) => [
      box(x, -0.05, x + 1.6, 0.3),
      line(`${x} 0.12, ${x + 1.6} 0.12`, "wall"),
    ]);
    expect(openingsOf([...outlineOf(house), ...deep])).toEqual(Array(3).fill("window 1.6"));
  });

  it("finds a door that is drawn half open, without a swing, and not another one beside it", () => {
    const jambs = [1, 1.8, 4, 4.9].map((y) => line(`4 ${y}, 4.1 ${y}`, "wall"));
    const leaf = line("4.1 4, 4.74 4.64", "wall");
    const { placed } = analyzePlan(planOf([...outlineOf([...house, "4 0, 4.1 6"]), ...jambs, leaf]));
    expect(placed.map(({ kind, center }) => `${kind} ${center[1].toFixed(2)}`)).toEqual(["door 4.45"]);
  });

  it("finds a door whose swing is drawn by eye, about a point in the wall", () => {
    const bath = outlineOf([...house, "4 3, 4.1 6", "5.2 3, 5.3 6"]);
    const leaf = polyline("5.2 3, 5.2 4.1, 5.16 4.1, 5.16 3", "0", { closed: true });
    expect(areasOf([...bath, leaf, arc("5.32 3", 1.11, 96, 180, "0")])).toEqual([3, 37.6]);
  });

  it("finds a front door whose leaves are drawn with their swings in one line each", () => {
    const front = [...SIDES, "0 0, 3 0.25", "5 0, 8 0.25"];
    const quarter = Math.tan(Math.PI / 8);
    const leaf = (hinge: number, bulge: number) =>
      polyline(`${hinge} 0.25, ${hinge} 1.25, 4 0.25`, "wall", { bulges: [0, bulge] });
    expect(openingsOf([...outlineOf(front), leaf(3, -quarter), leaf(5, quarter)])).toEqual(["door 2.0"]);
  });

  it("finds a door whose swing is a row of short lines, in a wall whose faces run on", () => {
    const jambs = [line("4 2, 4.1 2", "wall"), line("4 2.9, 4.1 2.9", "wall")];
    const swing = Array.from({ length: 10 }, (_, i): [number, number] => {
      const angle = (i * Math.PI) / 18;
      return [4.1 + 0.9 * Math.cos(angle), 2 + 0.9 * Math.sin(angle)];
    });
    // Two lines of it may run straight on.
    const rounded = swing.with(5, [(swing[4][0] + swing[6][0]) / 2, (swing[4][1] + swing[6][1]) / 2]);
    const walls = outlineOf([...house, "4 0, 4.1 6"]);
    for (const points of [swing, rounded]) {
      const path = points.map((p) => p.join(" ")).join(", ");
      expect(openingsOf([...walls, ...jambs, polyline(path, "wall")])).toEqual(["door 0.9"]);
    }
  });

  it("finds a door that hardly stands open, hung in a wall that is a single line", () => {
    const sides = ["0 0, 12 0, 12 6, 0 6, 0 0", "5 0, 5 6", "5 3, 12 3"].map((path) => polyline(path, "wall"));
    const ticks = [line("4.95 1, 5.05 1", "wall"), line("4.95 1.9, 5.05 1.9", "wall")];
    const leaf = [arc("5 1", 0.9, 74, 90, "wall"), line("5 1, 5.248 1.865", "wall")];
    expect(openingsOf([...sides, ...ticks, ...leaf])).toEqual(["door 0.9"]);
  });

  it("closes a store between two cross walls where only a swing without a leaf is drawn", () => {
    const walls = outlineOf([...house, "5 2, 8 2.1", "5 3.1, 8 3.2"]);
    expect(areasOf([...walls, arc("5 3.1", 1, 180, 270, "wall")])).toEqual([2.7, 37.9]);
  });

  it("sees through the leaves of a sliding door", () => {
    const walls = outlineOf([...house, "4 0, 4.14 2", "4 3.2, 4.14 6"]);
    const leaves = [box(4.03, 2.05, 4.07, 2.75), box(4.07, 2.45, 4.11, 3.15)];
    expect(areasOf([...walls, ...leaves])).toEqual([19.9, 20.6]);
    expect(openingsOf([...walls, ...leaves])).toHaveLength(1);
  });

  it("takes a counter before a wall for none", () => {
    const { axes } = analyzePlan(planOf([...outlineOf(house), line("0.25 5.15, 7.75 5.15", "wall")]));
    expect(axes.map(({ thickness }) => thickness)).toEqual([0.25, 0.25, 0.25, 0.25]);
  });
});

describe("an opening that looks like a window", () => {
  const house = outlineOf([...SIDES, "0 0, 8 0.25"]);
  const window = [line("2 0, 2 0.25", "wall"), line("3 0, 3 0.25", "wall"), line("2 0.12, 3 0.12", "wall")];

  it.each([
    ["without a mark", [], "window"],
    ["with the mark of a door", [text("D1", "2.3 0.5")], "door"],
    ["with the mark of a wooden door in Portuguese", [text("PM", "2.3 0.5"), text("2", "2.3 0.4")], "door"],
    ["with the mark of a pillar", [text("P1", "2.3 0.5")], "window"],
    ["with the size of a door in feet and inches", [text("3068", "2.3 0.5")], "door"],
    ["with the same size and its units", [text("3'0X6'8 GLASS SLIDER", "2.3 0.5")], "door"],
    ["with the size of a room", [text("3'0X7'2", "2.3 0.5")], "window"],
    ["with the size of a window", [text("3040", "2.3 0.5")], "window"],
    ["with its length in millimetres", [text("1070", "2.3 0.5")], "window"],
    ["with the mark of a toilet beside it", [text("WC", "2.3 0.5")], "window"],
    ["with a half open leaf", [arc("2 0.25", 1, 0, 45, "wall")], "door"],
    ["with steps before it", [-1, -1.3, -1.6].map((y) => line(`1.5 ${y}, 3.5 ${y}`)), "door"],
    ["with a stair behind it", [1, 1.3, 1.6].map((y) => line(`1.5 ${y}, 3.5 ${y}`)), "window"],
  ])("is told by what is drawn beside it: %s", (_, beside, kind) => {
    expect(openingsOf([...house, ...window, ...beside])).toEqual([`${kind} 1.0`]);
  });
});

it.each([
  ["door", []],
  ["window", [text("JV", "4.3 2.5"), text("3", "4.3 2.4")]],
  ["door", [text("j", "4.3 2.5")]],
])("takes an opening between two rooms for a %s, as its mark says", (kind, mark) => {
  const rooms = outlineOf([...SIDES, "0 0, 8 0.25", "3.9 0, 4.1 2", "3.9 3, 4.1 6"]);
  expect(openingsOf([...rooms, line("3.9 0, 3.9 6", "wall"), ...mark])).toEqual([`${kind} 1.0`]);
});

it("takes the wide opening of a garage for its gate", () => {
  const glass = [line("2 0, 2 0.25", "wall"), line("4.2 0, 4.2 0.25", "wall"), line("2 0.12, 4.2 0.12", "wall")];
  const house = [...outlineOf([...SIDES, "0 0, 8 0.25"]), ...glass];
  const named = (name: string) => openingsOf(house, { rooms: [{ name, position: [4, 3] }] });
  expect([named("BEDROOM"), named("GARAGE")]).toEqual([["window 2.2"], ["door 2.2"]]);
});

describe("what stands round a house on all sides", () => {
  const house = ["0 0, 8 0.25", "0 5.75, 8 6", "0 0, 0.25 6", "7.75 0, 8 6"];
  const window = [line("2 0, 2 0.25", "wall"), line("3.5 0, 3.5 0.25", "wall"), line("2 0.12, 3.5 0.12", "wall")];

  it("is a fence with a gate, and no house", () => {
    const fence = ["-6 -5, 2 -4.8", "6 -5, 14 -4.8", "-6 -5, -5.8 12", "13.8 -5, 14 12", "-6 11.8, 14 12"];
    const { faceSpaces, gardenWalls } = analyzePlan(planOf([...outlineOf([...house, ...fence]), ...window]));
    expect(faceSpaces.map(({ area }) => Number(area.toFixed(1)))).toEqual([41.3]);
    expect(gardenWalls?.size).toBeGreaterThan(3);
  });

  it("is no fence where cross walls stand in it, as in toilets that are open on one side", () => {
    const toilets = [-7, 11].flatMap((x) =>
      [-8, 10].flatMap((y) => [
        `${x} ${y}, ${x + 4} ${y + 0.2}`,
        ...[x, x + 1.9, x + 3.8].map((wall) => `${wall} ${y}, ${wall + 0.2} ${y + 3}`),
      ]),
    );
    expect(analyzePlan(planOf([...outlineOf([...house, ...toilets]), ...window])).gardenWalls).toBeUndefined();
  });
});
