import { foundIn } from "../../shared/bim/analysis/analyzePlan";
import { type Findings, findingsIn, takeOver } from "../../shared/bim/analysis/handOver";
import type { PlanAnalysis } from "../../shared/bim/analysis/types";
import type { PlanInput } from "../../shared/bim/params";
import { answerFromWorker } from "../lib/answerFromWorker";

export interface PlanRequest {
  plan: PlanInput;
  /** From earlier analyses of its drawing. */
  findings: Findings;
}

export interface PlanAnswer {
  analysis: PlanAnalysis;
  findings: Findings;
}

answerFromWorker(({ plan, findings }: PlanRequest): PlanAnswer => {
  takeOver(plan.dxf, findings);
  return { analysis: foundIn(plan), findings: findingsIn(plan.dxf) };
});
