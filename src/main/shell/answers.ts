import { randomUUID } from "node:crypto";
import type { StoredAnswer } from "../../shared/channels/storedAnswer";
import { PIECES } from "../../shared/channels/textPieces";
import { pack } from "../../shared/channels/wire";
import { messageOf } from "../../shared/text/messageOf";
import { incomingTexts } from "./incomingTexts";
import { lostAnswers } from "./lostAnswers";

type Work = (...args: unknown[]) => unknown;

export interface Answers {
  /** `isPaid`: an answer that its page didn't live to see is kept for the same question. */
  answer(channel: string, work: Work, isPaid?: boolean): void;
  /**
   * The answer as it goes over the wire: what the shell puts first, whether the work succeeded, and its result or the
   * bare message of its failure. Never rejects.
   */
  reply(channel: unknown, args: readonly unknown[], ...first: unknown[]): Promise<string[]>;
  /** What a reply has left for the page to fetch, once. */
  stored(id: string): Blob | null;
  /** What it was still sending has no end, and nobody fetches what is left. */
  pageLeft(): void;
}

export function makeAnswers(): Answers {
  const texts = incomingTexts();
  const blobs = new Map<string, Blob>();
  const store = (blob: Blob): StoredAnswer => {
    const answerAt = randomUUID();
    blobs.set(answerAt, blob);
    return { answerAt };
  };
  /** A record may hold one, too. */
  const withoutBlobs = (result: unknown): unknown => {
    if (result instanceof Blob) return store(result);
    if (typeof result !== "object" || result === null || Array.isArray(result)) return result;
    const fields = Object.entries(result);
    if (!fields.some(([, value]) => value instanceof Blob)) return result;
    return Object.fromEntries(fields.map(([key, value]) => [key, value instanceof Blob ? store(value) : value]));
  };
  const works = new Map<unknown, Work>([[PIECES, texts.take as Work]]);
  const paid = lostAnswers();
  return {
    answer: (channel, work, isPaid) => void works.set(channel, isPaid ? paid.keep(channel, work) : work),
    async reply(channel, args, ...first) {
      try {
        const work = works.get(channel);
        if (!work) throw new Error("Αυτή η λειτουργία δεν είναι ακόμη διαθέσιμη.");
        const result = await texts.readIn(args, (given) => work(...given));
        return pack([...first, true, withoutBlobs(result)]);
      } catch (error) {
        return pack([...first, false, failureText(error)]);
      }
    },
    stored(id) {
      const blob = blobs.get(id) ?? null;
      blobs.delete(id);
      return blob;
    },
    pageLeft() {
      texts.cut();
      blobs.clear();
      paid.pageLeft();
    },
  };
}

/** An answer is one text: the engine's words for one that it can't hold tell nobody what to do. */
function failureText(error: unknown): string {
  const message = messageOf(error);
  return message === "Invalid string length" ? "Το αρχείο είναι πολύ μεγάλο για να διαβαστεί." : message;
}
