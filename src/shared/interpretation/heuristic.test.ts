import { describe, expect, it } from "vitest";
import { circle, dxf, insert, line, text } from "../dxf/fixtures/drawing";
import { parseDxf } from "../dxf/parse";
import { heuristicBlockRole, heuristicInterpretation, heuristicLayerRole } from "./heuristic";
import { parseLevelText } from "./levelText";

describe("layer roles", () => {
  it.each([
    ["A-WALL-INT", "wall_partition", 0.75],
    ["INTERIOR", "wall_partition", 0.75],
    ["EXTERIOR", "wall", 0.8],
    ["ΤΟΙΧΟΙ", "wall", 0.8],
    ["KITCHEN", "kitchen", 0.65],
    ["KITCHEN WALL", "wall", 0.8],
    ["KITCHEN_TEXT", "text", 0.7],
    ["ΧΩΡΟΙ", "text", 0.7],
    ["ΧΩΡΙΣΜΑΤΑ", "wall_partition", 0.75],
    ["ΧΩΡΙΣΜΑΤΑ ΚΕΙΜΕΝΑ", "text", 0.7],
    ["DIM-WALL", "dimension", 0.8],
    ["S-STEM-WALL", "ignore", 0.2],
    ["BATHROOM", "text", 0.7],
    ["DRAWING BORDER", "ignore", 0.2],
    ["A-WIN01", "window", 0.8],
    ["KITCHEN ISLAND", "kitchen", 0.65],
    ["ΠΑΡΑΘΥΡΑ", "window", 0.8],
    ["PARATHYRA", "window", 0.8],
    ["ΘΥΡΕΣ", "door", 0.8],
    ["ΜΠΑΛΚΟΝΟΠΟΡΤΕΣ", "door", 0.8],
    ["ΠΟΡΤΕΣ-ΠΑΡΑΘΥΡΑ", "window", 0.8],
    ["KOUFOMATA_PORTES", "door", 0.8],
    ["KAPILAR", "door", 0.8],
    ["PILARES", "column", 0.7],
    ["ΥΔΡΑΥΛΙΚΑ", "fixture", 0.6],
    ["ΚΛΙΜΑΤΙΣΜΟΣ", "ignore", 0.2],
    ["ΘΕΣΕΙΣ ΣΤΑΘΜΕΥΣΗΣ", "site", 0.6],
    ["Τοίχοι", "wall", 0.8],
    ["Πόρτες", "door", 0.8],
    ["Κείμενα".normalize("NFD"), "text", 0.7],
    ["ΤΟΥΒΛΑ", "wall", 0.6],
    ["ΜΠΕΤΟΝ", "column", 0.6],
    ["ΥΑΛΟΣΤΑΣΙΑ", "window", 0.6],
    ["ΕΙΔΗ ΥΓΙΕΙΝΗΣ", "fixture", 0.6],
    ["MPALKONIA", "balcony", 0.6],
    ["DIASTASEIS", "dimension", 0.6],
    ["COL", "column", 0.7],
    ["COLOR", "ignore", 0.2],
    ["Άξονες", "axis", 0.7],
    ["ΑΞΟΝΕΣ", "ignore", 0.2],
    ["0", "ignore", 0.3],
    // The name of the external drawing says nothing, though "land" would.
    ["Overland$0$A-DOOR", "door", 0.8],
    ["Overland|LINES", "ignore", 0.2],
  ])("reads %s as %s", (name, role, confidence) => {
    expect(heuristicLayerRole(name, { line: 3 })).toEqual({ role, confidence });
  });

  it("goes by what lies on a layer whose name tells nothing", () => {
    expect(heuristicLayerRole("X", { text: 9, line: 1 })).toEqual({ role: "text", confidence: 0.5 });
    expect(heuristicLayerRole("X", { text: 8, line: 2 })).toEqual({ role: "ignore", confidence: 0.2 });
    expect(heuristicLayerRole("X", { other: 2 })).toEqual({ role: "ignore", confidence: 0.4 });
    expect(heuristicLayerRole("X", {})).toEqual({ role: "ignore", confidence: 0.2 });
  });
});

it.each([
  ["Door 90", "door"],
  ["Παράθυρο 1.20", "window"],
  ["planter", "tree"],
  ["toilet", "fixture"],
  ["bed", "furniture"],
  ["ΚΟΥΖΙΝΑ", "furniture"],
  ["Πόρτα 90", "door"],
  ["ΛΕΚΑΝΗ", "fixture"],
  ["*U12", "other"],
])("reads the block %s as %s", (name, role) => {
  expect(heuristicBlockRole(name)).toBe(role);
});

describe("the interpretation", () => {
  const lines = (count: number, layer: string, length: number) =>
    Array.from({ length: count }, (_, i) => line(`0 ${i}, ${length} ${i}`, layer));
  const interpretationOf = (...entities: string[]) =>
    heuristicInterpretation(parseDxf(dxf({ blocks: { TABLE: [], UNUSED: [] }, entities })));

  it("takes the layer with the longest lines for the walls when no name says so", () => {
    const { layers } = interpretationOf(
      ...lines(5, "A", 10),
      ...lines(5, "B", 20),
      ...lines(4, "C", 99),
      circle("0 0", 1),
    );
    expect(layers).toEqual([
      { name: "A", role: "ignore", confidence: 0.2 },
      { name: "B", role: "wall", confidence: 0.35, note: "μεγαλύτερο συνολικό μήκος γραμμών" },
      { name: "C", role: "ignore", confidence: 0.2 },
      { name: "0", role: "ignore", confidence: 0.3 },
    ]);
    expect(interpretationOf(...lines(5, "A", 10), line("0 0, 1 0", "WALLS")).layers[0].role).toBe("ignore");
  });

  it("knows the layers of a plan that is one block on its plot", () => {
    const plan = [...lines(29, "Α$0$ΤΟΙΧΟΙ", 10), line("0 0, 1 0", "Α$0$ΠΟΡΤΕΣ")];
    const plot = lines(5, "ΟΡΙΑ", 200);
    const { layers } = heuristicInterpretation(
      parseDxf(dxf({ blocks: { PLAN: plan }, entities: [...plot, insert("PLAN", "20 20", "ΟΡΙΑ")] })),
    );
    expect(layers.map(({ name, role }) => `${name} ${role}`)).toEqual([
      "ΟΡΙΑ ignore",
      "Α$0$ΤΟΙΧΟΙ wall",
      "Α$0$ΠΟΡΤΕΣ door",
    ]);
  });

  it("names the rooms and the placed blocks", () => {
    const labels = [
      "ΚΟΥΖΙΝΑ 17.4 m²",
      "17.4",
      "WC",
      "ΚΛΙΜΑΚΑ 1:50",
      `κουζίνα ${"α".repeat(30)}`,
      "Όψη",
      "HALL 22x30 ACCESS",
    ];
    const { rooms, blocks, units } = interpretationOf(
      ...labels.map((label) => text(label, "2 3")),
      insert("TABLE", "0 0"),
    );
    expect(rooms).toEqual([
      { name: "ΚΟΥΖΙΝΑ", position: [2, 3] },
      { name: "WC", position: [2, 3] },
    ]);
    expect(blocks).toEqual([{ name: "TABLE", role: "furniture" }]);
    expect(units).toEqual({ unit: "m", toMeters: 1, source: "inferred" });
    expect(interpretationOf(...Array(90).fill(text("WC", "0 0"))).rooms).toHaveLength(80);
  });
});

it.each([
  ["±0.00", 0],
  ["-0.00", 0],
  [" +3.20 ", 3.2],
  ["-0.45", -0.45],
  ["+ 0,15", 0.15],
  ["−1.20 m", -1.2],
  ["+60.00", 60],
  ["+61.00", null],
  ["+3.2", null],
  ["3.20", null],
  ["+  3.20", null],
  ["+3.20 M", null],
])("reads the level %j as %j", (label, value) => {
  expect(parseLevelText(label)).toBe(value);
});
