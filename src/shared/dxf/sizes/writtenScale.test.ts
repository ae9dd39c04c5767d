/*
 * Small drawings of dimension lines with their numbers go through parsing, the guess of units and
 * the final judgement, which must arrive at the written scale or report that it is unsure.
 */
import { expect, it } from "vitest";
import { judgedUnit } from "../../bim/roles/judgedUnit";
import { dxf, line, text } from "../fixtures/drawing";
import { parseDxf } from "../parse";
import { guessUnits } from "../units";

/** Ten units for a metre: a whole dimension line, and two that are broken round their numbers. */
const dimensions = (last = "6.00") => [
  line("0 0, 40 0"),
  text("4.00", "19 1", "0", 1),
  line("0 10, 22 10"),
  line("28 10, 50 10"),
  text("5.00", "23 9.5", "0", 1),
  line("60 0, 60 27"),
  line("60 33, 60 60"),
  text(last, "59 30", "0", 1),
];

// 4.00 over 40 units gives 0.1, and 4' gives 1.2192 / 40 = 0.03048. With 8.20 over 60 only two
// lengths agree, fewer than the three that writtenScale asks for.
it.each([
  ["that agree", dimensions(), 0.1],
  ["in feet", dimensions().map((entity) => entity.replace(".00", "'")), 0.03048],
  ["of which one says something else", dimensions("8.20"), undefined],
])("takes the scale of a drawing from lengths at their lines %s", (_, entities, scale) => {
  const drawing = parseDxf(dxf({ entities }));
  const { toMeters, unsure } = judgedUnit(drawing, guessUnits(drawing));
  if (scale === undefined) expect(unsure).toBe(true);
  else expect([toMeters, unsure]).toEqual([expect.closeTo(scale, 6), undefined]);
});
