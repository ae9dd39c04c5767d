import { describe, expect, it } from "vitest";
import { points } from "../../fixtures/points";
import { bboxOfPoints } from "../../geometry/box";
import { polygonArea } from "../../geometry/polygon";
import type { PlanAnalysis } from "../analysis/types";
import { analysisOf, axisOf, flightAt, pathOf, polygonOf } from "../fixtures/analysisOf";
import type { PlacedOpening } from "../openings/placeOpenings";
import { type BuildParams, defaultParams } from "../params";
import { assembleModel } from "./assembleModel";

const build = (plans: PlanAnalysis | PlanAnalysis[], params: Partial<BuildParams> = {}) =>
  assembleModel([plans].flat(), { ...defaultParams(), ...params });

const placed = (kind: PlacedOpening["kind"], wallIndex: number, offset: number, width = 1): PlacedOpening => ({
  kind,
  wallIndex,
  offset,
  width,
  center: [0, 0],
  sourceIds: [],
});

const HOUSE = analysisOf();

describe("storeys", () => {
  it("stack one plan three times, with a stair up to all but the top one", () => {
    const house = analysisOf({}, { stairs: [flightAt(2, 2)] });
    const model = build([house, house, house]);
    expect(model.storeys.map((storey) => [storey.name, storey.elevation])).toEqual([
      ["Ισόγειο", 0],
      ["1ος όροφος", 3],
      ["2ος όροφος", 6],
    ]);
    expect(model.walls[0].height).toBe(2.8);
    expect(model.stairs.map((stair) => stair.id)).toEqual(["ST0-0", "ST1-0"]);
    const holes = model.slabs.filter((slab) => slab.kind === "floor").map((slab) => slab.polygon.length - 1);
    expect(holes).toEqual([0, 1, 1]);
    expect(model.warnings).toEqual([
      "Κλίμακες στον τελευταίο όροφο δεν μοντελοποιούνται (δεν υπάρχει όροφος από πάνω).",
    ]);
    expect(model.bbox3).toEqual({ min: [-0.1, -0.1, -0.3], max: [10.1, 8.1, 9.2] });
  });

  it("take a floor's height from the level written in its own plan", () => {
    const mark = (value: number) => ({ value, position: [0, 0] as [number, number], text: "" });
    const upper = analysisOf({ id: "upper" }, { levels: [mark(3.2), mark(7), mark(412), mark(2.1)] });
    const model = build([HOUSE, HOUSE, upper, upper], { basements: 1, storeyHeights: [2.6, 9] });
    expect(model.storeys.map(({ name, elevation, height }) => [name, elevation, height])).toEqual([
      ["Υπόγειο", -2.6, 2.6],
      ["Ισόγειο", 0, 3.2],
      ["1ος όροφος", 3.2, 3],
      ["2ος όροφος", 6.2, 3],
    ]);
    expect(model.warnings).toEqual(["Στάθμη ορόφου 2 από το σχέδιο: 5.80 m (υψομετρική ένδειξη)."]);
    expect(model.levels?.map((level) => level.storey)).toEqual([2, 2, 2, 3, 3, 3]);
  });

  it.each<[string, number[], number[], Partial<BuildParams>, number]>([
    ["its own floor and the next one's", [], [3.4, 6.4], {}, 3.4],
    ["a landing, too", [], [3.4, 4.9, 6.4], {}, 3.4],
    ["heights over a yard, where the ground floor is raised", [0, 0.6], [3.8], {}, 3.2],
    ["what the user sees otherwise", [], [3.4], { storeyHeight: 2.9, storeyHeights: [3.6], ownHeight: true }, 2.9],
  ])("are as high as the marks say that name %s", (_, yardAndFloor, upper, params, height) => {
    const mark = (value: number, x = 2) => ({ value, position: [x, 2] as [number, number], text: "" });
    const ground = analysisOf({ id: "ground" }, { levels: yardAndFloor.map((value, i) => mark(value, i ? 2 : -3)) });
    const floor = analysisOf({ id: "upper" }, { levels: upper.map((value) => mark(value)) });
    expect(build([ground, floor], params).storeys[0].height).toBe(height);
  });

  it("have a window over the front door, but a door to the balcony", () => {
    const balcony = polygonOf("0 8.1, 4 8.1, 4 9.5, 0 9.5");
    const house = analysisOf({ placed: [placed("door", 0, 2), placed("door", 2, 8)] }, { balconyPolys: [balcony] });
    const { openings } = build([house, house]);
    expect(openings.map(({ kind }) => kind)).toEqual(["door", "door", "window", "door"]);
  });

  it("leave a stair its headroom, but no hole in another room or in the outer wall", () => {
    const roomOf = (name: string, ring: string) => {
      const polygon = points(ring);
      return { name, polygon, boundary: polygon, area: polygonArea(polygon), centroid: polygon[0] };
    };
    const house = (y: number, from: number) =>
      analysisOf(
        {
          faceSpaces: [
            roomOf("ΧΩΛ", `0 ${from}, 10 ${from}, 10 8, 0 8`),
            roomOf("WC", `0 0, 10 0, 10 ${from - 0.1}, 0 ${from - 0.1}`),
          ],
        },
        { stairs: [flightAt(2, y)] },
      );
    const wellOf = (plan: PlanAnalysis) => build([plan, plan]).slabs[1].polygon.slice(1).map(bboxOfPoints);
    // Of 17 risers the first three leave 2.10 m below the ceiling.
    expect(wellOf(house(1, 0))).toMatchObject([
      { minY: expect.closeTo(1 + 3 * 0.28 - 0.02, 2), maxY: expect.closeTo(5.78, 2) },
    ]);
    expect(wellOf(house(1, 3))).toMatchObject([{ minY: expect.closeTo(3, 2) }]);
    expect(wellOf(house(3.5, 0))).toMatchObject([{ maxY: expect.closeTo(8, 2) }]);
  });

  it("leave the way down free under the stair that leads on up", () => {
    const house = analysisOf({}, { stairs: [flightAt(2, 1)] });
    const { stairs } = build([house, house, house]);
    const bottoms = stairs.map(({ steps }) => steps.map(({ elevation }) => elevation));
    const tops = stairs.map(({ steps }) => steps.map(({ elevation, height }) => elevation + height));
    expect(new Set(bottoms[0])).toEqual(new Set([0]));
    expect(bottoms[1].slice(0, 3)).toEqual([3, 3, 3]);
    for (const [k, bottom] of bottoms[1].slice(3).entries()) expect(bottom).toBeCloseTo(tops[1][k + 2] - 0.15, 2);
    expect(tops[1]).toEqual(tops[0].map((top) => expect.closeTo(top + 3, 2)));
  });

  it.each<[what: string, names: string[], floors: number[], roof: number]>([
    ["a court down to the ground", ["Void", "Void"], [1, 1], 1],
    ["the upper part of a room", ["Καθιστικό", "Open to below"], [0, 1], 0],
    ["a court that an upper storey covers", ["Κενό", "Καθιστικό"], [1, 0], 0],
    ["a roof below", ["Κουζίνα", "Open to roof below"], [0, 0], 0],
  ])("have no floor where their plans show %s", (_, names, floors, roof) => {
    const polygon = points("3 3, 5 3, 5 5, 3 5");
    const plans = names.map((name) => {
      const room = { name, polygon, boundary: polygon, area: 4, centroid: polygon[0] };
      const { reading } = HOUSE;
      return analysisOf({ id: name, reading: { ...reading, floor: { ...reading.floor, rooms: [room] } } });
    });
    const { slabs, walls } = build(plans);
    expect(slabs.map((slab) => slab.polygon.length - 1)).toEqual([...floors, roof]);
    // The roof has a parapet round each hole, too.
    expect(walls.filter(({ storey }) => storey === 2)).toHaveLength(4 + 4 * roof);
  });

  it("cover a larger storey below with the floor above it", () => {
    const small = analysisOf({ id: "small", slabRing: points("-0.1 -0.1, 4.1 -0.1, 4.1 9, -0.1 9") });
    const [ground, floor] = build([HOUSE, small]).slabs;
    expect(polygonArea(ground.polygon[0])).toBeCloseTo(10.2 * 8.2, 6);
    expect(polygonArea(floor.polygon[0])).toBeCloseTo(10.2 * 8.2 + 4.2 * 0.9, 6);
  });

  it.each([
    // Between the wings of a U, whose corners are those of the storey below.
    ["-0.1 -0.1, 10.1 -0.1, 10.1 8.1, 7 8.1, 7 3, 3 3, 3 8.1, -0.1 8.1", 4 * 5.1, 0, ["6.85 8, 3.15 8"]],
    // A tower in the middle of a terrace.
    ["3 3, 7 3, 7 5, 3 5", 10.2 * 8.2, 4 * 2, "0 0, 10 0; 10 0, 10 8; 10 8, 0 8; 0 8, 0 0".split("; ")],
  ])("have a terrace with a parapet on what the storey above leaves open: %s", (ring, area, hole, parapets) => {
    const small = analysisOf({ id: "small", slabRing: points(ring), axes: [], exteriorRefs: new Set() });
    const { slabs, walls } = build([HOUSE, small], { roof: { ...defaultParams().roof, parapet: 0.7 } });
    const floor = slabs.find(({ id }) => id === "SL1");
    expect(polygonArea(floor?.polygon[0] ?? [])).toBeCloseTo(10.2 * 8.2, 6);
    const [[outline, ...holes]] = floor?.terraces ?? [];
    expect(polygonArea(outline)).toBeCloseTo(area, 6);
    expect(holes.reduce((sum, one) => sum - polygonArea(one), 0)).toBeCloseTo(hole, 6);
    const built = walls.filter(({ id }) => id.startsWith("PW1"));
    expect(built.every(({ height, elevation, kind }) => height === 0.7 && elevation === 3 && kind)).toBe(true);
    const rounded = built.map(({ start, end }) =>
      [start, end].map((p) => p.map((v) => Math.round(v * 100) / 100).join(" ")).join(", "),
    );
    expect(rounded.toSorted()).toEqual(parapets.toSorted());
  });
});

it("builds a column once that is drawn by its outline and a hatch", () => {
  const columnPolys = ["1 1, 1.4 1, 1.4 1.4, 1 1.4", "1.4 1, 1 1, 1 1.4, 1.4 1.41", "1.4 1, 2 1, 2 1.4"].map(polygonOf);
  expect(build(analysisOf({}, { columnPolys })).columns.map((column) => column.id)).toEqual(["C0-0", "C0-2"]);
});

it("builds the posts at the rim of a porch up to its roof", () => {
  const porch = analysisOf({
    axes: [...HOUSE.axes, axisOf("0 -4, 0.4 -4"), axisOf("9.6 -4, 10 -4")],
    slabRing: points("-0.1 -3.9, 10.1 -3.9, 10.1 8.1, -0.1 8.1"),
  });
  expect(build(porch).walls.filter(({ kind }) => kind === "fence")).toEqual([]);
});

describe("the ground around the house", () => {
  const withGarden = analysisOf(
    {
      axes: [...HOUSE.axes, axisOf("15 0, 15 6")],
      piers: [axisOf("12 4, 12.2 4"), axisOf("0 8.4, 0.2 8.4")],
      placed: [placed("door", 4, 2), placed("door", 0, 3)],
    },
    {
      fencePaths: [pathOf("-5 -5, 20 -5, 20 12")],
      poolPolys: [polygonOf("12 0, 14 0, 14 3, 12 3")],
      pergolaPolys: [polygonOf("11 4, 14 4, 14 8, 11 8")],
    },
  );

  it.each([
    ["without", 0],
    ["with", 1],
  ])("is the same %s a basement", (_, basements) => {
    const model = build(basements ? [HOUSE, withGarden] : withGarden, { basements });
    const fences = model.walls.filter((wall) => wall.kind === "fence");
    expect(fences.map((wall) => wall.id.replace(/^(\D+)\d/, "$1"))).toEqual(["W-4", "W-4-1", "FN-0-0", "FN-0-1"]);
    expect(fences.map((wall) => [wall.elevation, wall.height])).toEqual(Array(4).fill([0, 1.6]));
    // The gate in the garden wall is a gap; the house keeps its door.
    expect(fences[0].end).toEqual([15, 2]);
    expect(fences[1].start).toEqual([15, 3]);
    expect(model.openings).toHaveLength(1);
    expect(model.siteElements?.map(({ kind, elevation }) => [kind, elevation])).toEqual([
      ["pergola", 0],
      ["pool", -0.05],
    ]);
    // The post in the garden carries the pergola, the pier at the wall the house.
    expect(model.columns.map((column) => column.height)).toEqual([2.6, 2.8]);
    expect(model.warnings).toEqual([
      "1 τοίχος του ισογείου έξω από το κτίριο (χωρίς χώρο μέσα του) μοντελοποιήθηκε ως τοίχος περίφραξης / αυλής.",
    ]);
  });

  it("is not repeated where another storey has the same plan", () => {
    const { walls, openings } = build([withGarden, withGarden, withGarden], { basements: 1 });
    const count = (storey: number) => walls.filter((wall) => wall.storey === storey).length;
    expect([0, 1, 2].map(count)).toEqual([4, 8, 4]);
    expect(openings).toHaveLength(3);
  });

  it("leaves its columns, pergolas, railings and parapets on the ground where a storey repeats the plan", () => {
    const garden = { columns: "14 2, 14.3 2, 14.3 2.3, 14 2.3", pergola: "12 1, 15 1, 15 5, 12 5", line: "12 6, 15 6" };
    const house = {
      columns: "4 2, 4.3 2, 4.3 2.3, 4 2.3",
      pergola: "2 8.1, 5 8.1, 5 9.5, 2 9.5",
      line: "2 9.5, 5 9.5",
    };
    const both = [garden, house];
    const plan = analysisOf(
      {},
      {
        balconyPolys: [polygonOf("2 8.1, 5 8.1, 5 9.5, 2 9.5")],
        columnPolys: both.map(({ columns }) => polygonOf(columns)),
        pergolaPolys: both.map(({ pergola }) => polygonOf(pergola)),
        railingPaths: both.map(({ line }) => pathOf(line)),
        parapetPaths: both.map(({ line }) => pathOf(line)),
      },
    );
    const { columns, siteElements = [], railings, walls } = build([plan, plan]);
    const counts = [0, 1].map((storey) =>
      [columns, siteElements, railings.filter(({ id }) => id.startsWith("RR")), walls.filter(({ kind }) => kind)].map(
        (list) => list.filter((one) => one.storey === storey).length,
      ),
    );
    expect(counts).toEqual([
      [2, 2, 2, 2],
      [1, 1, 1, 1],
    ]);
  });

  it("has no part of a wall that stands free in a room", () => {
    const house = analysisOf({ axes: [...HOUSE.axes, axisOf("7 3, 7 5")] });
    expect(build(house).walls[4]).toMatchObject({ id: "W0-4", height: 2.8 });
  });

  it("leaves no stump upstairs of a wall that leads on from the house", () => {
    const upper = analysisOf({ id: "upper", axes: [...HOUSE.axes, axisOf("10 4, 14 4"), axisOf("8 4, 14 4")] });
    const { walls } = build([HOUSE, upper]);
    expect(walls.filter(({ storey }) => storey === 1).map(({ id }) => id)).toEqual([
      ...["W1-0", "W1-1", "W1-2", "W1-3"],
      "W1-5",
    ]);
  });

  it("does not float beside an upper storey", () => {
    const model = build([HOUSE, withGarden]);
    expect(model.columns).toEqual([]);
    expect(model.siteElements?.map((element) => element.kind)).toEqual(["pergola"]);
    expect(model.warnings).toEqual([
      "1ος όροφος: 2 κολωνάκια έξω από το περίγραμμα του ορόφου παραλείφθηκαν (θα αιωρούνταν — συνήθως στοιχεία του κάτω ορόφου σχεδιασμένα αχνά).",
    ]);
  });
});

describe("openings", () => {
  const house = analysisOf(
    { placed: [placed("door", 0, 2, 0.9), placed("window", 1, 3)] },
    { doorArcs: [{ center: [2.1, 0], radius: 0.85, id: 1, mid: [2.7, 0.6] }] },
  );

  it("belong to their walls", () => {
    const { openings, walls } = build(house);
    expect(openings).toMatchObject([
      { id: "O0-0", wallId: "W0-0", sill: 0, height: 2.1, swing: { hinge: "start", side: "plus", angleDeg: 90 } },
      { id: "O0-1", wallId: "W0-1", sill: 0.9, height: 1.3 },
    ]);
    expect(walls.slice(0, 3).map((wall) => wall.openings)).toEqual([["O0-0"], ["O0-1"], []]);
  });

  it.each([
    [{ wallHeight: 1.1 }, [0, 1.1], [0.66, 0.44]],
    [{ wallHeight: 2.6, ceiling: true as const }, [0, 2.2], [0.9, 1.3]],
  ])("of a plan cut at %o reach up to the cut, or to a lintel under a ceiling", (plan3d, door, window) => {
    const { openings } = build(house, { plan3d });
    expect(openings.map(({ sill, height }) => [sill, height])).toEqual([door, window]);
  });
});

it("cuts a 3D plan open", () => {
  const house = analysisOf(
    {},
    {
      stairs: [flightAt(2, 2)],
      beamSegments: [{ a: [0, 0], b: [5, 0], ids: [], layer: "" }],
      chimneyPolys: [polygonOf("1 1, 2 1, 2 2, 1 2")],
      furniture: [{ name: "sofa", points: points("1 1, 3 2"), ids: [], role: "furniture" }],
    },
  );
  const model = build(house, { plan3d: { wallHeight: 1.1 }, basements: 1 });
  expect(model).toMatchObject({ roof: null, beams: [], siteElements: [], plan3d: { wallHeight: 1.1 } });
  expect(model.slabs.map((slab) => slab.id)).toEqual(["SL0"]);
  expect(model.walls.every((wall) => wall.height === 1.1)).toBe(true);
  expect(model.furniture).toHaveLength(1);
  expect(Math.max(...model.stairs[0].steps.map((step) => step.height))).toBe(1.1);
  expect(model.bbox3.max[2]).toBe(1.1);
});

describe("the roof", () => {
  const roof = { ...defaultParams().roof, overhang: 0 };
  const TAN_25 = Math.tan((25 * Math.PI) / 180);

  it.each([
    [0.05, 0],
    [0.06, 4],
  ])("has a parapet of %d m on %d walls", (parapet, count) => {
    const { walls } = build(HOUSE, { roof: { ...roof, parapet } });
    expect(walls.filter((wall) => wall.storey === 1)).toHaveLength(count);
  });

  it.each([
    [0.02, 2.8],
    [0.03, 2.83],
  ])("with eaves %d m above the slab stands on walls %d m high", (eavesOffset, height) => {
    const model = build(HOUSE, { roof: { ...roof, type: "gable", eavesOffset } });
    expect(model.walls.map((wall) => wall.height)).toEqual(Array(4).fill(height));
    expect(model.roof?.elevation).toBeCloseTo(3 + eavesOffset, 9);
  });

  it.each([1, -1])(
    "lies on the slab and the outer walls where its eaves are %d m off the storey's height",
    (offset) => {
      const { walls, slabs, roof: built } = build(HOUSE, { roof: { ...roof, type: "gable", eavesOffset: offset } });
      const slab = slabs.find(({ kind }) => kind === "roof");
      expect(slab?.elevation).toBeCloseTo(3 + offset);
      expect(built?.elevation).toBeCloseTo(3 + offset);
      for (const { height } of walls) expect(height).toBeCloseTo(2.8 + offset);
    },
  );

  it("gets a ridge for each strip that the user cuts, in whatever order the cuts are given", () => {
    const ridges = { axis: "x" as const, cuts: [0.75, 0.95, 0.5] };
    const model = build(HOUSE, { roof: { ...roof, type: "gable", ridges } });
    const heights = model.roof?.parts?.map((part) => part.ridgeHeight / TAN_25);
    expect(heights?.map((height) => Math.round(height * 1000) / 1000)).toEqual([2.05, 1.025, 1.025]);
    expect(model.roof?.ridgeHeight).toBeCloseTo(2.05 * TAN_25, 9);
    expect(model.roof?.faces).toHaveLength(12);
    // Over the house no slope hangs below the slab that it stands on.
    const { minY, maxY } = model.bbox;
    const slopes = model.roof?.faces.filter((face) => face.length === 4) ?? [];
    const over = slopes.flat().filter(([, y]) => y > minY + 0.1 && y < maxY - 0.1);
    expect(over).toHaveLength(20);
    expect(Math.min(...over.map(([, , z]) => z))).toBeCloseTo(3, 6);
  });
});

it("rails a balcony where no wall, parapet or drawn railing closes it", () => {
  const house = analysisOf(
    {},
    {
      balconyPolys: [polygonOf("2 -2, 6 -2, 6 0, 2 0")],
      parapetPaths: [pathOf("6 0, 6 -2")],
      railingPaths: [pathOf("2.1 -0.1, 2.1 -1.9")],
    },
  );
  const { railings, slabs, walls } = build(house);
  expect(slabs[0]).toMatchObject({ id: "BL0-0", thickness: 0.18, elevation: 0 });
  expect(railings.map(({ id, path }) => [id, path])).toEqual([
    ["RL0-0-0", points("2 -2, 6 -2")],
    ["RR0-0", points("2.1 -0.1, 2.1 -1.9")],
  ]);
  expect(walls.find((wall) => wall.kind === "parapet")).toMatchObject({ id: "PP0-0-0", thickness: 0.2, height: 1 });
});

it("leaves the railing of a balcony open where a stair leads up to it", () => {
  const ground = analysisOf({ id: "ground" }, { stairs: [flightAt(-1.2, 0)] });
  const upper = analysisOf({}, { balconyPolys: [polygonOf("-2 4.6, -0.1 4.6, -0.1 8, -2 8")] });
  const { railings } = build([ground, upper]);
  expect(railings.map(({ path }) => path)).toEqual([points("-2 4.6, -1.2 4.6"), points("-0.1 8, -2 8, -2 4.6")]);
});

it("leaves the parapet of a terrace open where a stair leads up to it", () => {
  const ground = analysisOf({ id: "ground" }, { stairs: [flightAt(7, -4.7)] });
  const upper = analysisOf({ slabRing: points("-0.1 -0.1, 5.1 -0.1, 5.1 8.1, -0.1 8.1") });
  const parapets = build([ground, upper]).walls.filter(({ kind }) => kind === "parapet");
  const front = parapets.filter(({ start, end }) => Math.max(start[1], end[1]) < 0.5);
  expect(front.map(({ start, end }) => [start[0], end[0]].map((x) => x.toFixed(1)).sort())).toEqual([
    ["5.3", "7.0"],
    ["10.0", "8.0"],
  ]);
});

it("leaves the house out of a balcony that is drawn as one ring round it", () => {
  const house = analysisOf({}, { balconyPolys: [polygonOf("-2 -2, 12 -2, 12 10, -2 10")] });
  const { railings, slabs } = build([HOUSE, house]);
  const balcony = slabs.find(({ kind }) => kind === "balcony");
  expect(balcony?.polygon.map(polygonArea)).toEqual([14 * 12, expect.closeTo(-10.2 * 8.2, 6)]);
  expect(railings.map(({ path }) => path.length)).toEqual([5]);
});

it("places the pieces of a furnished plan as they lie", () => {
  const piece = { id: "p1", kind: "rug", center: [5, 4] as [number, number], size: [2, 1] as [number, number] };
  const furnitureItems = [
    { ...piece, angle: Math.PI / 2 },
    { ...piece, id: "thin", size: [2, 0.04] as [number, number], angle: 0 },
    { ...piece, id: "", kind: "constructor", angle: 0, height: 0 },
  ];
  const { furniture } = build(analysisOf({}, { furnitureItems }));
  expect(furniture.map(({ id, height }) => [id, height])).toEqual([
    ["F0-p1", 0.012],
    ["F0-2", 0.75],
  ]);
  expect(furniture[0].bbox.maxY - furniture[0].bbox.minY).toBeCloseTo(2, 9);
});

it("grows trees in the garden, and pots in the house and on every balcony", () => {
  const block = (name: string, outline: string) => ({ name, points: points(outline), ids: [], role: "tree" as const });
  const house = analysisOf(
    {},
    {
      balconyPolys: [polygonOf("2 -2, 6 -2, 6 0, 2 0")],
      furniture: [block("olive", "20 3, 24 7"), block("rubber", "4 4, 5 5"), block("lemon", "4 -1.5, 5 -0.5")],
    },
  );
  const { furniture } = build([house, house], { includeFurniture: true });
  expect(furniture.map(({ id, kind }) => `${id} ${kind}`)).toEqual([
    "F0-0 tree",
    "F0-1 plant",
    "F0-2 plant",
    "F1-1 plant",
    "F1-2 plant",
  ]);
});

it("builds an empty plan into an empty model", () => {
  const empty = analysisOf({ axes: [], exteriorRefs: new Set(), slabRing: null, faceSpaces: [], thicknessModes: [] });
  const model = build([empty, empty]);
  expect(model).toMatchObject({ walls: [], slabs: [], roof: null, bbox: { minX: 0, minY: 0, maxX: 10, maxY: 10 } });
  expect(model.bbox3.max[2]).toBe(6);
});
