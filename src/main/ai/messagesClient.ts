import { setTimeout as pause } from "node:timers/promises";
import { isRecord } from "../../shared/isRecord";
import { recordIn } from "../account/backendClient";
import { ConnectionError } from "../errors/connectionError";
import type { MessagesAnswer, MessagesRequest } from "./messages";
import { exchange, type Received, type Sent } from "./transport";
import { withinLimits } from "./withinLimits";

const TIMEOUT_MS = 180_000;
const MAX_RETRIES = 2;
const FIRST_WAIT_MS = 500;
/** Whoever is told to wait longer had better hear of it. */
const LONGEST_WAIT_MS = 60_000;

export interface CallOptions {
  timeout?: number;
  maxRetries?: number;
}

export interface MessagesClient {
  messages: { create(body: MessagesRequest, options?: CallOptions): Promise<MessagesAnswer> };
  models: { list(page: { limit: number }): Promise<{ data: { id: string }[] }> };
}

/** The service refused: `error` is its parsed body. */
export class MessagesApiError extends Error {
  constructor(
    readonly status: number,
    readonly error: unknown,
    message: string,
  ) {
    super(message);
  }
}

export function createMessagesClient({ baseURL, authToken }: { baseURL: string; authToken: string }): MessagesClient {
  const headers = { Authorization: `Bearer ${authToken}`, "anthropic-version": "2023-06-01" };
  const call = async (path: string, sent: Partial<Sent>, { timeout = TIMEOUT_MS, maxRetries = MAX_RETRIES } = {}) => {
    const request = { ...sent, headers: { ...headers, ...sent.headers }, timeout };
    const reply = await withRepeats(maxRetries, () => exchange(baseURL + path, request));
    if (!reply.ok) throw refusal(reply);
    return recordIn({ text: reply.bytes.toString() });
  };
  return {
    messages: {
      async create(request, options) {
        // Made once: it serves the repeats too.
        const body = Buffer.from(JSON.stringify(await withinLimits(request)));
        const sent: Partial<Sent> = { method: "POST", headers: { "Content-Type": "application/json" }, body };
        const answer = await call("/v1/messages", sent, options);
        return { ...answer, content: Array.isArray(answer.content) ? answer.content.filter(isRecord) : [] } as never;
      },
    },
    models: {
      async list({ limit }) {
        const { data } = await call(`/v1/models?limit=${limit}`, {});
        return { data: Array.isArray(data) ? data.filter((model) => typeof model?.id === "string") : [] };
      },
    },
  };
}

/**
 * Sends again what can't have reached the model. Once a request is out whole, the model works on it and it is charged,
 * also when its answer is lost.
 */
async function withRepeats(maxRetries: number, send: () => Promise<Received>): Promise<Received> {
  for (let left = maxRetries, wait = FIRST_WAIT_MS; ; left--, wait *= 2) {
    const outcome = await send().catch((error: unknown) => {
      if (left > 0 && error instanceof ConnectionError && error.mayRepeat) return null;
      throw error;
    });
    const ms = (outcome && askedWait(outcome)) ?? wait;
    if (outcome && (left === 0 || !isPassing(outcome.status) || ms > LONGEST_WAIT_MS)) return outcome;
    await pause(ms);
  }
}

/** From somebody between us and the service, who lost its answer or waited no longer: the model worked all the same. */
const ANSWER_LOST = [502, 504, 524];

const isPassing = (status: number) =>
  [408, 409, 429].includes(status) || (status >= 500 && !ANSWER_LOST.includes(status));

/** Milliseconds; the header has seconds or a date. */
function askedWait({ headers }: Received): number | null {
  const asked = headers["retry-after"];
  if (!asked) return null;
  const ms = Number.isNaN(Number(asked)) ? Date.parse(asked) - Date.now() : Number(asked) * 1000;
  return Number.isNaN(ms) ? null : Math.max(0, ms);
}

function refusal({ status, reason, bytes }: Received): MessagesApiError {
  let body: unknown = null;
  try {
    body = JSON.parse(bytes.toString());
  } catch {}
  const error = isRecord(body) ? body.error : null;
  const words = isRecord(error) ? error.message : error;
  return new MessagesApiError(status, body, typeof words === "string" ? words : reason);
}
