import { expect, it } from "vitest";
import { circle, line } from "../../dxf/fixtures/drawing";
import { analyzePlan } from "../analysis/analyzePlan";
import { planOf } from "../fixtures/planOf";
import { outlineOf } from "../fixtures/wallBodies";

const ROOM = outlineOf(["0 0, 4 0.2", "0 3, 4 3.2", "0 0, 0.2 3.2", "3.8 0, 4 3.2"]);
const ROUND = circle("1 1.5", 0.18, "wall");

it.each([
  [
    "leaves out a lamp on the wall",
    [ROUND, line("0.2 1.42, 0.9 1.42", "wall"), line("0.2 1.58, 0.9 1.58", "wall")],
    false,
  ],
  ["keeps a round column", [ROUND], true],
])("%s", (_, entities, isKept) => {
  const { col } = analyzePlan(planOf([...ROOM, ...entities]));
  const isWithin = ([x, y]: readonly number[]) => x > 0.3 && x < 3.7 && y > 0.3 && y < 2.9;
  expect(col.wallSegments.some(({ a, b }) => isWithin(a) || isWithin(b))).toBe(isKept);
});
