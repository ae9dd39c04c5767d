import { type IncomingHttpHeaders, type IncomingMessage, request as requestOverHttp } from "node:http";
import { request as requestOverHttps } from "node:https";
import { ConnectionError } from "../errors/connectionError";
import { gather } from "../shell/gather";

/** Routers forget a connection on which nothing moves, and a long answer may let one wait for minutes. */
const KEEP_ALIVE_MS = 30_000;

export interface Sent {
  method?: "GET" | "POST";
  headers: Readonly<Record<string, string>>;
  body?: Uint8Array;
  /** For the whole exchange, milliseconds. */
  timeout: number;
}

export interface Received {
  ok: boolean;
  status: number;
  reason: string;
  headers: IncomingHttpHeaders;
  bytes: Buffer;
}

/**
 * One request on a connection of its own, with no limit but the given one: `fetch` gives up after five minutes without
 * an answer, while the model may think for ten. Redirects aren't followed, since the headers hold the account's token.
 */
export function exchange(address: string, { method = "GET", headers, body, timeout }: Sent): Promise<Received> {
  return new Promise((resolve, reject) => {
    const { protocol, host } = new URL(address);
    const send = protocol === "http:" ? requestOverHttp : requestOverHttps;
    const length = body && { "Content-Length": body.length };
    const request = send(address, { method, headers: { ...headers, ...length }, agent: false });
    let response: IncomingMessage | null = null;
    let isOut = false;
    let isLate = false;

    const limit = setTimeout(() => {
      isLate = true;
      (response ?? request).destroy(new Error("too late"));
    }, timeout);
    const fail = (error: NodeJS.ErrnoException) => {
      clearTimeout(limit);
      const reason = isLate ? "ETIMEDOUT" : (error.code ?? error.message);
      reject(new ConnectionError(`${reason} ${host}`, !isOut && !response && !isLate));
    };

    request.on("socket", (socket) => socket.setKeepAlive(true, KEEP_ALIVE_MS));
    request.on("response", (answer) => {
      response = answer;
      received(answer).then((whole) => {
        clearTimeout(limit);
        resolve(whole);
      }, fail);
    });
    // A server may answer before it has read everything, and close: then its answer counts.
    request.on("error", (error) => response ?? fail(error));
    if (body) {
      request.write(body, (error) => {
        isOut = !error;
      });
    }
    request.end();
  });
}

/** The largest are images of some megabytes. */
const MOST_BYTES = 200_000_000;

async function received(response: IncomingMessage): Promise<Received> {
  const bytes = await gather(response, MOST_BYTES);
  if (!bytes) throw new Error("no end");
  const { statusCode: status = 0, statusMessage: reason = "", headers } = response;
  return { ok: status >= 200 && status < 300, status, reason, headers, bytes };
}
