import { mkdir, rm } from "node:fs/promises";
import { connect, createServer } from "node:net";
import { join } from "node:path";

/**
 * Two applications on the same user data would overwrite each other's autosave. The first one gets null; a later one
 * gets what the first one answers, or takes its place when that is just ending.
 */
export async function askFirstOne(userData: string, answer: () => string | null): Promise<string | null> {
  await mkdir(userData, { recursive: true });
  const address = process.platform === "win32" ? join("\\\\?\\pipe", userData) : join(userData, "running");
  if ((await listen(address, answer)) !== "EADDRINUSE") return null;
  const answered = await ask(address);
  if (answered !== null) return answered;
  // It has ended since, or left its socket behind in a crash.
  await rm(address, { force: true });
  return askFirstOne(userData, answer);
}

/** A folder that takes no socket, as on some network drives, is no reason not to start. */
const listen = (address: string, answer: () => string | null): Promise<string | undefined> =>
  new Promise((resolve) => {
    createServer((later) => {
      later.on("error", () => {});
      const text = answer();
      if (text !== null) later.end(text);
    })
      .once("error", ({ code }: NodeJS.ErrnoException) => resolve(code))
      .listen(address, () => resolve(undefined))
      .unref();
  });

const ask = (address: string): Promise<string | null> =>
  new Promise((resolve) => {
    let answer = "";
    connect(address)
      .setEncoding("utf8")
      .on("data", (text) => (answer += text))
      .on("end", () => resolve(answer || null))
      .on("error", () => resolve(null));
  });
