import { describe, expect, it } from "vitest";
import { bimOf, openingOf, spaceOf, wallOf } from "../bim/fixtures/bimOf";
import type { BimModel, Slab } from "../bim/model";
import { points } from "../fixtures/points";
import { site } from "../scene/fixtures/house";
import { computeQuantities } from "./quantities";
import { quantitiesCsv, quantitiesMarkdown } from "./quantityTables";

const NORTH_UP = { northAngleDeg: 0 };

/** A pavilion of 10 × 10 m with its front to the south and a thin wall inside. */
const pavilion = (parts: Partial<BimModel> = {}): BimModel =>
  bimOf({
    walls: [
      wallOf("0 0, 10 0", {
        id: "W0-0",
        isExterior: true,
        height: 3,
        endExt: 0.5,
        openings: ["D", "W1", "W2", "gone"],
      }),
      wallOf("10 10, 0 10", { id: "W0-1", isExterior: true, height: 3 }),
      wallOf("5 0, 5 10", { id: "W0-2", height: 3, thickness: 0.1, openings: ["W3"] }),
      wallOf("0 0, 10 0", { id: "PW-0", height: 1, isExterior: true }),
    ],
    openings: [
      openingOf("window", 1.2, 1.4, "W1"),
      openingOf("door", 1.2, 1.4, "D"),
      openingOf("window", 1.2, 1.4, "W2"),
      openingOf("window", 20, 3, "W3"),
    ],
    slabs: [
      {
        id: "SL",
        storey: 0,
        kind: "floor",
        thickness: 0.2,
        elevation: 0,
        polygon: [points("0 0, 10 0, 10 10, 0 10"), points("1 1, 1 2, 2 2, 2 1")],
      },
    ],
    spaces: [spaceOf('Το "μεγάλο"', "0 0, 4 0, 4 3, 0 3", { area: 12, height: 2.5 })],
    ...parts,
  });

/** A wing of 12 × 4 m along the south, and one 4 m wide along the west. */
const L = "0 0, 12 0, 12 4, 4 4, 4 10, 0 10";

const facadesOf = (parts: Partial<BimModel>): Record<string, number> =>
  Object.fromEntries(
    computeQuantities(bimOf(parts), NORTH_UP)
      .orientation.filter(({ wallArea }) => wallArea > 0)
      .map(({ label, wallArea }) => [label, wallArea]),
  );

describe("computeQuantities", () => {
  it("measures walls without their openings, and floors without their holes", () => {
    const { storeys, totals, schedule } = computeQuantities(pavilion({ stats: { stairs: 1 } }), NORTH_UP);
    expect(storeys).toEqual([
      {
        storey: 0,
        name: "Ισόγειο",
        grossArea: 99,
        netArea: 12,
        rooms: [{ name: 'Το "μεγάλο"', area: 12, perimeter: 14, volume: 30 }],
        extWallLength: 20.5,
        intWallLength: 10,
        extWallAreaGross: 61.5,
        extWallAreaNet: 56.46,
        intWallAreaGross: 30,
        // Its window is larger than the wall.
        intWallAreaNet: 0,
        wallVolume: 11.29,
        doorCount: 1,
        windowCount: 3,
        glazingArea: 3.36,
        balconyArea: 0,
      },
    ]);
    expect(totals).toMatchObject({ slabVolume: 19.8, roofArea: 0, stairCount: 1 });
    expect(schedule).toEqual([
      { kind: "door", width: 1.2, height: 1.4, count: 1, area: 1.68 },
      { kind: "window", width: 20, height: 3, count: 1, area: 60 },
      { kind: "window", width: 1.2, height: 1.4, count: 2, area: 3.36 },
    ]);
  });

  it("counts every plate of a floor, and what lies under two of them once", () => {
    const [slab] = pavilion().slabs;
    const wing = { ...slab, id: "SL2", polygon: [points("8 0, 14 0, 14 5, 8 5")] };
    expect(computeQuantities(pavilion({ slabs: [slab, wing] }), NORTH_UP).totals.grossArea).toBe(99 + 20);
  });

  it("counts no balcony among the rooms of the house", () => {
    const { slabs, spaces } = pavilion();
    const ring = "10 0, 12 0, 12 10, 10 10";
    const balcony: Slab = { ...slabs[0], id: "BL", kind: "balcony", polygon: [points(ring)] };
    const outside = spaceOf("Χώρος 2", ring, { area: 20, centroid: [11, 5] });
    const { storeys } = computeQuantities(
      pavilion({ slabs: [...slabs, balcony], spaces: [...spaces, outside] }),
      NORTH_UP,
    );
    expect(storeys[0]).toMatchObject({ netArea: 12, balconyArea: 20 });
    expect(storeys[0].rooms[1].name).toBe("Χώρος 2 (εξώστης)");
  });

  it.each([
    [0, "Ν", "Β"],
    [90, "Α", "Δ"],
    // On the line between two sectors the later one counts.
    [-22.5, "ΝΔ", "ΒΑ"],
  ])("turns the facades with the north: %s°", (northAngleDeg, front, back) => {
    const { orientation } = computeQuantities(pavilion(), { northAngleDeg });
    const facades = orientation.filter(({ wallArea }) => wallArea > 0);
    expect(Object.fromEntries(facades.map(({ label, wallArea }) => [label, wallArea]))).toEqual({
      [front]: 26.46,
      [back]: 30,
    });
  });

  it.each([
    ["its room", { spaces: [spaceOf("Σαλόνι", L)] }],
    ["its floor, where no room is known", { slabs: [{ ...pavilion().slabs[0], polygon: [points(L)] }] }],
  ])("books both walls in the corner of an L on the side that they look to, told by %s", (_, parts) => {
    const corners = points(L);
    const filled = { isExterior: true, height: 1, startExt: 0.1, endExt: 0.1 };
    const walls = corners.map((start, i) =>
      wallOf("0 0, 1 0", { ...filled, id: `W0-${i}`, start, end: corners[(i + 1) % corners.length] }),
    );
    // Along the outer faces as much looks north as south.
    expect(facadesOf({ walls, ...parts })).toEqual({ Β: 12.2, Α: 10.2, Ν: 12.2, Δ: 10.2 });
  });

  it("takes a stretch between two rooms for an inner wall, and what stands round the plot for no part of the house", () => {
    const walls = [
      wallOf("0 0, 10 0", { isExterior: true, height: 3 }),
      wallOf("-5 -5, 15 -5", { isExterior: true, height: 1.6, kind: "fence" }),
      // Round both rooms.
      ...["10 0, 10 4", "10 4, 0 4", "0 4, 0 0", "6 0, 6 -4", "6 -4, 10 -4", "10 -4, 10 0"].map((axis) => wallOf(axis)),
    ];
    const spaces = ["0 0, 10 0, 10 4, 0 4", "6 -4, 10 -4, 10 0, 6 0"].map((ring) => spaceOf("", ring));
    const house = bimOf({ walls, spaces });
    const { storeys, fences } = computeQuantities(house, NORTH_UP);
    expect(storeys[0].extWallLength).toBeCloseTo(6, 1);
    expect(storeys[0].intWallLength).toBeCloseTo(4 + 30, 1);
    expect(fences).toEqual({ length: 20, area: 32, volume: 6.4 });
    expect(facadesOf(house)).toEqual({ Ν: expect.closeTo(18, 1) });
  });

  it("takes a stretch of an inner wall that leads on past a porch for the front of the house", () => {
    const axes = ["0 4, 10 4", "0 0, 0 8", "0 8, 10 8", "10 8, 10 4", "6 4, 6 0", "0 0, 6 0"];
    const walls = axes.map((axis, i) => wallOf(axis, { isExterior: i > 0, height: 3 }));
    // Beside the porch stands no wall towards the street.
    const spaces = ["0 4, 10 4, 10 8, 0 8", "0 0, 6 0, 6 4, 0 4", "6 0, 10 0, 10 4, 6 4"].map((ring) =>
      spaceOf("", ring),
    );
    // Over a parapet it is as open.
    const parapet = wallOf("6 0, 10 0", { isExterior: true, height: 1, kind: "parapet" });
    for (const all of [walls, [...walls, parapet]]) {
      const { storeys } = computeQuantities(bimOf({ walls: all, spaces }), NORTH_UP);
      expect(storeys[0].intWallLength).toBeCloseTo(6, 1);
    }
  });

  it("takes an inner wall for a facade where it leads on past a corner, and one before a closet for none", () => {
    // A wing that reaches two metres less far north, and a closet that is no room beside the wall between them.
    const ring = "0 0, 10 0, 10 6, 5 6, 5 8, 0 8";
    const around = ["0 0, 10 0", "10 0, 10 6", "10 6, 5 6", "5 8, 0 8", "0 8, 0 0", "9 0, 9 6"];
    const house = {
      walls: [
        wallOf("5 0, 5 8", { height: 1 }),
        wallOf("8 0, 8 6", { height: 1, isExterior: true }),
        ...around.map((axis) => wallOf(axis, { height: 0 })),
      ],
      slabs: [{ ...pavilion().slabs[0], polygon: [points(ring)] }],
      spaces: ["0 0, 5 0, 5 8, 0 8", "5 0, 8 0, 8 6, 5 6", "9 0, 10 0, 10 6, 9 6"].map((room) => spaceOf("", room)),
    };
    expect(facadesOf(house)).toEqual({ Α: expect.closeTo(2, 1) });
  });

  it("leaves out of the compass what stands against earth, and counts it as masonry", () => {
    const wall = { isExterior: true, height: 3, elevation: -2 };
    const openings = [openingOf("window", 1, 0.5, "low"), { ...openingOf("window", 1, 0.5, "high"), sill: 2.2 }];
    const cellar = { walls: [wallOf("0 0, 10 0", { ...wall, openings: ["low", "high"] })], openings };
    const spaces = [spaceOf("Υπόγειο", "0 0, 10 0, 10 8, 0 8")];
    const { totals, orientation } = computeQuantities(bimOf({ ...cellar, spaces }), NORTH_UP);
    expect(totals.extWallAreaNet).toBe(29);
    expect(orientation[4]).toMatchObject({ wallArea: 9.5, glazingArea: 0.5 });
    expect(facadesOf({ ...cellar, spaces, groundLevel: -1 })).toEqual({ Ν: 19 });
  });

  it("counts a porch neither as net nor as gross floor area", () => {
    const { slabs, spaces } = pavilion();
    const porch = spaceOf("Είσοδος", "4 0, 10 0, 10 3, 4 3", { area: 18, centroid: [7, 1.5], isPorch: true });
    const { storeys } = computeQuantities(pavilion({ slabs, spaces: [...spaces, porch] }), NORTH_UP);
    expect(storeys[0]).toMatchObject({ netArea: 12, grossArea: 99 - 18 });
    expect(storeys[0].rooms[1].name).toBe("Είσοδος (ημιυπαίθριος)");
  });

  it("measures sloping roof faces, and no gable", () => {
    const faces = [
      [
        [0, 0, 0],
        [10, 0, 0],
        [10, 3, 4],
        [0, 3, 4],
      ],
      [
        [10, 0, 0],
        [10, 6, 0],
        [10, 3, 4],
      ],
    ] as [number, number, number][][];
    const roof = { faces } as unknown as BimModel["roof"];
    expect(computeQuantities(pavilion({ roof }), NORTH_UP).totals.roofArea).toBe(50);
  });
});

describe("tables", () => {
  const earthworks = { cut: 12.5, fill: 3, area: 140, platformLevel: -0.15, platform: [] };
  const onPlot = computeQuantities(
    pavilion({ site: site({ earthworks }), stats: { plotArea: 400, coverage: 0.2475, footprintArea: 99 } }),
    NORTH_UP,
  );

  it("writes a report", () => {
    const report = quantitiesMarkdown(onPlot, "Σπίτι").split("\n");
    expect(report[0]).toBe("# Σπίτι — Ποσότητες");
    expect(report).toContain('| Το "μεγάλο" | 12 | 14 | 30 |');
    expect(report).toContain("| Παράθυρο | 1.20 | 1.40 | 2 | 3.36 |");
    expect(report.find((line) => line.startsWith("- Εμβαδόν οικοπέδου"))).toContain("(**24.8 %**)");
    expect(report.slice(-2)).toEqual(["| Β | 30 | 0 |", "| Ν | 26.46 | 3.36 |"]);
    expect(quantitiesMarkdown(computeQuantities(pavilion(), NORTH_UP), "")).not.toContain("Οικόπεδο");
  });

  it("writes a table that a spreadsheet reads", () => {
    const rows = quantitiesCsv(onPlot).split("\r\n");
    expect(rows[0]).toBe('\uFEFF"Ενότητα";"Όροφος";"Στοιχείο";"Τιμή";"Μονάδα"');
    expect(rows).toContain('"Χώρος";"Ισόγειο";"Το ""μεγάλο""";"12";"m²"');
    expect(rows).toContain('"Προσανατολισμός";"";"Α";"0;0";"m² τοίχος;υαλοπίνακες"');
    expect(rows).toContain('"Χωματουργικά";"";"Εκσκαφή πλατφόρμας";"12,5";"m³"');
    expect(rows.at(-1)).toBe('"Σύνολο";"";"Όγκος πλακών";"19,8";"m³"');
  });

  it("keeps each room in one row, and loads no picture that its name asks for", () => {
    const spaces = [spaceOf("Α|Β\n![x](http://a.example/x.png)", "0 0, 4 0, 4 3, 0 3", { area: 12 })];
    const takeoff = computeQuantities(pavilion({ spaces }), NORTH_UP);
    expect(quantitiesCsv(takeoff)).toContain('"Α|Β ![x](http://a.example/x.png)";"12"');
    const report = quantitiesMarkdown(takeoff, "Σπίτι");
    expect(report).toContain("\n| Α\\|Β !\\[x\\](http://a.example/x.png) | 12 | 14 |");
  });

  it("gives a spreadsheet no formula to run, whatever a drawing calls its rooms", () => {
    const names = ['=HYPERLINK("http://a.example","Σαλόνι")', "-2+3+cmd|' /C calc'!A0", " @SUM(1)", "+3.20", "-1,50"];
    const spaces = names.map((name) => spaceOf(name, "0 0, 4 0, 4 3, 0 3"));
    const csv = quantitiesCsv(computeQuantities(pavilion({ spaces }), NORTH_UP));
    const cells = csv.split("\r\n").flatMap((row) => /^"Χώρος";"[^"]*";"(.)/.exec(row)?.[1] ?? []);
    expect(cells).toEqual(["'", "'", "'", "+", "-"]);
  });
});
