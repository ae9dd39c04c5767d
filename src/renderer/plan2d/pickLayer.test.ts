/*
 * Picks from one small parsed drawing with a reach of 8 drawing units and compares the layer names
 * that come back.
 */
import { expect, it } from "vitest";
import { circle, dxf, insert, line, polyline } from "../../shared/dxf/fixtures/drawing";
import { parseDxf } from "../../shared/dxf/parse";
import type { Point } from "../../shared/geometry/vector";
import { pickLayer } from "./pickLayer";

const { entities } = parseDxf(
  dxf({
    blocks: { BED: [line("0 0, 500 0")] },
    entities: [
      line("0 0, 100 0", "WALLS"),
      line("0 0, 100 0", "COPY"),
      polyline("200 0, 300 0, 300 100, 200 100", "ROOM", { closed: true }),
      circle("500 50", 40, "COLUMN"),
      insert("BED", "700 0", "FURNITURE"),
    ],
  }),
  "plan.dxf",
);

// The reach itself is already too far, so [50, 8] gives null. The ring's side from its last point
// to its first runs along x = 200, 3 from [203, 50]. BED's line covers x 700 to 1200, yet [900, 0]
// finds nothing because a block counts by its insertion point.
it.each<[string, Point, string | null]>([
  ["the first of equally near lines", [50, 5], "WALLS"],
  ["nothing too far away", [50, 8], null],
  ["nothing beyond a line's end", [-9, 0], null],
  ["the side that closes a ring", [203, 50], "ROOM"],
  ["a circle at its rim", [540, 50], "COLUMN"],
  ["no circle from inside", [500, 50], null],
  ["a block at its insertion point", [703, 3], "FURNITURE"],
  ["no block by its lines", [900, 0], null],
])("picks %s", (_, point, layer) => {
  expect(pickLayer(entities, point, 8)).toBe(layer);
});
