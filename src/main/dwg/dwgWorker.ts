import { parentPort } from "node:worker_threads";
import { type DwgReadResult, readDwgNative } from "../../shared/dwg/index";
import { messageOf } from "../../shared/text/messageOf";

/** What the worker answers to a file's bytes: the drawing, or the sentence that says why it can't be read. */
export type Answer = DwgReadResult | { refusal: string };

function read(bytes: Uint8Array): Answer {
  try {
    return readDwgNative(bytes);
  } catch (error) {
    return { refusal: messageOf(error) };
  }
}

parentPort?.on("message", (bytes: Uint8Array) => parentPort?.postMessage(read(bytes)));
