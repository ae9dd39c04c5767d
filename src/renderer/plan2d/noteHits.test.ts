/*
 * Checks which note or grip lies under a pixel, in a view of 100 pixels per metre whose y axis
 * points down. One shared list serves the hit cases, so each result depends on how its pins and
 * footprints overlap.
 */
import { expect, it } from "vitest";
import type { Annotation } from "../../shared/bim/annotation";
import type { Point } from "../../shared/geometry/vector";
import { gripAt, noteAt } from "./noteHits";
import { boxOf } from "./objectEdit";

const VIEW = { scale: 100, ox: 0, oy: 1000, width: 1000, height: 1000 };

function annotationOf(
  id: string,
  position: Point,
  [w, d]: [number, number],
  parts: Partial<Annotation> = {},
): Annotation {
  const size = { w, d, h: 1 };
  const rest = { storey: 0, z: 0, text: id, rotationDeg: null, createdAt: "" };
  return { id, position, size, kind: "sofa", placeholder: true, ...rest, ...parts };
}

const list = [
  annotationOf("upstairs", [5, 5], [1, 1], { storey: 1 }),
  annotationOf("rug", [5, 5], [4, 4]),
  annotationOf("table", [5.5, 5], [2, 1]),
  annotationOf("note", [6.2, 5.2], [9, 9], { placeholder: false }),
];

// At [5, 4.9] the rug's pin is 10 pixels away and beats the smaller table. At [8, 8] the note's 9
// by 9 footprint would match, but without `placeholder` just its pin counts.
it.each<[Point, string | undefined]>([
  [[5, 4.9], "rug"],
  [[5.8, 5.3], "table"],
  [[6.2, 5.3], "note"],
  [[4, 4], "rug"],
  [[8, 8], undefined],
])("finds at %s the %s", ([x, y], id) => {
  expect(noteAt(list, 0, VIEW, [x * 100, 1000 - y * 100])?.id).toBe(id);
});

it("keeps the turning knob 18 pixels from its side at every zoom", () => {
  const sofa = annotationOf("sofa", [5, 5], [2, 1], { rotationDeg: 90 });
  for (const scale of [10, 100, 1000]) {
    const view = { ...VIEW, scale };
    const knob: Point = [(5 - 0.5) * scale - 18, 1000 - 5 * scale];
    expect(gripAt(boxOf(sofa), view, knob)).toBe("turn");
    expect(gripAt(boxOf(sofa), view, [knob[0] - 9, knob[1]])).toBeUndefined();
  }
});
