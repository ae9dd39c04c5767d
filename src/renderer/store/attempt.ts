import { messageOf } from "../../shared/text/messageOf";
import { rememberOpened } from "./opened";
import { store } from "./store";
import { startWaiting, type Waiting } from "./waiting";

/** Runs one of the user's operations. What goes wrong is said in the error line; what the last one told is over. */
export async function attempt(failure: string, work: () => Promise<void>): Promise<void> {
  const { setError, toast } = store();
  setError(null);
  toast(null);
  try {
    await work();
  } catch (error) {
    setError(`${failure}: ${messageOf(error)}`);
  }
}

/** For what is chosen or read for the open project: in another one it ends the attempt, and lands nowhere. */
export async function whileOpen<Result>(awaited: Promise<Result>): Promise<Result> {
  const isOpen = rememberOpened(store);
  const result = await awaited;
  if (!isOpen()) throw new Error("στο μεταξύ άνοιξε άλλο έργο ή μοντέλο.");
  return result;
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
