import { foundIn } from "../../shared/bim/analysis/analyzePlan";
import { type Findings, findingsIn, type KnownPlan, takeOver } from "../../shared/bim/analysis/handOver";
import type { PlanInput } from "../../shared/bim/params";
import { answerFromWorker } from "../lib/answerFromWorker";

export interface PlanRequest {
  plan: PlanInput;
  /** From earlier analyses of its drawing. */
  findings: Findings;
}

answerFromWorker(({ plan, findings }: PlanRequest): KnownPlan => {
  takeOver(plan.dxf, findings);
  return { analysis: foundIn(plan), findings: findingsIn(plan.dxf) };
});
