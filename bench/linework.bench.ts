/*
 * Times two steps of plan reading on generated drawings: turning linework into wall strips, and
 * welding walls again after a correction. The small plan is read once on loading, and its geometry
 * and wall runs are kept, so the second benchmark repeats the welding alone while its yardstick
 * goes through the whole reading.
 */
import { parseDxf } from "../src/shared/dxf/parse";
import { cadGeometry } from "../src/shared/reading/plan/cadGeometry";
import { findPlan } from "../src/shared/reading/plan/foundPlan";
import { wallNetwork } from "../src/shared/reading/plan/wallNetwork";
import { wallStrips } from "../src/shared/reading/plan/wallStrips";
import type { FixStep } from "../src/shared/reading/plan/weldedPlan";
import { weldPlan } from "../src/shared/reading/plan/weldPlan";
import type { Benches } from "./bench";
import { largeDrawing } from "./largeDrawing";

const source = largeDrawing(200_000);
const dxf = parseDxf(source);

/** A hundred rooms that were read and matched to their lines. */
const plan = parseDxf(largeDrawing(2000));
const readPlan = () => {
  const geo = cadGeometry(plan, 0.001);
  const { walls } = findPlan(geo);
  const { runs } = wallNetwork(geo, { walls });
  return { geo, runs, welded: weldPlan(runs, { openings: [] }, geo, null, null) };
};
const { geo, runs } = readPlan();
/**
 * Adds one inner wall, 2 long at x = 2, and removes one by a point, so the welding has both kinds
 * of change to work in.
 */
const correction: FixStep = {
  addWalls: [{ a: [2, 1], b: [2, 3], thickness: 0.1, exterior: false }],
  removeWalls: [[10, 4]],
  addOpenings: [],
  removeOpenings: [],
};

export default {
  "Linework and wall strips of a plan with 200,000 entities, beside reading its text": {
    run: () => wallStrips(cadGeometry(dxf, 0.001)),
    yardstick: () => parseDxf(source),
    bar: 3,
  },
  "Welding a hundred rooms again after a correction, beside the first time": {
    run: () => weldPlan(runs, { openings: [] }, geo, { steps: [correction] }, null),
    yardstick: readPlan,
    bar: 0.2,
  },
} satisfies Benches;
