import { expect, it } from "vitest";
import { points } from "../fixtures/points";
import { house, site, terrain } from "../scene/fixtures/house";
import type { SurroundingItem, SurroundingsSheet } from "../scene/surroundings";
import { neighbourSolids } from "./neighbourSolids";

// The house covers 0..12 × 0..8; its centre is (6, 4).
const NORTH_EAST = points("24 22, 28 22, 28 26, 24 26");

const sheet = (...items: Partial<SurroundingItem>[]): SurroundingsSheet => ({
  neighbourhood: "",
  items: items.map((item) => ({ dir: "N", kind: "neighbour", text: "", source: "user", ...item })),
  locked: false,
  source: "user",
});

it.each([
  ["its storey text", [6.6], sheet({ dir: "NE", height: 12 }), { height: 6.6, heightFrom: "survey-text" }],
  ["the sheet, one direction aside", [null], sheet({ height: 9 }), { height: 9, heightFrom: "sheet" }],
  ["an estimate", [null], sheet({ dir: "S", height: 9 }), { height: 6.5, heightFrom: "default" }],
  ["a low text, raised", [1], null, { height: 2.5, heightFrom: "survey-text" }],
])("takes the height of a surveyed neighbour from %s", (_, neighbourHeights, items, expected) => {
  const bim = { ...house(), site: site({ neighbours: [NORTH_EAST], neighbourHeights }) };
  expect(neighbourSolids(bim, 0, items)[0]).toMatchObject({ id: "survey:0", dir: "NE", ...expected });
});

it("stands a building on each side that only the sheet knows of", () => {
  const bim = { ...house(), site: { ...terrain((x) => x / 10), neighbours: [NORTH_EAST] } };
  const items = sheet({ dir: "NE" }, { dir: "E" }, { dir: "W", source: "survey" }, { dir: "S", kind: "road" });
  const [, east, ...others] = neighbourSolids(bim, 0, items);
  expect(others).toEqual([]);
  // 14 m before the longer half of the house: 26 m from the left side.
  expect(east).toMatchObject({ id: "sheet:1", baseZ: 2.6, height: 6.5, heightFrom: "default" });
  expect(east.outline).toEqual(points("21.5 -2, 21.5 10, 30.5 10, 30.5 -2"));
});

it("moves a neighbour whose distance was only estimated off the surveyed plot", () => {
  const bim = { ...house(), site: site({ boundary: points("-10 -10, 30 -10, 30 20, -10 20") }) };
  const [east, west] = neighbourSolids(bim, 0, sheet({ dir: "E", distance: 20 }, { dir: "W", distance: 25 }));
  expect(Math.min(...east.outline.map(([x]) => x))).toBeCloseTo(30.5);
  expect(Math.max(...west.outline.map(([x]) => x))).toBeCloseTo(-14.5);
});
