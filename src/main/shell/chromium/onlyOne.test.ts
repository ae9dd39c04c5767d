/*
 * Puts a live socket whose first answer is empty in the way, and checks that askFirstOne leaves it
 * there and asks again.
 */
import { once } from "node:events";
import { createServer } from "node:net";
import { join } from "node:path";
import { expect, it, onTestFinished } from "vitest";
import { temporaryFolder } from "../../fixtures/folder";
import { askFirstOne } from "./onlyOne";

it.skipIf(process.platform === "win32")("never clears away an application that came while it asked", async () => {
  const folder = temporaryFolder();
  let calls = 0;
  const first = createServer((caller) => {
    // Empty reads as null, so clearAway probes next, connects and removes nothing.
    caller.on("error", () => {}).end(calls++ ? "runs" : "");
  }).listen(join(folder, "running"));
  onTestFinished(() => void first.close());
  await once(first, "listening");
  expect(await askFirstOne(folder, () => "second")).toBe("runs");
});
