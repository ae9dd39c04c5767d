import { readInWorker } from "../lib/readInWorker";
import { startWaiting } from "./waiting";

/** Has a worker work while the window tells how far it is. Null when the user has cancelled it. */
export async function workWithProgress<Result>(text: string, worker: Worker, request: unknown): Promise<Result | null> {
  const cancelling = new AbortController();
  const { signal } = cancelling;
  const waiting = startWaiting(`${text}…`, () => cancelling.abort());
  const tell = (share: number) => waiting.tell(`${text}… ${Math.round(100 * share)} %`);
  try {
    return await readInWorker<Result>(worker, request, { onProgress: tell, signal });
  } catch (error) {
    if (signal.aborted) return null;
    throw error;
  } finally {
    waiting.end();
  }
}
