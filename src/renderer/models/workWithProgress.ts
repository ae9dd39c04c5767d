import { readInWorker } from "../lib/readInWorker";
import { store } from "../store/store";

/** Has a worker work while the window tells how far it is. Null when the user has cancelled it. */
export async function workWithProgress<Result>(text: string, worker: Worker, request: unknown): Promise<Result | null> {
  const cancelling = new AbortController();
  const { signal } = cancelling;
  const tell = (share?: number) => {
    const percent = share === undefined ? "" : ` ${Math.round(100 * share)} %`;
    store().setBusy(`${text}…${percent}`, () => cancelling.abort());
  };
  tell();
  try {
    return await readInWorker<Result>(worker, request, { onProgress: tell, signal });
  } catch (error) {
    if (signal.aborted) return null;
    throw error;
  } finally {
    store().setBusy(null);
  }
}
