import { PIECES, type PiecesFollow } from "../shared/channels/textPieces";
import { messageOf } from "../shared/text/messageOf";

type Request = (channel: string, args: readonly unknown[]) => Promise<unknown>;

/** Pieces that are on their way while the host still writes the ones before. */
const AHEAD = 4;

/** A request whose long texts follow it: further pieces are made as the host takes them. */
export function requestWithTexts(request: Request, channel: string, args: readonly unknown[]): Promise<unknown> {
  const texts = new Map<string, Iterable<string>>();
  const sent = args.map((arg) => {
    if (!isGenerator(arg)) return arg;
    const piecesOf = crypto.randomUUID();
    texts.set(piecesOf, arg);
    return { piecesOf } satisfies PiecesFollow;
  });
  const answer = request(channel, sent);
  // The answer tells whatever goes wrong with them.
  for (const [id, pieces] of texts) sendPieces(request, id, pieces).catch(() => {});
  return answer;
}

async function sendPieces(request: Request, id: string, pieces: Iterable<string>): Promise<void> {
  const sent: Promise<unknown>[] = [];
  const taken = async () => {
    await sent.shift();
    // Half a text is none. Before its first piece is taken, the user may still be asked where it shall lie.
    addEventListener("beforeunload", holdWindow);
  };
  try {
    for (const piece of pieces) {
      const next = request(PIECES, [id, piece]);
      // The first that fails ends it.
      next.catch(() => {});
      sent.push(next);
      if (sent.length === AHEAD) await taken();
    }
    while (sent.length > 0) await taken();
    await request(PIECES, [id]);
  } catch (error) {
    await request(PIECES, [id, null, messageOf(error)]);
  } finally {
    removeEventListener("beforeunload", holdWindow);
  }
}

const holdWindow = (event: Event) => event.preventDefault();

const isGenerator = (arg: unknown): arg is Iterable<string> =>
  typeof arg === "object" && arg !== null && Symbol.iterator in arg && !Array.isArray(arg);
