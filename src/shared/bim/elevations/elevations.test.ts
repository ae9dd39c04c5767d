import { describe, expect, it } from "vitest";
import { dxf, polyline, text } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { buildBimFromPlans } from "../assembly/buildBim";
import { bimOf, openingOf, wallOf } from "../fixtures/bimOf";
import { drawnElevation } from "../fixtures/drawnElevation";
import { drawnHouse } from "../fixtures/drawnHouse";
import type { BimModel } from "../model";
import { type BuildParams, defaultParams } from "../params";
import { alignSheet, bestShift } from "./alignSheet";
import { elevationFaces, viewExtent } from "./faces";
import { frameFor, rasterElevation } from "./raster";
import { levelScale, type SheetLinework, sheetLinework } from "./sheetLinework";
import { elevationViews, squareNorth } from "./views";

const houseWith = (params: Partial<BuildParams> = {}): BimModel =>
  buildBimFromPlans([drawnHouse()], { ...defaultParams(), storeys: 2, ...params });

function seenFrom(bim: BimModel, index: number, maxPx = 900) {
  const [view, faces] = [elevationViews(bim)[index], elevationFaces(bim)];
  return rasterElevation(bim, view, frameFor(viewExtent(faces, view), maxPx), faces);
}

it.each([
  [0, 0, ["Νότια όψη", "Ανατολική όψη", "Βόρεια όψη", "Δυτική όψη"]],
  [0, 90, ["Ανατολική όψη", "Βόρεια όψη", "Δυτική όψη", "Νότια όψη"]],
  [30, 0, ["Νοτιοανατολική όψη", "Βορειοανατολική όψη", "Βορειοδυτική όψη", "Νοτιοδυτική όψη"]],
  [50, 0, ["Νοτιοδυτική όψη", "Νοτιοανατολική όψη", "Βορειοανατολική όψη", "Βορειοδυτική όψη"]],
])("looks square at walls of %i° with north at %i°", (degrees, north, labels) => {
  const angle = (degrees * Math.PI) / 180;
  const [x, y] = [8 * Math.cos(angle), 8 * Math.sin(angle)];
  const walls = [`0 0, ${x} ${y}`, `0 0, ${-y} ${x}`].map((axis) => wallOf(axis, { isExterior: true }));
  const views = elevationViews({ walls }, north);
  expect(views.map(({ label }) => label)).toEqual(labels);
  expect(views.every(({ u }) => walls.some(({ end }) => Math.abs(u[0] * end[1] - u[1] * end[0]) < 1e-9))).toBe(true);
});

it.each([
  [0, 30, 0],
  [0, 50, 90],
  [0, -100, -90],
  [30, 0, -30],
  [30, 40, 60],
])("finds the side of walls of %i° that is next to north at %i°", (degrees, north, side) => {
  const angle = (degrees * Math.PI) / 180;
  const walls = [wallOf(`0 0, ${8 * Math.cos(angle)} ${8 * Math.sin(angle)}`, { isExterior: true })];
  expect(squareNorth({ walls }, north)).toBeCloseTo(side);
});

describe("one side of a house", () => {
  it("shows its own openings, and none behind it", () => {
    const bim = houseWith();
    const kinds = [0, 1, 2, 3].map((index) =>
      seenFrom(bim, index).openings.map(({ ref }) => bim.openings.find(({ id }) => id === ref)?.kind),
    );
    expect(kinds).toEqual([
      ["door", "window"],
      ["window", "window"],
      ["window", "window", "window", "window"],
      ["window", "window"],
    ]);
  });

  it("shows no joint between wall pieces in one plane, unless they differ in height", () => {
    const joint = (height: number) => {
      const walls = [
        wallOf("0 0, 4 0", { isExterior: true }),
        wallOf("4 0, 9 0", { id: "W0-1", isExterior: true, height }),
      ];
      return seenFrom(bimOf({ walls }), 0).verticals.map(({ at }) => Math.round(at * 10) / 10);
    };
    expect(joint(2.8)).toEqual([0, 9]);
    expect(joint(2)).toEqual([0, 4, 9]);
  });

  it("is exact also where the house lies on a national grid", () => {
    const at = (x: number, y: number) => `${476_000 + x} ${4_204_000 + y}`;
    const walls = [
      wallOf(`${at(0, 0)}, ${at(8, 0)}`, { isExterior: true }),
      wallOf(`${at(0, 6)}, ${at(8, 6)}`, { id: "W0-1", isExterior: true, height: 5 }),
    ];
    const openings = [{ ...openingOf("window", 2, 1.3), offset: 3 }];
    expect(seenFrom(bimOf({ walls, openings }), 0).openings).toMatchObject([{ ref: "O0-0", z0: 0.9, z1: 2.2 }]);
  });
});

const drawingOf = (content: string) => parseDxf(content, "όψη.dxf");

/** As its level marks say that it is. */
function trueSize({ segs, texts, levels }: SheetLinework): SheetLinework {
  const scale = levelScale(levels);
  return {
    texts,
    segs: segs.map((value) => value / scale),
    levels: levels.map(({ value, y }) => ({ value, y: y / scale })),
  };
}

describe("a drawn elevation", () => {
  const model = houseWith();
  const rasters = [0, 1, 2, 3].map((index) => seenFrom(model, index));
  const real = houseWith({ storeyHeight: 3.2, windowSill: 1 });

  it.each(elevationViews(real))("finds the $label, and lies on it within a centimetre", (view) => {
    const at = [37.3, 12.1] as const;
    const drawn = drawingOf(drawnElevation(real, view, { title: "ΟΨΗ", at: [...at] }));
    const [best] = alignSheet(trueSize(sheetLinework(drawn, 0.01)), rasters, (view.index + 1) % 4);
    expect(best).toMatchObject({ view: view.index, method: "στάθμες + γραμμές" });
    expect(Math.abs(best.dx - at[0])).toBeLessThan(0.01);
    expect(best.fit).toBeGreaterThan(0.8);
  });

  it("keeps all sides of a closed outline", () => {
    const window = polyline("0 0, 2 0, 2 1, 0 1", "0", { closed: true });
    expect(sheetLinework(drawingOf(dxf({ entities: [window] })), 1).segs).toHaveLength(16);
  });

  it.each([
    ["in centimetres", [0, 300, 600], 100],
    ["at a tenth", [0, 0.3, 0.6], 0.1],
    ["a little off", [0, 3.1, 6.2], 1],
    ["upside down", [0, -300, -600], 1],
    ["with two marks", [0, 300], 1],
  ])("knows its scale %s", (_, places, scale) => {
    const marks = places.map((y, i) => text(`+${3 * i}.00`, `0 ${y}`));
    expect(levelScale(sheetLinework(drawingOf(dxf({ entities: marks })), 1).levels)).toBe(scale);
  });

  it("is laid by its lines also beside one that lies at the other end of the world", () => {
    const line = (at: number) => ({ at, w: 3 });
    expect(bestShift([0, 5, 9].map(line), [1e9, 12, 17, 21].map(line))).toMatchObject({
      shift: 12,
      score: 9,
      total: 9,
    });
    expect(bestShift([], [line(1)])).toEqual({ shift: 0, score: 0, total: 0 });
  });
});
