import { report } from "../../shared/bim/analysis/handOver";
import type { PlanInput } from "../../shared/bim/params";
import { answerFromWorker } from "../lib/answerFromWorker";

answerFromWorker((plan: PlanInput) => report(plan));
