import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { imageBlock, type MessagesRequest } from "../src/main/ai/messages";
import { createMessagesClient } from "../src/main/ai/messagesClient";
import type { Benches } from "./bench";

const ANSWER = JSON.stringify({ content: [{ type: "text", text: "ΟΚ" }], stop_reason: "end_turn" });

/** Takes everything, and answers at once. */
const server = createServer((request, response) => request.resume().on("end", () => response.end(ANSWER)));
await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
const baseURL = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
const client = createMessagesClient({ baseURL, authToken: "token" });

const pictures = Array.from({ length: 7 }, () => imageBlock("A".repeat(4_200_000)));
const request: MessagesRequest = {
  model: "claude-sonnet-5-5",
  max_tokens: 1000,
  messages: [{ role: "user", content: pictures }],
};

export default {
  "A question with 30 MB of images sent and answered, beside making its JSON and bytes": {
    run: () => client.messages.create(request),
    yardstick: () => Buffer.from(JSON.stringify(request)),
    bar: 3,
  },
} satisfies Benches;

export const end = () => server.close();
