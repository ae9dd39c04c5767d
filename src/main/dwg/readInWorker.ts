import { once } from "node:events";
import { Worker } from "node:worker_threads";
import { type DwgReadResult, DwgUnsupportedError } from "../../shared/dwg/index";
import type { Answer } from "./dwgWorker";

/** Built beside the host. */
const WORKER = new URL("./dwgWorker.js", import.meta.url);
/** A damaged or hostile drawing must not take the whole machine's memory. */
const MOST_MEMORY_MB = 4096;
/** A folder's drawings follow each other: the next one finds the worker still running. */
const RESTS_MS = 5000;

let resting: { worker: Worker; end: NodeJS.Timeout } | null = null;

/** Reads a DWG drawing while the host goes on answering. */
export async function readInWorker(bytes: Uint8Array): Promise<DwgReadResult> {
  const worker = takeWorker();
  worker.postMessage(bytes);
  // A worker that fails has ended.
  const [answer] = (await once(worker, "message").catch(explain)) as [Answer];
  rest(worker);
  // Errors lose their class on the way.
  if ("refusal" in answer) throw new DwgUnsupportedError(answer.refusal);
  return answer;
}

/** One drawing each: another one at the same time gets a worker of its own. */
function takeWorker(): Worker {
  if (!resting) return new Worker(WORKER, { resourceLimits: { maxOldGenerationSizeMb: MOST_MEMORY_MB } });
  const { worker, end } = resting;
  resting = null;
  clearTimeout(end);
  worker.ref();
  return worker;
}

function rest(worker: Worker): void {
  // It doesn't keep the application from ending.
  worker.unref();
  if (resting) void worker.terminate();
  else resting = { worker, end: setTimeout(endRest, RESTS_MS).unref() };
}

function endRest(): void {
  void resting?.worker.terminate();
  resting = null;
}

function explain(error: NodeJS.ErrnoException): never {
  if (error.code !== "ERR_WORKER_OUT_OF_MEMORY") throw error;
  throw new DwgUnsupportedError("Εγγενής ανάγνωση DWG: το σχέδιο χρειάζεται πάρα πολλή μνήμη.");
}
