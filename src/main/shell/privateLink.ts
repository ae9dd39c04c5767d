import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo, Socket } from "node:net";
import { strangers } from "./chromium/strangers";
import { webAddress } from "./webAddress";

/** A browser that has to start first takes a while. */
const OPENS_WITHIN_MS = 120_000;

/**
 * What is handed to the system's browser. On Linux that goes by a command line, which every user of the machine can
 * read: what is signed for an account mustn't stand there.
 */
export async function linkFor(address: string, isSigned = false): Promise<string> {
  const link = webAddress(address);
  return isSigned && process.platform === "linux" ? privateLink(link) : link;
}

/** An address on this machine that leads only this user on to the given one. */
async function privateLink(address: string): Promise<string> {
  const path = `/open/${randomBytes(16).toString("hex")}`;
  const server = createServer(async (request, response) => {
    const isOurs = request.url === path && (await isOwnUser(request.socket).catch(() => false));
    response.writeHead(isOurs ? 303 : 403, { "Referrer-Policy": "no-referrer", ...(isOurs && { Location: address }) });
    response.end();
  });
  server.on("connection", strangers().came).listen(0, "127.0.0.1").unref();
  await once(server, "listening");
  setTimeout(() => server.close(), OPENS_WITHIN_MS).unref();
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`;
}

/** Who is at the other end of a connection within this machine: the system lists both ends with their users. */
async function isOwnUser({ remotePort, localPort }: Socket): Promise<boolean> {
  const connections = (await readFile("/proc/net/tcp", "utf8")).split("\n").map((line) => line.trim().split(/\s+/));
  const end = (port = 0) => `0100007F:${port.toString(16).toUpperCase().padStart(4, "0")}`;
  const theirs = connections.find(([, from, to]) => from === end(remotePort) && to === end(localPort));
  return Number(theirs?.[7]) === process.getuid?.();
}
