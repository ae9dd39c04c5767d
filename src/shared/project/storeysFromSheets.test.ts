import { describe, expect, it } from "vitest";
import { buildBimFromPlans } from "../bim/assembly/buildBim";
import { defaultParams, plansFromFloors } from "../bim/params";
import { arc, dxf, line, polyline, text } from "../dxf/fixtures/drawing";
import { parseDxf } from "../dxf/parse";
import type { Point } from "../geometry/vector";
import { drawnPlan } from "../reading/fixtures/drawnPlan";
import { DEFAULT_USE } from "../reading/sheets/sheetWords";
import { subDxf } from "../reading/sheets/subDxf";
import type { FolderItem } from "../reading/study/records";
import { settle } from "../reading/study/settle";
import { addStoreys } from "./addStoreys";
import { tellSheets } from "./readSheets";
import { storeysFromSheets } from "./storeysFromSheets";

/** The cards of the drawings on one sheet. */
function cards(...drawings: string[][]): FolderItem[] {
  const { dxf: sheet, sheets } = tellSheets(parseDxf(dxf({ units: 6, entities: drawings.flat() }), "sheet.dxf"));
  const items = sheets.map(({ guess, features, entityIds, ...drawn }, i): FolderItem => {
    const { why, ...known } = guess;
    const own = entityIds ? subDxf(sheet, entityIds, `${i}`) : sheet;
    const use = DEFAULT_USE[guess.kind];
    const sheetRecord = {
      ...known,
      id: `${i}`,
      file: "",
      origin: "cad",
      facing: null,
      use,
      source: "heuristic",
    } as const;
    return { ...drawn, features, why, fileIndex: 0, dxf: own, sheet: { ...sheetRecord, entities: features.entities } };
  });
  return settle(items);
}

const stacked = (...drawings: string[][]) => storeysFromSheets(cards(...drawings), { floors: [] });

describe("the plans of a sheet", () => {
  it("are stacked as their titles say, with the basement last among the floors and first among the storeys", () => {
    const { floors, storeyPlans, basements } = stacked(
      drawnPlan(0, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ"),
      drawnPlan(20, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ ΥΠΟΓΕΙΟΥ"),
      drawnPlan(40, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ"),
    );
    const [ground, upper, cellar] = floors;
    expect(floors.map(({ name, offset }) => [name, ...offset])).toEqual([
      ["Ισόγειο", 0, 0],
      ["1ος όροφος", 40, 0],
      ["Υπόγειο", 20, 0],
    ]);
    expect([storeyPlans, basements]).toEqual([[cellar.id, ground.id, upper.id], 1]);
  });

  it.each([
    [["ΚΑΤΟΨΗ Β΄ ΟΡΟΦΟΥ"], ["Ισόγειο"]],
    [
      ["ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ", "ΚΑΤΟΨΗ Β΄ ΟΡΟΦΟΥ"],
      ["Ισόγειο", "1ος όροφος"],
    ],
    [["ΚΑΤΟΨΗ ΥΠΟΓΕΙΟΥ"], ["Ισόγειο"]],
  ])("are called what the model calls their storeys: %s", (titles, names) => {
    const { floors } = stacked(...titles.map((title, i) => drawnPlan(20 * i, 0, [5, 4, 3], 8, title)));
    expect(floors.map(({ name }) => name)).toEqual(names);
  });

  it("serve the storeys that aren't drawn: a typical one those above it", () => {
    const { floors, storeyPlans } = stacked(
      drawnPlan(0, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ"),
      drawnPlan(20, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ"),
      drawnPlan(40, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ ΤΥΠΙΚΟΥ ΟΡΟΦΟΥ"),
      drawnPlan(60, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ Ε΄ ΟΡΟΦΟΥ"),
    );
    expect(storeyPlans.map((id) => floors.findIndex((floor) => floor.id === id))).toEqual([0, 1, 2, 2, 2, 3]);
  });

  it.each([
    ["ΚΑΤΟΨΗ", "ΚΑΤΟΨΗ ΟΡΟΦΟΥ"],
    ["FLOOR PLAN", "SECOND FLOOR PLAN"],
    ["FIRST FLOOR PLAN", "SECOND FLOOR PLAN"],
  ])("have a ground floor, though none is called that: %s, %s", (...titles) => {
    const { floors } = stacked(...titles.map((title, i) => drawnPlan(20 * i, 0, [5, 4, 3 - i], 8, title)));
    expect(floors.map(({ name, offset }) => `${name} ${Math.round(offset[0])}`)).toEqual([
      "Ισόγειο 0",
      "1ος όροφος -20",
    ]);
  });

  it("lie over each other by their walls when one is smaller", () => {
    const { floors } = stacked(
      drawnPlan(0, 0, [5, 4, 3, 2.5], 8, "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ"),
      drawnPlan(30, 0, [5, 4], 8, "ΚΑΤΟΨΗ Α΄ ΟΡΟΦΟΥ"),
    );
    expect(floors[1].offset).toEqual([-30, 0]);
  });

  it("lie over each other by what the upper one keeps of the lower, whose copy it was begun as", () => {
    const plot = (x: number) => Array.from({ length: 12 }, (_, i) => line(`${x + i} -1, ${x + i + 1} ${-1 - i / 9}`));
    const { floors } = stacked(
      [...plot(0), ...drawnPlan(0, 0, [5, 4, 3, 3, 4], 8)],
      [...plot(40), ...drawnPlan(47, 1, [3, 4], 5)],
    );
    expect(floors.map(({ offset }) => offset)).toEqual([
      [0, 0],
      [-40, 0],
    ]);
  });

  it("are storeys without a title when they cover each other", () => {
    const { floors } = stacked(drawnPlan(0, 0, [5, 4, 3], 8), drawnPlan(20, 0, [4, 3, 5], 8));
    expect(floors.map(({ offset }) => offset[0])).toEqual([0, -20]);
  });

  it("begin with the one that has a door to the outside, though it is drawn last", () => {
    const door = [line("1 0, 1 0.9", "ΠΟΡΤΕΣ"), line("1 0, 1.9 0", "ΠΟΡΤΕΣ"), arc("1 0", 0.9, 0, 90, "ΠΟΡΤΕΣ")];
    const { floors } = stacked(drawnPlan(0, 20, [5, 4, 3], 8), [...drawnPlan(0, 0, [4, 3, 5], 8), ...door]);
    expect(floors.map(({ offset }) => offset[1])).toEqual([0, -20]);
  });

  it("are stacked by the levels that they are marked with, a basement too", () => {
    const marked = (x: number, widths: number[], level: string) => [
      ...drawnPlan(x, 0, widths, 8),
      text(level, `${x + 1} 4`),
    ];
    const { floors } = stacked(
      marked(0, [5, 4, 3], "+3.200"),
      marked(20, [4, 3, 5], "±0.000"),
      marked(40, [3, 5, 4], "-3.000"),
    );
    expect(floors.map(({ name, offset }) => `${name} ${offset[0]}`)).toEqual([
      "Ισόγειο 0",
      "1ος όροφος 20",
      "Υπόγειο -20",
    ]);
  });

  it("are stacked by the levels that they are called after", () => {
    const { floors } = stacked(
      drawnPlan(0, 0, [5, 4, 3], 8, "План на отм. +3,300"),
      drawnPlan(20, 0, [4, 3, 5], 8, "План на отм. 0,000"),
      drawnPlan(40, 0, [3, 5, 4], 8, "План на отм. -2,700"),
    );
    expect(floors.map(({ name, offset }) => `${name} ${offset[0]}`)).toEqual([
      "Ισόγειο 0",
      "1ος όροφος 20",
      "Υπόγειο -20",
    ]);
  });

  it("serve all storeys whose levels they list, and are storeys by their levels though they have the same walls", () => {
    const marked = (x: number, levels: string[]) => [
      ...drawnPlan(x, 0, [5, 4, 3], 8),
      ...levels.map((level, i) => text(level, `${x + 1} ${4 + 0.3 * i}`)),
    ];
    const { floors, storeyPlans, basements } = stacked(
      marked(0, ["-1.70"]),
      marked(20, ["+1.20"]),
      marked(40, ["+4.50", "+7.50", "+10.50"]),
    );
    expect([floors.map(({ name }) => name), storeyPlans.length, basements]).toEqual([
      ["Ισόγειο", "1ος όροφος", "Υπόγειο"],
      5,
      1,
    ]);
  });

  it("begin with the one that shows only the first steps of its flight", () => {
    const steps = (x: number, last: number) =>
      Array.from({ length: last }, (_, i) => text(`${i + 1}`, `${x + 1 + 0.25 * i} 4`, "0", 0.1));
    const { floors } = stacked(
      [...drawnPlan(0, 0, [5, 4, 3], 8), ...steps(0, 12)],
      [...drawnPlan(20, 0, [4, 3, 5], 8), ...steps(20, 5)],
    );
    expect(floors.map(({ offset }) => offset[0])).toEqual([0, 20]);
  });

  it("are storeys when an upper one is far smaller, but has a stair", () => {
    const upper = [...drawnPlan(20, 0, [2, 2, 1], 8), text("ΚΑΘΟΔΟΣ", "21 3")];
    const { floors } = stacked(drawnPlan(0, 0, [2, 2, 4, 3, 3], 8), upper);
    expect(floors.map(({ offset }) => offset[0])).toEqual([0, -20]);
  });

  it("are storeys when an upper one has a single door, but more space than any garage", () => {
    const { floors } = stacked(drawnPlan(0, 0, [14, 10], 18), drawnPlan(31, 0, [5, 7], 16));
    expect(floors).toHaveLength(2);
  });

  it("are storeys when the one under the roof is drawn beside the house, with too many doors for a garage", () => {
    const attic = drawnPlan(22, 0.4, [2, 1.5, 1.8, 1, 1.5], 6);
    const { floors } = stacked(drawnPlan(0, 0, [4, 3, 2, 3, 2, 2], 9), attic);
    expect(floors).toHaveLength(2);
  });

  it("are one storey when they show the same", () => {
    const sockets = [1, 2, 3, 4].map((x) => line(`${40 + x} 1, ${40 + x} 1.2`, "ΗΛΕΚΤΡΟΛΟΓΙΚΑ"));
    const { floors, left } = stacked(drawnPlan(20, 0, [5, 4, 3], 8), [...drawnPlan(40, 0, [5, 4, 3], 8), ...sockets]);
    expect([floors.length, left.length]).toEqual([1, 1]);
  });

  it.each([
    ["one storey when a wall was moved", [5, 3.5, 3.5], 1],
    ["two storeys when most walls were moved", [3, 4, 5], 2],
  ])("are %s, though everything else stands where it stood", (_, widths, storeys) => {
    const furnished = (x: number, rooms: number[]) => [
      ...drawnPlan(x, 0, rooms, 8),
      ...Array.from({ length: 40 }, (_, i) => line(`${x + 1 + i / 5} 5, ${x + 1 + i / 4} 6`, "ΕΠΙΠΛΑ")),
    ];
    expect(stacked(furnished(0, [5, 4, 3]), furnished(20, widths)).floors).toHaveLength(storeys);
  });

  it("are one where its halves hang together by one wall, as by a ground line", () => {
    const halves = [drawnPlan(0, 0, [1.2, 1.2, 1.2, 1.6], 8), drawnPlan(7.5, -0.8, [1.6, 1.2, 1.2, 1.2], 8.8)];
    const hall = [0, 0.2].map((y) => line(`4 ${y}, 8.5 ${y}`, "ΤΟΙΧΟΙ"));
    const { floors } = stacked(...halves, hall);
    expect(floors.map(({ dxf }) => dxf.entities.length)).toEqual([[...halves, hall].flat().length]);
  });

  it("take in no box of single lines that is drawn beside them", () => {
    const table = ["18 0, 22 0", "22 0, 22 4", "22 4, 18 4", "18 4, 18 0", "20 0, 20 4"].map((ends) =>
      line(ends, "ΤΟΙΧΟΙ"),
    );
    const house = drawnPlan(0, 0, [5, 4, 3], 8);
    const { floors, left } = stacked(house, table);
    expect([floors[0].dxf.entities.length, left.length]).toEqual([house.length, 1]);
  });

  it("take in no copy of the house, however large the garden round it is", () => {
    const garden = polyline("-6 -6, 20 -6, 20 14, -6 14", "ΠΕΡΙΓΡΑΜΜΑ", { closed: true });
    const house = [...drawnPlan(0, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ"), garden];
    const { floors } = stacked(house, drawnPlan(25, 0, [5, 4, 3], 8));
    expect(floors.map(({ dxf }) => dxf.entities.length)).toEqual([house.length]);
  });

  it("of another house stay out", () => {
    const { floors } = stacked(
      drawnPlan(0, 0, [5, 4, 3], 8),
      drawnPlan(20, 0, [4, 3, 5], 8),
      drawnPlan(7, 40, [3, 3, 3, 3], 7),
    );
    expect(floors.map(({ offset }) => offset[0])).toEqual([0, -20]);
  });

  it("of another house stay out though they are fuller, where only this one names its rooms", () => {
    const unnamed = drawnPlan(7, 40, [3, 3, 3, 3, 3], 7).filter((entity) => !entity.includes("ΔΩΜΑΤΙΟ"));
    const { floors } = stacked(unnamed, drawnPlan(0, 0, [5, 4, 3], 8));
    expect(floors.map(({ dxf }) => dxf.texts.length)).toEqual([3]);
  });

  it("of another design stay out where it lies askew on the sheet and has few walls in common", () => {
    const { floors } = stacked(drawnPlan(0, 0, [5, 4, 3], 8), drawnPlan(21.3, 13.7, [2, 3, 2, 4.3], 7.2));
    expect(floors).toHaveLength(1);
  });

  it.each([
    ["a garage with a door", undefined, [3, 2], 5],
    ["a garage with two doors", undefined, [2, 2, 1.5], 5],
    ["a shed", undefined, [4], 4],
    ["a garage whose house alone is titled", "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ", [2, 2, 2], 4],
    ["a large garage in line with it", undefined, [5, 3], 5.5],
  ])("stay one storey with %s beside the house", (_, title, rooms, depth) => {
    const house = drawnPlan(0, 0, [5, 4, 3], 8, title);
    const garage = drawnPlan(16, 0, rooms, depth);
    const { floors, left } = stacked(house, garage);
    expect(floors.map(({ dxf }) => dxf.entities.length)).toEqual([house.length + garage.length]);
    expect(left).toEqual([]);
    // Nor does its card call the garage an upper floor.
    expect(cards(house, garage).filter(({ sheet }) => sheet.storey)).toEqual([]);
  });
});

describe("a house and a garage that the user puts on one storey", () => {
  const plan = (fileIndex: number, drawing: string[], toMeters = 1): FolderItem => ({
    sheet: {
      ...{ id: `${fileIndex}`, file: "", title: "Κάτοψη", origin: "cad", facing: null },
      ...{ kind: "plan", storey: 0, use: true, confidence: 1, source: "user" },
    },
    fileIndex,
    dxf: parseDxf(dxf({ entities: drawing }), `${fileIndex}.dxf`),
    toMeters,
  });
  const column = (x: number, y: number) =>
    polyline(`${x} ${y}, ${x + 0.8} ${y}, ${x + 0.8} ${y + 0.8}, ${x} ${y + 0.8}`, "ΥΠΟΣΤΥΛΩΜΑΤΑ", { closed: true });

  it.each<[where: string, corner: Point, toMeters: number, right: number]>([
    ["stand as they are drawn", [12, 0], 1, 12 + 8.6],
    ["stand beside each other when they are drawn over each other", [0, 0], 1, 9.6 + 2 + 8.6],
    ["stand beside each other when one lies on a survey, in other units", [900000, 800000], 0.5, 9.6 + 2 + 4.3],
  ])("%s", (_, [x, y], toMeters, right) => {
    const house = plan(0, drawnPlan(0, 0, [5, 4], 8));
    const garage = plan(1, [...drawnPlan(x, y, [5, 3], 5), column(x + 2, y + 7)], toMeters);
    const { floors, storeyPlans } = storeysFromSheets([house, garage], { floors: [] });
    const bim = buildBimFromPlans(plansFromFloors(floors), { ...defaultParams(), storeyPlans });
    expect([bim.storeys.length, bim.spaces.length, bim.columns.length]).toEqual([1, 4, 1]);
    expect(bim.bbox.minX).toBeCloseTo(0);
    expect(bim.bbox.maxX).toBeCloseTo(right, 1);
  });
});

it("puts further storeys on top, and further basements below", () => {
  const first = stacked(
    drawnPlan(0, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ ΥΠΟΓΕΙΟΥ"),
    drawnPlan(20, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ"),
  );
  const more = stacked(
    drawnPlan(0, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ ΥΠΟΓΕΙΟΥ"),
    drawnPlan(20, 0, [5, 4, 3], 8, "ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ"),
  );
  const house = addStoreys(addStoreys({ floors: [], params: defaultParams() }, first), more);
  expect(house.floors.map(({ name }) => name)).toEqual(["Ισόγειο", "1ος όροφος", "Υπόγειο", "2ο υπόγειο"]);
  const [ground, upper, cellar, lower] = house.floors.map(({ id }) => id);
  expect(house.params).toMatchObject({ storeys: 4, basements: 2, storeyPlans: [lower, cellar, ground, upper] });
});

it("keeps the name that the user has typed, also on top of a house", () => {
  const house = stacked(drawnPlan(0, 0, [5, 4, 3], 8));
  const [card] = cards(drawnPlan(0, 0, [5, 4, 3], 8));
  const typed = { ...card, sheet: { ...card.sheet, title: "Δώμα με πέργκολα", isNamed: true as const } };
  const { floors } = addStoreys({ ...house, params: defaultParams() }, storeysFromSheets([typed], house));
  expect(floors.map(({ name }) => name)).toEqual(["Ισόγειο", "Δώμα με πέργκολα"]);
});
