/*
 * Holds the shapes of a request and an answer that the backend's services share, and builds two
 * tables of handlers keyed by "METHOD /path". Handlers in `open` get the request alone; those in
 * `withLogin` also need the account, which the caller has to find first. A handler returns its
 * answer, refusals included, and never touches the connection. What lasts between calls lives in
 * the accounts and the shop passed in.
 */
import { randomUUID } from "node:crypto";
import { DEFAULT_BILLING_PRICING } from "../../shared/billing/pricing";
import { type Accounts, balanceOf, creditsRecord, type StoredAccount } from "./accounts";
import type { Shop } from "./shop";

/**
 * `path` comes without the "/tirva" prefix and without the query. `bytes` stays beside `body`
 * because a multipart form can be read only from the raw request.
 */
export interface Asked {
  method: string;
  path: string;
  query: URLSearchParams;
  headers: Record<string, string | string[] | undefined>;
  bytes: Buffer;
  /** Parsed; null without JSON. */
  body: Record<string, unknown> | null;
}

export interface Answer {
  status: number;
  headers?: Record<string, string>;
  /** Sent as JSON; bytes as they are. */
  body?: unknown;
}

type Route = (asked: Asked, account: StoredAccount) => Answer;

export const ok = (body: unknown): Answer => ({ status: 200, body });
export const refuse = (status: number, error: unknown): Answer => ({ status, body: { error } });
/** As the AI service tells its errors. */
export const failed = (status: number, type: string, message: string): Answer => ({
  status,
  body: { type: "error", error: { type, message }, request_id: `req_${randomUUID()}` },
});

/** By method and path. The first two need no login. */
export function makeRoutes(accounts: Accounts, shop: Shop, onCode: (email: string, code: string) => void) {
  const open: Record<string, (asked: Asked) => Answer> = {
    "POST /auth/start"({ body }) {
      const email = String(body?.email);
      // Asks for an @ with a dot somewhere after it and lets no space or A-Z through, so capitals
      // have to be lowered by the client. A missing email turns into "undefined" and fails here
      // too.
      if (!/^[^\sA-Z]+@[^\sA-Z]+\.[^\sA-Z]+$/.test(email)) return refuse(400, "Μη έγκυρο email.");
      const code = accounts.makeCode(email);
      if (!code) return refuse(429, "Πολλοί κωδικοί.");
      // The code leaves through this callback only; the answer says no more than that it was sent.
      onCode(email, code);
      return ok({ sent: true });
    },
    "POST /auth/verify"({ body }) {
      // The key has to be present, whatever its value; without it logIn isn't called.
      if (!body || !("terms" in body)) return refuse(400, "Λείπουν οι όροι.");
      const login = accounts.logIn(String(body.email), String(body.code), body.terms);
      // logIn returns one of two words on failure and the login itself otherwise, so both words
      // must be sorted out before `ok`.
      if (login === "too many") return refuse(429, "Πολλές προσπάθειες.");
      return login === "wrong" ? refuse(401, "λάθος ή παλιός κωδικός") : ok(login);
    },
  };
  const withLogin: Record<string, Route> = {
    "GET /me": (_, account) =>
      ok({
        email: account.email,
        plan: "credits",
        active: balanceOf(account) > 0,
        credits: { balance: balanceOf(account) },
        pricing: DEFAULT_BILLING_PRICING,
        features: [],
        maxTokensCap: 64000,
      }),
    "GET /credits": (_, account) => ok(creditsRecord(account)),
    "GET /billing/link": ({ query }, account) => ok({ url: shop.linkFor(account, query.get("buy")) }),
    "POST /terms/accept"({ body }, account) {
      // Only these two fields are checked, but the whole body is stored as the account's terms.
      if (!body?.version || !body.at) return refuse(400, "Λείπει η έκδοση ή ο χρόνος.");
      account.terms = body;
      return { status: 204 };
    },
  };
  return { open, withLogin };
}
