/*
 * Checks the text summary of parsed DXF drawings: a small drawing against the whole expected text,
 * and a crowded one against the limits for blocks and texts.
 */
import { expect, it } from "vitest";
import { circle, dimension, dxf, insert, line, record, text } from "../dxf/fixtures/drawing";
import { parseDxf } from "../dxf/parse";
import { summarizeDxf } from "./drawingSummary";

it("describes a drawing", () => {
  const drawing = dxf({
    units: 6,
    layers: ["EMPTY", { name: "OLD", color: -1 }],
    blocks: { DOOR: [line("0 0, 0.9 0", "LEAF"), line("0 0, 0 0.1"), circle("0 0", 0.9)], UNUSED: [line("0 0, 1 0")] },
    entities: [
      line("-0.001 0, 12.345 0", "WALLS"),
      line("0 0, 0 8", "WALLS"),
      ...["Α", "Β", "Γ", "Δ", "Ε", "Ζ", "Η", "Α"].map((label) => text(label, "1 1", "OLD")),
      text("ένα πολύ μεγάλο κείμενο που δεν είναι ετικέτα χώρου", "1 1", "OLD"),
      insert("DOOR", "3 0", "WALLS"),
      insert("DOOR", "5 0", "WALLS"),
      dimension("0 0, 5 0"),
    ],
  });
  // `EMPTY` has no entities and `UNUSED` no inserts, so neither is listed, though `UNUSED` counts
  // among the 2 definitions. Of the nine texts one "Α" is a repeat and the sentence is longer than
  // 40 characters, which leaves 7. The lines on `WALLS` measure 12.346 + 8, rounded to 20.35.
  expect(summarizeDxf(parseDxf(drawing, "plan.dxf"))).toBe(`FILE: plan.dxf  DXF version: ?
$INSUNITS=6 → guess: m (×1 → m, header); linear dimensions: 1
EXTENT (drawing units): x 0…12.35, y -0.9…8  size 12.35 × 8.9  (≈ 12.35 × 8.9 m if guess is right)
ENTITIES: 14, LAYERS: 3, BLOCK DEFS: 2

LAYERS (name | color | counts | total length | bbox size | sample texts):
- "OLD" | aci 1 | text:9 | len 0 | 0×0 | FROZEN | texts: Α / Β / Γ / Δ / Ε / Ζ
- "WALLS" | aci 7 | line:2 insert:2 | len 20.35 | 12.35×8.9

BLOCKS (name | inserts | size | entity kinds | layers inside):
- "DOOR" ×2 | 1.8×1.8 | line:2 circle:1 | LEAF,0

TEXTS (7 unique, first 120):
Α | Β | Γ | Δ | Ε | Ζ | Η`);
});

it("lists the most used 60 blocks and 120 texts, each on one line", () => {
  const names = Array.from({ length: 70 }, (_, i) => `B${i}`);
  const summary = summarizeDxf(
    parseDxf(
      dxf({
        blocks: Object.fromEntries(names.map((name) => [name, []])),
        entities: [
          ...[...names, "B69"].map((name) => insert(name, "0 0")),
          ...Array.from({ length: 200 }, (_, i) => record("MTEXT", [1, `ΧΩΡΟΣ\\P${i}`])),
        ],
      }),
    ),
  );
  const blocks = summary.split("\n").filter((row) => row.startsWith('- "B'));
  expect(blocks).toHaveLength(60);
  // B69 is inserted twice and so comes first. An empty block has no box, kinds or layers to show.
  expect(blocks[0]).toBe('- "B69" ×2 | - |  | ');
  expect(summary).toContain("TEXTS (200 unique, first 120):");
  // `\P` breaks a line in MTEXT, so finding all 120 in the last row shows that the breaks were
  // joined.
  expect(summary.split("\n").at(-1)?.split(" | ")).toHaveLength(120);
});
