/*
 * Times building a model from an office floor, first from a fresh drawing record and then with
 * nothing but the storey height changed. Both are measured against parsing the same text. The
 * drawing is parsed and interpreted once on loading.
 */
import { buildBimFromPlans } from "../src/shared/bim/assembly/buildBim";
import { defaultParams, type PlanInput } from "../src/shared/bim/params";
import { parseDxf } from "../src/shared/dxf/parse";
import { heuristicInterpretation } from "../src/shared/interpretation/heuristic";
import type { Benches } from "./bench";
import { officeFloor } from "./largePlans";

const source = officeFloor(13, 38);
const parse = () => parseDxf(source, "office.dxf");
const drawing = parse();
const plan: PlanInput = { id: "office", dxf: drawing, interp: heuristicInterpretation(drawing) };
const params = defaultParams();
let storeyHeight = 3;

/** What users wait for after reading a drawing, beside reading it. */
export default {
  "The first model of an office floor with 1,000 rooms": {
    // Of another record of the drawing nothing is known yet.
    run: () => buildBimFromPlans([{ ...plan, dxf: { ...drawing } }], params),
    yardstick: parse,
    bar: 60,
  },
  "The same model with another storey height": {
    run: () => {
      // A new height in every run, 3.001, then 3.002, so no earlier result has the same
      // parameters.
      storeyHeight += 0.001;
      return buildBimFromPlans([plan], { ...params, storeyHeight });
    },
    yardstick: parse,
    bar: 0.5,
  },
} satisfies Benches;
