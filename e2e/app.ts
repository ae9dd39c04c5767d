import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, lstatSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { type Browser, chromium, type Page } from "playwright-core";
import { SOFTWARE_GRAPHICS } from "../src/main/shell/chromium/softwareGraphics";

/** The real application: its built host with the window that it opens itself, only without a screen. */
export interface App {
  readonly page: Page;
  readonly userData: string;
  /** Answers the open path dialog as a person does: types the path and presses Enter. */
  choosePath(path: string): Promise<void>;
  /** Ends the application as a crash would, and starts it again on the same user data. */
  restart(): Promise<void>;
  /** The host's exit code, once the application has ended. */
  readonly ended: Promise<number | null>;
  stop(): Promise<void>;
}

const STARTS_WITHIN_MS = 30_000;

export async function startApp(env: Record<string, string> = {}): Promise<App> {
  const userData = mkdtempSync(join(tmpdir(), "tirva-e2e-"));
  let running = await start(userData, env);
  return {
    get page() {
      return running.page;
    },
    get ended() {
      return running.ended;
    },
    userData,
    async choosePath(path) {
      const dialog = running.page.locator("dialog.paths");
      await dialog.getByLabel("Όνομα", { exact: true }).fill(path);
      await running.page.keyboard.press("Enter");
      await dialog.waitFor({ state: "detached" });
    },
    async restart() {
      running.host.kill("SIGKILL");
      await running.ended;
      // The browser ends by itself when its host is gone, and gives its profile free.
      while (hasEntry(join(userData, "Window/SingletonLock"))) await pause(20);
      running = await start(userData, env);
    },
    async stop() {
      running.host.kill("SIGTERM");
      await running.ended;
      rmSync(userData, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

interface Running {
  host: ChildProcess;
  browser: Browser;
  page: Page;
  ended: Promise<number | null>;
}

async function start(userData: string, env: Record<string, string>): Promise<Running> {
  const portFile = join(userData, "Window/DevToolsActivePort");
  rmSync(portFile, { force: true });
  const host = spawn(process.execPath, ["out/host/index.js"], {
    stdio: ["ignore", "inherit", "inherit"],
    env: {
      ...process.env,
      TIRVA_BROWSER: process.env.TIRVA_BROWSER || "chromium",
      TIRVA_BROWSER_SWITCHES: ["headless=new", "remote-debugging-port=0", ...SOFTWARE_GRAPHICS].join(" "),
      TIRVA_USER_DATA: userData,
      ...env,
    },
  });
  const ended = once(host, "exit").then(([code]) => code as number | null);
  const port = await portIn(portFile, host);
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const [page] = browser.contexts()[0]!.pages();
  if (!page) throw new Error("The application opened no window");
  // Without a listener the test's own connection would let a page go that still saves.
  page.on("dialog", () => {});
  await page.waitForFunction(() => "tirva" in window);
  return { host, browser, page, ended };
}

async function portIn(file: string, host: ChildProcess): Promise<string> {
  for (const until = Date.now() + STARTS_WITHIN_MS; Date.now() < until; await pause(20)) {
    const [port] = existsSync(file) ? readFileSync(file, "utf8").split("\n") : [];
    if (port) return port;
    if (host.exitCode !== null) throw new Error(`The application ended with code ${host.exitCode}`);
  }
  host.kill("SIGKILL");
  throw new Error("The application didn't open its window in time");
}

/** A link counts although it leads nowhere. */
const hasEntry = (path: string) => lstatSync(path, { throwIfNoEntry: false }) !== undefined;
