import { describe, expect, it } from "vitest";
import { arc, line, polyline, text } from "../../dxf/fixtures/drawing";
import { polygonArea } from "../../geometry/polygon";
import { emptyOverrides, type InterpretationOverrides } from "../../interpretation/record";
import { drawnHouse } from "../fixtures/drawnHouse";
import { knownHouse } from "../fixtures/knownHouse";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";
import type { PlanInput } from "../params";
import { analyzePlan, footprintCenter } from "./analyzePlan";
import type { PlanAnalysis } from "./types";

const corrected = (plan: PlanInput, overrides: Partial<InterpretationOverrides>): PlanInput => ({
  ...plan,
  interp: { ...plan.interp, overrides: { ...emptyOverrides(), ...overrides } },
});

const withoutLayers = (plan: PlanInput, names: string[]): PlanInput => ({
  ...plan,
  interp: {
    ...plan.interp,
    layers: plan.interp.layers.map((layer) => (names.includes(layer.name) ? { ...layer, role: "ignore" } : layer)),
  },
});

const box = (x: number, y: number, width: number, depth: number) =>
  `${x} ${y}, ${x + width} ${y}, ${x + width} ${y + depth}, ${x} ${y + depth}`;
/** The two faces of the walls around a house, 25 cm thick. */
const house = (x: number, y: number, width: number, depth: number) => [
  polyline(box(x, y, width, depth), "wall", { closed: true }),
  polyline(box(x + 0.25, y + 0.25, width - 0.5, depth - 0.5), "wall", { closed: true }),
];

const openingsOf = ({ placed }: PlanAnalysis) =>
  placed
    .map(({ kind, center, width }) => `${kind} ${center.map((v) => v.toFixed(1)).join(" ")} ${width.toFixed(2)}`)
    .sort();

describe("a drawn house", () => {
  const analysis = analyzePlan(drawnHouse());

  it("has the walls, rooms and openings that one sees in it", () => {
    expect(analysis.axes).toHaveLength(7);
    expect(analysis.exteriorRefs.size).toBe(4);
    expect(analysis.faceSpaces.map((room) => room.name).sort()).toEqual(["ΚΟΥΖΙΝΑ", "ΣΑΛΟΝΙ", "ΥΠΝΟΔΩΜΑΤΙΟ", "ΧΩΛ"]);
    expect(analysis.placed.filter((opening) => opening.kind === "door")).toHaveLength(4);
    expect(analysis.placed.filter((opening) => opening.kind === "window")).toHaveLength(4);
    expect(analysis.thicknessModes.map((mode) => mode.thickness)).toEqual([0.25, 0.1]);
  });

  it("has its slab at the outer wall faces", () => {
    expect(polygonArea(analysis.slabRing ?? [])).toBeCloseTo(12 * 9, 1);
    expect(analysis.footprintClosed).toBe(true);
  });

  it("has each room up to the faces of its own walls", () => {
    const areas = Object.fromEntries(analysis.faceSpaces.map((room) => [room.name, room.area]));
    expect(areas.ΥΠΝΟΔΩΜΑΤΙΟ).toBeCloseTo((11.75 - 8.4) * (8.75 - 4.5), 1);
    expect(areas.ΚΟΥΖΙΝΑ).toBeCloseTo((11.75 - 8.4) * (4.4 - 0.25), 1);
  });

  it("stands where its offset and rotation put it", () => {
    const plan = drawnHouse();
    const moved = analyzePlan({ ...plan, offset: [100, 0], rotationDeg: 30 });
    expect(moved.axes).toHaveLength(7);
    expect(moved.faceSpaces.map((room) => room.area).sort()).toEqual(
      analysis.faceSpaces.map((room) => expect.closeTo(room.area, 0)).sort(),
    );
    const center = footprintCenter(plan.dxf, plan.interp);
    expect(center).toEqual([expect.closeTo(6, 1), expect.closeTo(4.5, 1)]);
  });
});

describe("a house with known walls", () => {
  it("has only these and their openings, whatever else is drawn", () => {
    const { dxf: drawing, interp } = planOf([
      ...house(20, 0, 8, 6),
      polyline(box(1, 1, 0.4, 0.4), "column", { closed: true }),
    ]);
    const plan = { id: "known", dxf: drawing, interp: { ...interp, plan: knownHouse().interp.plan } };
    const analysis = analyzePlan(corrected(plan, { extraOpenings: [{ id: "a", kind: "door", x: 0, y: 3, width: 1 }] }));
    expect(analysis.axes).toHaveLength(5);
    expect(openingsOf(analysis)).toEqual([
      "door 2.5 0.0 1.00",
      "door 5.0 1.4 0.90",
      "window 2.5 6.0 2.00",
      "window 8.0 2.7 1.40",
    ]);
    expect(analysis.col.columnPolys).toHaveLength(1);
    expect([analysis.pairCoverage, analysis.thicknessModes]).toEqual([0, []]);
  });
});

describe("the user's corrections", () => {
  const plan = drawnHouse();
  const all = openingsOf(analyzePlan(plan));
  const kitchenWindow = "window 11.9 2.2 1.40";

  it("take an opening away, and its gap does not bring it back", () => {
    expect(all).toContain(kitchenWindow);
    const without = analyzePlan(corrected(plan, { removedOpenings: [{ x: 11.875, y: 2.69 }] }));
    expect(openingsOf(without)).toEqual(all.filter((opening) => opening !== kitchenWindow));
    const tooFar = analyzePlan(corrected(plan, { removedOpenings: [{ x: 11.875, y: 3.41 }] }));
    expect(openingsOf(tooFar)).toEqual(all);
  });

  it.each([
    ["with symbols", plan],
    ["with bare gaps", withoutLayers(plan, ["DOORS", "WINDOWS"])],
  ])("change no other opening of a house %s", (_, house) => {
    const { placed } = analyzePlan(house);
    const before = openingsOf(analyzePlan(house));
    expect(placed.length).toBeGreaterThan(3);
    for (const { center } of placed) {
      const [x, y] = center;
      const left = openingsOf(analyzePlan(corrected(house, { removedOpenings: [{ x, y }] })));
      expect(left).toHaveLength(before.length - 1);
      expect(before).toEqual(expect.arrayContaining(left));
    }
    const added = { id: "a", kind: "window", x: 11.875, y: 6.5, width: 1 } as const;
    const after = openingsOf(analyzePlan(corrected(house, { extraOpenings: [added] })));
    expect(after).toEqual([...before, "window 11.9 6.5 1.00"].sort());
  });

  it("put an opening where a door only swings out of an unbroken wall", () => {
    const swing = [arc("3 0.25", 0.9, 0, 90, "door"), line("3 0.25, 3 1.15", "door")];
    const jambs = [line("3 0, 3 0.25", "wall"), line("3.9 0, 3.9 0.25", "wall")];
    const plain = planOf([...house(0, 0, 8, 6), ...swing, ...jambs]);
    const added = { id: "a", kind: "window", x: 4.3, y: 0.125, width: 1 } as const;
    expect(openingsOf(analyzePlan(plain))).toHaveLength(1);
    expect(openingsOf(analyzePlan(corrected(plain, { extraOpenings: [added] })))).toEqual(["window 4.3 0.1 1.00"]);
  });

  it("keep a window between two rooms a window", () => {
    const added = { id: "a", kind: "window", x: 6.05, y: 5, width: 1 } as const;
    expect(openingsOf(analyzePlan(corrected(plan, { extraOpenings: [added] })))).toContain("window 6.0 5.0 1.00");
  });

  it("put another opening in the place of one taken away", () => {
    const analysis = analyzePlan(
      corrected(plan, {
        removedOpenings: [{ x: 11.875, y: 2.2 }],
        extraOpenings: [{ id: "a", kind: "door", x: 11.875, y: 2.2, width: 0.9 }],
      }),
    );
    expect(openingsOf(analysis)).toContain("door 11.9 2.2 0.90");
    expect(openingsOf(analysis)).not.toContain(kitchenWindow);
  });

  it("leave the neighbour of a replaced opening alone", () => {
    const windows = [3, 3.7].map((x) => polyline(box(x, 0, 0.5, 0.25), "window", { closed: true }));
    const plain = planOf([...house(0, 0, 8, 6), ...windows]);
    const place = { x: 3.25, y: 0.125 };
    const replaced = {
      removedOpenings: [place],
      extraOpenings: [{ id: "a", kind: "window" as const, ...place, width: 0.6 }],
    };
    expect(openingsOf(analyzePlan(plain))).toEqual(["window 3.3 0.1 0.50", "window 4.0 0.1 0.50"]);
    expect(openingsOf(analyzePlan(corrected(plain, replaced)))).toEqual(["window 3.3 0.1 0.60", "window 4.0 0.1 0.50"]);
  });

  it("change kinds and names", () => {
    const analysis = analyzePlan(
      corrected(plan, {
        openingKinds: [{ x: 11.8, y: 2.2, kind: "door" }],
        roomNames: [{ x: 9, y: 2, name: "constructor" }],
      }),
    );
    expect(openingsOf(analysis)).toContain("door 11.9 2.2 1.40");
    expect(analysis.faceSpaces.map((room) => room.name)).toContain("constructor");
  });
});

describe("other ways to draw", () => {
  it.each([0.6, 0.8, 0.9])("has the walls of a stone house, %d m thick", (t) => {
    const [width, depth] = [13, 9];
    const stone = [
      ...[`0 0, 3 ${t}`, `4.1 0, ${width} ${t}`, `0 0, ${t} 3`, `0 4, ${t} ${depth}`],
      ...[`${width - t} 0, ${width} ${depth}`, `0 ${depth - t}, 8 ${depth}`, `9 ${depth - t}, ${width} ${depth}`],
      ...[`6 0, ${6 + t} 4`, `6 5, ${6 + t} ${depth}`, `${6 + t} 5, ${width} 5.1`],
    ];
    const { axes, faceSpaces } = analyzePlan(planOf(outlineOf(stone)));
    const thicknesses = new Set(axes.map(({ thickness }) => Math.round(100 * thickness) / 100));
    expect([thicknesses, faceSpaces.length]).toEqual([new Set([t, 0.1]), 3]);
  });

  it("has the inner walls of a sketch as thick as the user says", () => {
    const sketch = [polyline("0 0, 10 0, 10 8, 0 8", "wall", { closed: true }), line("5 0, 5 8", "wall")];
    const { axes } = analyzePlan(planOf(sketch, { wallThicknessHints: { exterior: 0.3, interior: 0.15 } }));
    expect(axes.map(({ thickness }) => thickness).sort()).toEqual([0.15, 0.3, 0.3, 0.3, 0.3]);
  });

  it("takes the lines of a sketch behind a front of glass for inner walls", () => {
    const sketch = [
      polyline("0 0, 0 8, 10 8, 10 0", "wall"),
      polyline("0 0, 10 0", "window"),
      line("5 4, 5 8", "wall"),
    ];
    const { axes } = analyzePlan(planOf([...sketch, line("5 4, 10 4", "wall")]));
    expect(axes.filter(({ thickness }) => thickness === 0.1)).toHaveLength(2);
  });

  it("takes single lines for axes and says so", () => {
    const { axes, warnings, placed } = analyzePlan(planOf([polyline(box(0, 0, 8, 6), "wall", { closed: true })]));
    expect(axes.map((wall) => wall.thickness)).toEqual([0.25, 0.25, 0.25, 0.25]);
    expect(placed).toEqual([]);
    expect(warnings).toEqual([
      "Οι τοίχοι φαίνεται να είναι σχεδιασμένοι με μονή γραμμή (κάλυψη ζευγών 0%) — χρήση πάχους 0.25 m από τον άξονα.",
    ]);
  });

  it("makes six straight walls of a quarter circle", () => {
    for (const start of [0, 15, 60]) {
      const { axes, warnings } = analyzePlan(
        planOf([arc("0 0", 5, start, start + 90, "wall"), arc("0 0", 5.25, start, start + 90, "wall")]),
      );
      expect(axes.map((wall) => wall.thickness)).toEqual(Array(6).fill(expect.closeTo(0.25)));
      expect(warnings[0]).toBe("1 καμπύλος τοίχος (ομόκεντρα τόξα) μοντελοποιήθηκε ως διαδοχικά ευθύγραμμα τμήματα.");
    }
  });

  it("gives each of two buildings its outline, but none to a shed", () => {
    const plan = planOf([...house(0, 0, 8, 6), ...house(13, 0, 5, 5), ...house(0, 12, 3, 2.5)]);
    const { slabRings = [], warnings } = analyzePlan(plan);
    expect(slabRings.map((ring) => Math.round(polygonArea(ring)))).toEqual([48, 25]);
    expect(warnings).toContain("2 χωριστά κτίρια στην κάτοψη: η πλάκα και η στέγη ακολουθούν το καθένα χωριστά.");
  });

  it("bridges an outline that does not close", () => {
    const openSide = ["0 0, 10 0", "10 0, 10 8", "10 8, 0 8", "0 8, 0 5.5", "0 2.5, 0 0"].map((axis) =>
      line(axis, "wall"),
    );
    const { footprintClosed, slabRing, warnings } = analyzePlan(planOf(openSide, { axisWalls: true }));
    expect(footprintClosed).toBe(true);
    expect(slabRing).not.toBeNull();
    expect(warnings).toEqual(["1 άνοιγμα αναγνωρίστηκε από διακοπές στις γραμμές τοίχων."]);
  });

  it("runs walls through columns, at corners as in the middle of a wall", () => {
    const outer = ["0.6 0, 4 0", "4.5 0, 8 0", "8 0, 8 6", "8 6, 0 6", "0 6, 0 0.6"];
    const inner = [
      "0.6 0.25, 4 0.25",
      "4.5 0.25, 7.75 0.25",
      "7.75 0.25, 7.75 5.75",
      "7.75 5.75, 0.25 5.75",
      "0.25 5.75, 0.25 0.6",
    ];
    const columns = [box(0, 0, 0.6, 0.6), box(4, 0, 0.5, 0.25)];
    const { placed, faceSpaces, slabRing } = analyzePlan(
      planOf([
        ...[...outer, ...inner].map((face) => line(face, "wall")),
        ...columns.map((ring) => polyline(ring, "column", { closed: true })),
      ]),
    );
    expect(placed).toEqual([]);
    expect(faceSpaces.map((room) => room.area)).toEqual([41.25]);
    expect(polygonArea(slabRing ?? [])).toBeCloseTo(48, 1);
  });

  it("closes the rooms behind doors beside a corner, and puts each door into its own wall", () => {
    // Two rooms; the wall between them stops 1 m short of the outer wall, and the door swings along that wall.
    const wallBetween = ["4 0.25, 4 4.65", "4.1 0.25, 4.1 4.65"].map((face) => line(face, "wall"));
    const door = [
      line("4 4.65, 4.1 4.65", "door"),
      line("4.1 5.65, 5 5.65", "door"),
      arc("4.1 5.65", 0.9, 270, 360, "door"),
    ];
    const { faceSpaces, placed, axes } = analyzePlan(planOf([...house(0, 0, 8, 6), ...wallBetween, ...door]));
    expect(faceSpaces).toHaveLength(2);
    expect(placed.map((opening) => [opening.kind, axes[opening.wallIndex].thickness])).toEqual([["door", 0.1]]);
  });

  it("leaves a corridor open between rooms that are divided in one line", () => {
    const walls = ["0.25 3, 7.75 3", "0.25 3.1, 7.75 3.1", "0.25 4.2, 7.75 4.2", "0.25 4.3, 7.75 4.3"];
    const divisions = ["4 0.25, 4 3", "4.1 0.25, 4.1 3", "4 4.3, 4 5.75", "4.1 4.3, 4.1 5.75"];
    const faces = [...walls, ...divisions].map((face) => line(face, "wall"));
    expect(analyzePlan(planOf([...house(0, 0, 8, 6), ...faces])).faceSpaces).toHaveLength(5);
  });

  it("names rooms by what is written in them, but not by measures and codes", () => {
    const notes = ["+3.20", "A12", "12,5 τ.μ.", "FFL", "23 RISERS", "length:", "LEVEL + 3.5", "SOBE", "LIFT 01"];
    const labels = notes.map((label, i) => text(label, `1 ${1 + i / 2}`));
    const named = (extra: string[]) =>
      analyzePlan(planOf([...house(0, 0, 8, 6), ...labels, ...extra])).faceSpaces.map((room) => room.name);
    expect(named([])).toEqual(["Χώρος 1"]);
    expect(named([text("Αποθήκη 12", "2 2")])).toEqual(["Αποθήκη"]);
    // What stands in the room is written smaller.
    expect(named([text("GELADEIRA", "5 2", "0", 0.05), text("COZINHA", "2 2")])).toEqual(["COZINHA"]);
    // A door's tag has its number below it.
    expect(named([text("PM", "5 2"), text("2", "5 1.8")])).toEqual(["Χώρος 1"]);
    expect(named([text("DESPENSA", "7 1"), text("COZINHA", "4 3")])).toEqual(["COZINHA"]);
    expect(named([text("LIFT LOBBY", "4 3")])).toEqual(["LIFT LOBBY"]);
    expect(named([text("ROOM", "4 2.7"), text("LAUNDRY", "4 3")])).toEqual(["LAUNDRY\nROOM"]);
    expect(named([text("ENGINE", "4 3"), text("ROOM", "4.9 3")])).toEqual(["ENGINE ROOM"]);
    expect(named([text("СПАЛЬНЯ (18-21)", "4 3")])).toEqual(["СПАЛЬНЯ"]);
    // A word for a room beats what else is written there, a living room what stands in its open plan.
    expect(named([text("ROOF LANTERN", "4 3"), text("KITCHEN", "3 1"), text("LIVING", "3 2")])).toEqual(["LIVING"]);
    // Marks of an installation are written alike, words for rooms or not.
    const marks = ["L1", "K7", "SB", "T2", "TJBAIB"].map((mark, i) => text(mark, `${2 + i} 3`, "0", 0.15));
    expect([...named(marks), ...named([text("MDB", "4 3")])]).toEqual(["Χώρος 1", "Χώρος 1"]);
  });

  it("has a room where a place that no door leads to has a name, as a lift", () => {
    const core = outlineOf(["0 0, 8 0.25", "0 5.75, 8 6", "0 0, 0.25 6", "7.75 0, 8 6", "6 4, 6.2 6", "6 4, 8 4.2"]);
    const windows = [1, 2.5, 4, 5.5].map((x) =>
      polyline(`${x} 0, ${x + 1} 0, ${x + 1} 0.25, ${x} 0.25`, "window", { closed: true }),
    );
    const rooms = (texts: string[]) => analyzePlan(planOf([...core, ...windows, ...texts])).faceSpaces.length;
    expect([rooms([]), rooms([text("LIFT", "7 5")])]).toEqual([1, 2]);
  });

  it("has no room where its name says that there is no floor", () => {
    const house = outlineOf([
      "0 0, 18 0.25",
      "0 4, 18 4.25",
      "0 0, 0.25 4",
      "3 0, 3.2 4",
      "6 0, 6.2 4",
      "9 0, 9.2 4",
      "12 0, 12.2 4",
      "15 0, 15.2 4",
      "17.75 0, 18 4",
    ]);
    const texts = ["OPEN TO BELOW", "ΚΕΝΟ ΙΣΟΓΕΙΟΥ", "FLAT ROOF", "ROOF TERRACE", "ΑΥΛΗ", "WINTER GARDEN"].map(
      (name, i) => text(name, `${1 + 3 * i} 2`),
    );
    expect(analyzePlan(planOf([...house, ...texts])).faceSpaces.map(({ name }) => name)).toEqual([
      "ROOF TERRACE",
      "WINTER GARDEN",
    ]);
  });

  it("finds stairs on a layer without a role", () => {
    const treads = Array.from({ length: 8 }, (_, i) => line(`2 ${1 + i * 0.28}, 3 ${1 + i * 0.28}`, "0"));
    const { col, warnings } = analyzePlan(planOf([...house(0, 0, 8, 6), ...treads]));
    expect(col.stairs).toHaveLength(1);
    expect(warnings).toContain("1 κλίμακα από σειρά ισαπεχόντων πατημάτων σε layer χωρίς ρόλο.");
  });

  it("has the stair of the house first, also where the steps to its door are drawn before it", () => {
    const treads = (y: number, count: number) =>
      Array.from({ length: count }, (_, i) => line(`2 ${y + i * 0.28}, 3 ${y + i * 0.28}`, "stair"));
    const { stairs } = analyzePlan(planOf([...treads(-1, 4), ...house(0, 0, 8, 6), ...treads(1, 15)])).col;
    expect(stairs.map(({ segments }) => segments.length)).toEqual([15, 4]);
  });
});

describe("poor drawings", () => {
  it.each([
    ["an empty plan", []],
    ["walls of no length", [line("1 1, 1 1", "wall"), polyline("2 2, 2 2, 2 2", "wall", { closed: true })]],
    ["a single wall", [line("0 0, 5 0", "wall"), line("0 0.2, 5 0.2", "wall")]],
    ["a ring that crosses itself", [polyline("0 0, 8 6, 8 0, 0 6", "wall", { closed: true }), ...house(0, 0, 8, 6)]],
    ["a plan in the wrong unit", house(0, 0, 80_000, 60_000)],
    ["a speck far away", [...house(0, 0, 8, 6), line("4e8 4e8, 4.00000001e8 4e8", "wall")]],
    ["broken numbers", [line("0 0, 1e400 0", "wall"), ...house(0, 0, 8, 6)]],
  ])("%s gives warnings, no error and no broken number", (_, entities) => {
    const analysis = analyzePlan(planOf(entities));
    // NaN and infinities are written as null.
    const { axes, slabRing, faceSpaces, placed } = analysis;
    expect(JSON.stringify([axes, slabRing ?? [], faceSpaces, placed])).not.toContain("null");
    expect(analysis.warnings.length + analysis.faceSpaces.length).toBeGreaterThan(0);
  });

  it("reads national grid coordinates like any others", () => {
    const far = analyzePlan(planOf(house(476_000, 4_200_000, 8, 6)));
    expect(far.faceSpaces.map((room) => room.area)).toEqual([41.25]);
    expect(polygonArea(far.slabRing ?? [])).toBeCloseTo(48, 3);
  });
});

it("analyses a plan once for as long as its records stay the same", () => {
  const plan = drawnHouse();
  const first = analyzePlan(plan);
  expect(analyzePlan({ ...plan })).toBe(first);
  expect(analyzePlan({ ...plan, id: "copy" })).toEqual({ ...first, id: "copy" });
  expect(analyzePlan({ ...plan, interp: { ...plan.interp } })).not.toBe(first);
  expect(analyzePlan({ ...plan, offset: [1, 0] }).slabRing).not.toEqual(first.slabRing);
});
