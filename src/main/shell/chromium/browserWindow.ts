import { spawn } from "node:child_process";
import type { Readable, Writable } from "node:stream";
import type { WindowAction } from "../../../shared/channels/window";
import type { ShellPlan } from "../shell";
import { browserPipe } from "./browserPipe";

export interface BrowserWindow {
  /** Resolves when the user has closed the window, or the browser has gone. */
  readonly closed: Promise<void>;
  /** The page may hold its window for a while before it closes or reloads. */
  control(action: WindowAction): void;
  /** Ends the browser, which a closed window alone doesn't do everywhere; resolves when it has gone. */
  end(): Promise<void>;
}

const ENDS_WITHIN_MS = 3000;
const ASK_AGAIN_MS = 500;
const LET_GO_MS = 300;
/** A project of hundreds of megabytes may need it on a slow machine. */
const HOLDS_AT_MOST_MS = 60_000;

const QUIET = [
  "no-first-run",
  "no-default-browser-check",
  "hide-crash-restore-bubble",
  "disable-background-networking",
  "disable-component-update",
  "disable-sync",
  "disable-quic",
  "disable-extensions",
  // Else Linux desktops ask for the password of their keyring.
  "password-store=basic",
  "lang=el",
];

/** Opens the page in an application window of its own browser, with its own profile. */
export function openBrowserWindow(
  program: string,
  address: string,
  profile: string,
  plan: ShellPlan,
  moreSwitches: readonly string[],
): BrowserWindow {
  const switches = joinFeatures([
    ...plan.engineSwitches.map(([name, value]) => (value === undefined ? name : `${name}=${value}`)),
    ...QUIET,
    ...moreSwitches,
    `app=${address}`,
    `window-size=${plan.window.width},${plan.window.height}`,
    `user-data-dir=${profile}`,
    "remote-debugging-pipe",
    // Root has no sandbox, and needs no bar in the window that says so.
    ...(process.getuid?.() === 0 ? ["no-sandbox", "test-type"] : []),
  ]);
  const browser = spawn(
    program,
    switches.map((text) => `--${text}`),
    { stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"] },
  );
  const pipe = browserPipe(browser.stdio[3] as Writable, browser.stdio[4] as Readable);
  const send = (method: string, params?: Record<string, unknown>, session?: string) =>
    void pipe.send(method, params, session).catch(() => {});

  let page: { target: string; session: string } | null = null;
  const gone = new Promise<void>((resolve) => {
    browser.once("error", () => resolve()).once("exit", () => resolve());
  });
  const closed = new Promise<void>((resolve) => {
    void gone.then(resolve);
    pipe.on("Target.targetDestroyed", ({ targetId }) => {
      if (targetId === page?.target) resolve();
    });
  });

  pipe.on("Target.targetCreated", async ({ targetInfo }) => {
    const { targetId, type } = targetInfo as { targetId: string; type: string };
    if (page || type !== "page") return;
    page = { target: targetId, session: "" };
    const { sessionId } = await pipe.send("Target.attachToTarget", { targetId, flatten: true });
    page.session = String(sessionId);
    send("Page.enable", {}, page.session);
    // For the menu's own paste.
    send("Browser.setPermission", { permission: { name: "clipboard-read" }, setting: "granted" });
  });

  // A page holds its window while a save is under way. Nobody needs to be asked about that: it is tried again.
  let leaving = "Page.close";
  let heldSince = 0;
  const leave = (method: string) => {
    leaving = method;
    send(method, {}, page?.session);
  };
  pipe.on("Page.javascriptDialogOpening", ({ type }) => {
    if (type !== "beforeunload") return;
    heldSince ||= Date.now();
    const accept = Date.now() - heldSince > HOLDS_AT_MOST_MS;
    send("Page.handleJavaScriptDialog", { accept }, page?.session);
    if (!accept) setTimeout(() => leave(leaving), ASK_AGAIN_MS);
  });
  pipe.on("Page.loadEventFired", () => {
    leaving = "Page.close";
    heldSince = 0;
  });

  // A browser window knows no smallest size, so one that was made too small grows back when it is let go.
  let resized: NodeJS.Timeout | undefined;
  pipe.on("Page.frameResized", () => {
    clearTimeout(resized);
    resized = setTimeout(() => void growBack().catch(() => {}), LET_GO_MS);
  });
  async function growBack(): Promise<void> {
    const { width, height, windowState } = await boundsOf();
    const bounds = { width: Math.max(width, plan.window.minWidth), height: Math.max(height, plan.window.minHeight) };
    if (windowState !== "normal" || (bounds.width === width && bounds.height === height)) return;
    await setBounds(bounds);
  }
  async function toggleFullScreen(): Promise<void> {
    const { windowState } = await boundsOf();
    await setBounds({ windowState: windowState === "fullscreen" ? "normal" : "fullscreen" });
  }
  const ownWindow = () => pipe.send("Browser.getWindowForTarget", { targetId: page?.target });
  const boundsOf = async () => (await ownWindow()).bounds as { width: number; height: number; windowState: string };
  const setBounds = async (bounds: object) =>
    pipe.send("Browser.setWindowBounds", { windowId: (await ownWindow()).windowId, bounds });

  send("Target.setDiscoverTargets", { discover: true });

  return {
    closed,
    control(action) {
      if (action === "quit") leave("Page.close");
      if (action === "reload") leave("Page.reload");
      if (action === "toggleDevTools") send("Target.openDevTools", { targetId: page?.target });
      if (action === "togglefullscreen") void toggleFullScreen().catch(() => {});
    },
    end() {
      send("Browser.close");
      setTimeout(() => browser.kill(), ENDS_WITHIN_MS).unref();
      return gone;
    },
  };
}

/** Of several feature lists the browser heeds only the last. */
export function joinFeatures(switches: readonly string[]): string[] {
  const lists = new Map<string, string[]>();
  const others = switches.filter((text) => {
    const [, name = "", features = ""] = /^((?:en|dis)able-features)=(.*)$/.exec(text) ?? [];
    if (name) lists.set(name, [...(lists.get(name) ?? []), ...features.split(",")]);
    return !name;
  });
  return [...others, ...[...lists].map(([name, features]) => `${name}=${[...new Set(features)].join(",")}`)];
}
