import { describe, expect, it } from "vitest";
import { arc, dxf, insert, line, polyline, record, text } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { points } from "../../fixtures/points";
import { polygonArea } from "../../geometry/polygon";
import { heuristicInterpretation } from "../../interpretation/heuristic";
import { emptyOverrides, type Interpretation } from "../../interpretation/record";
import { drawnHouse } from "../fixtures/drawnHouse";
import { knownHouse } from "../fixtures/knownHouse";
import { collect } from "./collect";

/** A drawing in metres whose layer and block names say what they hold. */
function plan(drawing: Parameters<typeof dxf>[0], parts: Partial<Interpretation> = {}) {
  const model = parseDxf(dxf({ units: 6, ...drawing }));
  return { model, interp: { ...heuristicInterpretation(model), ...parts } };
}

const collected = (drawing: Parameters<typeof dxf>[0], parts: Partial<Interpretation> = {}) => {
  const { model, interp } = plan(drawing, parts);
  return collect(model, interp);
};

it("sorts a drawn floor by its layers", () => {
  const { dxf: drawing, interp } = drawnHouse();
  const house = collect(drawing, interp);
  expect(house.wallSegments).toHaveLength(10 + 6 + 12 + 14 + 10);
  expect(house.openings.map((opening) => opening.kind).sort()).toEqual([
    ...Array(4).fill("door"),
    ...Array(4).fill("window"),
  ]);
  expect(house.doorArcs).toHaveLength(4);
  expect(house.stairs.map((stair) => stair.segments.length)).toEqual([16]);
  expect(house.balconyPolys[0].points).toHaveLength(4);
  expect(house.railingPaths).toMatchObject([{ closed: false, points: points("1 9, 1 10.5, 5 10.5, 5 9") }]);
  expect(house.roomTexts.map((room) => room.name)).toEqual(["ΣΑΛΟΝΙ", "ΧΩΛ", "ΚΟΥΖΙΝΑ", "ΥΠΝΟΔΩΜΑΤΙΟ"]);
  expect(house.levels).toEqual([{ value: 0, position: [7.4, 1.5], text: "±0.00" }]);
});

it("takes wall lines that lie on top of each other once, also from blocks in themselves", () => {
  const wall = ["0 0, 5 0", "5 0, 0 0", "0 0, 5 0", "0 0, 4 0"].map((ends) => line(ends, "WALLS"));
  expect(collected({ entities: wall }).wallSegments).toHaveLength(2);
  const nested = Array.from({ length: 10 }, (_, i) => insert("B", `${i} 0`, "WALLS"));
  const drawing = { blocks: { B: [line("0 0, 0 5", "WALLS"), ...nested] }, entities: [insert("B", "0 0", "WALLS")] };
  // Thousands, on so few places: five levels at most, each up to nine metres further along.
  expect(collected(drawing).wallSegments.length).toBeLessThanOrEqual(4 * 9 + 1);
});

it("takes no dashed line for a wall, unless most are dashed", () => {
  const wall = (length: number, type: string) => `${line(`0 ${length}, ${length} ${length}`, "WALLS")}6\n${type}\n`;
  const dashes =
    record("SECTION", [2, "TABLES"]) + record("LTYPE", [2, "HIDDEN"], [49, 1], [49, -1]) + record("ENDSEC");
  const lengths = (...walls: string[]) => {
    const model = parseDxf(dashes + dxf({ units: 6, entities: walls }));
    return collect(model, heuristicInterpretation(model)).wallSegments.map(({ b }) => b[0]);
  };
  expect(lengths(wall(5, "CONTINUOUS"), wall(4, "HIDDEN"))).toEqual([5]);
  expect(lengths(wall(5, "HIDDEN"), wall(4, "CONTINUOUS"))).toEqual([5, 4]);
});

it("closes columns that are drawn in single lines", () => {
  const square = ["0 0, 0.4 0", "0.4 0, 0.4 0.4", "0 0.4, 0.4 0.4", "0 0, 0 0.4"];
  const marks = ["0 0, 0.4 0.4", "0.4 0, 0 0.4"];
  const { columnPolys } = collected({
    entities: [
      line("0 9, 9 9", "WALLS"),
      ...[...square, ...marks, "2 0, 3 0", "3 0, 3 1"].map((ends) => line(ends, "COLUMNS")),
    ],
  });
  expect(columnPolys.map((column) => column.points.length)).toEqual([4]);
  expect(polygonArea(columnPolys[0].points)).toBeCloseTo(0.16);
});

it("closes pools, pergolas and counters that are drawn by their four sides, beside closed ones", () => {
  const sides = ["0 0, 4 0", "4 0, 4 2", "4 2, 0 2", "0 2, 0 0"];
  const house = collected({
    entities: [
      line("0 9, 99 9", "WALLS"),
      ...["POOL", "PERGOLA", "KITCHEN"].flatMap((layer) => [
        ...sides.map((ends) => line(ends, layer)),
        polyline("8 0, 9 0, 9 1, 8 1", layer, { closed: true }),
      ]),
    ],
  });
  expect([house.poolPolys, house.pergolaPolys, house.kitchenPolys].map((list) => list.length)).toEqual([2, 2, 2]);
});

it("closes balconies whose lines end at the house, but not through it", () => {
  const threeSides = ["0 0, 0 -1.5", "0 -1.5, 4 -1.5", "4 -1.5, 4 0"];
  const parapet = ["0.1 0, 0.1 -1.4", "0.1 -1.4, 3.9 -1.4", "3.9 -1.4, 3.9 0"];
  const roundCorner = ["10 0, 10 -1.5", "10 -1.5, 16 -1.5", "16 -1.5, 16 5", "16 5, 14.5 5"];
  const { balconyPolys } = collected({
    entities: [
      line("0 9, 9 9", "WALLS"),
      ...[...threeSides, ...parapet, ...roundCorner].map((ends) => line(ends, "BALCONY")),
    ],
  });
  expect(balconyPolys.map((balcony) => polygonArea(balcony.points))).toEqual([6]);
});

describe("arcs on a wall layer", () => {
  it.each([
    ["a door's swing", 0.9, 90, { doorArcs: 1, wallSegments: 0, wallArcs: 0 }],
    ["a curved wall", 0.9, 130, { doorArcs: 0, wallSegments: 12, wallArcs: 1 }],
    ["a rounded corner", 0.25, 90, { doorArcs: 0, wallSegments: 12, wallArcs: 0 }],
  ])("%s", (_, radius, sweep, expected) => {
    const { doorArcs, wallSegments, wallArcs } = collected({ entities: [arc("0 0", radius, 0, sweep, "WALL")] });
    expect({
      doorArcs: doorArcs.length,
      wallSegments: wallSegments.length,
      wallArcs: wallArcs.length,
    }).toEqual(expected);
  });
});

describe("opening symbols", () => {
  it.each([
    [0.05, "WINDOW", 1],
    [0.1, "WINDOW", 2],
    [0.05, "DOOR", 2],
  ])("lines %d m apart, the second on %s: %d", (gap, layer, count) => {
    const entities = [line("0 0, 1 0", "WINDOW"), line(`0 ${gap}, 1 ${gap}`, layer)];
    expect(collected({ entities }).openings).toHaveLength(count);
  });

  const SWING = [line("0 0, 0.9 0"), arc("0 0", 0.9, 0, 90)];
  it("are doors when something in them swings", () => {
    const { openings, doorArcs } = collected({
      blocks: { WINDOW1: SWING, PANE: [line("0 0, 1 0")] },
      entities: [insert("WINDOW1", "0 0"), insert("PANE", "5 0", "DOOR"), arc("9 0", 0.8, 0, 90, "WINDOW")],
    });
    expect(openings.map(({ kind, blockName }) => [kind, blockName])).toEqual([
      ["door", "WINDOW1"],
      ["door", "PANE"],
      ["door", undefined],
    ]);
    expect(doorArcs.map((swing) => swing.radius)).toEqual([0.9, 0.8]);
    expect(doorArcs[0].mid[0]).toBeCloseTo(0.9 * Math.SQRT1_2, 9);
  });

  it("keep the swing of the first placement only, when its layer is all that tells of a door", () => {
    const { openings, doorArcs } = collected({
      blocks: { B1: [line("0 0, 0.9 0", "DOOR"), arc("0 0", 0.9, 0, 90, "DOOR")] },
      entities: [insert("B1", "0 0", "0"), insert("B1", "5 0", "0"), line("9 0, 9 1", "DOOR")],
    });
    expect(openings).toHaveLength(3);
    expect(doorArcs.map((swing) => swing.center)).toEqual([[0, 0]]);
  });

  it("are as many as there are doors, however near their swings come to each other", () => {
    const leaf = (x: number, start: number) => [
      line(`${x} 0, ${x} 0.9`, "DOOR"),
      arc(`${x} 0`, 0.9, start, start + 90, "DOOR"),
    ];
    expect(collected({ entities: [...leaf(0, 0), ...leaf(1.8, 90)] }).openings).toHaveLength(1);
    const { openings } = collected({ entities: [...leaf(0.9, 90), ...leaf(1.1, 0), line("0.9 0, 1.1 0", "DOOR")] });
    expect(openings.map(({ sourceIds }) => sourceIds.length)).toEqual([3, 2]);
  });

  it("come from the user too, already in the model's place", () => {
    const extraOpenings = [{ id: "m1", kind: "window" as const, x: 2, y: 3, width: 1 }];
    const { model, interp } = plan({}, { overrides: { ...emptyOverrides(), extraOpenings } });
    expect(collect(model, interp, { offset: [50, 50], rotationDeg: 90 }).openings).toEqual([
      {
        kind: "window",
        points: points("1.5 3, 2.5 3, 2 2.5, 2 3.5"),
        arcRadii: [],
        segLengths: [1],
        sourceIds: [],
        blockName: "manual:m1",
      },
    ]);
  });
});

it("takes a column's block on a furniture layer for furniture, and any other column's rings for columns", () => {
  const { furniture, columnPolys } = collected({
    blocks: { COLUMN: [polyline("0 0, 0.3 0, 0.3 0.3, 0 0.3, 0 0")] },
    entities: [insert("COLUMN", "0 0", "FURNITURE"), insert("COLUMN", "5 0", "0")],
  });
  expect(furniture.map((piece) => piece.role)).toEqual(["column"]);
  // Drawn as an open line that ends where it began.
  expect(columnPolys.map((column) => column.points)).toEqual([points("5 0, 5.3 0, 5.3 0.3, 5 0.3")]);
});

it("tells by the name of their own layer what the parts of a block on the wall layer are", () => {
  const blocks = {
    LAMP: ["FITTINGS", "WALL-2", "СТЕНЫ", "BLOCKWALL", "0"].map((layer, i) => line(`0 ${i}, 1 ${i}`, layer)),
  };
  const { wallSegments } = collected({ blocks, entities: [line("0 9, 9 9", "WALL"), insert("LAMP", "0 0", "WALL")] });
  expect(wallSegments.map(({ layer }) => layer)).toEqual(["WALL", "WALL-2", "СТЕНЫ", "BLOCKWALL", "WALL"]);
});

it("keeps lines of layers that mean nothing apart, and forgets what the user ignores", () => {
  const drawing = {
    entities: [line("0 0, 1 0", "constructor"), arc("0 0", 0.9, 0, 90, "PEN_1"), text("+3.00", "0 0", "PEN_1")],
  };
  const { looseSegments, looseArcs, levels } = collected(drawing);
  expect([looseSegments.length, looseArcs.length, levels.length]).toEqual([1, 1, 1]);
  const ids = plan(drawing).model.entities.map((entity) => entity.id);
  const without = collected(drawing, { overrides: { ...emptyOverrides(), ignoredEntityIds: ids } });
  expect([without.looseSegments, without.looseArcs, without.levels, without.allTexts]).toEqual([[], [], [], []]);
});

it("turns a floor about its middle, then scales and moves it", () => {
  const entities = [line("0 0, 400 0", "WALL"), line("0 200, 400 200", "WALL"), arc("200 100", 50, 0, 130, "WALL")];
  const { model, interp } = plan({ units: 5, entities }, { units: { unit: "cm", toMeters: 0.01, source: "user" } });
  const { wallSegments, wallArcs } = collect(model, interp, { offset: [10, 20], rotationDeg: 90 });
  const [a, b] = [wallSegments[0].a, wallSegments[0].b];
  // The middle (200, 100) stays at (2, 1) before the floor is moved.
  expect([...a, ...b].map((v) => Math.round(v * 1e6) / 1e6)).toEqual([13, 19, 13, 23]);
  expect(wallArcs[0].center).toEqual([12, 21]);
  expect(wallArcs[0].a0).toBeCloseTo(Math.PI / 2, 9);
});

describe("a plan that is known", () => {
  it("is brought to metres, but for its thicknesses, which are metres", () => {
    const { dxf: drawing, interp } = knownHouse();
    const inFeet = { ...interp, units: { unit: "ft" as const, toMeters: 0.5, source: "user" as const } };
    const { plan: known, doorArcs } = collect(drawing, inFeet);
    expect(known?.walls[1]).toEqual({ start: [4, 0], end: [4, 3], thickness: 0.25, exterior: true });
    expect(doorArcs.map(({ id, radius }) => [id, radius])).toEqual([
      [-1, 0.5],
      [-2, 0.45],
    ]);
  });

  it.each([
    ["an empty list of stairs", [], 0],
    ["no list", undefined, 1],
  ])("with %s", (_, stairs, count) => {
    const { dxf: drawing, interp } = drawnHouse();
    const known = { ...interp, plan: { walls: [], openings: [], ...(stairs && { stairs }) } };
    expect(collect(drawing, known).stairs).toHaveLength(count);
  });
});

it("leaves out what is switched off in the drawing, and the levels of a layer that the user ignores", () => {
  const entities = [
    text("LIVING ROOM", "3 5", "TEXT-EN"),
    text("ΣΑΛΟΝΙ", "3 4", "TEXT-GR"),
    text("+7.20", "1 1", "LEVELS"),
    ...[line("6 6, 5.1 6", "X1"), arc("6 6", 0.9, 90, 180, "X1")],
    insert("DOOR", "2 2", "X1"),
  ];
  const layers = ["TEXT-EN", "X1"].map((name) => ({ name, flags: 1 }));
  const drawing = parseDxf(dxf({ units: 6, layers, blocks: { DOOR: [line("0 0, 0.9 0")] }, entities }));
  const roles = heuristicInterpretation(drawing);
  const house = collect(drawing, {
    ...roles,
    layers: roles.layers.map((layer) =>
      ["LEVELS", "X1", "TEXT-EN"].includes(layer.name) ? { ...layer, role: "ignore", confidence: 1 } : layer,
    ),
  });
  expect(house.allTexts.map((one) => one.text)).toEqual(["ΣΑΛΟΝΙ", "+7.20"]);
  expect([house.levels, house.looseArcs, house.swings, house.openings]).toEqual([[], [], [], []]);
});
