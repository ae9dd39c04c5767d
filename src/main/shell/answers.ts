type Work = (...args: unknown[]) => unknown;

export interface Answers {
  answer(channel: string, work: Work): void;
  /** Never rejects: a failure is told by its bare message, which both shells pass on unchanged. */
  reply(channel: string, args: readonly unknown[]): Promise<readonly [ok: boolean, value: unknown]>;
}

export function makeAnswers(): Answers {
  const works = new Map<string, Work>();
  return {
    answer: (channel, work) => void works.set(channel, work),
    async reply(channel, args) {
      try {
        const work = works.get(channel);
        if (!work) throw new Error("Αυτή η λειτουργία δεν είναι ακόμη διαθέσιμη.");
        return [true, await work(...args)];
      } catch (error) {
        return [false, error instanceof Error ? error.message : String(error)];
      }
    },
  };
}
