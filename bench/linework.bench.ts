import { parseDxf } from "../src/shared/dxf/parse";
import { cadGeometry } from "../src/shared/reading/plan/cadGeometry";
import { findPlan } from "../src/shared/reading/plan/foundPlan";
import { wallNetwork } from "../src/shared/reading/plan/wallNetwork";
import type { FixStep } from "../src/shared/reading/plan/weldedPlan";
import { weldPlan } from "../src/shared/reading/plan/weldPlan";
import type { Benches } from "./bench";
import { largeDrawing } from "./largeDrawing";

/** A hundred rooms that were read and matched to their lines. */
const plan = parseDxf(largeDrawing(2000));
const readPlan = () => {
  const geo = cadGeometry(plan, 0.001);
  const { walls } = findPlan(geo);
  const { runs } = wallNetwork(geo, { walls });
  return { geo, runs, welded: weldPlan(runs, { openings: [] }, geo, null, null) };
};
const { geo, runs } = readPlan();
const correction: FixStep = {
  addWalls: [{ a: [2, 1], b: [2, 3], thickness: 0.1, exterior: false }],
  removeWalls: [[10, 4]],
  addOpenings: [],
  removeOpenings: [],
};

export default {
  "Welding a hundred rooms again after a correction, beside the first time": {
    run: () => weldPlan(runs, { openings: [] }, geo, { steps: [correction] }, null),
    yardstick: readPlan,
    bar: 0.2,
  },
} satisfies Benches;
