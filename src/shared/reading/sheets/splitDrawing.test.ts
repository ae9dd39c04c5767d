import { describe, expect, it } from "vitest";
import { circle, dimension, dxf, hatch, insert, line, polyline, record, text } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { openBlock } from "./openBlock";
import { splitDrawing, splitDrawingAuto } from "./splitDrawing";

const box = (x0: number, y0: number, x1: number, y1: number, layer?: string) =>
  polyline(`${x0} ${y0}, ${x1} ${y0}, ${x1} ${y1}, ${x0} ${y1}`, layer, { closed: true });

/** Twelve lines, 8 x 6 m. */
const drawing = (x: number, y = 0, layer?: string) =>
  [0, 1, 2, 3, 4, 5].flatMap((k) => [
    line(`${x + 1.6 * k} ${y}, ${x + 1.6 * k} ${y + 6}`, layer),
    line(`${x} ${y + 1.2 * k}, ${x + 8} ${y + 1.2 * k}`, layer),
  ]);

const constructionLines = [0, 1.2, 2.4, 6].map((y) => line(`0 ${y}, 20 ${y}`, "HIDDEN"));

const titleBlock = (x: number, y: number) => [box(x, y, x + 5, y + 2), line(`${x} ${y + 1}, ${x + 5} ${y + 1}`)];

const openFrame = ["-10 -10, 50 -10", "-10 -10, -10 20", "50 -10, 50 20"].map((ends) => line(ends));

const layers = [{ name: "HIDDEN", flags: 1 }];
const blocks = { GRID: [line("0 0, 0.3 0"), ...constructionLines] };
const split = (...entities: string[]) => splitDrawing(openBlock(parseDxf(dxf({ units: 6, layers, blocks, entities }))));

describe("the drawings of a sheet", () => {
  it.each([
    ["a chain of dimensions", [...drawing(0), ...drawing(12), dimension("0 -1, 20 -1")]],
    ...["A-ANNO-SYMB", "QUOTE NUOVE", "NUMERAZIONE"].map((layer): [string, string[]] => [
      `marks of axes on ${layer}`,
      [...drawing(0), ...drawing(12), ...[8.6, 9.4, 10.2, 11].map((x) => box(x, 3, x + 0.4, 3.4, layer))],
    ]),
    ["a ground line", [...drawing(0), ...drawing(12), line("-1 0, 21 0")]],
    ["a hatch over both", [...drawing(0), ...drawing(12), hatch("0 0, 20 0, 20 0.3, 0 0.3")]],
    ["a frame with a title block", [box(-4, -6, 24, 10), ...drawing(0), ...drawing(12), ...titleBlock(19, -6)]],
    [
      "a frame with a length beside it",
      [box(-4, -6, 24, 10), dimension("-4 -6, -4 -40"), ...drawing(0), ...drawing(12)],
    ],
    ["a frame that is open at the top", [...openFrame, ...drawing(0), ...drawing(12), ...titleBlock(45, -10)]],
    ["frames that share an edge", [box(-2, -2, 10, 8), ...drawing(0), box(10, -2, 22, 8), ...drawing(12)]],
    ["construction lines on a hidden layer", [...drawing(0), ...drawing(12), ...constructionLines]],
    ["a block with such lines", [...drawing(0), ...drawing(12), insert("GRID", "0 0")]],
    ["nothing", [...drawing(0), text("ΚΑΤΟΨΗ", "8.5 -1"), ...drawing(12)]],
  ])("come apart when %s ties them together", (_, entities) => {
    const drawings = split(...entities).regions.filter(({ entityIds }) => entityIds.length >= 12);
    expect(drawings.map(({ bbox }) => Math.round(bbox.minX / 4) * 4)).toEqual([0, 12]);
  });

  it("come apart where a line parts their sheet, each with the mark that is nearer to the next", () => {
    const frame = [box(-3, -7, 27, 13), box(-2, -6, 26, 12), line("12.5 -6, 12.5 12")];
    const mark = line("9.5 -3, 12.3 -3");
    const { regions } = split(...frame, ...drawing(0), ...drawing(13), mark);
    expect(regions.map(({ bbox, entityIds }) => [bbox.minX, entityIds.length])).toContainEqual([0, 13]);
  });

  it("come apart where each shows a single room and the mark of a section stands between them", () => {
    const room = (x: number) =>
      [0, 1, 2, 3, 4, 5].flatMap((k) => [
        line(`${x + 0.7 * k} 0, ${x + 0.7 * k} 3`),
        line(`${x} ${0.6 * k}, ${x + 3.5} ${0.6 * k}`),
      ]);
    const blocks = { MARK: [circle("0 0", 0.5), line("0 -1.5, 0 1.5")] };
    const mark = record("INSERT", [8, "0"], [66, 1], [2, "MARK"], [10, 4.2], [20, 1.5]);
    const field = record("ATTRIB", [1, "A"], [2, "SECTION"]) + record("SEQEND");
    const entities = [...room(0), ...room(4.9), mark + field];
    const { regions } = splitDrawing(parseDxf(dxf({ units: 6, blocks, entities })));
    expect(regions.map(({ bbox }) => bbox.maxX - bbox.minX < 5)).toEqual([true, true]);
  });

  it.each([
    ["a plan with free-standing furniture", [box(-3, -3, 11, 9), ...drawing(0)]],
    ["a hall with two machines", [box(0, 0, 14, 9), ...machine(2), ...machine(9)]],
    ["a plot with two houses", [...plot(), ...drawing(10, 10), ...drawing(40, 20)]],
  ])("stay together on %s", (_, entities) => {
    expect(split(...entities).regions.map(({ entityIds }) => entityIds.length)).toEqual([entities.length]);
  });

  it("stay together where a house that is one block holds them", () => {
    const blocks = { HOUSE: [box(0, 0, 20, 8), ...[5, 10, 15].map((x) => line(`${x} 0, ${x} 8`))] };
    const entities = [insert("HOUSE", "0 0"), ...drawing(1, 1), ...drawing(11, 1)];
    expect(splitDrawing(parseDxf(dxf({ units: 6, blocks, entities }))).regions).toHaveLength(1);
  });

  it("are found in a sheet that is one block", () => {
    const blocks = { CHAIR: [line("0 0, 0.4 0")], SHEET: [...drawing(0), ...drawing(12), insert("CHAIR", "13 1")] };
    const sheet = openBlock(parseDxf(dxf({ units: 6, blocks, entities: [insert("SHEET", "100 50")] })));
    const { regions } = splitDrawing(sheet);
    expect(regions.map(({ bbox, entityIds }) => [bbox.minX, entityIds.length])).toEqual([
      [100, 12],
      [112, 13],
    ]);
    expect(sheet.blocks.CHAIR.insertCount).toBe(1);
  });

  it("keep the titles below them", () => {
    const { regions } = split(
      ...drawing(0),
      ...drawing(12),
      text("Σημείωση", "1 -2"),
      text("ΚΑΤΟΨΗ ΙΣΟΓΕΙΟΥ", "4 -7", "0", 0.5),
    );
    expect(regions.map(({ entityIds }) => entityIds.length)).toEqual([14, 12]);
  });

  it("keep a title in letters so large that it is seen from afar, and none in small ones", () => {
    const titles = [text("ΥΠΟΓΕΙΟ", "1 -9", "0", 2), text("Σημείωση", "18 -9", "0", 0.2)];
    expect(split(...drawing(0), ...drawing(12), ...titles).regions.map(({ entityIds }) => entityIds.length)).toEqual([
      13, 12,
    ]);
  });

  it("keep the wall that was drawn on the layer of the lengths, also near the next drawing", () => {
    const wall = line("0 5.5, 8 5.5", "DIM");
    const { regions } = split(...drawing(0), ...drawing(0, 9), line("4 6, 4 9", "DIM"), wall);
    expect(regions.map(({ entityIds }) => entityIds.length)).toEqual([12, 14]);
  });

  it("keep what stands in them though the marks of both are hatched as one", () => {
    const marks = [hatch("3 7, 17 7, 17 7.3, 3 7.3"), line("3 6, 3 7"), line("17 6, 17 7")];
    const { regions } = split(...drawing(0), ...drawing(12), ...marks, text("+3.00", "7.9 3"), text("±0.00", "12.1 3"));
    expect(regions.map(({ bbox }) => [bbox.minX, bbox.maxX])).toEqual([
      [0, 8],
      [12, 20],
    ]);
  });
});

it("takes nothing hidden for a drawing, but keeps what is hidden in one", () => {
  const grid = line("4 -5, 4 11", "HIDDEN");
  const { regions } = split(...drawing(0), grid, ...drawing(20, 0, "HIDDEN"));
  expect(regions.map(({ bbox, entityIds }) => [bbox.maxY, entityIds.length])).toEqual([[6, 13]]);
});

it("leaves out what lies farther than six metres from every drawing", () => {
  const stroke = (x: number) => line(`${x} 0, ${x} 1`);
  const { regions, dropped } = split(...drawing(0), stroke(13), stroke(-7));
  expect([regions.map(({ entityIds }) => entityIds.length), dropped]).toEqual([[13], 1]);
});

it("takes the unit of its largest drawing when the whole sheet looks like another one", () => {
  // Fifteen metres each, sixty apart: together they would do for millimetres.
  const lines = (y: number) => Array.from({ length: 30 }, (_, k) => line(`0 ${y + 30 * k}, 1500 ${y + 30 * k}`));
  const sheet = parseDxf(dxf({ entities: [...lines(0), ...lines(7000)] }));
  const { toMeters, notes, regions } = splitDrawingAuto(sheet);
  expect([toMeters, regions.length]).toEqual([0.01, 2]);
  expect(notes).toContain("Μονάδες σχεδίου: cm (από το μεγαλύτερο επιμέρους σχέδιο).");
});

/** Ten lines, 3 m long. */
function machine(x: number): string[] {
  return Array.from({ length: 10 }, (_, k) => line(`${x} ${3 + k / 4}, ${x + 3} ${3 + k / 4}`));
}

function plot(): string[] {
  return [
    line("0 0, 60 3"),
    line("60 3, 58 40"),
    line("58 40, 2 36"),
    line("2 36, 0 0"),
    line("-9 -4, 70 -1"),
    line("-9 -9, 70 -6"),
    line("-9 -9, -9 -4"),
    line("0 0, -9 -4"),
  ];
}

it("opens a sheet that is one block without the copies that it holds of itself", () => {
  const B = [...Array.from({ length: 40 }, (_, i) => insert("B", `${i} 0`)), line("0 0, 1 0")];
  expect(openBlock(parseDxf(dxf({ blocks: { B }, entities: [insert("B", "0 0")] }))).entities).toHaveLength(1);
});
