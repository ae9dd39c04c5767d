import type { TestResult } from "../../shared/channels/records";
import { noteClaudeTest } from "./account";

let running: Promise<TestResult> | null = null;

/** A small paid call: asked for again while it runs, it is still one. */
export function testClaude(): Promise<TestResult> {
  running ??= window.tirva.claude
    .test()
    .then((result) => {
      noteClaudeTest(result);
      return result;
    })
    .finally(() => {
      running = null;
    });
  return running;
}
