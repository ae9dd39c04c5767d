/*
 * Checks the sentence that describeError gives for failed replies, lost connections, plain errors
 * and bare text. The table runs with an account route; the last test shows what changes without
 * one.
 */
import { expect, it } from "vitest";
import { ConnectionError } from "./connectionError";
import { describeError } from "./describeError";

/**
 * The status key is there even when its value is undefined, so the error still counts as a
 * service's reply and shows "?" for the number.
 */
const failure = (status: number | undefined, message: string, error?: unknown) =>
  Object.assign(new Error(message), { status, error });
const need = { code: "insufficient_credits", need: 1200, balance: 300 };

// Each row checks a part of the sentence. The record of needed credits may come in the body or as
// JSON quoted in the message; "402 {" has no closing brace, so nothing is parsed and the sentence
// has no numbers.
it.each([
  [failure(401, "x"), "Η σύνδεση με το Trelvix έληξε — συνδέσου ξανά από τις Ρυθμίσεις."],
  [failure(402, "x", { error: need }), "χρειάζεται έως 1.200 cr., υπόλοιπο 300 cr."],
  [failure(402, `402 ${JSON.stringify({ error: need })} end`), "χρειάζεται έως 1.200 cr., υπόλοιπο 300 cr."],
  [failure(402, "402 {"), "Ανεπαρκή credits — αγόρασε πακέτο"],
  [failure(429, "x"), "Προσωρινό όριο ρυθμού (429). Δοκίμασε ξανά σε λίγο."],
  [failure(404, "No such Model"), "Το μοντέλο δεν βρέθηκε: No such Model"],
  [failure(404, "gone"), "Σφάλμα AI (404): gone"],
  [failure(undefined, "Connection error."), "Σφάλμα AI (?): Connection error."],
  [failure(503, "x", { error: { message: "Overloaded" } }), "Προσωρινό σφάλμα διακομιστή (503)"],
  [failure(529, 'x {"message":"busy"}'), "Προσωρινό σφάλμα διακομιστή (529)"],
  [failure(500, 'x {"error":{"message":"βάση"}}'), "Σφάλμα διακομιστή (500): βάση. Δοκίμασε ξανά"],
  [failure(501, "x", { message: "missing OPENAI_API_KEY" }), "(501): missing OPENAI_API_KEY. Δεν χρεώθηκαν credits."],
  [new TypeError("fetch failed"), "Δεν υπάρχει σύνδεση με τον server του Trelvix. Έλεγξε το δίκτυο/proxy."],
  [new ConnectionError("ECONNREFUSED host", true), "Έλεγξε το δίκτυο/proxy."],
  [new ConnectionError("ETIMEDOUT host", false), "Η ερώτηση είχε ήδη σταλεί"],
  [new Error("Κάτι δικό μας."), "Κάτι δικό μας."],
  ["a text", "a text"],
])("%o", (error, sentence) => expect(describeError(error, true)).toContain(sentence));

it("speaks of the AI service while there is no account route", () => {
  expect(describeError(failure(401, "x"), false)).toContain("έληξε (401)");
  // Without an account route a 402 isn't about credits and falls through to the general sentence.
  expect(describeError(failure(402, "x"), false)).toBe("Σφάλμα AI (402): x");
});
