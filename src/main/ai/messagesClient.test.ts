/*
 * Checks against a real local server when the client repeats a request. What decides is whether
 * the request had gone out whole, and after that the status of the reply. The tests count
 * connections or requests, because a repeat can't be seen in the result.
 */
import { createServer, type RequestListener, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, it, onTestFinished } from "vitest";
import { ConnectionError } from "../errors/connectionError";
import { imageBlock, type MessagesRequest } from "./messages";
import { createMessagesClient } from "./messagesClient";

const SMALL: MessagesRequest = { model: "claude", max_tokens: 1, messages: [{ role: "user", content: "Γεια" }] };
/** More than a connection holds on its way. */
const LARGE: MessagesRequest = {
  ...SMALL,
  messages: [{ role: "user", content: Array.from({ length: 6 }, () => imageBlock("A".repeat(4_900_000))) }],
};

/**
 * Port 0 lets the system pick a free one. `prepare` runs before listening, so its listeners see
 * the first connection too. Unanswered requests keep their sockets open, hence
 * `closeAllConnections` after `close`.
 */
async function serve(answer: RequestListener, prepare: (server: Server) => void = () => {}) {
  const seen = { requests: 0 };
  const server = createServer((request, response) => {
    seen.requests++;
    answer(request, response);
  });
  prepare(server);
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => {
    server.close();
    server.closeAllConnections();
  });
  const { port } = server.address() as AddressInfo;
  return { client: createMessagesClient({ baseURL: `http://127.0.0.1:${port}`, authToken: "x" }), seen };
}

// The first socket is destroyed on arrival, while most of the 29.4 million characters of pictures
// are still unsent.
it("sends again what broke before it had gone out whole", async () => {
  let connections = 0;
  const { client } = await serve(
    (request, response) => void request.resume().on("end", () => response.end('{"content":[]}')),
    (server) => server.on("connection", (socket) => void (connections++ === 0 && socket.destroy())),
  );
  expect(await client.messages.create(LARGE)).toEqual({ content: [] });
  expect(connections).toBe(2);
});

// The server reads the request and stays silent until the timeout of 200 ms.
it("never sends again what the model may be working on", async () => {
  const { client, seen } = await serve((request) => void request.resume());
  await expect(client.messages.create(SMALL, { timeout: 200 })).rejects.toBeInstanceOf(ConnectionError);
  expect(seen.requests).toBe(1);
});

it.each([
  [503, 2],
  [502, 1],
  [504, 1],
])("pays once for an answer that was lost on its way: after %i it sends %i in all", async (status, sent) => {
  // "Retry-After: 0" replaces the first wait of 500 ms, so the repeat after 503 comes at once.
  const { client, seen } = await serve((request, response) => {
    request.resume().on("end", () => response.writeHead(status, { "Retry-After": "0" }).end("{}"));
  });
  await expect(client.messages.create(SMALL, { maxRetries: 1 })).rejects.toMatchObject({ status });
  expect(seen.requests).toBe(sent);
});
