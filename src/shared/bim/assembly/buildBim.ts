import { analyzePlan } from "../analysis/analyzePlan";
import type { PlanAnalysis } from "../analysis/types";
import { impossibleBuilding } from "../doubts";
import type { BimModel } from "../model";
import { type BuildParams, type PlanInput, storeyPlanIds } from "../params";
import { assembleModel } from "./assembleModel";

/**
 * The building model of a project's plans. With `params.plan3d` it is a single storey, cut open at that height:
 * without roof and beams, and with openings that reach up to the cut.
 */
export function buildBimFromPlans(plans: readonly PlanInput[], params: BuildParams): BimModel {
  if (plans.length === 0) throw new Error("Δεν υπάρχει κάτοψη.");
  const analyses = new Map(plans.map((plan) => [plan.id, analyzePlan(plan)]));
  const planIds = storeyPlanIds(plans, params.plan3d ? { ...params, storeys: 1 } : params);
  const model = assembleModel(
    planIds.map((id) => analyses.get(id) as PlanAnalysis),
    params,
  );
  return {
    ...model,
    warnings: [...new Set([...planWarnings(plans, analyses), ...model.warnings])],
    stats: { ...model.stats, plans: plans.length },
  };
}

/** Also those of plans that serve no storey. What can't be a building comes first. */
function planWarnings(plans: readonly PlanInput[], analyses: ReadonlyMap<string, PlanAnalysis>): string[] {
  const told = (warningsOf: (plan: PlanInput, analysis: PlanAnalysis) => readonly string[]) =>
    plans.flatMap((plan) => {
      const prefix = plans.length > 1 ? `[${plan.name || plan.id}] ` : "";
      const analysis = analyses.get(plan.id);
      return analysis ? warningsOf(plan, analysis).map((warning) => prefix + warning) : [];
    });
  return [
    ...told((plan, analysis) => [impossibleBuilding(plan, analysis) ?? []].flat()),
    ...told((_, analysis) => analysis.warnings),
  ];
}
