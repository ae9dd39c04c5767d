import { messageOf } from "../../shared/text/messageOf";
import { useStore } from "./store";
import { startWaiting, type Waiting } from "./waiting";

/** Runs one of the user's operations. What goes wrong is said in the error line; what the last one told is over. */
export async function attempt(failure: string, work: () => Promise<void>): Promise<void> {
  const { setError, toast } = useStore.getState();
  setError(null);
  toast(null);
  try {
    await work();
  } catch (error) {
    setError(`${failure}: ${messageOf(error)}`);
  }
}

/** Tells what the window waits for while the work lasts. */
export async function busyWhile<Result>(text: string, work: (waiting: Waiting) => Promise<Result>): Promise<Result> {
  const waiting = startWaiting(text);
  try {
    return await work(waiting);
  } finally {
    waiting.end();
  }
}
