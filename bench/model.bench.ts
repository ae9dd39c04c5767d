import { buildBimFromPlans } from "../src/shared/bim/assembly/buildBim";
import { defaultParams, type PlanInput } from "../src/shared/bim/params";
import { arc, dxf, line, polyline, text } from "../src/shared/dxf/fixtures/drawing";
import { parseDxf } from "../src/shared/dxf/parse";
import { heuristicInterpretation } from "../src/shared/interpretation/heuristic";
import type { Benches } from "./bench";

const [COLUMNS, ROWS] = [18, 15];
const [WIDTH, DEPTH] = [4, 3];
const ENTITIES = 20_000;

/** 270 offices between 350 walls; rooms are staggered, so that their walls don't merge into long ones. */
function officePlan(): string {
  const entities: string[] = [];
  const body = (x0: number, y0: number, x1: number, y1: number) =>
    entities.push(polyline(`${x0} ${y0}, ${x1} ${y0}, ${x1} ${y1}, ${x0} ${y1}`, "WALLS", { closed: true }));
  for (let row = 0; row <= ROWS; row++) {
    const half = row === 0 || row === ROWS ? 0.125 : 0.05;
    const y = row * DEPTH;
    let from = 0;
    for (let door = 1.5; door < COLUMNS * WIDTH; door += 3 * WIDTH) {
      body(from, y - half, door, y + half);
      entities.push(arc(`${door} ${y}`, 0.9, 0, 90, "DOORS"), text("ΓΡΑΦΕΙΟ", `${door} ${y + 1.5}`, "TEXT"));
      from = door + 0.9;
    }
    body(from, y - half, COLUMNS * WIDTH, y + half);
  }
  for (let row = 0; row < ROWS; row++) {
    for (let column = 0; column <= COLUMNS; column++) {
      const isOuter = column === 0 || column === COLUMNS;
      const half = isOuter ? 0.125 : 0.05;
      const x = column * WIDTH + (isOuter ? 0 : (row % 3) * 0.4);
      body(x - half, row * DEPTH, x + half, (row + 1) * DEPTH);
    }
  }
  while (entities.length < ENTITIES) {
    const x = (entities.length * 7.31) % (COLUMNS * WIDTH);
    const y = (entities.length * 3.77) % (ROWS * DEPTH);
    entities.push(line(`${x} ${y}, ${x + 0.4} ${y + 0.3}`, "FURNITURE"));
  }
  return dxf({ units: 6, layers: ["WALLS", "DOORS", "TEXT", "FURNITURE"], entities });
}

const source = officePlan();
const parse = () => parseDxf(source, "office.dxf");
const drawing = parse();
const plan: PlanInput = { id: "office", dxf: drawing, interp: heuristicInterpretation(drawing) };
const params = defaultParams();
let storeyHeight = 3;

/** What users wait for after reading a drawing, beside reading it. */
export default {
  "The first model of a plan with 20,000 entities and 350 walls": {
    // A new interpretation is analysed anew.
    run: () => buildBimFromPlans([{ ...plan, interp: { ...plan.interp } }], params),
    yardstick: parse,
    bar: 18,
  },
  "The same model with another storey height": {
    run: () => {
      storeyHeight += 0.001;
      return buildBimFromPlans([plan], { ...params, storeyHeight });
    },
    yardstick: parse,
    bar: 0.5,
  },
} satisfies Benches;
