import type { Effort } from "../../shared/ai/effort";
import { isRecord } from "../../shared/isRecord";

/** A piece of a turn. Those of an answer may be of kinds that are unknown here, and go back as they came. */
export type Block = TextBlock | MediaBlock | AnswerBlock;

export interface TextBlock {
  type: "text";
  text: string;
}

export interface MediaBlock {
  type: "image" | "document";
  source: { type: "base64"; media_type: string; data: string };
  title?: string;
}

export interface AnswerBlock {
  type: string;
  [more: string]: unknown;
}

export interface Turn {
  role: "user" | "assistant";
  content: string | Block[];
}

export interface Tool {
  name: string;
  description: string;
  /** A JSON schema. */
  input_schema: Readonly<Record<string, unknown>>;
}

export interface MessagesRequest {
  model: string;
  max_tokens: number;
  system?: string;
  messages: Turn[];
  tools?: readonly Tool[];
  tool_choice?: { type: "auto" } | { type: "tool"; name: string };
  output_config?: { effort: Effort };
}

export interface MessagesAnswer {
  content: AnswerBlock[];
  stop_reason?: string;
  usage?: { input_tokens?: number; output_tokens?: number };
  /** What the backend charged for it. */
  tirva_billing?: unknown;
}

export const textBlock = (text: string): TextBlock => ({ type: "text", text });

export const imageBlock = (base64: string, mediaType = "image/png"): MediaBlock => ({
  type: "image",
  source: { type: "base64", media_type: mediaType, data: base64 },
});

export const pdfBlock = (name: string, base64: string): MediaBlock => ({
  type: "document",
  source: { type: "base64", media_type: "application/pdf", data: base64 },
  title: name,
});

export const textOf = ({ content }: MessagesAnswer): string =>
  content
    .filter((block) => block.type === "text" && typeof block.text === "string")
    .map(({ text }) => text)
    .join("\n")
    .trim();

export const isCutOff = ({ stop_reason }: MessagesAnswer): boolean => stop_reason === "max_tokens";

/** The calls that the model wrote to their end: one that the limit cut off lacks what wasn't written yet. */
export function toolCalls(answer: MessagesAnswer): { name: string; input: Record<string, unknown> }[] {
  const whole = isCutOff(answer) ? answer.content.slice(0, -1) : answer.content;
  return whole
    .filter(({ type }) => type === "tool_use")
    .map(({ name, input }) => ({ name: String(name), input: isRecord(input) ? input : {} }));
}

/** What the first whole call of a tool was given; null without one. */
export const toolInput = (answer: MessagesAnswer, name: string): Record<string, unknown> | null =>
  toolCalls(answer).find((call) => call.name === name)?.input ?? null;
