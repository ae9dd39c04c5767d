import { mkdir, rm } from "node:fs/promises";
import { connect, createServer } from "node:net";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";

/**
 * Two applications on the same user data would overwrite each other's autosave. The first one gets null; a later one
 * gets what the first one answers, or takes its place when that is just ending.
 */
export async function askFirstOne(userData: string, answer: () => string | null): Promise<string | null> {
  // Nobody else on this machine has any business in it.
  await mkdir(userData, { recursive: true, mode: 0o700 });
  const address = process.platform === "win32" ? join("\\\\?\\pipe", userData) : join(userData, "running");
  if ((await listen(address, answer)) !== "EADDRINUSE") return null;
  const answered = await ask(address);
  if (answered !== null) return answered;
  // It has ended since, or left its socket behind in a crash.
  const isCleared = await clearAway(address).then(
    () => true,
    () => false,
  );
  // A folder that can't be changed is no reason not to start: what can't be saved there says so when it comes to that.
  return isCleared ? askFirstOne(userData, answer) : null;
}

/** A socket that was just made takes callers a moment later. */
const MOMENT_MS = 20;
const CLEARS_WITHIN_MS = 2000;

/** One at a time, and only a socket that nobody listens to: another application may have put its own there meanwhile. */
async function clearAway(address: string): Promise<void> {
  const turn = `${address}.clearing`;
  for (let waited = 0; !(await isMade(turn)) && waited < CLEARS_WITHIN_MS; waited += MOMENT_MS) await pause(MOMENT_MS);
  if (await isDead(address)) {
    await pause(MOMENT_MS);
    if (await isDead(address)) await rm(address, { force: true });
  }
  await rm(turn, { recursive: true, force: true });
}

/** False when it is there already. */
const isMade = (folder: string): Promise<boolean> =>
  mkdir(folder).then(
    () => true,
    (error: NodeJS.ErrnoException) => {
      if (error.code === "EEXIST") return false;
      throw error;
    },
  );

const isDead = (address: string): Promise<boolean> =>
  new Promise((resolve) => {
    const caller = connect(address, () => {
      caller.destroy();
      resolve(false);
    });
    caller.on("error", ({ code }: NodeJS.ErrnoException) => resolve(code === "ECONNREFUSED"));
  });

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
