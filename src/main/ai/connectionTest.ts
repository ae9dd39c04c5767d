/*
 * Tries out the account with one tiny message and turns success or failure alike into a result
 * with text to show.
 */
import type { TestResult } from "../../shared/channels/records";
import { describeError } from "../errors/describeError";
import type { Gateway } from "./gateway";
import { textOf } from "./messages";

/** A call of a few tokens, and the models that the account may use. Never rejects. */
export async function testConnection(gateway: Gateway, hasAccountRoute: () => boolean): Promise<TestResult> {
  // Getting the client stands inside the try as well, so its failure is also described in the
  // result.
  try {
    const client = gateway.client();
    const { model } = gateway.getModels();
    const answer = await client.messages.create({
      model,
      max_tokens: 20,
      messages: [{ role: "user", content: "Απάντησε μόνο με τη λέξη: ΟΚ" }],
    });
    gateway.noteUsage(model, answer);
    // The list is an extra: when it fails, the test still succeeds, without models.
    const listed = await client.models.list({ limit: 50 }).catch(() => null);
    const message = `Σύνδεση ΟΚ (${model}) — ${textOf(answer).slice(0, 20)}`;
    return { ok: true, message, ...(listed && { models: listed.data.map(({ id }) => id) }) };
  } catch (error) {
    return { ok: false, message: describeError(error, hasAccountRoute()) };
  }
}
