import { expect, it } from "vitest";
import { arc, dxf, insert, line } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { withFurniture } from "./furnitureBlocks";

it("takes a leaf with its swing for a door, though it was saved as a desk, and no desk for a corner", () => {
  const curve = arc("0 0", 0.9, 0, 90);
  const blocks = {
    DESK4: [line("0 0, 0 0.9"), line("-0.05 0, -0.05 0.9"), curve],
    DESK5: [line("0 0, 0 0.9"), line("0 0, 0.9 0"), curve],
  };
  const drawing = parseDxf(dxf({ units: 6, blocks, entities: [insert("DESK4", "0 0"), insert("DESK5", "3 0")] }));
  const named = Object.keys(blocks).map((name) => ({ name, role: "furniture" as const }));
  expect(withFurniture(named, drawing, 1).map(({ role }) => role)).toEqual(["door", "furniture"]);
});

it("tells a door whose leaf is drawn with its frame and handles from a chair with a round back", () => {
  const frame = [
    "0 0.1, 0 0.8",
    "0.06 0.1, 0.06 0.8",
    "0 0.1, 0.06 0.1",
    "0 0.8, 0.06 0.8",
    "0 0, 0 0.1",
    "0.06 0, 0 0",
  ];
  const handles = ["-0.05 0.7, 0.1 0.7", "-0.05 0.72, 0.1 0.72"];
  const seat = [
    "0 0, 0.6 0",
    "0.6 0, 0.6 0.6",
    "0 0, 0 0.6",
    "0.1 0.1, 0.5 0.1",
    "0.1 0.1, 0.1 0.5",
    "0.5 0.1, 0.5 0.5",
  ];
  const blocks = {
    A: [...[...frame, ...handles].map((ends) => line(ends)), arc("0 0", 0.9, 0, 86)],
    B: [...seat.map((ends) => line(ends)), arc("0.3 0.1", 0.55, 60, 120)],
  };
  const drawing = parseDxf(dxf({ units: 6, blocks, entities: [insert("A", "0 0"), insert("B", "3 0")] }));
  const named = ["A", "B"].map((name) => ({ name, role: "other" as const }));
  expect(withFurniture(named, drawing, 1).map(({ role }) => role)).toEqual(["door", "furniture"]);
});
