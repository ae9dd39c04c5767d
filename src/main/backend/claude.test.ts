/*
 * Checks which requests makeClaude takes and how it refuses the others. Each case changes a good
 * request in one respect, and `ask` reduces the outcome to "taken" or the status with its body,
 * which is matched against a pattern.
 */
import { expect, it } from "vitest";
import { PIXEL } from "../ai/fixtures/requests";
import { imageBlock, textBlock } from "../ai/messages";
import { makeClaude } from "./claude";
import type { Asked } from "./routes";

const tool = { name: "submit_plan_check", input_schema: { type: "object" } };
const good = {
  model: "claude-sonnet-5-5",
  max_tokens: 10,
  tools: [tool],
  messages: [{ role: "user", content: "Δες" }],
};
const headers = { "anthropic-version": "2023-06-01" };
const user = (...content: object[]) => ({ ...good, messages: [{ role: "user", content }] });
/**
 * The answer stands between two user turns, because a conversation has to begin and end with the
 * user.
 */
const answered = (...content: object[]) => ({
  ...good,
  messages: [...good.messages, { role: "assistant", content }, ...good.messages],
});

/**
 * An answer with `make` is an accepted request. It is never called here, so no content is built.
 * `bytes` and `body` are separate, which lets a test send 33 MB beside a good body.
 */
const ask = (body: Record<string, unknown>, more: Partial<Asked> = {}) => {
  const bytes = Buffer.from(JSON.stringify(body));
  const asked = { method: "POST", path: "", query: new URLSearchParams(), headers, bytes, body, ...more };
  const answer = makeClaude([])(asked);
  return "make" in answer ? "taken" : `${answer.status} ${JSON.stringify(answer.body)}`;
};

// The 5.3 million characters are no image, but exceed 5,242,880, and the size is checked before
// the type.
it.each([
  ["taken", good],
  ["taken", answered(textBlock("Το είδα."))],
  ["400.*Thinking may not be enabled", { ...good, tool_choice: { type: "tool", name: tool.name } }],
  ["taken", { ...good, model: "claude-haiku-5-5", tool_choice: { type: "tool", name: tool.name } }],
  ["404.*model: gpt", { ...good, model: "gpt" }],
  ["400.*end with a user message", { ...good, messages: [...good.messages, { role: "assistant", content: "Ναι" }] }],
  ["400.*non-empty content", answered()],
  ["400.*cannot be `thinking`", answered(textBlock("Το είδα."), { type: "thinking", thinking: "Hm." })],
  ["400.*blocks must be non-empty", user(textBlock(""))],
  ["400.*media type", user(imageBlock(PIXEL, "image/jpeg"))],
  ["400.*5 MB", user(imageBlock("A".repeat(5_300_000)))],
  ["400.*JSON schema is invalid", { ...good, tools: [{ ...tool, input_schema: { type: "thing" } }] }],
])("answers %s", (expected, body) => expect(ask(body)).toMatch(new RegExp(expected)));

it("takes no request without its version, with a key, or above its limit", () => {
  expect(ask(good, { headers: {} })).toMatch(/400.*anthropic-version/);
  expect(ask(good, { headers: { ...headers, "x-api-key": "sk" } })).toMatch(/401/);
  expect(ask(good, { bytes: Buffer.alloc(33 * 1024 * 1024) })).toMatch(/413.*request_too_large/);
});
