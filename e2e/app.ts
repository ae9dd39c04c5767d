import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, lstatSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { type Browser, chromium, type Page } from "playwright-core";
import { SOFTWARE_GRAPHICS } from "../src/main/shell/chromium/softwareGraphics";
import type { Project } from "../src/shared/project/project";
import { TERMS_VERSION } from "../src/shared/terms/terms";

/** The real application: its built host with the window that it opens itself, only without a screen. */
export interface App {
  readonly page: Page;
  readonly userData: string;
  /** Answers the open path dialog as a person does: types the path and presses Enter. */
  choosePath(path: string): Promise<void>;
  /** Makes a building with storeys of the drawings that were just read, and goes on to what their layers mean. */
  asBuilding(): Promise<void>;
  /** Saves the project as a user does, and answers what its file holds. */
  saveProject(path: string): Promise<Project>;
  /** Ends the application as a crash would, and starts it again on the same user data. */
  restart(): Promise<void>;
  /** Ends the page's own process, as one does that finds no more memory; the window brings it back. */
  crashPage(): Promise<void>;
  /** The host's exit code, once the application has ended. */
  readonly ended: Promise<number | null>;
  stop(): Promise<void>;
}

const STARTS_WITHIN_MS = 30_000;
const SAVES_WITHIN_MS = 60_000;
const PORT_FILE = "Window/DevToolsActivePort";

/** What the application remembers of someone who has been here before: the terms are accepted, the guide is read. */
const KNOWN_USER = {
  prefs: { termsVersion: TERMS_VERSION, termsAcceptedAt: "2026-12-02T09:00:00.000Z", onboarding: "off" },
};

export async function startApp(env: Record<string, string> = {}): Promise<App> {
  return startOn(JSON.stringify(KNOWN_USER), env, async (page) => {
    // Without an account the settings open by themselves.
    const settings = page.getByRole("dialog", { name: "Ρυθμίσεις" });
    await settings.waitFor();
    await page.keyboard.press("Escape");
    await settings.waitFor({ state: "detached" });
  });
}

/** The first start on a machine: it begins at the terms. */
export const startAsNewcomer = (env: Record<string, string> = {}): Promise<App> => startOn("{}", env, async () => {});

async function startOn(
  settings: string,
  env: Record<string, string>,
  begin: (page: Page) => Promise<void>,
): Promise<App> {
  const userData = mkdtempSync(join(tmpdir(), "tirva-e2e-"));
  writeFileSync(join(userData, "tirva-config.json"), settings);
  let running = await start(userData, env);
  await begin(running.page);
  const choosePath = async (path: string) => {
    const dialog = running.page.locator("dialog.paths");
    await dialog.getByLabel("Όνομα", { exact: true }).fill(path);
    await running.page.keyboard.press("Enter");
    await dialog.waitFor({ state: "detached" });
  };
  return {
    get page() {
      return running.page;
    },
    get ended() {
      return running.ended;
    },
    userData,
    choosePath,
    async asBuilding() {
      const { page } = running;
      await page.getByRole("button", { name: "Ολόκληρο κτίριο με ορόφους και στέγη…" }).click();
      await page.getByLabel("Μονάδα σχεδίου").waitFor();
    },
    async saveProject(path) {
      await running.page.getByRole("button", { name: "Αποθήκευση", exact: true }).click();
      await choosePath(path);
      // The window tells it too, but only for a moment, and a software renderer may hold it for longer.
      for (const until = Date.now() + SAVES_WITHIN_MS; !existsSync(path); await pause(50)) {
        if (Date.now() > until) throw new Error(`${path} wasn't saved`);
      }
      return JSON.parse(readFileSync(path, "utf8"));
    },
    async restart() {
      running.host.kill("SIGKILL");
      await running.ended;
      // The browser ends by itself when its host is gone, and gives its profile free.
      while (hasEntry(join(userData, "Window/SingletonLock"))) await pause(20);
      running = await start(userData, env);
      await begin(running.page);
    },
    async crashPage() {
      const { page, browser } = running;
      const crashed = page.waitForEvent("crash");
      const session = await page.context().newCDPSession(page);
      session.send("Page.crash").catch(() => {});
      await crashed;
      // This connection holds the page for dead.
      await browser.close();
      running = { ...running, ...(await connect(userData)) };
      await begin(running.page);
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
  const portFile = join(userData, PORT_FILE);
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
  await opened(portFile, host);
  return { host, ended, ...(await connect(userData)) };
}

async function connect(userData: string): Promise<Pick<Running, "browser" | "page">> {
  const [port] = readFileSync(join(userData, PORT_FILE), "utf8").split("\n");
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
  const [page] = browser.contexts()[0]!.pages();
  if (!page) throw new Error("The application opened no window");
  // Without a graphics card a 3D view can hold its page for long.
  page.setDefaultTimeout(150_000);
  // Without a listener the test's own connection would let a page go that still saves.
  page.on("dialog", () => {});
  await page.getByRole("heading", { level: 1 }).first().waitFor();
  await page.getByRole("menuitem", { name: "Αρχείο" }).waitFor();
  return { browser, page };
}

async function opened(portFile: string, host: ChildProcess): Promise<void> {
  for (const until = Date.now() + STARTS_WITHIN_MS; Date.now() < until; await pause(20)) {
    if (existsSync(portFile) && readFileSync(portFile, "utf8")) return;
    if (host.exitCode !== null) throw new Error(`The application ended with code ${host.exitCode}`);
  }
  host.kill("SIGKILL");
  throw new Error("The application didn't open its window in time");
}

/** A link counts although it leads nowhere. */
const hasEntry = (path: string) => lstatSync(path, { throwIfNoEntry: false }) !== undefined;
