import { createHash } from "node:crypto";

type Work = (...args: unknown[]) => unknown;

interface Question {
  channel: string;
  args: readonly unknown[];
  answer: Promise<unknown>;
}

/**
 * Answers that cost money, and whose page went away before they came. They are kept in this run for the page that comes
 * back: when it asks exactly the same, nothing is paid again.
 */
export function lostAnswers() {
  const open = new Set<Question>();
  const lost = new Map<string, Promise<unknown>>();
  return {
    keep:
      (channel: string, work: Work): Work =>
      async (...args) => {
        const key = lost.size > 0 ? keyOf(channel, args) : "";
        const known = lost.get(key);
        lost.delete(key);
        const question: Question = { channel, args, answer: known ?? Promise.resolve(work(...args)) };
        open.add(question);
        return question.answer.finally(() => open.delete(question));
      },
    pageLeft() {
      for (const { channel, args, answer } of open) {
        const key = keyOf(channel, args);
        lost.set(key, answer);
        answer.catch(() => lost.delete(key));
      }
      open.clear();
    },
  };
}

/** Questions hold pictures of many megabytes. */
const keyOf = (channel: string, args: readonly unknown[]): string =>
  createHash("sha256")
    .update(JSON.stringify([channel, args]))
    .digest("base64");
