/*
 * Answers in the manner of Claude's Messages API without a model behind it. The handler checks a
 * request and returns either a refusal or an offer: the price at full length and a `make` that
 * builds the answer. `make` takes its tool calls from the queue, from the words of the question or
 * from TOOL_ANSWERS, and charges by the length of what came out. The queue belongs to the caller
 * and loses each answer that is used.
 */
import { randomUUID } from "node:crypto";
import { Ajv } from "ajv";
import { creditsFromUsd } from "../../shared/billing/credits";
import { claudeCostUsd, DEFAULT_BILLING_PRICING } from "../../shared/billing/pricing";
import { isRecord } from "../../shared/isRecord";
import { pngOrJpegSize } from "../imageFiles/imageSize";
import type { PaidService } from "./paid";
import { type Answer, type Asked, failed, ok } from "./routes";
import type { Queued } from "./toolAnswers";
import { callsIn, TOOL_ANSWERS } from "./toolAnswers";

const MB = 1024 * 1024;
const MAX_REQUEST = 32 * MB;
const MAX_IMAGE = 5 * MB;
const MANY_IMAGES = 20;
const MAX_SIDE_OF_MANY = 2000;
const MODELS = ["claude-opus-5-5", "claude-sonnet-5-5", "claude-haiku-5-5", "claude-sonnet-4-5"];
/** They think, and so can't be forced to a tool. */
const THINKS = /claude-(opus-5-5|sonnet-5-5|fable-|mythos-)/;
const CHARS_PER_TOKEN = 3;
const PIXELS_PER_TOKEN = 750;

interface Tool {
  name: string;
  input_schema: object;
}
type Block = Record<string, unknown> & { type: string };
interface Turn {
  role: string;
  content: string | Block[];
}

const invalid = (message: string) => failed(400, "invalid_request_error", message);

export const listModels = ({ query }: Asked): Answer =>
  ok({ data: MODELS.slice(0, Number(query.get("limit") ?? 20)).map((id) => ({ type: "model", id })), has_more: false });

/** As strict as the service itself: what it would refuse isn't answered here either. */
export function makeClaude(queued: Queued[]): PaidService {
  // One instance serves all requests of this handler. Its error text is that of the latest
  // validation, so it must be read before the next one runs.
  const ajv = new Ajv({ strict: false });
  return ({ bytes, headers, body }) => {
    // The first check that fails decides the answer, and the later ones rely on the earlier:
    // `body` can be taken apart only once it is known to exist.
    if (bytes.length > MAX_REQUEST) return failed(413, "request_too_large", "Request exceeds the maximum size");
    if (headers["x-api-key"]) return failed(401, "authentication_error", "x-api-key is not taken here");
    if (!headers["anthropic-version"]) return invalid("anthropic-version: header is required");
    if (!body) return invalid("The request body is not valid JSON");
    const { model, max_tokens } = body;
    if (typeof model !== "string" || typeof max_tokens !== "number")
      return invalid("model, max_tokens: Field required");
    // A known name may be followed by a suffix, hence the comparison of beginnings.
    if (!MODELS.some((known) => model.startsWith(known))) return failed(404, "not_found_error", `model: ${model}`);
    // Messages that are missing or no list become an empty one, which refusedTurns refuses in
    // words instead of throwing.
    const turns = (Array.isArray(body.messages) ? body.messages : []) as Turn[];
    const tools = (Array.isArray(body.tools) ? body.tools : []) as Tool[];
    const refusal = refusedTurns(turns) ?? refusedTools(tools, ajv) ?? refusedChoice(model, body.tool_choice);
    if (refusal) return invalid(refusal);

    const input_tokens = tokensOf(body, turns);
    const priceOf = (output_tokens: number) =>
      creditsFromUsd(claudeCostUsd(DEFAULT_BILLING_PRICING, model, { input_tokens, output_tokens }));
    // `need` assumes that all of max_tokens is used, so it is known before anything is made;
    // `charged` goes by the content's real length.
    return {
      need: priceOf(max_tokens),
      async make() {
        // The queue is touched only here, so a request that is refused or never made uses up no
        // answer.
        const content = contentFor(turns, tools, queued, ajv);
        const output_tokens = Math.ceil(JSON.stringify(content).length / CHARS_PER_TOKEN);
        const stop_reason = content.some(({ type }) => type === "tool_use") ? "tool_use" : "end_turn";
        const usage = { input_tokens, output_tokens };
        // The thinking block has to come first. It is added after the tokens were counted and so
        // costs nothing.
        const thought = THINKS.test(model) ? [{ type: "thinking", thinking: "", signature: randomUUID() }] : [];
        const answer = { id: `msg_${randomUUID()}`, type: "message", role: "assistant", model, usage };
        return {
          charged: priceOf(output_tokens),
          answer: ok({ ...answer, content: [...thought, ...content], stop_reason, stop_sequence: null }),
        };
      },
    };
  };
}

function refusedChoice(model: string, choice: unknown): string | null {
  const isForced = isRecord(choice) && choice.type !== "auto";
  return isForced && THINKS.test(model) ? "Thinking may not be enabled when tool_choice forces tool use." : null;
}

function refusedTurns(turns: readonly Turn[]): string | null {
  // An empty conversation ends here, which makes the index in the next line valid.
  if (turns[0]?.role !== "user") return "messages: first message must use the user role";
  if (turns[turns.length - 1].role !== "user") return "messages: the conversation must end with a user message";
  const blocks = turns.flatMap(({ content }) => (typeof content === "string" ? [] : content));
  for (const { role, content } of turns) {
    if (content.length === 0) return "messages: all messages must have non-empty content";
    // For a text content this is its last character, which isRecord keeps out of the check for
    // thinking.
    const last = content[content.length - 1];
    if (role === "assistant" && isRecord(last) && last.type === "thinking") {
      return "messages: the final block in an assistant message cannot be `thinking`.";
    }
  }
  if (blocks.some(({ type, text }) => type === "text" && !text))
    return "messages: text content blocks must be non-empty";
  // Images are counted over the whole conversation, not by message, and their number tightens the
  // limit for each.
  const images = blocks.filter(({ type }) => type === "image");
  return images.map((image) => refusedImage(image, images.length > MANY_IMAGES)).find((words) => words) ?? null;
}

function refusedImage({ source }: Block, isMany: boolean): string | null {
  const { media_type, data } = source as { media_type: string; data: string };
  // Measured in characters of base64: 5,242,880 of them hold only 3,932,160 bytes of image.
  if (data.length > MAX_IMAGE) return `image exceeds 5 MB maximum: ${data.length} bytes > ${MAX_IMAGE} bytes`;
  const bytes = Buffer.from(data, "base64");
  if (mediaTypeOf(bytes) !== media_type) return `image was specified using the ${media_type} media type but isn't one`;
  // An image whose size can't be read counts as 0 by 0 and passes the limit on its sides.
  const { width = 0, height = 0 } = pngOrJpegSize(bytes) ?? {};
  if (isMany && Math.max(width, height) > MAX_SIDE_OF_MANY) {
    return "image dimensions exceed max allowed size for many-image requests: 2000 pixels";
  }
  return null;
}

function mediaTypeOf(bytes: Buffer): string | null {
  // latin1 turns each byte into one character, so signatures compare byte by byte. WebP needs all
  // twelve: "RIFF", four bytes of length, "WEBP".
  const head = bytes.toString("latin1", 0, 12);
  if (head.startsWith("\x89PNG")) return "image/png";
  if (head.startsWith("\xff\xd8\xff")) return "image/jpeg";
  if (head.startsWith("RIFF") && head.endsWith("WEBP")) return "image/webp";
  return head.startsWith("GIF8") ? "image/gif" : null;
}

function refusedTools(tools: readonly Tool[], ajv: Ajv): string | null {
  // This tests the schema itself, not data against it; what isn't an object is refused before ajv
  // sees it.
  const wrong = tools.find(({ input_schema }) => !isRecord(input_schema) || !ajv.validateSchema(input_schema));
  return wrong ? `tools.${wrong.name}.input_schema: JSON schema is invalid: ${ajv.errorsText()}` : null;
}

/** Pictures by their pixels, everything else by its characters. */
function tokensOf(body: Record<string, unknown>, turns: readonly Turn[]): number {
  let pixels = 0;
  // The replacer adds up pixels as it goes and drops each base64 source, which would otherwise be
  // counted as text. The sum is complete only after this call.
  const text = JSON.stringify([body.system, body.tools, turns], (_key, value) => {
    if (!isRecord(value) || value.type !== "base64") return value;
    const head = Buffer.from(String(value.data).slice(0, 400_000), "base64");
    // A source without a readable picture size, such as a PDF, is counted as 1500 by 1000.
    const { width, height } = pngOrJpegSize(head) ?? { width: 1500, height: 1000 };
    pixels += Math.min(width, 2576) * Math.min(height, 2576);
    return undefined;
  });
  // 300 characters and one picture of 1500 by 1000 make 100 + 2000 = 2100 tokens.
  return Math.ceil(text.length / CHARS_PER_TOKEN + pixels / PIXELS_PER_TOKEN);
}

/**
 * A queued answer goes before everything else except a request without tools. With several tools
 * the last turn's words decide on the calls, and there may be none; with a single tool its entry
 * in TOOL_ANSWERS makes the input.
 */
function contentFor(turns: readonly Turn[], tools: readonly Tool[], queued: Queued[], ajv: Ajv): Block[] {
  const question = wordsOf(turns[turns.length - 1]);
  if (tools.length === 0) return [{ type: "text", text: "ΟΚ" }];
  const call = ({ tool, input, unchecked }: Queued): Block => {
    const schema = tools.find(({ name }) => name === tool)?.input_schema;
    if (!schema) throw new Error(`The request has no tool ${tool}`);
    // An answer that doesn't fit throws instead of refusing, since the request isn't to blame.
    // `unchecked` lets a wrong input through on purpose.
    if (!unchecked && !ajv.validate(schema, input)) {
      throw new Error(`The answer for ${tool} doesn't fit its schema: ${ajv.errorsText()}`);
    }
    return { type: "tool_use", id: `toolu_${randomUUID()}`, name: tool, input };
  };
  const waiting = queued.findIndex(({ tool }) => tools.some(({ name }) => name === tool));
  // Takes the first one for a tool that this request offers; the others keep their places for
  // later requests. It leaves the queue before it is validated.
  if (waiting >= 0) return queued.splice(waiting, 1).map(call);
  if (tools.length > 1) {
    const calls = callsIn(question).map(call);
    return [{ type: "text", text: calls.length > 0 ? "Έγινε." : "Σε ακούω." }, ...calls];
  }
  // A reminder comes behind the question itself.
  const [{ name }] = tools;
  const make = TOOL_ANSWERS[name];
  if (!make) throw new Error(`No answer is made for ${name}`);
  return [call({ tool: name, input: make(turns.map(wordsOf).join("\n")) })];
}

const wordsOf = ({ content }: Turn): string =>
  typeof content === "string" ? content : content.map(({ text }) => (typeof text === "string" ? text : "")).join("\n");
