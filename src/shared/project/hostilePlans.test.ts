/*
 * Reads small drawings made in code through the path from DXF text to building model, with far
 * more lines than a plan needs. The first cases expect the house's room to be found in spite of
 * them; the last one reads a heavy drawing and builds no model.
 */
import { expect, it } from "vitest";
import { buildBimFromPlans } from "../bim/assembly/buildBim";
import { defaultParams } from "../bim/params";
import { dxf, insert, line, polyline } from "../dxf/fixtures/drawing";
import { readSheets } from "./readSheets";

/**
 * The inner outline spans 7.75 by 3.75 m, which is 29.06 m² and rounds to the 29 that the cases
 * expect.
 */
const HOUSE = [
  polyline("0 0, 8.25 0, 8.25 4.25, 0 4.25", "WALLS", { closed: true }),
  polyline("0.25 0.25, 8 0.25, 8 4, 0.25 4", "WALLS", { closed: true }),
];

function roomsOf(entities: string[], blocks: Record<string, string[]> = {}): number[] {
  const {
    dxf: drawing,
    sheets,
    interpretation,
  } = readSheets(dxf({ units: 6, layers: ["WALLS"], blocks, entities: [...HOUSE, ...entities] }), "κάτοψη.dxf");
  // A drawing without an interpretation of its own takes that of its first sheet; with neither, no
  // plan is built.
  const interp = interpretation ?? sheets[0].interpretation;
  const { spaces } = buildBimFromPlans(interp ? [{ id: "κάτοψη", dxf: drawing, interp }] : [], defaultParams());
  return spaces.map(({ area }) => Math.round(area));
}

const many = (count: number, draw: (i: number) => string) => Array.from({ length: count }, (_, i) => draw(i));

it.each([
  [
    "thousands of scribbles within it",
    many(5000, (i) => line(`${2 + (i % 70) / 100} 1, ${2.5 + (i % 71) / 90} ${1.4 + (i % 73) / 99}`, "WALLS")),
  ],
  ["lines a millimetre apart beside it", many(3000, (i) => line(`12 ${i / 1000}, 20 ${i / 1000}`, "WALLS"))],
  [
    "a tiled basin at its wall",
    many(600, (i) => {
      // Rows of 20 strokes, 2 cm long and 8 mm apart: x runs from 0.3 to 0.452, close to the inner
      // wall face at 0.25.
      const [x, y] = [0.3 + (i % 20) / 125, 2.02 + Math.floor(i / 20) / 70];
      return line(`${x} ${y}, ${x + 0.02} ${y}`, "WALLS");
    }),
  ],
])("finds the room of a house with %s", (_, entities) => {
  expect(roomsOf(entities)).toContain(29);
});

it("comes to an end with a hundred insertions of a thousand lines, none upon another", () => {
  const HATCH = many(1000, (i) => line(`${i % 100} ${i / 100}, ${(i % 100) + 50} ${i / 100}`));
  const inserts = many(100, (i) => insert("HATCH", `${20 + i * 0.0137} ${i * 0.0091}`));
  expect(readSheets(dxf({ units: 6, blocks: { HATCH }, entities: inserts }), "κάτοψη.dxf").sheets).toHaveLength(1);
});
