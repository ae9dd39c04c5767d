import type { PlanAnalysis } from "../analysis/types";

/**
 * Computes something once for each analysed plan and keeps it as long as the plan lives, so that a rebuild with new
 * parameters skips whatever depends on the plans alone.
 */
export function rememberPerPlan<Value>(compute: (plan: PlanAnalysis) => Value): (plan: PlanAnalysis) => Value {
  // Records of one plan may differ in their id; they share the collection.
  const known = new WeakMap<PlanAnalysis["col"], { value: Value }>();
  return (plan) => {
    const found = known.get(plan.col);
    if (found) return found.value;
    const value = compute(plan);
    known.set(plan.col, { value });
    return value;
  };
}
