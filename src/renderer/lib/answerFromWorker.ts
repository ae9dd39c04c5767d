/*
 * Installs the worker's message handler: it runs `read` on a request, posts progress meanwhile,
 * then posts the result in the pieces that `takeApart` yields.
 */
import { messageOf } from "../../shared/text/messageOf";
import type { WorkerMessage } from "./readInWorker";
import { takeApart } from "./recordPieces";

/** The worker's end of `readInWorker`. */
export function answerFromWorker<Request>(
  read: (request: Request, onProgress: (share: number) => void) => object | Promise<object>,
): void {
  const answer = (message: WorkerMessage) => self.postMessage(message);
  self.onmessage = async ({ data }: MessageEvent<Request>) => {
    try {
      for (const message of takeApart(await read(data, (progress) => answer({ progress })))) answer(message);
    } catch (error) {
      // The `try` covers the posting too, so a failure can follow pieces that were already sent.
      answer({ failure: messageOf(error) });
    }
  };
}
