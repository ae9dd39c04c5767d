import { randomBytes } from "node:crypto";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import { type WebSocket, WebSocketServer } from "ws";
import { joinFrames, pack, sendInFrames, unpack } from "../../../shared/channels/wire";
import type { Answers } from "../answers";
import type { PageFile } from "../pageFiles";
import { listenOnOwnPort } from "./ownPort";
import { strangers } from "./strangers";

export interface PageServer {
  /** Opens the page in one browser, once. It never stands on a command line, which other users can read. */
  startAddress(): string;
  /** Does nothing without a page. */
  push(channel: string, payload: unknown): void;
  hasPage(): boolean;
  close(): void;
}

interface Duties {
  file(address: string): Promise<PageFile | null>;
  reply: Answers["reply"];
  /** A dropped file, which the page can't name by its path; answers where it now lies. */
  keepDropped(name: string, drop: string, body: IncomingMessage): Promise<string>;
  pageCame(): void;
  pageLeft(): void;
}

/** Serves the page and its requests to this machine's own browser and to nobody else. */
export async function servePage(duties: Duties): Promise<PageServer> {
  const secret = randomBytes(32).toString("hex");
  const tickets = new Set<string>();
  const server = createServer((request, response) => {
    answer(request, response).catch(() => response.writeHead(500).end());
  });
  const { came, welcome } = strangers();
  server.on("connection", came);
  const { port, close } = await listenOnOwnPort(server);
  // Cookies know no ports: under a name that only this run has, no other program of this machine is sent the key.
  const host = `${randomBytes(16).toString("hex")}.localhost:${port}`;
  const origin = `http://${host}`;
  const cookie = `tirva=${secret}`;

  /** Cookie, host and origin: another user, a rebound name and another page each fail at one of them. */
  function isOurs({ headers, socket }: IncomingMessage): boolean {
    const isSo =
      headers.host === host &&
      (headers.origin === undefined || headers.origin === origin) &&
      (headers.cookie ?? "").split("; ").includes(cookie);
    if (isSo) welcome(socket);
    return isSo;
  }

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const url = new URL(request.url ?? "/", origin);
    // No page that is opened from here learns its name.
    response.setHeader("Referrer-Policy", "same-origin");
    if (request.headers.host === host && tickets.delete(url.pathname)) {
      response.setHeader("Set-Cookie", `${cookie}; HttpOnly; SameSite=Strict; Path=/`);
      response.writeHead(303, { Location: "/" }).end();
      return;
    }
    if (!isOurs(request)) {
      response.writeHead(403, { "Content-Type": "text/plain; charset=utf-8" });
      response.end("Η Tirva ανοίγει μόνο από τη δική της διεύθυνση έναρξης.");
      return;
    }
    if (request.method === "POST" && url.pathname === "/~/dropped") {
      const { name = "", drop = "" } = Object.fromEntries(url.searchParams);
      response.end(await duties.keepDropped(name, drop, request));
      return;
    }
    const file = await duties.file(request.url ?? "/");
    if (!file) {
      response.writeHead(404).end();
      return;
    }
    response.writeHead(200, { ...file.headers, "Cache-Control": "no-store" }).end(file.bytes);
  }

  let page: WebSocket | null = null;
  const sockets = new WebSocketServer({ noServer: true });
  server.on("upgrade", (request, socket, head) => {
    if (!isOurs(request) || request.headers.origin !== origin || request.url !== "/~/socket") {
      socket.end("HTTP/1.1 403 Forbidden\r\n\r\n");
      return;
    }
    sockets.handleUpgrade(request, socket, head, (opened) => {
      if (page) {
        page.close(REPLACED);
        duties.pageLeft();
      }
      page = opened;
      duties.pageCame();
      const join = joinFrames((message) => void replyTo(opened, message));
      opened.on("message", (data) => join(data.toString()));
      opened.on("error", () => opened.close());
      opened.on("close", () => {
        if (page !== opened) return;
        page = null;
        duties.pageLeft();
      });
    });
  });

  async function replyTo(socket: WebSocket, message: string): Promise<void> {
    const [id, channel, ...args] = unpack(message);
    send(socket, await duties.reply(channel, args, id));
  }

  return {
    startAddress() {
      const ticket = `/start/${randomBytes(32).toString("hex")}`;
      tickets.add(ticket);
      return origin + ticket;
    },
    push: (channel, payload) => page && send(page, pack([0, channel, payload])),
    hasPage: () => page !== null,
    close() {
      sockets.close();
      page?.terminate();
      close();
      server.closeAllConnections();
    },
  };
}

const send = (socket: WebSocket, message: readonly string[]) => sendInFrames(message, (frame) => socket.send(frame));

/** Tells a page that another one has taken its place. */
const REPLACED = 4000;
