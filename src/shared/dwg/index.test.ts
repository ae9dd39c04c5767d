/*
 * Tests the native reader from bytes to drawing: the `dwg` fixture builds a file, readDwgNative
 * turns it into DXF text, and parseDxf reads that text so that entities, layers and blocks can be
 * compared. Besides the versions, it covers the limits at which a damaged file is refused, random
 * damage, code pages, layer colours and the names of anonymous blocks. BROKEN and withWrongSums
 * supply the damage, to an entity's data and to check sums respectively.
 */
import { describe, expect, it } from "vitest";
import { parseDxf } from "../dxf/parse";
import { readMS } from "./bytes";
import { dwg } from "./fixtures/dwg";
import { circle, insert, line, polyline3d, type Shape, shape, text } from "./fixtures/shapes";
import { DwgUnsupportedError, dwgVersionOf, NATIVE_DWG_VERSIONS, readDwgNative } from "./index";

const VERSIONS = [...NATIVE_DWG_VERSIONS.keys()];

/**
 * One small drawing for all versions, with a layer switched off, a block and its insert, an entity
 * on the sheet and one with preview bytes in front of its data. The expectations below count on
 * these very entities and their order.
 */
const house = (version: string) =>
  dwg({
    version,
    layers: [{ name: "WALLS", color: 3, off: true }],
    blocks: { DOOR: [line("0 0, 1 0"), circle("0 0", 1)] },
    entities: [
      line("0 0, 5 0.25", "WALLS"),
      circle("1 2", 3, "WALLS", -1),
      text("Hall", "1 1", "WALLS"),
      insert("DOOR", "2 2"),
      polyline3d("0 0, 1 0, 2 0, 3 0", [0, 3, 1, 2], "WALLS"),
      { ...line("7 7, 8 8"), isOnSheet: true },
      { ...line("9 9, 8 8"), color: 5, previewBytes: 20 },
    ],
  });

describe("readDwgNative", () => {
  it.each(VERSIONS)("reads the same from %s", (version) => {
    const { text, warnings, stats } = readDwgNative(house(version));
    const { entities, layers, blocks } = parseDxf(text);
    // The ids are taken out before comparing, since only the content has to agree between
    // versions. The circle written at 1 2 with a last argument of -1 comes back mirrored, at -1 2.
    expect(entities.map(({ id, ...entity }) => entity)).toEqual([
      { layer: "WALLS", kind: "line", a: [0, 0], b: [5, 0.25] },
      { layer: "WALLS", kind: "circle", center: [-1, 2], radius: 3 },
      { layer: "WALLS", kind: "text", text: "Hall", position: [1, 1], height: 0.2, rotation: 0 },
      { layer: "0", kind: "insert", name: "DOOR", position: [2, 2], rotation: 0, scale: [1, 1] },
      expect.objectContaining({
        layer: "WALLS",
        points: [
          [0, 0],
          [1, 0],
          [2, 0],
          [3, 0],
        ],
      }),
      { layer: "0", kind: "line", a: [9, 9], b: [8, 8], colorIndex: 5 },
    ]);
    // The layer was written as off and is expected as frozen.
    expect(layers.find(({ name }) => name === "WALLS")).toMatchObject({ colorIndex: 3, frozen: true });
    expect(blocks.DOOR.entities).toHaveLength(2);
    expect(warnings).toEqual(["1 οντότητα του χώρου χαρτιού (layouts) αγνοήθηκε."]);
    // Seven entities were written, and the one on the sheet doesn't count towards model space.
    expect(stats).toMatchObject({ crcBad: 0, failed: 0, modelSpace: 6, blocks: 1 });
  });

  it("tells what it read, what it couldn't and what it left out", () => {
    const circles = Array.from({ length: 1200 }, () => circle("0 0", 1));
    const others = [38, 37, 37, 34, 6, 13, 498].map((type) => shape(type, () => {}));
    // The two broken circles appear in the warnings and not among the 1.200 of the summary. BROKEN
    // is declared further down, which works because a test's body runs after the module has
    // loaded.
    const { summary, warnings, stats } = readDwgNative(dwg({ entities: [...circles, ...others, BROKEN, BROKEN] }));
    expect(summary).toBe("DWG AutoCAD 2018: 1.200 οντότητες, 1 layers, 0 blocks (εγγενής ανάγνωση, χωρίς ODA).");
    expect(warnings).toEqual([
      "2 οντότητες δεν διαβάστηκαν (CIRCLE: BD code 3).",
      "Δεν μεταφέρθηκαν: 3DSOLID ×1, REGION ×2, ACAD_PROXY_ENTITY ×1.",
    ]);
    // A viewport is counted here, yet the warning about what was left out doesn't name it.
    expect(stats.unknownTypes.get("VIEWPORT")).toBe(1);
  });

  it.each([
    [new Uint8Array(5), "Το αρχείο δεν είναι DWG."],
    [new TextEncoder().encode("PK\u0003\u0004.."), "Το αρχείο δεν είναι DWG."],
    [new TextEncoder().encode("AC1014"), "DWG R14 (AC1014): χωρίς εγγενή ανάγνωση."],
    [new TextEncoder().encode("AC1.50"), "DWG R2.05 (AC1.50): χωρίς εγγενή ανάγνωση."],
    [new TextEncoder().encode("AC1019"), "DWG AC1019 (AC1019): χωρίς εγγενή ανάγνωση."],
    [new TextEncoder().encode("AC1032"), "Εγγενής ανάγνωση DWG: το αρχείο είναι πολύ μικρό για DWG"],
    [dwg({}), "Εγγενής ανάγνωση DWG: δεν βρέθηκαν οντότητες."],
  ])("refuses what it doesn't know (%#)", (bytes, message) => {
    // An error object compares the whole message, where a plain string would be satisfied by a
    // part of it.
    expect(() => readDwgNative(bytes)).toThrow(new DwgUnsupportedError(message));
  });

  it("accepts little damage and refuses more", () => {
    // With the layer, the spaces and their table these are 100 objects.
    const bytes = dwg({ version: "AC1015", entities: Array<Shape>(96).fill(line("0 0, 1 1")) });
    // Two wrong sums in 100 objects leave 98 % right, which is accepted, while three leave 97 %
    // and are refused. The objects with wrong sums are still parsed, so all 96 lines arrive.
    expect(readDwgNative(withWrongSums(bytes, 2)).stats).toMatchObject({ objects: 100, crcBad: 2, parsed: 96 });
    expect(() => readDwgNative(withWrongSums(bytes, 3))).toThrow(
      "Εγγενής ανάγνωση DWG: έλεγχος ακεραιότητας (97.0 % σωστά αντικείμενα).",
    );
    const lines = (count: number) => Array<Shape>(count).fill(line("0 0, 1 1"));
    const broken = (count: number) => Array<Shape>(count).fill(BROKEN);
    // Five failures in 100 entities are the most that pass here; the sixth refuses the file.
    expect(readDwgNative(dwg({ entities: [...lines(95), ...broken(5)] })).stats.failed).toBe(5);
    expect(() => readDwgNative(dwg({ entities: [...lines(94), ...broken(6)] }))).toThrow(
      "Εγγενής ανάγνωση DWG: 6 από 100 οντότητες δεν διαβάστηκαν.",
    );
    // One line in ten names a layer that doesn't exist, so 90 % can be matched, too few to go on.
    expect(() => readDwgNative(dwg({ entities: [...lines(9), line("0 0, 1 1", "gone")] }))).toThrow(
      "Εγγενής ανάγνωση DWG: τα layers δεν αντιστοιχίζονται (90.0 %).",
    );
    expect(parseDxf(readDwgNative(dwg({ entities: [line("0 0, 1 1", "")] })).text).entities).toMatchObject([
      { layer: "0" },
    ]);
  });

  it("answers damaged files with a drawing or a reason", () => {
    // A fixed seed makes the damage the same on each run, so a failing case can be repeated by its
    // number.
    let state = 11;
    const random = (limit: number) => {
      // Math.imul keeps the product to 32 bits and `>>> 0` makes the sum unsigned, so `random`
      // stays from 0 up to below its limit. The first state is 11 × 1664525 + 1013904223 =
      // 1032213998, about 0.24 of the range, and random(6) gives 1.
      state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
      return Math.floor((state / 2 ** 32) * limit);
    };
    const files = VERSIONS.map(house);
    for (let run = 0; run < 600; run++) {
      // A copy, because the same few files are used again and again and damage must not add up.
      const bytes = files[run % files.length].slice();
      // One to six bytes are overwritten, from the seventh on: the six of the version code stay
      // whole, so the damage reaches the reader of that version.
      for (let left = 1 + random(6); left > 0; left--) bytes[6 + random(bytes.length - 6)] = random(256);
      try {
        parseDxf(readDwgNative(bytes).text);
      } catch (error) {
        // Damage may go unnoticed or be refused, but another kind of error, such as a RangeError,
        // fails the test.
        expect(error, `run ${run}`).toBeInstanceOf(DwgUnsupportedError);
      }
    }
  });
});

/** A circle whose centre can't be read. */
const BROKEN = shape(18, ({ data }) => data.BB(3));

/** Objects of AutoCAD 2000 lie one behind the other, each with its check sum at its end. */
function withWrongSums(bytes: Uint8Array, count: number): Uint8Array {
  // The caller uses the same bytes for both of its counts, so the damage goes into a copy.
  const damaged = bytes.slice();
  let at = 0x100;
  for (let left = count; left > 0; left--) {
    const [size, start] = readMS(damaged, at);
    // Past the object's data and the two bytes of its sum: with a size of 30 and data from 0x102
    // the next object begins at 0x122, and the byte changed is 0x121.
    at = start + size + 2;
    // Turning over all bits gives a different byte whatever it was, and the object's own data stay
    // readable.
    damaged[at - 1] ^= 0xff;
  }
  return damaged;
}

it("reads texts in the drawing's code page, or by their letters", () => {
  // Writes the name both as a layer and on a line, then returns the layer the line ends up with
  // after the whole way through DXF.
  const layerOf = (codepage: number, name: string, version = "AC1015") =>
    parseDxf(readDwgNative(dwg({ version, codepage, layers: [{ name }], entities: [line("0 0, 1 1", name)] })).text)
      .entities[0].layer;
  expect(layerOf(32, "\xd4\xcf\xc9\xd7")).toBe("ΤΟΙΧ");
  // The same bytes as above without a usable code page: the letters have to decide. A high byte
  // beside a capital comes out Greek, one within a lower-case word as ç.
  expect(layerOf(0, "\xd4\xcf\xc9\xd7")).toBe("ΤΟΙΧ");
  expect(layerOf(0, "\xc1A")).toBe("ΑA");
  expect(layerOf(0, "fa\xe7ade")).toBe("façade");
  expect(layerOf(29, "\xcf\xeb\xe0\xed")).toBe("План");
  expect(layerOf(0, "ΤΟΙΧΟΣ", "AC1032")).toBe("ΤΟΙΧΟΣ");
});

it("finds a layer's colour where its version keeps it", () => {
  // The first colour holds an index in its lowest byte, 5. The second holds red, green and blue as
  // fe, 02 and 01, nearly pure red, for which index 1 is expected.
  const layers = [
    { name: "indexed", rgb: 0xc3000005 },
    { name: "true", rgb: 0xc2fe0201 },
    { name: "plain", color: 4 },
  ];
  // The first version is left out: these `rgb` values are tried only on those after it.
  for (const version of VERSIONS.slice(1)) {
    const { text } = readDwgNative(dwg({ version, layers, entities: [line("0 0, 1 1")] }));
    const colors = new Map(parseDxf(text).layers.map(({ name, colorIndex }) => [name, colorIndex]));
    expect([colors.get("indexed"), colors.get("true"), colors.get("plain")], version).toEqual([5, 1, 4]);
  }
});

it("numbers anonymous blocks by their place, as their DXF does", () => {
  const blocks = { A: [], "*U": [line("0 0, 1 0")], B: [], "*D": [] };
  const { text } = readDwgNative(dwg({ blocks, entities: [insert("*U", "0 0"), insert("*D", "0 0")] }));
  // Places count from 0 and include the named blocks: A is 0, *U is 1, B is 2 and *D is 3. A and
  // B, empty and without an insert, don't appear, while *D is empty too but inserted.
  expect(Object.keys(parseDxf(text).blocks)).toEqual(["*U1", "*D3"]);
});

it.each([
  ["AC1032\0", { code: "AC1032", name: "AutoCAD 2018" }],
  ["AC1.50", { code: "AC1.50", name: "R2.05" }],
  ["AC10", null],
  ["AC10x2", null],
])("knows the version of %j", (head, version) => expect(dwgVersionOf(new TextEncoder().encode(head))).toEqual(version));
