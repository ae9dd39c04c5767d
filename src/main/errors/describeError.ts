import { isRecord } from "../../shared/isRecord";
import { messageOf } from "../../shared/text/messageOf";
import { insufficientCreditsMessage } from "./accountErrors";
import { ConnectionError } from "./connectionError";

const NO_CONNECTION_MESSAGE = "Δεν υπάρχει σύνδεση με τον server του Trelvix. Έλεγξε το δίκτυο/proxy.";
/** After a request that had gone out whole: the model has worked on it all the same. */
const LOST_ANSWER_MESSAGE = `${NO_CONNECTION_MESSAGE} Η ερώτηση είχε ήδη σταλεί: αν χρεώθηκε, φαίνεται στο υπόλοιπο.`;

const NOT_SET_UP = /δεν έχει ενεργοποιηθεί|δεν έχουν ενεργοποιηθεί|not configured|missing.*API_KEY/i;
const NO_NETWORK = /ENOTFOUND|ECONNREFUSED|fetch failed|network|ETIMEDOUT/i;

/** The same work, failing with one Greek sentence for whatever the backend, an AI service or the network did. */
export const wrap =
  <Args extends unknown[], Result>(work: (...args: Args) => Promise<Result>, hasAccountRoute: () => boolean) =>
  async (...args: Args): Promise<Result> => {
    try {
      return await work(...args);
    } catch (error) {
      throw new Error(describeError(error, hasAccountRoute()));
    }
  };

/**
 * Failures of a service carry its HTTP `status` (none when it never answered) and, in `error`, the parsed body.
 * A message in Greek already passes as it is.
 */
export function describeError(error: unknown, hasAccountRoute: boolean): string {
  const message = messageOf(error);
  if (error instanceof Object && "status" in error) {
    const body = "error" in error ? error.error : null;
    return describeReply(Number(error.status) || null, message, body, hasAccountRoute);
  }
  if (error instanceof ConnectionError) return connectionSentence(error);
  return NO_NETWORK.test(message) ? NO_CONNECTION_MESSAGE : message;
}

const connectionSentence = ({ mayRepeat }: ConnectionError): string =>
  mayRepeat ? NO_CONNECTION_MESSAGE : LOST_ANSWER_MESSAGE;

function describeReply(status: number | null, message: string, body: unknown, hasAccountRoute: boolean): string {
  if (status === 401) {
    const code = hasAccountRoute ? "" : " (401)";
    return `Η σύνδεση με το Trelvix έληξε${code} — συνδέσου ξανά από τις Ρυθμίσεις.`;
  }
  if (status === 402 && hasAccountRoute) return insufficientCreditsMessage(creditsDetail(body, message));
  if (status === 429) return "Προσωρινό όριο ρυθμού (429). Δοκίμασε ξανά σε λίγο.";
  if (status === 404 && /model/i.test(message)) return `Το μοντέλο δεν βρέθηκε: ${message}`;
  if (status !== null && status >= 500) {
    const quoted = jsonIn(message);
    return describeServerError(status, wordsOf(body) || wordsOf(member(quoted, "error")) || wordsOf(quoted));
  }
  return `Σφάλμα AI (${status ?? "?"}): ${message}`;
}

function describeServerError(status: number, said: string): string {
  if (NOT_SET_UP.test(said)) {
    return `Ο server του Trelvix δεν μπορεί να εκτελέσει αυτή την κλήση (${status}): ${said}. Δεν χρεώθηκαν credits. Δεν είναι προσωρινό: χρειάζεται ρύθμιση στον server.`;
  }
  if (said && status !== 529 && !/overloaded/i.test(said)) {
    return `Σφάλμα διακομιστή (${status}): ${said}. Δοκίμασε ξανά· αν επιμένει, δεν είναι προσωρινό.`;
  }
  return `Προσωρινό σφάλμα διακομιστή (${status}). Δοκίμασε ξανά.`;
}

/** The backend's record of what the call needs: in the body, or in a body that the message quotes. */
function creditsDetail(body: unknown, message: string): unknown {
  const quoted = jsonIn(message);
  const details = [body, member(body, "error"), member(quoted, "error"), quoted];
  return details.find((detail) => member(detail, "code") === "insufficient_credits") ?? "";
}

const wordsOf = (body: unknown): string => {
  const words = [member(body, "message"), member(member(body, "error"), "message")];
  return words.find((text): text is string => typeof text === "string" && text !== "") ?? "";
};

/** From the first "{" to the last "}". */
function jsonIn(message: string): unknown {
  try {
    return JSON.parse(message.slice(message.indexOf("{"), message.lastIndexOf("}") + 1));
  } catch {
    return null;
  }
}

const member = (record: unknown, key: string): unknown =>
  isRecord(record) && Object.hasOwn(record, key) ? record[key] : undefined;

/** For work that isn't wrapped, since it fails with sentences of its own. */
export const withConnectionSentence = <Result>(work: Promise<Result>): Promise<Result> =>
  work.catch((error: unknown) => {
    throw error instanceof ConnectionError ? new Error(connectionSentence(error)) : error;
  });
