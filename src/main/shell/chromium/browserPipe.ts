/*
 * Exchanges JSON messages, each ended by a NUL character, over a pair of streams. `send` numbers a
 * call and parks its promise in `waiting` until a message with the same id settles it; messages
 * without an id go to the listener for their method.
 */
import type { Readable, Writable } from "node:stream";

type Params = Record<string, unknown>;

export interface BrowserPipe {
  send(method: string, params?: Params, sessionId?: string): Promise<Params>;
  on(method: string, listener: (params: Params) => void): void;
}

/** The browser's own control channel, over pipes that no other program can reach. */
export function browserPipe(output: Writable, input: Readable): BrowserPipe {
  const waiting = new Map<number, { resolve(result: Params): void; reject(error: Error): void }>();
  // One listener for a method: a second `on` replaces the first.
  const listeners = new Map<string, (params: Params) => void>();
  let lastId = 0;
  let rest = "";

  const receive = (text: string) => {
    const message = JSON.parse(text) as {
      id?: number;
      method?: string;
      error?: Error;
      result?: Params;
      params?: Params;
    };
    if (message.id === undefined) {
      listeners.get(message.method ?? "")?.(message.params ?? {});
      return;
    }
    const call = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.error) call?.reject(new Error(message.error.message));
    else call?.resolve(message.result ?? {});
  };
  // Decoding in the stream keeps a character whole when its bytes fall into two chunks.
  input.setEncoding("utf8").on("data", (chunk: string) => {
    const messages = (rest + chunk).split("\0");
    // What follows the last NUL is unfinished: `{"id":1}\0{"i` gives one message and leaves `{"i`
    // for the next chunk.
    rest = messages.pop() ?? "";
    messages.forEach(receive);
  });
  input.on("close", () => {
    for (const { reject } of waiting.values()) reject(new Error("browser closed"));
    waiting.clear();
  });
  // An `error` event without a listener would be thrown and end the process.
  output.on("error", () => {});

  return {
    send: (method, params = {}, sessionId) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        waiting.set(id, { resolve, reject });
        output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
      }),
    on: (method, listener) => void listeners.set(method, listener),
  };
}
