import { expect, it } from "vitest";
import { dxf, insert, line } from "../../dxf/fixtures/drawing";
import { parseDxf } from "../../dxf/parse";
import { heuristicInterpretation } from "../../interpretation/heuristic";
import { drawnPlan } from "../fixtures/drawnPlan";
import { isDrawnAgain } from "./drawnAgain";

const NAMES = ["ΚΟΥΖΙΝΑ", "ΣΑΛΟΝΙ", "ΜΠΑΝΙΟ", "ΓΡΑΦΕΙΟ"];

const namedPlan = (rooms: number[], names = NAMES) =>
  drawnPlan(0, 0, rooms, 8).map((drawn) => drawn.replace(/ΔΩΜΑΤΙΟ (\d)/, (_, i) => names[i - 1]));

function readAsWalls(text: string) {
  const drawing = parseDxf(text);
  const layers = [{ name: "0", role: "wall", confidence: 1 } as const];
  return { dxf: drawing, interpretation: { ...heuristicInterpretation(drawing), layers } };
}

const planOf = (rooms: number[], angle = 0) =>
  readAsWalls(
    dxf({ units: 6, blocks: { HOUSE: namedPlan(rooms) }, entities: [insert("HOUSE", "0 0", "0", { angle })] }),
  );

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

it("compares what two files show, where each holds the whole house and hides the other storey", () => {
  const upstairs = ["ΥΠΝΟΔΩΜΑΤΙΟ", "ΛΟΥΤΡΟ", "ΑΠΟΘΗΚΗ"];
  const blocks = { GROUND: namedPlan([5, 4, 3]), UPPER: namedPlan([3, 5, 4], upstairs) };
  const storeys = Object.keys(blocks);
  const [ground, upper] = storeys.map((shown) => {
    const layers = storeys.map((name) => ({ name, color: name === shown ? 7 : -7 }));
    return readAsWalls(dxf({ units: 6, layers, blocks, entities: storeys.map((name) => insert(name, "0 0", name)) }));
  });
  expect(isDrawnAgain(upper, ground)).toBe(false);
});
