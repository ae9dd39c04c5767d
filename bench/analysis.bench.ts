import { analyzePlan } from "../src/shared/bim/analysis/analyzePlan";
import { parseDxf } from "../src/shared/dxf/parse";
import { heuristicInterpretation } from "../src/shared/interpretation/heuristic";
import { emptyOverrides } from "../src/shared/interpretation/record";
import type { Benches } from "./bench";
import { largeDrawing } from "./largeDrawing";

/** A drawing of 1000 rooms, 32 in a row, of which 10 by 10 are left: 300 walls with 200 openings. */
const source = largeDrawing(20_000);
const dxf = parseDxf(source);
const outside = dxf.entities.filter((_, i) => Math.floor(i / 20) % 32 >= 10 || i >= 20 * 32 * 10);
const interp = {
  ...heuristicInterpretation(dxf),
  overrides: { ...emptyOverrides(), ignoredEntityIds: outside.map((entity) => entity.id) },
};

/** Finding walls, rooms and openings: of another record of the drawing nothing is known yet. */
const analyse = () => analyzePlan({ id: "plan", dxf: { ...dxf }, interp });

const withOpening = (x: number) => {
  const opening = { id: "m1", kind: "door" as const, x, y: 0, width: 0.9 };
  return { ...interp, overrides: { ...interp.overrides, extraOpenings: [opening] } };
};

export default {
  "The analysis of a plan with 20,000 entities and 300 walls, beside reading its text": {
    run: analyse,
    yardstick: () => parseDxf(source),
    bar: 10,
  },
  "The same after the user has added an opening, beside the whole analysis": {
    run: () => analyzePlan({ id: "plan", dxf, interp: withOpening(Math.random()) }),
    yardstick: analyse,
    bar: 0.7,
  },
} satisfies Benches;
