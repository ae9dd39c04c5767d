import { expect, it } from "vitest";
import { dxf, polyline, text } from "../dxf/fixtures/drawing";
import { parseDxf } from "../dxf/parse";
import { drawnPlan } from "../reading/fixtures/drawnPlan";
import { tellSheets } from "./readSheets";

const box = (x: number, y: number, width: number, height: number) =>
  polyline(`${x} ${y}, ${x + width} ${y}, ${x + width} ${y + height}, ${x} ${y + height}`, "0", { closed: true });

/** Five storeys of panes in their frames. */
const glassFront = Array.from({ length: 40 }, (_, i) => [1.5 * (i % 8), 1.5 * Math.floor(i / 8)]).flatMap(([x, y]) => [
  box(x, y, 1.35, 1.35),
  box(x + 0.1, y + 0.1, 1.15, 1.15),
]);

it.each([
  ["rooms with a door", drawnPlan(0, 0, [5, 4], 8), "plan"],
  ["panes in their frames", glassFront, "other"],
  ["the same under a title", [...glassFront, text("FRONT VIEW", "0 -2", "0", 0.5)], "elevation"],
])("takes a single drawing for what it shows: %s", (_, entities, kind) => {
  const { sheets } = tellSheets(parseDxf(dxf({ units: 6, entities }), "drawing.dxf"));
  expect(sheets.map(({ guess }) => guess.kind)).toEqual([kind]);
});
