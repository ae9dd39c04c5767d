import { isRecord } from "../../shared/isRecord";
import { describeAccountError } from "../errors/accountErrors";
import { gather } from "../shell/gather";
import type { Session } from "./session";

/** Without it a dead network would hold up the start and the acceptance of the terms. */
const TIMEOUT_MS = 15_000;

/** Its longest record, the account's charges, has some thousands. */
const MOST_BYTES = 10_000_000;

export interface Reply {
  ok: boolean;
  status: number;
  text: string;
}

export interface BackendClient {
  get(path: string): Promise<Reply>;
  /** Rejects with the user's sentence when the backend refuses. */
  post(path: string, body: unknown): Promise<Reply>;
}

export function makeBackendClient(session: Session, version: string): BackendClient {
  const headers = (): Record<string, string> => {
    const token = session.accountToken();
    return { "X-Tirva-Version": version, ...(token && { Authorization: `Bearer ${token}` }) };
  };
  return {
    get: (path) => send(session.apiBase() + path, { headers: headers() }),
    async post(path, body) {
      const reply = await send(session.apiBase() + path, {
        method: "POST",
        headers: { ...headers(), "Content-Type": "application/json" },
        body: JSON.stringify(body),
      });
      if (!reply.ok) throw new Error(describeAccountError(reply.status, reply.text));
      return reply;
    },
  };
}

async function send(address: string, request: RequestInit): Promise<Reply> {
  try {
    const reply = await fetch(address, { ...request, signal: AbortSignal.timeout(TIMEOUT_MS) });
    const bytes = await gather(reply.body, MOST_BYTES);
    return { ok: reply.ok, status: reply.status, text: new TextDecoder().decode(bytes ?? undefined) };
  } catch (error) {
    if ((error as Error).name !== "TimeoutError") throw error;
    throw new Error(`ETIMEDOUT ${new URL(address).host}`);
  }
}

/** The server has done its work: whoever asks again pays again. */
const HALF_ANSWER =
  "Η απάντηση του server του Trelvix κόπηκε στη μέση και δεν χρησιμοποιήθηκε. Αν χρεώθηκε, φαίνεται στο υπόλοιπο.";

/** A network that answers in the server's place, such as a hotel's login page, sends no record. */
export function recordIn({ text }: Pick<Reply, "text">): Record<string, unknown> {
  try {
    const record: unknown = JSON.parse(text);
    if (isRecord(record)) return record;
  } catch {
    if (text.startsWith("{")) throw new Error(HALF_ANSWER);
  }
  throw new Error("Η απάντηση δεν ήρθε από τον server του Trelvix");
}
