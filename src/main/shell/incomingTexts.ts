import type { PiecesFollow } from "../../shared/channels/textPieces";

/** Texts that come from the page piece by piece while the work that wants them reads on. */
export function incomingTexts() {
  const writers = new Map<string, WritableStreamDefaultWriter<string>>();
  const end = (id: string, error?: Error): Promise<void> | undefined => {
    const writer = writers.get(id);
    writers.delete(id);
    return error ? writer?.abort(error) : writer?.close();
  };
  return {
    /** Resolves when the piece has been read; rejects when nobody reads on. */
    async take(id: string, piece?: string | null, error?: string): Promise<void> {
      if (typeof piece !== "string") return end(id, error === undefined ? undefined : new Error(error));
      const writer = writers.get(id);
      if (!writer) throw new Error("nobody reads on");
      await writer.write(piece);
    },
    /** Runs work whose arguments may hold such texts, as things to read in their place. */
    async readIn<T>(args: readonly unknown[], work: (args: readonly unknown[]) => T): Promise<Awaited<T>> {
      const ids: string[] = [];
      const given = args.map((arg) => {
        if (!isFollowed(arg)) return arg;
        const { readable, writable } = new TransformStream<string, string>();
        writers.set(arg.piecesOf, writable.getWriter());
        ids.push(arg.piecesOf);
        return readable;
      });
      try {
        return await work(given);
      } finally {
        for (const id of ids) end(id, new Error("nobody reads on"));
      }
    },
    /** The page has gone, and with it the rest of its texts. */
    cut() {
      for (const id of [...writers.keys()]) end(id, new Error("Η σελίδα έκλεισε πριν τελειώσει η αποθήκευση."));
    },
  };
}

const isFollowed = (arg: unknown): arg is PiecesFollow =>
  typeof arg === "object" && arg !== null && typeof (arg as Partial<PiecesFollow>).piecesOf === "string";
