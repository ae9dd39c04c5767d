import { expect, it } from "vitest";
import { dxf, insert, line } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { heuristicInterpretation } from "../../interpretation/heuristic";
import { drawnPlan } from "../fixtures/drawnPlan";
import { isDrawnAgain } from "./drawnAgain";

const NAMES = ["ΚΟΥΖΙΝΑ", "ΣΑΛΟΝΙ", "ΜΠΑΝΙΟ", "ΓΡΑΦΕΙΟ"];

function planOf(rooms: number[], angle = 0) {
  const named = drawnPlan(0, 0, rooms, 8).map((drawn) => drawn.replace(/ΔΩΜΑΤΙΟ (\d)/, (_, i) => NAMES[i - 1]));
  const blocks = { HOUSE: named };
  const drawing = parseDxf(dxf({ units: 6, blocks, entities: [insert("HOUSE", "0 0", "0", { angle })] }));
  const layers = [{ name: "0", role: "wall", confidence: 1 } as const];
  return { dxf: drawing, interpretation: { ...heuristicInterpretation(drawing), layers } };
}

it.each([
  ["the same house", planOf([5, 4, 3]), true],
  ["the same house, turned for another plot", planOf([5, 4, 3], 90), true],
  ["another storey", planOf([4, 3, 5]), false],
  ["another design of a storey", planOf([3.4, 4.2, 3.2, 2.6]), true, planOf([4, 3, 3, 3.4])],
])("knows %s", (_, plan, isAgain, known = planOf([5, 4, 3])) => {
  expect(isDrawnAgain(plan, known)).toBe(isAgain);
});

it("knows another storey by its walls, though it was begun as a copy and most other things stand where they stood", () => {
  const things = Array.from({ length: 40 }, (_, i) => line(`1 ${1 + i / 10}, ${2 + i / 20} ${1 + i / 10}`, "ΕΠΙΠΛΑ"));
  const [storey, copy] = [
    [5, 4, 3],
    [3, 4, 3],
  ].map((rooms, i) => {
    const drawing = parseDxf(dxf({ units: 6, entities: [...drawnPlan(0, 0, rooms, 8 - i), ...things] }));
    return { dxf: drawing, interpretation: heuristicInterpretation(drawing) };
  });
  expect(isDrawnAgain(copy, storey)).toBe(false);
});
