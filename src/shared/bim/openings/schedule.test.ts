import { describe, expect, it } from "vitest";
import { bimOf, openingOf } from "../fixtures/bimOf";
import { matchSchedule, openingLabel, parseScheduleCsv, scheduleSummary, toNum } from "./schedule";

describe("parseScheduleCsv", () => {
  it("reads Greek columns in centimetres", () => {
    const text = '\uFEFFΚωδικός;Τύπος;Πλάτος;Ύψος;Υλικό\r\n"Π1";Πόρτα;90;210;Ξύλο\r\n\r\nΑ1;;2,10;2,2;\r\n;Πόρτα;1;2;';
    expect(parseScheduleCsv(text)).toEqual([
      { code: "Π1", kind: "door", width: 0.9, height: 2.1, material: "Ξύλο" },
      { code: "Α1", kind: "any", width: 2.1, height: 2.2 },
    ]);
  });

  it("falls back on the usual columns", () => {
    expect(parseScheduleCsv("a,x,y\nW1,1.20,1.40")).toEqual([{ code: "W1", kind: "window", width: 1.2, height: 1.4 }]);
    expect(parseScheduleCsv("code")).toEqual([]);
  });

  it.each([
    ["Παράθυρο", "window"],
    ["ΠΑΡΑΘΥΡΟ", "window"],
    ["Υαλόθυρα", "door"],
    ["Θύρα", "door"],
    ["Υαλοστάσιο", "window"],
    ["άλλο", "any"],
  ])("reads the kind of «%s»", (word, kind) => {
    expect(parseScheduleCsv(`code;type;width;height\nX1;${word};1.5;1.5`)[0].kind).toBe(kind);
  });

  it("reads numbers as people write them", () => {
    expect(["2,10", "12", "90 cm", "", "1.200,5"].map(toNum)).toEqual([2.1, 0.12, 0.9, 0, Number.NaN]);
  });
});

describe("matching", () => {
  const item = (code: string, kind: "door" | "window" | "any", width: number, height: number) => ({
    code,
    kind,
    width,
    height,
  });
  const bim = bimOf({
    openings: [openingOf("door", 0.82, 2.1, "narrow"), openingOf("door", 0.9, 2.4, "high"), openingOf("window", 1, 1)],
  });

  it("takes the closest item of the kind within the tolerances", () => {
    const items = [
      item("low", "door", 0.8, 1.9),
      item("D1", "door", 0.9, 2.1),
      item("F1", "window", 0.9, 2.4),
      item("X", "any", 1.05, 1),
    ];
    const matches = matchSchedule(bim, items);
    expect([...matches].map(([id, { code }]) => [id, code])).toEqual([
      ["narrow", "D1"],
      ["O0-0", "X"],
    ]);
  });

  it("tells the AI and labels the openings", () => {
    const items = [{ ...item("D1", "door", 0.9, 2.1), material: "oak", description: "fire door" }];
    expect(scheduleSummary(bim, items).split("\n").slice(1)).toEqual([
      "D1: door 0.90×2.10 m, oak — fire door (1 matched)",
      "Unmatched openings: 2/3.",
    ]);
    expect(scheduleSummary(bim, [])).toBe("");
    const labels = bim.openings.map((opening) => openingLabel(opening, matchSchedule(bim, items)));
    expect(labels).toEqual(["D1 · oak", "", ""]);
  });
});
