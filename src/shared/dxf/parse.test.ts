import { describe, expect, it } from "vitest";
import { points } from "../fixtures/points";
import { arc, circle, dimension, dxf, hatch, insert, line, polyline, record, text } from "./fixtures/drawing";
import type { DimensionEntity, DxfEntity, PolylineEntity } from "./model";
import { aciToHex, dimensionLength, num, parseDxf, parseEntity, tokenize } from "./parse";

const entitiesOf = (...entities: string[]) => parseDxf(dxf({ entities })).entities;
const entityOf = (...entities: string[]) => entitiesOf(...entities)[0];

describe("the text", () => {
  const drawing = dxf({ units: 6, layers: ["WALLS"], entities: [line("0 0, 5 0", "WALLS"), text("ΚΟΥΖΙΝΑ", "1 1")] });

  it.each([
    ["CR LF", drawing.replaceAll("\n", "\r\n")],
    ["CR", drawing.replaceAll("\n", "\r")],
    [
      "small letters",
      drawing.replace(/SECTION|ENTITIES|HEADER|\$INSUNITS|ENDSEC|LINE|TEXT/g, (word) => word.toLowerCase()),
    ],
    ["padding", drawing.replace(/^(\d+|[A-Z]+)$/gm, "  $1 ")],
    ["a byte-order mark", `\uFEFF${drawing}`],
    ["lines that are no codes", `comment\nand its value\n${drawing}`],
  ])("reads the same with %s", (_, written) => {
    expect(parseDxf(written)).toEqual(parseDxf(drawing));
  });

  it.each(["", "hello", "0\nSECTION", "0\nSECTION\n2\nENTITIES\n0"])("makes an empty drawing of %j", (written) => {
    expect(parseDxf(written, "plan.dxf")).toEqual({
      fileName: "plan.dxf",
      insUnits: 0,
      entities: [],
      layers: [],
      blocks: {},
      bbox: null,
      texts: [],
      dimensions: [],
      stats: { entityCount: 0, layerCount: 0, blockCount: 0 },
    });
  });

  it("reads numbers as far as they go, exactly", () => {
    expect([" 12.5mm", "-0", "x", "1e999", "", "+3"].map(num)).toEqual([12.5, 0, 0, 0, 0, 3]);
    const written = [
      "0.1",
      "-724.9812134527413",
      "123456789012345678",
      "1.5e-3",
      ".5",
      "-.25",
      "7.",
      "4205322.123456789",
    ];
    for (const value of written) {
      expect(entityOf(record("CIRCLE", [40, value]))).toMatchObject({ radius: Number(value) });
    }
  });
});

describe("entities", () => {
  const framed = (attached: number, text: string) =>
    record("MTEXT", [1, text], [10, 1], [20, 2], [41, 8], [71, attached]);
  const cases: [name: string, written: string, entity: Partial<DxfEntity> | undefined][] = [
    ["a line with heights", record("LINE", [10, 1], [20, 2], [11, 3], [21, 4], [31, 5]), { az: 0, bz: 5 }],
    [
      "bulges by the vertex before them",
      record("LWPOLYLINE", [42, 9], [10, 0], [20, 0], [10, 1], [20, 0], [42, 0.5], [10, 2], [20, 0], [70, 129]),
      { points: points("0 0, 1 0, 2 0"), bulges: [0, 0.5, 0], closed: true },
    ],
    [
      "a solid, stored crosswise",
      record("SOLID", [10, 0], [20, 0], [11, 1], [21, 0], [12, 0], [22, 1], [13, 1], [23, 1]),
      { points: points("0 0, 1 0, 1 1, 0 1"), closed: true },
    ],
    [
      "a trace, stored crosswise too",
      record("TRACE", [10, 0], [20, 0], [11, 1], [21, 0], [12, 0], [22, 1], [13, 1], [23, 1]),
      { points: points("0 0, 1 0, 1 1, 0 1") },
    ],
    [
      "a face, stored around",
      record("3DFACE", [10, 0], [20, 0], [11, 1], [21, 0], [12, 1], [22, 1], [13, 1], [23, 1]),
      { points: points("0 0, 1 0, 1 1") },
    ],
    ["an insertion's scale", record("INSERT", [2, " DOOR "], [41, 0], [42, -1]), { name: "DOOR", scale: [1, -1] }],
    ["a text's alignment point", record("TEXT", [1, "A"], [10, 1], [11, 5], [21, 6], [72, 1]), { position: [5, 6] }],
    ["a text's insertion point", record("TEXT", [1, "A"], [10, 1], [11, 5], [21, 6]), { position: [1, 0] }],
    ["a text of codes only", text("%%u", "0 0"), undefined],
    ["long paragraphs in pieces", record("MTEXT", [3, "ΚΟΥ"], [3, "ΖΙ"], [1, "ΝΑ"], [21, 1]), { text: "ΚΟΥΖΙΝΑ" }],
    [
      "a text that ends at its place",
      record("TEXT", [1, "A"], [10, 1], [11, 5], [72, 2]),
      { position: [5, 0], align: "right" },
    ],
    ["paragraphs at the left of their frame", framed(1, "A"), { position: [1, 2] }],
    ["paragraphs in the middle of their frame", framed(1, "\\pxqc;A"), { position: [5, 2], align: "center" }],
    ["the same in a frame that hangs at its right", framed(3, "\\pi0,qc;A"), { position: [-3, 2], align: "center" }],
    ["paragraphs at the left of a frame that hangs in its middle", framed(5, "\\pql;A"), { position: [-3, 2] }],
    [
      "paragraphs in the first column of a frame",
      record("MTEXT", [1, "\\pxqc;A"], [10, 0], [41, 17], [71, 1], [101, "Embedded Object"], [44, 8]),
      { position: [4, 0] },
    ],
    [
      "a spline without fit points",
      record("SPLINE", [10, 0], [20, 0], [10, 1], [20, 1]),
      { points: points("0 0, 1 1") },
    ],
    ["a dimension's own text", dimension("0 0, 3 4", "0", "\\A1;3.50"), { textOverride: "3.50", dimType: 1 }],
    ["an unknown kind", record("LEADER", [8, "NOTES"]), { kind: "other", rawType: "LEADER", layer: "NOTES" }],
  ];
  it.each(cases)("reads %s", (_, written, entity) => {
    expect(entitiesOf(written)).toMatchObject(entity ? [entity] : []);
  });

  it("leaves out fields that say nothing", () => {
    expect(entityOf(polyline("0 0, 1 0, 1 1"))).not.toHaveProperty("bulges");
    expect(entityOf(dimension("0 0, 3 4", "0", "<>"))).not.toHaveProperty("textOverride");
    expect(entityOf(line("0 0, 1 0"))).toEqual({ id: 1, layer: "0", kind: "line", a: [0, 0], b: [1, 0] });
  });

  it("draws ellipses, whole ones closed", () => {
    const ellipse = (start: number, end: number) => record("ELLIPSE", [11, 2], [40, 0.5], [41, start], [42, end]);
    const [whole, upper] = entitiesOf(ellipse(0, 2 * Math.PI), ellipse(0, Math.PI)).map((e) => e as PolylineEntity);
    expect([whole.points.length, whole.closed]).toEqual([48, true]);
    expect([upper.points.length, upper.closed]).toEqual([25, false]);
    expect(upper.points[12][0]).toBeCloseTo(0, 12);
    expect(upper.points[12][1]).toBeCloseTo(1, 12);
  });

  it("leaves out the embedded object of newer versions, which has another 11", () => {
    const written = record("MTEXT", [10, 100], [20, 100], [1, "A"], [101, "Embedded Object"], [11, 100], [21, 100]);
    expect(entityOf(written)).toMatchObject({ rotation: 0, position: [100, 100] });
  });

  it("reads old polylines with their vertices, and drops meshes with theirs", () => {
    const vertex = (x: number, z: number, flags = 0) => record("VERTEX", [10, x], [20, 0], [30, z], [70, flags]);
    const [contour, after] = entitiesOf(
      record("POLYLINE", [70, 16]) + vertex(0, 0) + vertex(1, 0) + record("SEQEND"),
      record("POLYLINE", [70, 8]) + vertex(0, 2) + vertex(9, 9, 16) + vertex(1, 4) + record("SEQEND"),
      circle("0 0", 1),
    );
    expect(contour).toMatchObject({ id: 2, points: points("0 0, 1 0"), elevation: 3, zs: [2, 4] });
    expect(after.id).toBe(3);
  });

  it("keeps the heights of faces, and what surveyed points say of themselves", () => {
    const corners = [10, 0, 20, 0, 30, 5, 11, 1, 21, 0, 31, 6, 12, 1, 22, 1, 32, 7];
    const face = record(
      "3DFACE",
      ...Array.from({ length: 9 }, (_, i): [number, number] => [corners[2 * i], corners[2 * i + 1]]),
    );
    const point = insert("POINT", "3 4").replace("\n2\nPOINT", "\n30\n67.8\n66\n1\n2\nPOINT");
    const attributes = record("ATTRIB", [1, "53"], [2, "NO"]) + record("ATTRIB", [1, "67,84"], [2, "HEIGHT"]);
    expect(entitiesOf(face, point + attributes + record("SEQEND"))).toMatchObject([
      { kind: "polyline", closed: true, zs: [5, 6, 7] },
      {
        kind: "insert",
        z: 67.8,
        attributes: [
          { tag: "NO", text: "53" },
          { tag: "HEIGHT", text: "67,84" },
        ],
      },
    ]);
  });

  it("gives every entity of the file an id, kept or not, but none to vertices and attributes", () => {
    const ids = entitiesOf(
      record("LINE", [67, 1]),
      record("LINE", [60, 1]),
      record("VIEWPORT"),
      text("", "0 0"),
      insert("A", "0 0").replace("\n2\nA", "\n66\n1\n2\nA") + record("ATTRIB", [1, "12"]) + record("SEQEND"),
      record("POLYLINE", [67, 1]) + record("VERTEX") + record("SEQEND"),
      line("0 0, 1 1"),
    ).map(({ id }) => id);
    expect(ids).toEqual([5, 7]);
  });

  it("draws a multiline as a polyline for each of its lines, with ids of their own", () => {
    const vertex = (x: number) =>
      `${[11, x, 21, 0, 13, 0, 23, 1, 74, 2, 41, 1, 41, 0, 74, 2, 41, -1, 41, 0].join("\n")}\n`;
    const written = record("MLINE", [72, 2], [73, 2], [71, 1]) + vertex(0) + vertex(5);
    const [left, right, next] = entitiesOf(written, circle("0 0", 1));
    expect(left).toMatchObject({ id: 2, points: points("0 1, 5 1") });
    expect(right).toMatchObject({ id: 3, points: points("0 -1, 5 -1") });
    expect(next.id).toBe(4);
  });

  it("shows entities drawn from below as they look from above", () => {
    const below = (written: string) => `${written}230\n-1\n`;
    const [block, curve, turned, straight] = entitiesOf(
      below(insert("SINK", "5 1", "0", { angle: 90 })),
      below(arc("5 0", 1, 0, 90)),
      below(polyline("1 0, 2 0", "0", { bulges: [1] })),
      below(line("1 0, 2 0")),
    );
    expect(block).toMatchObject({ position: [-5, 1], rotation: Math.PI / 2, scale: [1, -1] });
    expect(curve).toMatchObject({ center: [-5, 0], startAngle: Math.PI / 2, endAngle: Math.PI });
    expect(turned).toMatchObject({ points: points("-1 0, -2 0"), bulges: [-1, 0] });
    expect(straight).toMatchObject({ a: [1, 0] });
  });

  it("reads one entity from a list of pairs", () => {
    const pairs = tokenize(
      record("POLYLINE") + record("VERTEX", [10, 1]) + record("VERTEX") + record("SEQEND") + record("LINE"),
    );
    const context = { nextId: 7 };
    const { entity, next } = parseEntity(pairs, 0, context);
    expect(entity).toMatchObject({ id: 7, points: points("1 0, 0 0") });
    expect(pairs[next].value).toBe("LINE");
    expect(parseEntity(pairs, next, context)).toMatchObject({ entity: { id: 8, kind: "line" }, next: next + 1 });
  });
});

describe("layers", () => {
  it("takes them from the table and from the entities, most used first", () => {
    const { layers } = parseDxf(
      dxf({
        layers: ["EMPTY", { name: "OFF", color: -3 }, { name: "FROZEN", color: 5, flags: 1 }],
        entities: [
          polyline("0 0, 1 0, 1 1, 0 1", "NEW", { closed: true }),
          line("0 0, 3 4", "NEW"),
          circle("0 0", 1, "OFF"),
        ],
      }),
    );
    expect(layers.map(({ name }) => name)).toEqual(["NEW", "OFF", "EMPTY", "FROZEN"]);
    const [used, off, , frozen] = layers;
    expect(used).toMatchObject({ colorIndex: 7, color: "#ffffff", frozen: false, total: 2, length: 9 });
    expect(used).toMatchObject({ counts: { polyline: 1, line: 1 }, bbox: { minX: 0, minY: 0, maxX: 3, maxY: 4 } });
    expect(off).toMatchObject({ colorIndex: 3, color: "#00ff00", frozen: true });
    expect(frozen).toMatchObject({ colorIndex: 5, frozen: true });
  });

  it("reads names whose letters are written by their numbers", () => {
    const name = String.raw`\U+03a4\U+039f\U+0399\U+03a7\U+039f\U+0399 1`;
    const { layers, blocks, entities } = parseDxf(
      dxf({ layers: [name], blocks: { [name]: [line("0 0, 1 0")] }, entities: [insert(name, "0 0", name)] }),
    );
    expect(layers.map((layer) => layer.name)).toEqual(["ΤΟΙΧΟΙ 1"]);
    expect(blocks["ΤΟΙΧΟΙ 1"].insertCount).toBe(1);
    expect(entities[0].layer).toBe("ΤΟΙΧΟΙ 1");
  });

  it("knows the colour table", () => {
    const tens = [10, 11, 12, 13, 14, 15, 16, 17, 18, 19].map(aciToHex).join(" ");
    expect(tens).toBe("#ff0000 #ff8080 #cc0000 #cc6666 #990000 #994c4c #7f0000 #7f4040 #4c0000 #4c2626");
    const others = [20, 21, 90, 130, 170, 210, 250, 255, 0, 256, 1.5].map(aciToHex).join(" ");
    expect(others).toBe("#ff4000 #ff9f80 #00ff00 #00ffff #0000ff #ff00ff #333333 #ffffff #dddddd #dddddd #dddddd");
  });
});

describe("texts and dimensions", () => {
  it("lists dimensions that measure a length, outside extent and layers", () => {
    const { dimensions, bbox, layers } = parseDxf(
      dxf({ entities: [dimension("0 0, 3 4", "DIMS", "5.00"), record("DIMENSION", [70, 2], [42, 90])] }),
    );
    expect(dimensions).toEqual([{ length: 5, text: "5.00", layer: "DIMS" }]);
    expect([bbox, layers]).toEqual([null, []]);
  });

  it("measures a linear dimension along its line", () => {
    const measured = entityOf(record("DIMENSION", [13, 0], [23, 0], [14, 3], [24, 4])) as DimensionEntity;
    expect(dimensionLength(measured)).toBe(3);
    expect(dimensionLength({ ...measured, measurement: 3.5 })).toBe(3.5);
  });

  it("adds the texts of blocks up to 5000, after the drawing's own", () => {
    const label = [text("ΓΡΑΦΕΙΟ", "0 0")];
    const entities = [...Array.from({ length: 5002 }, () => insert("ROOM", "1 1")), text("ΤΙΤΛΟΣ", "0 0")];
    const { texts } = parseDxf(dxf({ blocks: { LABEL: label, ROOM: [insert("LABEL", "2 0")] }, entities }));
    expect(texts).toHaveLength(5000);
    expect(texts[0].text).toBe("ΤΙΤΛΟΣ");
    expect(texts[1]).toEqual({ text: "ΓΡΑΦΕΙΟ", position: [3, 1], layer: "0", height: 0.2 });
  });

  it("counts a block on its layers when it is a good part of the drawing", () => {
    const plan = Array.from({ length: 30 }, (_, i) => line(`0 ${i}, 20 ${i}`, "WALLS"));
    const drawing = (size: number) =>
      parseDxf(dxf({ blocks: { PLAN: plan }, entities: [line(`0 0, ${size} 0`, "FRAME"), insert("PLAN", "0 0")] }));
    const counted = (size: number) => drawing(size).layers.find(({ name }) => name === "WALLS")?.total;
    expect(counted(100)).toBe(30);
    expect(counted(200)).toBeUndefined();
    expect(drawing(100).bbox).toEqual({ minX: 0, minY: 0, maxX: 100, maxY: 29 });
  });
});

describe("blocks", () => {
  it("leaves out the drawing's own spaces but keeps anonymous blocks", () => {
    const { blocks, stats } = parseDxf(
      dxf({
        blocks: {
          "*Model_Space": [line("0 0, 1 0")],
          "*PAPER_SPACE0": [],
          "*U12": [line("0 0, 1 0", "A"), hatch("0 0, 1 0, 1 1", "B")],
        },
        entities: [insert("*U12", "0 0"), insert("*U12", "5 0"), insert("NONE", "9 9")],
      }),
    );
    expect(Object.keys(blocks)).toEqual(["*U12"]);
    expect(blocks["*U12"]).toMatchObject({ insertCount: 2, layersUsed: ["A", "B"], bbox: { maxX: 1, maxY: 1 } });
    expect(blocks["*U12"].entities.map(({ id, block }) => [id, block])).toEqual([
      [2, "*U12"],
      [3, "*U12"],
    ]);
    expect(stats).toEqual({ entityCount: 3, layerCount: 1, blockCount: 1 });
  });

  it("takes names that every record has for names like others", () => {
    const names = ["constructor", "toString", "__proto__"];
    const own = parseDxf(
      dxf({
        blocks: Object.fromEntries(names.map((name) => [name, [line("0 0, 1 0")]])),
        entities: names.map((name) => insert(name, "0 0", name)),
      }),
    );
    expect(Object.keys(own.blocks)).toEqual(names);
    expect(Object.values(own.blocks).map(({ insertCount }) => insertCount)).toEqual([1, 1, 1]);
    expect(JSON.parse(JSON.stringify(own))).toEqual(own);
    expect(parseDxf(dxf({ entities: names.map((name) => insert(name, "2 3")) })).bbox).toMatchObject({
      minX: 2,
      maxY: 3,
    });
  });
});
