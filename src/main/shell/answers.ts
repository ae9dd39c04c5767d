import { PIECES } from "../../shared/channels/textPieces";
import { pack } from "../../shared/channels/wire";
import { incomingTexts } from "./incomingTexts";

type Work = (...args: unknown[]) => unknown;

export interface Answers {
  answer(channel: string, work: Work): void;
  /**
   * The answer as it goes over the wire: what the shell puts first, whether the work succeeded, and its result or the
   * bare message of its failure. Never rejects.
   */
  reply(channel: unknown, args: readonly unknown[], ...first: unknown[]): Promise<string[]>;
  /** What it was still sending has no end. */
  pageLeft(): void;
}

export function makeAnswers(): Answers {
  const texts = incomingTexts();
  const works = new Map<unknown, Work>([[PIECES, texts.take as Work]]);
  return {
    answer: (channel, work) => void works.set(channel, work),
    async reply(channel, args, ...first) {
      try {
        const work = works.get(channel);
        if (!work) throw new Error("Αυτή η λειτουργία δεν είναι ακόμη διαθέσιμη.");
        return pack([...first, true, await texts.readIn(args, (given) => work(...given))]);
      } catch (error) {
        return pack([...first, false, error instanceof Error ? error.message : String(error)]);
      }
    },
    pageLeft: texts.cut,
  };
}
