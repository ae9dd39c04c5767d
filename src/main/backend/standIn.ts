/*
 * Runs an HTTP server on the local machine that keeps accounts, credits, queued answers and faults
 * in memory. The shop, the faults page and the product page are answered at once. A request under
 * "/tirva/" becomes an Asked, is kept for tests, gets its answer from answerTo and goes out
 * through send, which can delay, cut or withhold it. The returned object works on the same state
 * as the requests do, so a test can prepare an account, an answer or a fault and then look at what
 * arrived.
 */
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { setTimeout as pause } from "node:timers/promises";
import { isRecord } from "../../shared/isRecord";
import { Accounts, enter } from "./accounts";
import { listModels, makeClaude } from "./claude";
import { type FaultName, type Journey, makeFaultTable } from "./faults";
import { faultsPage, switchFaults } from "./faultsPage";
import { editImage, listImageModels } from "./images";
import { drawMap } from "./map";
import { type PaidService, servePaid } from "./paid";
import { productPage } from "./productPage";
import { type Answer, type Asked, makeRoutes } from "./routes";
import { openShop } from "./shop";
import type { Queued } from "./toolAnswers";

/** Routes that want to know the application's version. */
const TELLS_VERSION = /^\/(auth|me|credits|billing|openai)\b/;

/** Bytes of requests. */
const MAX_KEPT = 200_000_000;

interface Options {
  /** A free one when absent. */
  port?: number;
  /** Where the real one sends an e-mail. */
  onCode?(email: string, code: string): void;
}

export type BackendStandIn = Awaited<ReturnType<typeof startBackend>>;

/**
 * The maker's backend for tests and for a development run: the same routes, as strict, on this machine only.
 * It is no part of the application, and nothing of it outlives its process.
 */
export async function startBackend({ port = 0, onCode = () => {} }: Options = {}) {
  const accounts = new Accounts();
  // `origin` gets its value only after the server listens. The function reads it when a link is
  // made; passing it directly would throw here.
  const shop = openShop(accounts, () => origin);
  const routes = makeRoutes(accounts, shop, onCode);
  const faults = makeFaultTable();
  // One array for the faults page, `answerTool` and makeClaude. It has to be changed in place,
  // since a new array would not reach the others.
  const queued: Queued[] = [];
  const paid: Readonly<Record<string, PaidService>> = {
    "POST /anthropic/v1/messages": makeClaude(queued),
    "POST /openai/v1/images/edits": editImage,
    "GET /maps/static": drawMap,
  };
  const free: Readonly<Record<string, (asked: Asked) => Answer>> = {
    "GET /anthropic/v1/models": listModels,
    "GET /openai/v1/models": listImageModels,
  };
  // Tests hold this very array, so old entries are shifted out of it and it is never replaced.
  const requests: Asked[] = [];
  let kept = 0;
  /** A day's development sends many pictures: the oldest requests are forgotten. */
  const keep = (asked: Asked) => {
    kept += asked.bytes.length;
    requests.push(asked);
    // The newest request stays even if it alone exceeds the limit. With 150 million bytes kept,
    // another 80 million make 230, and dropping the first leaves 80.
    while (kept > MAX_KEPT && requests.length > 1) kept -= requests.shift()?.bytes.length ?? 0;
  };
  const forced: { answer: Answer; at?: string }[] = [];

  // The order of the checks matters. Forced answers come first, so they also reach requests that
  // would fail for want of a version or a login. Open routes come before the token is read, and
  // the fault table is asked only for paid routes of a known account.
  const answerTo = async (asked: Asked): Promise<{ answer: Answer; journey?: Journey }> => {
    const name = `${asked.method} ${asked.path}`;
    // Takes the oldest entry that fits and leaves the others waiting: with one for "/me" followed
    // by one without a path, a request for "/credits" gets the second.
    const next = forced.findIndex(({ at }) => !at || at === asked.path);
    if (next >= 0) return forced.splice(next, 1)[0];
    // Only the header's presence counts. The word boundary lets "/me" match but not "/media".
    if (TELLS_VERSION.test(asked.path) && !asked.headers["x-tirva-version"]) {
      return { answer: { status: 400, body: { error: "Λείπει η έκδοση της εφαρμογής." } } };
    }
    if (Object.hasOwn(routes.open, name)) return { answer: routes.open[name](asked) };
    const token = /^Bearer (.+)$/.exec(String(asked.headers.authorization))?.[1] ?? "";
    const account = accounts.byToken(token);
    if (!account) return { answer: { status: 401, body: {} } };
    if (Object.hasOwn(paid, name)) {
      // A fault acts in two places: servePaid uses its `instead` and `alter` on the content, and
      // `send` uses its `journey` on the delivery.
      const fault = faults.next(asked);
      const journey = fault?.journey;
      // Without an answer nothing was asked of the service either.
      if (journey === "never" || journey === "cut before its head") return { answer: { status: 0 }, journey };
      // The credits are booked in here, before the answer travels, so a call whose answer is then
      // cut or late has been charged.
      return { answer: await servePaid(paid[name], asked, account, fault), journey };
    }
    if (Object.hasOwn(free, name)) return { answer: free[name](asked) };
    if (Object.hasOwn(routes.withLogin, name)) return { answer: routes.withLogin[name](asked, account) };
    return { answer: { status: 404, body: { error: `Άγνωστη διαδρομή: ${name}` } } };
  };

  const server = createServer(async (request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? "/", origin);
    const bytes = await bytesOf(request);
    const html = (text: string | null) => sendPage(response, text);
    // GET shows the offer and POST buys; null from either becomes a 403 page.
    if (pathname === "/shop") return html(request.method === "POST" ? shop.buy(searchParams) : shop.page(searchParams));
    if (pathname === "/") {
      const message =
        request.method === "POST" ? switchFaults(new URLSearchParams(bytes.toString()), faults, queued) : "";
      return html(faultsPage(faults, queued, message));
    }
    const picture = productPage(pathname);
    if (picture) return send(response, picture);
    if (!pathname.startsWith("/tirva/")) return send(response, { status: 404 });

    // "/tirva/me" turns into "/me", the form in which routes, faults and forced answers name a
    // path. JSON that can't be used as a record gives a null `body`, with `bytes` still whole.
    const asked: Asked = {
      method: request.method ?? "",
      path: pathname.replace(/^\/tirva/, ""),
      query: searchParams,
      headers: request.headers,
      bytes,
      body: request.headers["content-type"] === "application/json" ? recordIn(bytes) : null,
    };
    // Kept before it is answered, so tests also see requests that are refused or fail.
    keep(asked);
    try {
      const { answer, journey } = await answerTo(asked);
      await send(response, answer, journey);
    } catch (error) {
      await send(response, { status: 500, body: { error: { message: (error as Error).message } } });
    }
  });
  // The error listener has to be there before `listen`, so that a port in use rejects the promise.
  // Port 0 lets the system pick a free one.
  await new Promise<void>((resolve, reject) => server.once("error", reject).listen(port, "127.0.0.1", resolve));
  // The address exists only once the server listens, and it holds the port that was really taken.
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  return {
    /** Its page with the faults. */
    origin,
    /** For the preference `trelvixApiBase`. */
    base: `${origin}/tirva`,
    /** What came last, for a test to look at. */
    requests,
    codeFor: (email: string) => accounts.codeFor(email) ?? "",
    accountOf: (email: string) => accounts.byEmail(email),
    give(email: string, credits: number) {
      const account = accounts.byEmail(email);
      if (account) enter(account, credits, "bonus");
    },
    endSessions: () => accounts.endSessions(),
    /** The next request gets this, whatever it asks; with a path the next one for that. */
    answerNext: (answer: Answer, at?: string) => void forced.push({ answer, at }),
    /** What the model gives this tool next, in place of an answer made from the request. */
    answerTool: (tool: string, input: unknown, { unchecked = false } = {}) =>
      void queued.push({ tool, input, unchecked }),
    /** For the next request, or as `options` say. */
    fault: (name: FaultName, options?: { at?: string; times?: number }) => faults.on(name, options),
    endFaults: () => faults.off(),
    stop: () =>
      new Promise<void>((resolve) => {
        // `close` stops new connections but waits for open ones. Closing those as well lets the
        // promise resolve even while a client keeps its connection or waits for an answer that
        // never comes.
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

function sendPage(response: ServerResponse, text: string | null): void {
  response.writeHead(text === null ? 403 : 200, { "Content-Type": "text/html; charset=utf-8" }).end(text ?? "");
}

async function send(response: ServerResponse, { status, headers, body }: Answer, journey?: Journey): Promise<void> {
  // Leaves the response open, so the client waits until it gives up or the server stops.
  if (journey === "never") return;
  if (journey === "cut before its head") return void response.destroy();
  if (journey === "late") await pause(3000);
  // An absent body becomes zero bytes, not the text "undefined".
  const bytes = Buffer.isBuffer(body) ? body : Buffer.from(body === undefined ? "" : JSON.stringify(body));
  const half = bytes.subarray(0, bytes.length / 2);
  // "without its end" announces only the half, so the transfer looks complete and just the content
  // is broken. "cut within" announces the full length, so the client can tell that bytes are
  // missing.
  const length = journey === "without its end" ? half.length : bytes.length;
  response.writeHead(status, { "Content-Type": "application/json", "Content-Length": length, ...headers });
  if (journey === "without its end") return void response.end(half);
  // The connection is destroyed in the callback, after the half has been handed on; destroying it
  // right away could lose that half.
  if (journey === "cut within") return void response.write(half, () => response.destroy());
  if (journey === "in drips") {
    // An odd length splits letters of two bytes.
    const drop = Math.ceil(bytes.length / 40) | 1;
    // Makes about forty pieces: 4000 bytes go out in steps of 101. The short pause gives each
    // piece the chance to leave on its own.
    for (let at = 0; at < bytes.length; at += drop) {
      response.write(bytes.subarray(at, at + drop));
      await pause(1);
    }
    return void response.end();
  }
  response.end(bytes);
}

async function bytesOf(request: IncomingMessage): Promise<Buffer> {
  // Joined as bytes before any decoding, since a letter of several bytes may be spread over two
  // pieces.
  const pieces: Buffer[] = [];
  for await (const piece of request) pieces.push(piece as Buffer);
  return Buffer.concat(pieces);
}

function recordIn(bytes: Buffer): Record<string, unknown> | null {
  try {
    const body: unknown = JSON.parse(bytes.toString());
    return isRecord(body) ? body : null;
  } catch {
    return null;
  }
}
