import { expect, it } from "vitest";
import { arc, circle, dimension, dxf, hatch, insert, line, polyline, record, text } from "./fixtures/drawing";
import { explodeInsert, parseDxf } from "./parse";

const DRAWING = dxf({
  units: 4,
  layers: ["WALLS", { name: "OLD", color: -3 }],
  blocks: {
    DOOR: [line("0 0, 0.9 0"), arc("0 0", 0.9, 0, 90), text("Π1", "0 0")],
    FLAT: [insert("DOOR", "1 1", "0", { scale: [-1, 2] }), hatch("0 0, 1 0, 1 1"), circle("0 0", 3)],
  },
  entities: [
    polyline("0 0, 5 0, 5 4", "WALLS", { closed: true, bulges: [0, 0.5] }),
    insert("FLAT", "2 0", "OLD", { angle: 30 }),
    record("POLYLINE", [70, 8]) + record("VERTEX", [10, 1], [30, 2]) + record("VERTEX", [20, 4]) + record("SEQEND"),
    record("MLINE", [72, 2], [73, 1], [11, 0], [74, 1], [41, 2], [11, 5], [13, 1], [74, 1], [41, 2]),
    record("HATCH", [91, 1], [92, 1], [93, 2], [72, 2], [40, 2], [50, 0], [51, 90], [72, 3], [11, 2], [40, 0.5]),
    record("ELLIPSE", [11, 3], [40, 0.5], [41, 1], [42, 5]),
    record("SPLINE", [11, 0], [21, 1], [11, 5], [21, 2]),
    record("SOLID", [10, 0], [20, 0], [11, 1], [12, 1], [22, 1]),
    record("MTEXT", [1, "{\\fArial;ΚΟΥΖΙΝΑ}\\P17.4"], [11, 1]),
    dimension("0 0, 5 0", "0", "5.00"),
  ],
});

const WORDS =
  "0 2 10 41 42 66 70 72 74 91 93 101 230 -1 1e9 1e29 1e308 NaN x constructor __proto__ BLOCK ENDBLK ENDSEC SECTION INSERT FLAT VERTEX".split(
    " ",
  );

/** The same numbers in every run, each below its limit. */
function sequence(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * limit);
  };
}

/** Overwrites, inserts, drops and repeats lines, and sometimes loses the end. */
function damaged(drawing: string, random: (limit: number) => number): string {
  const lines = drawing.split("\n");
  for (let left = 1 + random(12); left > 0; left--) {
    const at = random(lines.length);
    const word = WORDS[random(WORDS.length)];
    const replacements = [[word], [word, lines[at]], [], lines.slice(at, at + random(60))];
    lines.splice(at, 1, ...replacements[random(replacements.length)]);
  }
  return lines.slice(0, random(4) ? lines.length : random(lines.length)).join("\n");
}

it("makes a record that can be saved of whatever it is given", () => {
  const random = sequence(2024);
  for (let run = 0; run < 400; run++) {
    const written = damaged(DRAWING, random);
    const drawing = parseDxf(written);
    const exploded = drawing.entities.map((entity) =>
      entity.kind === "insert" ? explodeInsert(entity, drawing.blocks) : [],
    );
    // Numbers that are none, or -0, don't survive.
    expect(JSON.parse(JSON.stringify([drawing, exploded])), written).toEqual([drawing, exploded]);
  }
});

it("reads binary files as empty drawings", () => {
  const random = sequence(7);
  const bytes = Array.from({ length: 100_000 }, () => String.fromCharCode(random(256))).join("");
  expect(parseDxf(`AutoCAD Binary DXF\r\n\u001a\0${bytes}`).entities).toEqual([]);
});

it("comes to an end with blocks that multiply themselves", () => {
  const many = Array(60).fill(insert("B", "1 0"));
  const { texts } = parseDxf(dxf({ blocks: { B: [text("A", "0 0"), ...many] }, entities: many }));
  expect(texts.length).toBeGreaterThan(1000);
  const blocks = Object.fromEntries(
    Array.from({ length: 100 }, (_, i) => [
      `B${i}`,
      [insert(`B${i + 1}`, "1 0"), insert(`B${i + 1}`, "0 1"), circle("0 0", 1)],
    ]),
  );
  expect(parseDxf(dxf({ blocks, entities: [insert("B0", "0 0")] })).bbox).not.toBeNull();
});
