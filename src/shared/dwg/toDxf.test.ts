/*
 * Checks the DXF writer with small drawings built in memory, so that each expected string can be
 * read against the few fields that cause it. The helpers fill in a whole record and let a test
 * override what matters; `write` gathers the records into a document and converts it, and
 * `between` cuts the resulting text down to one section. Handles tie the pieces together: an
 * entity names its layer, block or owner by number, and these numbers have to match within a test.
 * The last group calls `splinePoints` directly, on curves whose points are known.
 */
import { describe, expect, it } from "vitest";
import type { Point3 } from "./bits";
import type { BlockRecord, DwgDocument, DwgEntity, EntityOf, LayerRecord } from "./document";
import { dwgToDxf, splinePoints } from "./toDxf";

const DOWN: Point3 = [0, 0, -1];
const UP: Point3 = [0, 0, 1];
/**
 * With these values a point writes no more than its layer and place: colour 256 and line type 0
 * add no group, and layer 10 is the one that `write` supplies as WALLS.
 */
const COMMON = { h: 1, mode: 2, color: 256, invisible: false, owner: null, layer: 10, lineType: 0, lineTypeScale: 1 };

/** An entity of model space, or of its owner. */
const entity = <Kind extends DwgEntity["t"]>(t: Kind, fields: Partial<EntityOf<Kind>>): DwgEntity =>
  ({ ...COMMON, t, ...fields, mode: fields.owner ? 0 : 2 }) as unknown as DwgEntity;
const point = (fields: Partial<EntityOf<"POINT">> = {}) => entity("POINT", { p: [1, 2, 3], ...fields });
const insert = (block: number, fields: Partial<EntityOf<"INSERT">> = {}) =>
  entity("INSERT", {
    ...{ ins: [1, 2, 0], scale: [1, 1, 1], rot: 0, ext: UP, block, attribs: [], cols: 1, rows: 1, dcol: 0, drow: 0 },
    ...fields,
  });

const layer = (h: number, fields: Partial<LayerRecord>): LayerRecord => ({
  ...{ h, name: `L${h}`, color: 7, frozen: false, off: false, lineType: 0 },
  ...fields,
});
const block = (h: number, fields: Partial<BlockRecord> = {}): BlockRecord => ({
  ...{ h, name: `B${h}`, base: [0, 0, 0], anonymous: false, xref: false, units: null },
  ...fields,
});

function write(entities: DwgEntity[], blocks: BlockRecord[] = [], layers = [layer(10, { name: "WALLS" })]) {
  const byHandle = <Item extends { h: number }>(items: Item[]) => new Map(items.map((item) => [item.h, item]));
  const lineTypes = byHandle([{ h: 20, name: "HIDDEN", dashes: [0.25, -0.125] }]);
  const tables = { lineTypes, layers: byHandle(layers), blocks: byHandle(blocks) };
  const document = { version: "AC1032", units: null, ...tables, entities };
  return dwgToDxf(document as DwgDocument);
}

/** The pairs between two keywords, on one line. */
function between(text: string, start: string, end: string): string {
  const lines = text.split("\n");
  // The first match counts: for "LAYER" that is the name of the table, not one of its records.
  const from = lines.indexOf(start) + 1;
  // Each value stands on the line below its code, so the 0 in front of the end keyword is dropped
  // with it. An empty section gives an empty string.
  return lines.slice(from, lines.indexOf(end, from) - 1).join(" ");
}
const written = (...entities: DwgEntity[]) => between(write(entities).text, "ENTITIES", "ENDSEC");

describe("dwgToDxf", () => {
  it("writes layers with their colour and state", () => {
    // Each layer needs a fallback or a limit: colour 0 becomes 7, 300 is cut to 255, and being off
    // turns 3 into -3. An empty name becomes "0".
    const layers = [
      layer(1, { name: "", color: 0 }),
      layer(2, { color: 3, off: true }),
      layer(3, { color: 300, frozen: true, name: "two\r\nlines", lineType: 20 }),
    ];
    expect(between(write([], [], layers).text, "LAYER", "ENDTAB")).toBe(
      [
        "70 3",
        "0 LAYER 2 0 70 0 62 7 6 CONTINUOUS",
        "0 LAYER 2 L2 70 0 62 -3 6 CONTINUOUS",
        "0 LAYER 2 two lines 70 1 62 255 6 HIDDEN",
      ].join(" "),
    );
  });

  // Seen from below, x changes its sign and angles run the other way: the arc from 0 to 90 degrees
  // becomes one from 180 - 90 = 90 to 180 - 0 = 180, with its ends swapped. The insertion turns by
  // 180 - 90 = 90 degrees and takes the mirroring into its y scale, 3 becoming -3.
  it.each<[name: string, entity: DwgEntity, text: string]>([
    ["a colour by block", point({ color: 0 }), "0 POINT 8 WALLS 62 0 10 1 20 2 30 3"],
    ["a line type of its own", point({ lineType: 20 }), "0 POINT 8 WALLS 6 HIDDEN 10 1 20 2 30 3"],
    ["a line type by block", point({ lineType: 1 }), "0 POINT 8 WALLS 6 BYBLOCK 10 1 20 2 30 3"],
    ["an unknown layer", point({ layer: 99 }), "0 POINT 8 0 10 1 20 2 30 3"],
    [
      "numbers with fifteen digits",
      point({ p: [0.1 + 0.2, 1e-7 / 3, Number.NaN] }),
      "0 POINT 8 WALLS 10 0.3 20 3.33333333333333e-8 30 0",
    ],
    [
      "a mirrored arc",
      entity("ARC", { c: [5, 0, 0], r: 2, ext: DOWN, a0: 0, a1: Math.PI / 2 }),
      "0 ARC 8 WALLS 10 -5 20 0 40 2 50 90 51 180",
    ],
    [
      "a mirrored insertion",
      insert(7, { ext: DOWN, rot: Math.PI / 2, scale: [2, 3, 1] }),
      "0 INSERT 8 WALLS 2 B7 10 -1 20 2 41 2 42 -3 50 90",
    ],
    [
      "a text with a line break, aligned",
      entity("TEXT", {
        ...{ ins: [1, 2, 0], align: [3, 4], ext: UP, rot: 0, height: 0, text: "a\nb", halign: 1, valign: 0 },
      }),
      "0 TEXT 8 WALLS 10 1 20 2 40 0.2 1 a b 72 1 11 3 21 4",
    ],
    [
      "a hatch without a pattern's name",
      entity("HATCH", {
        solid: false,
        pattern: "",
        elev: 0,
        ext: UP,
        loops: [
          [
            [0, 0],
            [1, 0],
            [1, 1],
          ],
        ],
      }),
      "0 HATCH 8 WALLS 10 0 20 0 30 0 2 ANSI31 70 0 71 0 91 1 92 2 72 0 73 1 93 3 10 0 20 0 10 1 20 0 10 1 20 1 97 0 75 0 76 1 98 0",
    ],
    [
      "a level spline by its fit points",
      entity("SPLINE", {
        ...{ degree: 3, closed: false, knots: [0, 1], ctrl: [], weights: null },
        fit: [
          [0, 0, 2],
          [1, 0, 2],
          [2, 1, 2],
        ],
      }),
      "0 LWPOLYLINE 8 WALLS 90 3 70 0 38 2 10 0 20 0 10 1 20 0 10 2 20 1",
    ],
  ])("writes %s", (_, entity, text) => {
    // Block 7 is there for the row with the insertion, which would write nothing without its
    // block.
    expect(between(write([entity], [block(7)]).text, "ENTITIES", "ENDSEC")).toBe(text);
  });

  it("leaves out what has no shape, place or name", () => {
    const text = { ins: [1, 2, 0], ext: UP, height: 1, text: "" } as const;
    const nothing = [
      point({ invisible: true }),
      entity("TEXT", { ...text, ins: [1, 2, 0] }),
      insert(99),
      entity("HATCH", { loops: [] }),
      entity("LWPOLYLINE", { pts: [[1, 2]], ext: UP, bulges: [] }),
      entity("SPLINE", {
        degree: 1,
        knots: [],
        ctrl: [
          [0, 0, 0],
          [2e10, 0, 0],
        ],
        weights: null,
        fit: [],
      }),
    ];
    expect(written(...nothing)).toBe("");
    // The mode is set on the finished point because `entity` overwrites any mode among its fields.
    // The six others count as model space although none of them is written.
    expect(write([...nothing, { ...point(), mode: 1 }]).stats).toEqual({
      ...{ modelSpace: 6, blocks: 0, skippedPaperSpace: 1, skippedInvisible: 1 },
    });
  });

  it("cuts long paragraphs into pieces, the last under a code of its own", () => {
    const pieces = (length: number) => {
      const text = { ins: [0, 0, 0], xdir: [0, 1, 0], width: 0, column: 0, height: 1, attach: 1 } as const;
      const lines = written(entity("MTEXT", { ...text, ins: [0, 0, 0], xdir: [0, 1, 0], text: "x".repeat(length) }));
      return [...lines.matchAll(/(\d) (x+)/g)].map(([, code, piece]) => [code, piece.length]);
    };
    expect(pieces(600)).toEqual([
      ["3", 250],
      ["3", 250],
      ["1", 100],
    ]);
    // A text of exactly one piece's length must not leave an empty piece behind it.
    expect(pieces(250)).toEqual([["1", 250]]);
  });

  it("writes an array row by row, with attributes on its first insertion only", () => {
    // Turned by 90 degrees, a step of 10 between columns goes up in y and a step of 100 between
    // rows goes to -x: from (1, 2) the second row starts at (-99, 2).
    const array = insert(7, { h: 5, cols: 3, rows: 2, dcol: 10, drow: 100, rot: Math.PI / 2, attribs: [6] });
    // Its owner is the array's handle, so it is found through the insertion and not written as an
    // entity of model space.
    const attribute = entity("ATTRIB", {
      ...{
        h: 6,
        owner: 5,
        ins: [0, 0, 0],
        align: [0, 0],
        ext: UP,
        rot: 0,
        height: 1,
        text: "101",
        halign: 0,
        valign: 0,
      },
    });
    const { text } = write([array, attribute], [block(7)]);
    const places = [...text.matchAll(/\nINSERT\n8\nWALLS\n(66\n1\n)?2\nB7\n10\n(.*)\n20\n(.*)/g)];
    // Rounded, since the sine and cosine of the turn leave tiny remainders.
    expect(
      places.map(([, withAttributes, x, y]) => [withAttributes !== undefined, Math.round(+x), Math.round(+y)]),
    ).toEqual([
      ...[true, false, false].map((first, column) => [first, 1, 2 + 10 * column]),
      ...[0, 1, 2].map((column) => [false, -99, 2 + 10 * column]),
    ]);
    expect(text.match(/\nATTRIB\n/g)).toHaveLength(1);
  });

  it("writes the blocks that model space reaches, each once", () => {
    const blocks = [
      block(2),
      block(3),
      block(4),
      block(5, { xref: true }),
      block(6),
      block(7, { name: "*Paper_Space" }),
    ];
    // Blocks 2 and 3 insert each other, which must not loop. B3 comes first because model space
    // meets it first; 5 is an external reference, and nothing inserts 4 or 6.
    const entities = [
      insert(3),
      insert(3),
      insert(5),
      insert(2, { owner: 3 }),
      insert(3, { owner: 2 }),
      point({ owner: 6 }),
      point({ owner: 7 }),
    ];
    const { text, stats } = write(entities, blocks);
    expect([...text.matchAll(/\nBLOCK\n8\n0\n2\n(\w+)/g)].map(([, name]) => name)).toEqual(["B3", "B2"]);
    expect(stats).toMatchObject({ blocks: 2, modelSpace: 3, skippedPaperSpace: 1 });
  });

  it("keeps the order of an older polyline's vertices", () => {
    const vertex = (h: number, x: number, fields = {}) =>
      entity("VERTEX3D", { h, owner: 5, flags: 32, p: [x, 0, 0], ...fields });
    const xs = (...entities: DwgEntity[]) =>
      [...written(...entities).matchAll(/VERTEX 8 WALLS 10 (\d)/g)].map(([, x]) => Number(x));
    const line = (vertices?: number[]) => entity("POLYLINE3D", { h: 5, closed: false, vertices });
    // Vertex 8 was inserted behind the first; 9 only steers a curve.
    const parts = [vertex(6, 1), vertex(7, 3), vertex(8, 2), vertex(9, 4, { flags: 16 })];
    expect(xs(line([6, 8, 7, 9]), ...parts)).toEqual([1, 2, 3]);
    // Here the polyline lists just its first vertex and the rest follow by `next`: 6, 8, 7. The
    // chain ends at 9, which isn't in the drawing.
    expect(xs(line([6]), vertex(6, 1, { next: 8 }), vertex(7, 3, { next: 9 }), vertex(8, 2, { next: 7 }))).toEqual([
      1, 2, 3,
    ]);
    // With neither a list nor links, the order of the entities is all there is.
    expect(xs(line(), ...parts)).toEqual([1, 3, 2]);
    expect(written(line([6]), vertex(6, 1))).toBe("");
  });
});

describe("splinePoints", () => {
  const square: Point3[] = [
    [1, 0, 0],
    [1, 1, 0],
    [0, 1, 0],
  ];

  it("follows a rational curve exactly", () => {
    // These weights make the curve a quarter of the unit circle. Its single span would get 10
    // samples, the minimum raises that to 16, and both ends count: 17 points.
    const quarter = splinePoints(2, [0, 0, 0, 1, 1, 1], square, [1, Math.SQRT1_2, 1], []);
    expect(quarter).toHaveLength(17);
    for (const [x, y] of quarter) expect(Math.hypot(x, y)).toBeCloseTo(1, 9);
    // Only close to the end, as the last sample is taken just before the last knot.
    expect(quarter.at(-1)).toEqual([expect.closeTo(0, 9), expect.closeTo(1, 9), 0]);
  });

  it("takes the points themselves where the knots don't fit", () => {
    // Three control points of degree 2 need 3 + 2 + 1 = 6 knots. `toBe` holds that the very same
    // array comes back.
    expect(splinePoints(2, [0, 1], square, null, [])).toBe(square);
    expect(splinePoints(2, [0, 1], square, null, square.slice(1))).toHaveLength(2);
    // A damaged degree asks for control points that aren't there.
    expect(splinePoints(3, [0, 0, 0, 1, 0, 0, 0], square, null, [])).toBe(square);
  });
});
