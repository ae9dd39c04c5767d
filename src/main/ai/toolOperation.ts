import type { Effort } from "../../shared/ai/effort";
import type { Fields } from "./clean";
import type { Gateway } from "./gateway";
import { type Block, isCutOff, type Tool, toolInput } from "./messages";

/** A question to the assistant whose answer is a call of its one tool. */
export interface ToolOperation<Request, Answer> {
  tool: Tool | ((request: Request) => Tool);
  system: string | ((request: Request) => string);
  /** Throws the user's sentence when the request lacks what is to be looked at. */
  content(request: Request): Block[];
  /** The model of the settings that answers when the request names none. */
  model: "model" | "interpretModel";
  maxTokens: number;
  effort?: Effort;
  /** The call's fields come as the model wrote them. */
  clean(input: Fields, request: Request, model: string): Answer;
  /** The user's sentence when no call came, and when the answer reached its limit before it. */
  noCall: string;
  cutOff?: string;
  /** A call isn't enough: nothing may have been cut off behind it either. */
  wantsWholeAnswer?: boolean;
}

export async function runToolOperation<Request extends { model?: string }, Answer>(
  gateway: Gateway,
  operation: ToolOperation<Request, Answer>,
  request: Request,
): Promise<Answer> {
  const client = gateway.client();
  const model = request.model || gateway.getModels()[operation.model];
  const tool = typeof operation.tool === "function" ? operation.tool(request) : operation.tool;
  const answer = await gateway.createWithTool(
    client,
    {
      model,
      max_tokens: operation.maxTokens,
      system: typeof operation.system === "function" ? operation.system(request) : operation.system,
      tools: [tool],
      messages: [{ role: "user", content: operation.content(request) }],
    },
    tool.name,
    { effort: operation.effort },
  );
  const input = toolInput(answer, tool.name);
  if (input && !(operation.wantsWholeAnswer && isCutOff(answer))) return operation.clean(input, request, model);
  throw new Error((isCutOff(answer) && operation.cutOff) || operation.noCall);
}
