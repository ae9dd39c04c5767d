import type { BimModel } from "../../shared/bim/model";
import { plansFromFloors } from "../../shared/bim/params";
import { type PlanDiff, planDiff } from "../../shared/bim/planDiff";
import type { Floor } from "../../shared/project/project";

/** The latest comparison of each model, for the next visit to the plan. */
const latest = new WeakMap<BimModel, { floor: Floor; storey: number; diff: PlanDiff | null }>();

/** Where the drawing and the model part ways; null when the drawing can't be compared. */
export function diffOf(floor: Floor, bim: BimModel, storey: number): PlanDiff | null {
  const known = latest.get(bim);
  if (known?.floor === floor && known.storey === storey) return known.diff;
  const diff = compare(floor, bim, storey);
  latest.set(bim, { floor, storey, diff });
  return diff;
}

function compare(floor: Floor, bim: BimModel, storey: number): PlanDiff | null {
  try {
    return planDiff(plansFromFloors([floor])[0], bim, storey);
  } catch {
    return null;
  }
}
