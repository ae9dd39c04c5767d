import { putTogether, type RecordMessage } from "./recordPieces";

export type WorkerMessage = RecordMessage | { failure: string } | { progress: number };

interface Watch {
  /** Is told which share of the work is done. */
  onProgress?(share: number): void;
  /** Ends the work, which then rejects with the signal's reason. */
  signal?: AbortSignal;
}

/** Has a worker read something large while the window stays alive. */
export function readInWorker<Result>(
  worker: Worker,
  request: unknown,
  { onProgress, signal }: Watch = {},
): Promise<Result> {
  const take = putTogether<Result>();
  return new Promise<Result>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<WorkerMessage>) => {
      if ("failure" in data) return reject(new Error(data.failure));
      if ("progress" in data) return onProgress?.(data.progress);
      const whole = take(data);
      if (whole) resolve(whole);
    };
    worker.onerror = ({ message }) => reject(new Error(`Η ανάγνωση διακόπηκε (${message}).`));
    signal?.addEventListener("abort", () => reject(signal.reason));
    worker.postMessage(request);
  }).finally(() => worker.terminate());
}
