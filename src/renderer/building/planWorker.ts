import { analyzePlan } from "../../shared/bim/analysis/analyzePlan";
import type { PlanInput } from "../../shared/bim/params";
import { answerFromWorker } from "../lib/answerFromWorker";

answerFromWorker((plan: PlanInput) => analyzePlan(plan));
