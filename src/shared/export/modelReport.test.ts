/*
 * Runs the report on a small model whose ground floor lies above a basement, and compares
 * everything from the rooms on, line by line.
 */
import { expect, it } from "vitest";
import { bimOf, openingOf, spaceOf } from "../bim/fixtures/bimOf";
import { DEFAULT_PARAMS } from "../bim/params";
import { modelReport } from "./modelReport";

it("writes each room in one line, and the openings of the ground floor above a basement", () => {
  // The room's name has a line break, and the door hangs in a basement wall: the first must
  // vanish, the second must not be listed.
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
  });
  // The first line after the split is the basement's heading, which is cut off here.
  const [, rooms] = modelReport(bim, DEFAULT_PARAMS, "Σπίτι").split("## Χώροι\n");
  expect(rooms.split("\n").slice(1)).toEqual([
    "### Ισόγειο (+0.00 m)",
    "- Copa / Cozinha: 5.73 m²",
    "",
    "## Ανοίγματα (ισόγειο)",
    "- Παράθυρο O1-0: 1.20 × 1.40 m στον τοίχο W1-3",
  ]);
});
