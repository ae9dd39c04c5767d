import { messageOf } from "../../shared/text/messageOf";
import { rememberOpened } from "../store/opened";
import { store, useStore } from "../store/store";
import { startWaiting } from "../store/waiting";
import { reloadAccount } from "./account";
import { expectAnswer } from "./paidAnswers";

/** How an action of the AI waits. What comes for a project or a model that is no longer open ends it, unused. */
export interface AiWork {
  /** For a service that is paid. */
  answer<Answer>(question: Promise<Answer>): Promise<Answer>;
  /** The same in long work: once the user has stopped it, nothing more is asked, and this throws. */
  ask<Answer>(question: () => Promise<Answer>): Promise<Answer>;
  /** Whether the user has stopped it, or opened something else. */
  isStopped(): boolean;
  /** For everything that comes before, and costs nothing yet. */
  ready<Result>(preparation: Promise<Result>): Promise<Result>;
  /** Where long work is. */
  tell(text: string): void;
}

const LATE =
  "Στο μεταξύ άνοιξε άλλο έργο ή μοντέλο: η απάντηση του AI δεν χρησιμοποιήθηκε, αλλά τα credits της χρεώθηκαν.";
const UNSENT = "Στο μεταξύ άνοιξε άλλο έργο ή μοντέλο: δεν στάλθηκε τίποτα στο AI.";

const STOPPED = "το σταμάτησες";

/**
 * Runs an operation of the AI for the project that is open now, and tells what the window waits for. Parts of a larger
 * operation may run in it. Who opens something else waits no longer. Long work of several calls can be stopped.
 */
export async function runAiAction<Result>(
  text: string,
  work: (ai: AiWork) => Promise<Result>,
  { isLong = false } = {},
): Promise<Result> {
  const isOpen = rememberOpened(store);
  let isStopped = false;
  const stop = () => {
    isStopped = true;
    waiting.stopping();
  };
  const waiting = startWaiting(text, undefined, isLong ? stop : undefined);
  const stopWatching = useStore.subscribe(() => {
    if (!isOpen()) waiting.end();
  });
  const stillOpen = async <Awaited>(awaited: Promise<Awaited>, otherwise: string) => {
    const result = await awaited;
    if (!isOpen()) throw new Error(otherwise);
    return result;
  };
  const answer = <Answer>(question: Promise<Answer>) => {
    // The account knows whether the credits are gone, the login has ended, or a lost answer was charged.
    expectAnswer(question);
    question.catch(() => reloadAccount().catch(() => undefined));
    return stillOpen(question, LATE);
  };
  try {
    return await work({
      answer,
      ask: async (question) => {
        if (isStopped) throw new Error(STOPPED);
        if (!isOpen()) throw new Error(UNSENT);
        return answer(question());
      },
      isStopped: () => isStopped || !isOpen(),
      ready: (preparation) => stillOpen(preparation, UNSENT),
      tell: (now) => waiting.tell(now),
    });
  } finally {
    stopWatching();
    waiting.end();
  }
}

/**
 * What a button of the AI does: nothing while the window waits for something, so that a double click pays once. Answers
 * whether it went well; else the error line says why.
 */
export async function pressAi(action: () => Promise<unknown>): Promise<boolean> {
  const { ui, setError } = store();
  if (ui.busy !== null) return false;
  setError(null);
  try {
    await action();
    return true;
  } catch (error) {
    store().setError(messageOf(error));
    return false;
  }
}
