import { once } from "node:events";
import { Worker } from "node:worker_threads";
import { type DwgReadResult, DwgUnsupportedError } from "../../shared/dwg/index";
import type { Answer } from "./dwgWorker";

/** Built beside the host. */
const WORKER = new URL("./dwgWorker.js", import.meta.url);
/** A damaged or hostile drawing must not take the whole machine's memory. */
const MOST_MEMORY_MB = 4096;

/** Reads a DWG drawing while the host goes on answering. */
export async function readInWorker(bytes: Uint8Array): Promise<DwgReadResult> {
  const worker = new Worker(WORKER, { workerData: bytes, resourceLimits: { maxOldGenerationSizeMb: MOST_MEMORY_MB } });
  try {
    const [answer] = (await once(worker, "message")) as [Answer];
    // Errors lose their class on the way.
    if ("refusal" in answer) throw new DwgUnsupportedError(answer.refusal);
    return answer;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== "ERR_WORKER_OUT_OF_MEMORY") throw error;
    throw new DwgUnsupportedError("Εγγενής ανάγνωση DWG: το σχέδιο χρειάζεται πάρα πολλή μνήμη.");
  }
}
