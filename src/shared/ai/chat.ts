import type { StageId } from "../project/stages";
import type { PromptReference } from "./images";

export interface ChatRequest {
  /** The user's turn comes first, and the roles take turns. */
  messages: { role: "user" | "assistant"; content: string }[];
  stage: StageId;
  /** The project in words. */
  context: string;
  /** PNG in base64; they belong to the last turn, as the references do. */
  images?: string[];
  references?: PromptReference[];
  model?: string;
}

export interface ChatResult {
  text: string;
  /** In the order in which they are to be applied. */
  toolCalls: { name: string; input: Record<string, unknown> }[];
  model: string;
  /** Tokens. */
  usage?: { input: number; output: number };
}
