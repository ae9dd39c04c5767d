import { putTogether, type RecordMessage } from "./recordPieces";

export type WorkerMessage = RecordMessage | { failure: string };

/** Has a worker read something large while the window stays alive. */
export function readInWorker<Result>(worker: Worker, request: unknown): Promise<Result> {
  const take = putTogether<Result>();
  return new Promise<Result>((resolve, reject) => {
    worker.onmessage = ({ data }: MessageEvent<WorkerMessage>) => {
      if ("failure" in data) return reject(new Error(data.failure));
      const whole = take(data);
      if (whole) resolve(whole);
    };
    worker.onerror = ({ message }) => reject(new Error(`Η ανάγνωση διακόπηκε (${message}).`));
    worker.postMessage(request);
  }).finally(() => worker.terminate());
}
