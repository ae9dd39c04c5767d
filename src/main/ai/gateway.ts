import { EFFORT_ORDER, type Effort } from "../../shared/ai/effort";
import type { UsageTotals } from "../../shared/channels/records";
import type { Account } from "../account/account";
import type { Settings } from "../settings/settings";
import { numberIn } from "./clean";
import {
  type Block,
  isCutOff,
  type MessagesAnswer,
  type MessagesRequest,
  textBlock,
  textOf,
  toolInput,
} from "./messages";
import { type CallOptions, createMessagesClient, MessagesApiError, type MessagesClient } from "./messagesClient";

/** Models that refuse to be forced to a tool, since they think before they answer. */
const NO_FORCED_TOOL = /claude-(opus-5-5|sonnet-5-5|fable-|mythos-)/;

export const REFUSED =
  "Το Claude δεν απάντησε σε αυτό το αίτημα (φίλτρο ασφαλείας του μοντέλου). Δοκίμασε ξανά ή άλλαξε μοντέλο στις Ρυθμίσεις.";

/** Through which every question to the assistant goes. */
export interface Gateway {
  /** Throws the user's sentence before the terms are accepted and while logged out. */
  client(): MessagesClient;
  getModels: Settings["getModels"];
  /**
   * Sends a request that must end in a call of the tool. The answer may still lack it: the caller has its own sentence
   * for that.
   */
  createWithTool(
    client: MessagesClient,
    request: MessagesRequest,
    toolName: string,
    options?: { effort?: Effort },
  ): Promise<MessagesAnswer>;
  /** Every answer is to be noted, also one that is of no use: it was charged. */
  noteUsage(model: string, answer: MessagesAnswer): void;
  /** By model, in this run. */
  tokenUsage(): UsageTotals["byModel"];
  resetTokenUsage(): void;
}

export function openGateway(settings: Pick<Settings, "getModels">, account: Account): Gateway {
  // What a model refused once isn't tried again in this run.
  const noForcedTool = new Set<string>();
  const noEffort = new Set<string>();
  const usageByModel = new Map<string, { input: number; output: number; calls: number }>();

  const noteUsage = (model: string, { usage, tirva_billing }: MessagesAnswer) => {
    const { input, output, calls } = usageByModel.get(model) ?? { input: 0, output: 0, calls: 0 };
    usageByModel.set(model, {
      input: input + (numberIn(usage?.input_tokens) ?? 0),
      output: output + (numberIn(usage?.output_tokens) ?? 0),
      calls: calls + 1,
    });
    account.reportCharge(tirva_billing);
  };

  const attempt = async (
    client: MessagesClient,
    request: MessagesRequest,
    effort?: Effort,
  ): Promise<MessagesAnswer> => {
    const { model } = request;
    const asksEffort = effort !== undefined && !noEffort.has(model) && !request.output_config;
    const body = asksEffort ? { ...request, output_config: { effort } } : request;
    let answer: MessagesAnswer;
    try {
      answer = await client.messages.create(body, limitsOf(request));
    } catch (error) {
      if (!asksEffort || !isRefusalOf(error, EFFORT)) throw error;
      noEffort.add(model);
      return attempt(client, request);
    }
    noteUsage(model, answer);
    // The model thought until nothing was left for its answer.
    const hasCall = answer.content.some(({ type }) => type === "tool_use");
    if (asksEffort && effort !== "low" && isCutOff(answer) && !hasCall) {
      return attempt(client, request, EFFORT_ORDER[EFFORT_ORDER.indexOf(effort) - 1]);
    }
    if (answer.stop_reason === "refusal") throw new Error(REFUSED);
    return answer;
  };

  /** For models that can't be forced: they are told, and reminded once. */
  const askForTool = async (client: MessagesClient, request: MessagesRequest, toolName: string, effort?: Effort) => {
    const told: MessagesRequest = {
      ...request,
      system: `${request.system ?? ""}\n\nIMPORTANT: You MUST respond by calling the "${toolName}" tool exactly once. Do not answer in plain text.`,
      tool_choice: { type: "auto" },
    };
    const answer = await attempt(client, told, effort);
    if (toolInput(answer, toolName) || isCutOff(answer)) return answer;
    return attempt(client, reminded(told, answer, toolName), effort);
  };

  return {
    client: () => createMessagesClient(account.anthropicRoute()),
    getModels: settings.getModels,
    async createWithTool(client, request, toolName, { effort } = {}) {
      const { model } = request;
      if (!NO_FORCED_TOOL.test(model) && !noForcedTool.has(model)) {
        try {
          return await attempt(client, { ...request, tool_choice: { type: "tool", name: toolName } }, effort);
        } catch (error) {
          if (!isRefusalOf(error, FORCED_TOOL)) throw error;
          noForcedTool.add(model);
        }
      }
      return askForTool(client, request, toolName, effort);
    },
    noteUsage,
    tokenUsage: () => Object.fromEntries(usageByModel),
    resetTokenUsage: () => usageByModel.clear(),
  };
}

const EFFORT = /effort|output_config/i;
const FORCED_TOOL = /tool_choice|thinking|forced/i;

/** The service didn't understand this part of the request. */
const isRefusalOf = (error: unknown, part: RegExp): boolean =>
  error instanceof MessagesApiError && error.status === 400 && part.test(error.message);

export const refusesEffort = (error: unknown): boolean => isRefusalOf(error, EFFORT);

/** A long answer may take its time. */
const limitsOf = ({ max_tokens }: MessagesRequest): CallOptions => ({
  timeout: Math.min(600_000, Math.max(180_000, 60_000 + 30 * max_tokens)),
  maxRetries: 1,
});

function reminded(request: MessagesRequest, answer: MessagesAnswer, toolName: string): MessagesRequest {
  const reminder = textBlock(`Call the "${toolName}" tool now with your answer.`);
  if (canGoBack(answer)) {
    const turns = [
      { role: "assistant" as const, content: answer.content },
      { role: "user" as const, content: [reminder] },
    ];
    return { ...request, messages: [...request.messages, ...turns] };
  }
  const last = request.messages[request.messages.length - 1];
  const asked: Block[] = typeof last.content === "string" ? [textBlock(last.content)] : last.content;
  return { ...request, messages: [...request.messages.slice(0, -1), { ...last, content: [...asked, reminder] }] };
}

/** The service takes no turn of the assistant that is empty, ends in a thought or leaves a call without its result. */
const canGoBack = (answer: MessagesAnswer): boolean =>
  textOf(answer) !== "" &&
  !/thinking$/.test(answer.content[answer.content.length - 1].type) &&
  answer.content.every(({ type }) => type !== "tool_use");
