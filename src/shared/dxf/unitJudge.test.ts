import { expect, it } from "vitest";
import { arc, dimension, dxf, insert, line, text } from "./fixtures/drawing";
import { parseDxf } from "./parse";
import { judgeUnit } from "./unitJudge";

const door = (width: number, x = 0) => [line(`${x} 0, ${x + width} 0`), arc(`${x} 0`, width, 0, 90)];

/** Six strips of two lines each, as walls of this thickness and length are. */
const walls = (thickness: number, length: number) =>
  Array.from({ length: 6 }, (_, i) => [i * 20 * thickness, (i * 20 + 1) * thickness])
    .flat()
    .map((y) => line(`0 ${y}, ${length} ${y}`));

const judged = (drawing: Parameters<typeof dxf>[0]) => judgeUnit(parseDxf(dxf(drawing), "plan.dxf"));

it.each<[what: string, drawing: Parameters<typeof dxf>[0], answer: ReturnType<typeof judgeUnit>]>([
  [
    "doors, whatever the header says",
    { units: 4, entities: [...door(90), ...walls(25, 1000)] },
    { unit: "cm", unsure: false, why: "doors" },
  ],
  [
    "doors in blocks, at the scale at which they are placed",
    { blocks: { D: door(1) }, entities: [insert("D", "0 0", "0", { scale: [32, 32] }), ...walls(6, 400)] },
    { unit: "in", unsure: false, why: "doors" },
  ],
  [
    "the header, where walls are as thick as walls are",
    { units: 4, entities: walls(250, 10_000) },
    { unit: "mm", unsure: false, why: "header" },
  ],
  [
    "walls and texts, where the header can't be right",
    { units: 4, entities: [...walls(0.2, 10), text("A", "0 0", "0", 0.2), text("B", "0 1", "0", 0.2)] },
    { unit: "m", unsure: true, why: "sizes" },
  ],
  [
    "walls alone, where nobody could read the texts",
    { units: 4, entities: [...walls(0.2, 10), text("1", "0 0", "0", 1e-6), text("2", "0 1", "0", 1e-6)] },
    { unit: "m", unsure: true, why: "sizes" },
  ],
  [
    "no header in which a house would be narrower than its door is high",
    { units: 4, entities: [...walls(15, 4000), ...walls(15, 1000)] },
    { unit: "cm", unsure: true, why: "sizes" },
  ],
  [
    "feet and inches, whatever else is in the header and however narrow the doors are",
    { units: 2, lengthFormat: 4, entities: [...door(16), ...door(21), ...walls(5, 400)] },
    { unit: "in", unsure: false, why: "header" },
  ],
  [
    "lengths in round centimetres, where the template was one in inches",
    { units: 1, entities: [85, 95, 115, 145, 175, 205, 215, 245, 265, 275].flatMap((length) => walls(15, length)) },
    { unit: "cm", unsure: true, why: "sizes" },
  ],
  [
    "the width of a door in such a drawing, though a gate would be as wide in inches",
    {
      units: 1,
      entities: [...door(80), ...[85, 115, 145, 175, 205, 215, 245, 265].flatMap((length) => walls(6, length))],
    },
    { unit: "cm", unsure: false, why: "doors" },
  ],
  [
    "a door before the inches of a template, in which it would be a gate",
    { units: 1, entities: [...door(70), ...walls(3, 400)] },
    { unit: "cm", unsure: false, why: "doors" },
  ],
  [
    "whole centimetres as they were measured, of which no more than chance has it are half feet",
    { units: 1, entities: Array.from({ length: 60 }, (_, i) => line(`0 ${30 * i}, ${401 + 7 * i} ${30 * i}`)) },
    { unit: "cm", unsure: true, why: "sizes" },
  ],
  [
    "centimetres in the header, which no template has, though the drawing is smaller than a house",
    { units: 5, entities: walls(0.4, 80) },
    { unit: "cm", unsure: false, why: "header" },
  ],
  [
    "the header, where a shop's doors are wide",
    { units: 6, entities: [...door(1.2), ...door(1.2, 5), ...walls(0.25, 16)] },
    { unit: "m", unsure: false, why: "header" },
  ],
  [
    "the header, where gates would be doors in feet",
    { units: 6, entities: [...door(3), ...door(3, 5), ...walls(0.25, 16), text("A", "0 0", "0", 0.2)] },
    { unit: "m", unsure: true, why: "header" },
  ],
  [
    "nothing, where doors are drawn at a scale",
    { units: 6, entities: [...door(9000), ...door(9000, 50_000)] },
    { unit: "m", unsure: true, why: "doors" },
  ],
])("trusts %s", (_, drawing, answer) => {
  expect(judged(drawing)).toEqual(answer);
});

it("lets dimensions refuse the header's unit, but never choose one", () => {
  const dimensions = Array.from({ length: 5 }, (_, i) => dimension(`0 ${i}, 90 ${i}`));
  // 84 inches look like 84 cm.
  expect(judged({ units: 1, entities: [...walls(6, 400), ...dimensions] })).toMatchObject({
    unit: "in",
    why: "header",
  });
});
