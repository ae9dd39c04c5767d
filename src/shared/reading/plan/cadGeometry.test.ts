/*
 * Pins down how a drawing becomes local linework: the shift to its corner, block sizes, the limits
 * for door arcs, and the window that contentWindow cuts out around a building.
 */
import { expect, it } from "vitest";
import { arc, circle, insert, line, polyline, text } from "../../dxf/fixtures/drawing";
import { geometryOf } from "../fixtures/linework";
import { contentWindow } from "./contentWindow";

// The line is flat, so the depth of 3 comes from the text's position alone.
it("measures from the lower-left corner of the drawing", () => {
  const geo = geometryOf([line("4200100 500, 4200104 500"), text(" ΣΑΛΟΝΙ ", "4200102 503")]);
  expect(geo.segs).toMatchObject([{ a: [0, 0], b: [4, 0] }]);
  expect(geo.texts).toEqual([{ text: "ΣΑΛΟΝΙ", position: [2, 3] }]);
  expect(geo).toMatchObject({ origin: [4200100, 500], widthM: 4, depthM: 3 });
});

// The lines of SET, nested CHAIR included, span 3 by 4, hence a diagonal of 5 for both; the
// chair's own 0.5 doesn't count.
it("knows how large the outermost block is that a line came out of", () => {
  const geo = geometryOf([insert("SET", "0 0"), line("0 0, 9 0")], {
    CHAIR: [line("0 0, 0.5 0")],
    SET: [insert("CHAIR", "0 0"), line("0 4, 3 4")],
  });
  expect(geo.segs.map(({ blk }) => blk)).toEqual([5, 5, undefined]);
});

// The first swing passes through 0° and still measures 90°. The width limit of 0.5 is inclusive,
// and a full circle is not an arc entity at all.
it.each([
  ["a door's swing", arc("0 0", 0.9, 350, 80), 1],
  ["the narrowest leaf", arc("0 0", 0.5, 0, 90), 1],
  ["a leaf that hardly opens", arc("0 0", 0.9, 0, 59), 0],
  ["a basin", arc("0 0", 0.3, 0, 90), 0],
  ["a round table", circle("0 0", 0.9), 0],
])("tells doors by their arcs: %s", (_, drawn, count) => {
  expect(geometryOf([drawn, line("0 0, 5 0")]).doorArcs).toHaveLength(count);
});

// Rows half a metre apart put about 2 m of line in a cell, above the 1.6 that makes it dense; a
// side of the plot gives about 1 m. The dense cells 30 to 37 become 28.5 to 39.5: one is added for
// the last cell's width, then the margin of 1.5 on both sides.
it("finds the building on its plot", () => {
  const rooms = Array.from({ length: 6 }, (_, i) => polyline(`${30 + i} 20, ${32 + i} 20, ${32 + i} 25`));
  const rows = Array.from({ length: 12 }, (_, i) => line(`30 ${20 + i / 2}, 38 ${20 + i / 2}`));
  const plot = polyline("0 0, 80 0, 80 60, 0 60", "0", { closed: true });
  expect(contentWindow(geometryOf([plot, ...rooms, ...rows]))).toEqual({
    minX: 28.5,
    minY: 18.5,
    maxX: 39.5,
    maxY: 27.5,
  });
  // Without the plot the window is clamped to the extents and so exceeds the share of 0.75.
  expect(contentWindow(geometryOf([...rooms, ...rows]))).toBeNull();
});
