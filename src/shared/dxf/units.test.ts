import { describe, expect, it } from "vitest";
import { dimension, dxf, line, polyline, text } from "./fixtures/drawing";
import type { DxfModel } from "./model";
import { cleanRoomName, guessUnits, parseDxf, unitsFromDimensions } from "./parse";

const measured = (length: number, count: number, text?: string) => Array(count).fill({ length, layer: "0", text });
const written = (...texts: string[]) => texts.map((text) => ({ text, position: [0, 0], layer: "0", height: 1 }));

describe("dimensions", () => {
  it.each([
    ["one alone", measured(3500, 1), null],
    ["five typical lengths", measured(3500, 5), { unit: "mm", confidence: 0.85 }],
    ["four of them", measured(3500, 4), { unit: "mm", confidence: 0.6 }],
    ["lengths written in metres", measured(350, 2, "3.50"), { unit: "cm", confidence: 0.95 }],
    ["a decimal comma", measured(3500, 2, "3,50 m"), { unit: "mm", confidence: 0.95 }],
    ["lengths written as drawn", measured(3.5, 5, "3.50"), { unit: "m", confidence: 0.85 }],
    ["lengths of no building", measured(0.1, 5), null],
  ])("judges %s", (_, dimensions, evidence) => {
    expect(unitsFromDimensions(dimensions)).toEqual(evidence);
  });
});

describe("the drawing's unit", () => {
  const drawing = (insUnits: number, dimensions: DxfModel["dimensions"], width?: number, ...texts: string[]) =>
    ({
      insUnits,
      dimensions,
      bbox: width === undefined ? null : { minX: 0, minY: 0, maxX: width, maxY: 1 },
      texts: written(...texts),
    }) as Pick<DxfModel, "insUnits" | "dimensions" | "bbox" | "texts">;

  it.each([
    ["good dimensions beat the header", drawing(6, measured(3500, 5)), "mm", "dimensions"],
    ["the header agrees with them", drawing(4, measured(3500, 5)), "mm", "header"],
    ["the header beats weak dimensions", drawing(6, measured(3500, 3)), "m", "header"],
    ["weak dimensions beat the size", drawing(0, measured(3500, 3), 10), "mm", "dimensions"],
    ["inches in the header", drawing(1, []), "in", "header"],
    ["nothing but the size", drawing(0, [], 15_000), "mm", "inferred"],
    ["numbers written in it", drawing(0, [], 15_000, "350", "350,0", " 360 ", "ΚΟΥΖΙΝΑ"), "cm", "inferred"],
    ["numbers that would make it too small", drawing(0, [], 12, "450", "450", "450"), "m", "inferred"],
    ["nothing at all", drawing(99, []), "unknown", "inferred"],
  ])("%s", (_, model, unit, source) => {
    const factor = { mm: 0.001, cm: 0.01, m: 1, in: 0.0254, unknown: 1 }[unit];
    expect(guessUnits(model)).toEqual({ unit, source, toMeters: factor });
  });
});

describe("a house of 11 m with the header of the office's template", () => {
  const METERS = [5, 3, 3, 8.5, 11];
  const walls = (scale: number) => polyline(`0 0, ${11 * scale} 0, ${11 * scale} ${8.5 * scale}`, "WALLS");
  const exploded = (scale: number) =>
    METERS.flatMap((length, i) => [
      line(`0 ${i}, ${length * scale} ${i}`, "DIM"),
      line(`0 ${i}, 0 ${i + 0.7 * scale}`, "DIM"),
      text(length.toFixed(2), `${(length * scale) / 2} ${i}`, "DIM"),
    ]);
  const alive = (scale: number) => METERS.map((length, i) => dimension(`0 ${i}, ${length * scale} ${i}`, "DIM"));
  const pictures = (scale: number) =>
    Object.fromEntries(METERS.map((length, i) => [`*D${i}`, [text((length * scale).toFixed(2), "0 0")]]));

  it.each([
    ["centimetres, exploded dimensions", "cm", { units: 4, entities: [walls(100), ...exploded(100)] }],
    ["metres, exploded dimensions", "m", { units: 4, entities: [walls(1), ...exploded(1)] }],
    ["centimetres, shown in metres", "cm", { units: 4, blocks: pictures(1), entities: [walls(100), ...alive(100)] }],
    ["centimetres, shown as drawn", "cm", { units: 5, blocks: pictures(100), entities: [walls(100), ...alive(100)] }],
    ["centimetres without numbers", "cm", { units: 0, entities: [walls(100), ...alive(100)] }],
    ["millimetres", "mm", { units: 4, blocks: pictures(1), entities: [walls(1000), ...alive(1000)] }],
  ])("is drawn in %s", (_, unit, drawing) => {
    expect(guessUnits(parseDxf(dxf(drawing))).unit).toBe(unit);
  });
});

it.each([
  ["ΚΟΥΖΙΝΑ 17.4 m²", "ΚΟΥΖΙΝΑ"],
  ["ΚΟΥΖΙΝΑ\n17,4 Τ.Μ.", "ΚΟΥΖΙΝΑ"],
  ["Σαλόνι (32.5 τ. μ.)", "Σαλόνι"],
  ["Κουζίνα 12.40 μ²", "Κουζίνα"],
  ["ΥΠΝΟΔΩΜΑΤΙΟ 1\nΕ=12,40μ²", "ΥΠΝΟΔΩΜΑΤΙΟ 1"],
  ["Υπνοδωμάτιο 2", "Υπνοδωμάτιο 2"],
  ["Υπνοδωμάτιο 2 12", "Υπνοδωμάτιο 2"],
  ["WC 3 sqm", "WC"],
  [`BEDROOM 2 12'-0" x 12'-6"`, "BEDROOM 2"],
  ["ΓΡΑΦΕΙΟ (3.50 x 4,20m)", "ΓΡΑΦΕΙΟ"],
  ["WC12", "WC"],
  ["(17.4)", ""],
  ["ΔΩΜΑΤΙΟ 101", "ΔΩΜΑΤΙΟ 101"],
  ["Γραφείο 12 18.5 m²", "Γραφείο 12"],
  ["ΣΑΛΟΝΙ 32", "ΣΑΛΟΝΙ"],
  ["17.4", "17.4"],
  ["17.8 m²", "17.8 m²"],
  [" 17 ", "17"],
  ["ΧΩΡΟΣ (α) ΜΕ ΝΕΡΟ", "ΧΩΡΟΣ (α) ΜΕ ΝΕΡΟ"],
  ["MASTER BEDROOM\n15'-6\"x12'-0\"\n186.00 Sq.Ft.", "MASTER BEDROOM"],
  ["Dining room\n5m x 4.3m", "Dining room"],
  ["BED_3\n14'*14'", "BED_3"],
  ["BEDROOM # 7", "BEDROOM # 7"],
  ["3'6\" WIDE BALCONY", "BALCONY"],
  ["WAREHOUSE\nAREA = 581m² / 6254 SQ. FT.", "WAREHOUSE"],
  ["BANYO\n8m2 60W", "BANYO"],
  ["E.Y.\tODASI\n3,12m2\n45W", "E.Y. ODASI"],
  ["房间编号：401\n房间名称：会议室1\n使用面积：61.42㎡", "会议室1"],
])("cleans the room label %j", (label, name) => {
  expect(cleanRoomName(label)).toBe(name);
});
