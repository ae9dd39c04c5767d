import { expect, it } from "vitest";
import { bimOf, openingOf, spaceOf } from "../bim/fixtures/bimOf";
import { DEFAULT_PARAMS } from "../bim/params";
import { modelReport } from "./modelReport";

it("tells in Greek what a house holds, with the openings of its ground floor", () => {
  const bim = bimOf({
    storeys: [
      { index: 0, name: "Υπόγειο", elevation: -2.6, height: 2.6 },
      { index: 1, name: "Ισόγειο", elevation: 0, height: 3 },
    ],
    spaces: [spaceOf("Copa /\nCozinha", "0 0, 2 0, 2 3", { storey: 1, area: 5.73 })],
    openings: [
      { ...openingOf("door", 1, 2, "O0-0"), wallId: "W0-0" },
      { ...openingOf("window", 1.2, 1.4, "O1-0"), wallId: "W1-3" },
    ],
    stats: { walls: 16 },
  });
  expect(modelReport(bim, DEFAULT_PARAMS, "Σπίτι").split("\n")).toEqual([
    "# Σπίτι — Αναφορά μοντέλου",
    "",
    "- Όροφοι / κατόψεις: 2 / 1",
    "- Τοίχοι: 16",
    ...Array(9).fill(expect.stringMatching(/^- [Α-Ω]/)),
    "- Τοποθεσία: Αθήνα (37.98, 23.73) · Βορράς 0°",
    "",
    "## Χώροι",
    "### Υπόγειο (-2.60 m)",
    "### Ισόγειο (+0.00 m)",
    "- Copa / Cozinha: 5.73 m²",
    "",
    "## Ανοίγματα (ισόγειο)",
    "- Παράθυρο O1-0: 1.20 × 1.40 m στον τοίχο W1-3",
  ]);
});
