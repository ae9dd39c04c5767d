/*
 * Describes ways in which a paid service can fail, and decides which request meets which of them.
 * A fault may answer in place of the service, change its answer, or name how the answer travels.
 * The descriptions in FAULTS hold no state; what is switched on, and for how many requests, is
 * kept by the table from makeFaultTable, whose `next` uses up one turn of the fault that it
 * returns.
 */
import { isRecord } from "../../shared/isRecord";
import { type Answer, type Asked, failed, refuse } from "./routes";

/** How an answer travels when it doesn't arrive whole. */
export type Journey = "never" | "cut before its head" | "cut within" | "without its end" | "in drips" | "late";

export interface Fault {
  title: string;
  /** The requests that it can hit. */
  hits: RegExp;
  /** Answers in the service's place, so that nothing is charged; null lets the service answer. */
  instead?(asked: Asked): Answer | null;
  /** Changes what the service made and charged. */
  alter?(answer: Answer, asked: Asked): Answer;
  /**
   * The content stays as it is; only its delivery differs.
   */
  journey?: Journey;
}

/**
 * Matched against method and path joined by a space, as `next` builds them. None of these patterns
 * may carry the g flag: `test` would then remember its position from one request to the next.
 */
const CLAUDE = /^POST \/anthropic\/v1\/messages$/;
const IMAGES = /^POST \/openai\/v1\/images\/edits$/;
const MAP = /^GET \/maps\/static$/;
/**
 * Each source has its own anchors, so joining them with "|" needs no brackets.
 */
const PAID = new RegExp([CLAUDE, IMAGES, MAP].map(({ source }) => source).join("|"));

/**
 * The service is never asked, as `instead` gives the same answer for every request that it hits.
 */
const always = (title: string, answer: Answer): Fault => ({ title, hits: PAID, instead: () => answer });
const travels = (title: string, journey: Journey): Fault => ({ title, hits: PAID, journey });

const LOGIN_PAGE = "<!doctype html><title>Hotel Aegli</title><h1>Welcome to our WiFi</h1>";
const page = (html: string): Answer => ({
  status: 200,
  headers: { "Content-Type": "text/html; charset=utf-8" },
  body: Buffer.from(html),
});

/** What the model answered, with other content. */
const claude = (title: string, change: (answer: ClaudeBody, asked: Asked) => Partial<ClaudeBody>): Fault => ({
  title,
  hits: CLAUDE,
  // `change` names only the fields that differ. The rest, such as id and usage, stays as the
  // service made it, and an empty object changes nothing.
  alter: (answer, asked) => {
    const body = answer.body as ClaudeBody;
    return { ...answer, body: { ...body, ...change(body, asked) } };
  },
});

interface ClaudeBody {
  content: { type: string; [more: string]: unknown }[];
  stop_reason: string;
}

const image = (title: string, data: (host: string) => unknown[]): Fault => ({
  title,
  hits: IMAGES,
  // The host comes from the request's own headers, so an address made with it leads back to the
  // server that was asked.
  alter: (answer, { headers }) => ({
    ...answer,
    body: { ...(answer.body as object), data: data(String(headers.host)) },
  }),
});

const THOUGHT = { type: "thinking", thinking: "Hm.", signature: "c2lnbmVk" };

/** Everything that can go wrong on the way to an answer. */
export const FAULTS = {
  "session ended": always("401", refuse(401, { message: "invalid token" })),
  "no credits": always(
    "402 with what is needed",
    refuse(402, { code: "insufficient_credits", need: 1200, balance: 300, shortfall: 900 }),
  ),
  "no credits, unexplained": always("402 without figures", { status: 402, body: {} }),
  "too many": always("429, to be tried again at once", {
    ...failed(429, "rate_limit_error", "rate limited"),
    headers: { "Retry-After": "0" },
  }),
  "too many for an hour": always("429, to be tried again in an hour", {
    ...failed(429, "rate_limit_error", "rate limited"),
    headers: { "Retry-After": "3600" },
  }),
  "server error": always("500 with words", refuse(500, { message: "η βάση δεν απαντά" })),
  "not set up": always("501", refuse(501, { message: "Anthropic is not configured" })),
  "overloaded 503": always("503", failed(503, "overloaded_error", "Overloaded")),
  "overloaded 529": always("529", failed(529, "overloaded_error", "Overloaded")),
  "login page": always("a login page with status 200", page(LOGIN_PAGE)),
  "no answer": travels("no answer at all", "never"),
  "cut before the head": travels("the connection ends before the answer", "cut before its head"),
  "cut within": travels("the connection ends within the answer", "cut within"),
  "early end": travels("the JSON ends early", "without its end"),
  drips: travels("the answer comes in pieces that split Greek letters", "in drips"),

  late: travels("the answer comes three seconds later: time to open something else", "late"),

  refusal: claude("the model refuses", () => ({ content: [], stop_reason: "refusal" })),
  "text first": claude("plain text, and the call only after the reminder", (_, { body }) =>
    isReminded(body) ? {} : { content: [{ type: "text", text: "Το είδα." }], stop_reason: "end_turn" },
  ),
  "only thinking": claude("the model thinks and says nothing", () => ({ content: [THOUGHT], stop_reason: "end_turn" })),
  nothing: claude("an empty answer", () => ({ content: [], stop_reason: "end_turn" })),
  "limit before the call": claude("the limit reached while thinking", () => ({
    content: [THOUGHT],
    stop_reason: "max_tokens",
  })),
  "limit within the call": claude("the limit reached within the call, with half of its fields", ({ content }) => ({
    content: content.map(({ input, ...block }) => (isRecord(input) ? { ...block, input: half(input) } : block)),
    stop_reason: "max_tokens",
  })),
  "effort refused": {
    title: "400 for a request with an effort",
    hits: CLAUDE,
    // Only a request with output_config is refused; the same one repeated without it gets through
    // to the service.
    instead: ({ body }) =>
      body?.output_config
        ? failed(400, "invalid_request_error", "This model does not support the effort parameter.")
        : null,
  },
  "wrong types": claude("fields of wrong types, and entries that don't exist", ({ content }) => ({
    content: content.map((block) => (block.type === "tool_use" ? { ...block, input: spoiled(block.input) } : block)),
  })),

  "form only": {
    title: "JSON refused, so that the form follows",
    hits: IMAGES,
    // The header must be exactly this; a form has another content type and is answered by the
    // service.
    instead: ({ headers }) =>
      headers["content-type"] === "application/json" ? refuse(400, { message: "Unknown parameter: 'images'." }) : null,
  },
  "image address": image("an address in place of the image", (host) => [{ url: `http://${host}/product/picture.jpg` }]),
  "image address gone": image("an address that answers 404", (host) => [{ url: `http://${host}/gone.png` }]),
  "no image": image("an answer without an image", () => []),
  "map page": {
    title: "a web page in place of the map",
    hits: MAP,
    alter: ({ status, headers }) => ({
      status,
      headers: { ...headers, ...page("").headers },
      body: page(LOGIN_PAGE).body,
    }),
  },
} satisfies Record<string, Fault>;

/**
 * `satisfies` leaves the keys as literal names, so this is a union of them, not just string.
 * Object.keys forgets that, hence the cast below.
 */
export type FaultName = keyof typeof FAULTS;
export const FAULT_NAMES = Object.keys(FAULTS) as FaultName[];

/**
 * Only the last message is searched. JSON puts a backslash before the quotes inside a text, so the
 * pattern expects one as well.
 */
const isReminded = (body: Asked["body"]): boolean =>
  /Call the \\"\w+\\" tool now/.test(JSON.stringify((body?.messages as unknown[])?.at(-1)));

function half(input: Record<string, unknown>): Record<string, unknown> {
  // The first fields in their order, rounded down: of five, two remain; of one, none.
  const fields = Object.entries(input);
  return Object.fromEntries(fields.slice(0, Math.floor(fields.length / 2)));
}

/** Numbers as text, flags as words, and lists with things that nobody asked for. */
function spoiled(value: unknown): unknown {
  // The strangers are added after the mapping and so stay as written here. Even an empty list gets
  // them.
  if (Array.isArray(value)) return [...value.map(spoiled), null, "what?", 99999, { n: 99999, is: "spaceship" }];
  if (isRecord(value)) return Object.fromEntries(Object.entries(value).map(([name, one]) => [name, spoiled(one)]));
  // { n: 3, ok: true } becomes { n: "3", ok: "true" }; texts and null stay as they are.
  return typeof value === "number" || typeof value === "boolean" ? String(value) : value;
}

interface Active {
  name: FaultName;
  /** A route or tool; any when absent. */
  at?: string;
  /** Requests that it still hits. */
  left: number;
}

export interface FaultTable {
  /** For the next request, the next few, or until it is switched off. */
  on(name: FaultName, options?: { at?: string; times?: number }): void;
  off(name?: FaultName): void;
  active(): readonly Active[];
  /** The one that this request meets, if any. */
  next(asked: Asked): Fault | null;
}

export function makeFaultTable(): FaultTable {
  let active: Active[] = [];
  return {
    on(name, { at, times = 1 } = {}) {
      // The same name with the same `at` is replaced and starts its count anew, at the end of the
      // list; with another `at` both stay on. Infinity as `times` never runs out.
      active = [...active.filter((one) => one.name !== name || one.at !== at), { name, at, left: times }];
    },
    off(name) {
      // A name switches off that fault wherever it was aimed; no name switches off all.
      active = name ? active.filter((one) => one.name !== name) : [];
    },
    active: () => active,
    next(asked) {
      // A request meets one fault at most, the earliest in the list that fits it.
      const found = active.find(
        ({ name, at }) => FAULTS[name].hits.test(`${asked.method} ${asked.path}`) && isAt(asked, at),
      );
      if (!found) return null;
      // The turn is spent on the match, even if `instead` then leaves the answer to the service.
      // With two turns, the second match brings `left` to 0 and removes the fault.
      found.left--;
      if (found.left <= 0) active = active.filter((one) => one !== found);
      return FAULTS[found.name];
    },
  };
}

/**
 * `at` narrows what `hits` allows and is compared with the path as well as with the names of the
 * tools offered, so one route can fail for a single tool.
 */
const isAt = ({ path, body }: Asked, at?: string): boolean =>
  !at || path === at || (Array.isArray(body?.tools) && body.tools.some((tool) => tool?.name === at));
