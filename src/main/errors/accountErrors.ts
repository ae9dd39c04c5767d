/*
 * Chooses a Greek sentence by HTTP status and adds what the reply's body says, if it says
 * something. The body is first reduced to a detail: a record for missing credits, otherwise words,
 * or "" when there are none.
 */
import { isRecord } from "../../shared/isRecord";
import { greekNumber } from "../../shared/text/greekNumber";

/** The Greek sentence for a failed reply of the backend; `text` is its body. */
export function describeAccountError(status: number, text: string): string {
  const detail = detailOf(text);
  // A record has no place inside a sentence; just status 402 can use one.
  const words = typeof detail === "string" ? detail : "";
  if (status === 401) {
    return words ? `Αποτυχία σύνδεσης: ${words}` : "Η σύνδεση με το Trelvix έληξε — συνδέσου ξανά από τις Ρυθμίσεις.";
  }
  if (status === 402) return insufficientCreditsMessage(detail);
  if (status === 429) return "Πολλά αιτήματα — περίμενε λίγο και ξαναδοκίμασε.";
  return `Σφάλμα Trelvix ${status}${words && `: ${words}`}`;
}

/** `detail` is the backend's record of what a call needs, or its words. */
export function insufficientCreditsMessage(detail: unknown): string {
  if (isRecord(detail) && typeof detail.need === "number") {
    // An absent balance is shown as 0.
    const balance = typeof detail.balance === "number" ? detail.balance : 0;
    return `Ανεπαρκή credits: η κλήση χρειάζεται έως ${greekNumber(detail.need)} cr., υπόλοιπο ${greekNumber(balance)} cr. Αγόρασε πακέτο credits στο Trelvix (Ρυθμίσεις → Credits).`;
  }
  const words = typeof detail === "string" && detail ? ` (${detail})` : "";
  return `Ανεπαρκή credits${words} — αγόρασε πακέτο credits στο Trelvix (Ρυθμίσεις → Credits).`;
}

function detailOf(text: string): unknown {
  let body: unknown = null;
  try {
    body = JSON.parse(text);
  } catch {}
  if (!isRecord(body)) return "";
  const { error, message } = body;
  // Returned whole, since its need and balance are wanted for the sentence.
  if (isRecord(error) && error.code === "insufficient_credits") return error;
  // The first string wins, even an empty one: {"error":{"message":"a"},"message":"b"} gives "a".
  return [error, isRecord(error) ? error.message : null, message].find((words) => typeof words === "string") ?? "";
}
