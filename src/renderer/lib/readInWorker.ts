import { putTogether, type RecordMessage } from "./recordPieces";

export type WorkerMessage = RecordMessage | { failure: string } | { progress: number };

interface Watch {
  /** Is told which share of the work is done. */
  onProgress?(share: number): void;
  /** Ends the work, which then rejects with the signal's reason. */
  signal?: AbortSignal;
  /** Takes the worker once it has answered; else it ends. */
  onRest?(worker: Worker): void;
}

/** Has a worker read something large while the window stays alive. */
export function readInWorker<Result>(
  worker: Worker,
  request: unknown,
  { onProgress, signal, onRest }: Watch = {},
): Promise<Result> {
  const take = putTogether<Result>();
  const answer = new Promise<Result>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<WorkerMessage>) => {
      if ("failure" in data) return reject(new Error(data.failure));
      if ("progress" in data) return onProgress?.(data.progress);
      const whole = take(data);
      if (whole) resolve(whole);
    };
    worker.onerror = ({ message }) => reject(new Error(`Η ανάγνωση διακόπηκε (${message}).`));
    signal?.addEventListener("abort", () => reject(signal.reason));
    worker.postMessage(request);
  });
  const end = () => worker.terminate();
  answer.then(() => (onRest ? onRest(worker) : end()), end);
  return answer;
}
