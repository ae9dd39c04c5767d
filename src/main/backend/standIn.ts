import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { isRecord } from "../../shared/isRecord";
import { Accounts, enter } from "./accounts";
import { type Answer, type Asked, makeRoutes, type PaidRoute, servePaid } from "./routes";
import { openShop } from "./shop";

/** Routes that want to know the application's version. */
const TELLS_VERSION = /^\/(auth|me|credits|billing|openai)\b/;

interface Options {
  /** A free one when absent. */
  port?: number;
  /** Where the real one sends an e-mail. */
  onCode?(email: string, code: string): void;
  /** By method and path. */
  paid?: Record<string, PaidRoute>;
}

export type BackendStandIn = Awaited<ReturnType<typeof startBackend>>;

/**
 * The maker's backend for tests and for a development run: the same routes, as strict, on this machine only.
 * It is no part of the application, and nothing of it outlives its process.
 */
export async function startBackend({ port = 0, onCode = () => {}, paid = {} }: Options = {}) {
  const accounts = new Accounts();
  const shop = openShop(accounts, () => origin);
  const routes = makeRoutes(accounts, shop, onCode);
  const requests: Asked[] = [];
  const forced: Answer[] = [];

  const answerTo = (asked: Asked): Answer => {
    const name = `${asked.method} ${asked.path}`;
    if (TELLS_VERSION.test(asked.path) && !asked.headers["x-tirva-version"]) {
      return { status: 400, body: { error: "Λείπει η έκδοση της εφαρμογής." } };
    }
    if (Object.hasOwn(routes.open, name)) return routes.open[name](asked);
    const token = /^Bearer (.+)$/.exec(String(asked.headers.authorization))?.[1] ?? "";
    const account = accounts.byToken(token);
    if (!account) return { status: 401, body: {} };
    if (Object.hasOwn(paid, name)) return servePaid(paid[name], asked, account);
    if (Object.hasOwn(routes.withLogin, name)) return routes.withLogin[name](asked, account);
    return { status: 404, body: { error: `Άγνωστη διαδρομή: ${name}` } };
  };

  const server = createServer(async (request, response) => {
    const { pathname, searchParams } = new URL(request.url ?? "/", origin);
    if (pathname === "/shop") {
      const page = request.method === "POST" ? shop.buy(searchParams) : shop.page(searchParams);
      return reply(response, page ? 200 : 403, "text/html; charset=utf-8", page ?? "");
    }
    const asked: Asked = {
      method: request.method ?? "",
      path: pathname.replace(/^\/tirva/, ""),
      query: searchParams,
      headers: request.headers,
      body: await bodyOf(request),
    };
    requests.push(asked);
    const answer = forced.shift() ?? answerTo(asked);
    reply(response, answer.status, "application/json", answer.body === undefined ? "" : JSON.stringify(answer.body));
  });
  await new Promise<void>((resolve, reject) => server.once("error", reject).listen(port, "127.0.0.1", resolve));
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  return {
    /** For the preference `trelvixApiBase`. */
    base: `${origin}/tirva`,
    /** All that came, for a test to look at. */
    requests,
    codeFor: (email: string) => accounts.codeFor(email) ?? "",
    accountOf: (email: string) => accounts.byEmail(email),
    give(email: string, credits: number) {
      const account = accounts.byEmail(email);
      if (account) enter(account, credits, "bonus");
    },
    endSessions: () => accounts.endSessions(),
    /** The next request gets this, whatever it asks. */
    answerNext: (answer: Answer) => void forced.push(answer),
    stop: () =>
      new Promise<void>((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

function reply(response: ServerResponse, status: number, type: string, text: string): void {
  response.writeHead(status, { "Content-Type": type }).end(text);
}

async function bodyOf(request: IncomingMessage): Promise<Record<string, unknown> | null> {
  const pieces: Buffer[] = [];
  for await (const piece of request) pieces.push(piece as Buffer);
  if (request.headers["content-type"] !== "application/json") return null;
  try {
    const body: unknown = JSON.parse(Buffer.concat(pieces).toString());
    return isRecord(body) ? body : null;
  } catch {
    return null;
  }
}
