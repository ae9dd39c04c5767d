import { isRead } from "../../shared/bim/analysis/analyzePlan";
import { findingsIn, type KnownPlan, learnPlan } from "../../shared/bim/analysis/handOver";
import { impossibleSize } from "../../shared/bim/doubts";
import type { BimModel } from "../../shared/bim/model";
import { type PlanInput, plansFromFloors } from "../../shared/bim/params";
import { messageOf } from "../../shared/text/messageOf";
import { fewAtOnce } from "../lib/fewAtOnce";
import { painted } from "../lib/painted";
import { readInWorker } from "../lib/readInWorker";
import { rememberOpened } from "../store/opened";
import { withoutStep } from "../store/steps";
import { store } from "../store/store";
import { startWaiting } from "../store/waiting";
import type { PlanRequest } from "./planWorker";

/**
 * Builds the model anew; null when the user has stopped it, or when the error line says why there is none. The model
 * follows from what the user did, so that it is no step of its own to take back, and ends no way forward. Once `left`,
 * or with another project on screen, nobody waits for it any more.
 */
export async function buildModel(left?: AbortSignal): Promise<BimModel | null> {
  const isOpen = rememberOpened(store);
  const stopping = new AbortController();
  const { signal } = stopping;
  const stop = () => stopping.abort();
  left?.addEventListener("abort", stop);
  const waiting = startWaiting("Το μοντέλο χτίζεται…", stop);
  try {
    await painted();
    await knowPlans(signal);
    return signal.aborted || !isOpen() ? null : withoutStep(store().rebuildBim);
  } catch (error) {
    if (!signal.aborted) store().setError(`Σφάλμα κατασκευής BIM: ${messageOf(error)}`);
    return null;
  } finally {
    left?.removeEventListener("abort", stop);
    waiting.end();
  }
}

/** Entities of a drawing whose walls and rooms are found within a blink. */
const AT_ONCE = 300;

const isLong = (plan: PlanInput): boolean =>
  plan.dxf.stats.entityCount > AT_ONCE && !isRead(plan) && !impossibleSize(plan);

/** All that the next build asks for. */
export async function knowPlans(signal?: AbortSignal): Promise<void> {
  const { source, floors } = store().project;
  if (source === "dxf") await fewAtOnce(plansFromFloors(floors), (plan) => knowPlan(plan, signal));
}

/**
 * Finds walls and rooms while the window stays alive, where that takes long; whoever asks for them next has them at once,
 * and the model itself is put together in no time.
 */
export async function knowPlan(plan: PlanInput, signal?: AbortSignal): Promise<void> {
  if (!isLong(plan)) return;
  const worker = new Worker(new URL("./planWorker.ts", import.meta.url), { type: "module" });
  const request: PlanRequest = { plan, findings: findingsIn(plan.dxf) };
  learnPlan(plan, await readInWorker<KnownPlan>(worker, request, { signal }));
}
