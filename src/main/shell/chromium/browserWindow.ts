import { spawn } from "node:child_process";
import type { Readable, Writable } from "node:stream";
import type { WindowAction } from "../../../shared/channels/window";
import { browserPipe } from "./browserPipe";

export interface BrowserWindow {
  /** Resolves when the user has closed the window, or the browser has gone. */
  readonly closed: Promise<void>;
  /** Whether the engine has graphics; without any the window stays blank or shows no 3D. */
  canDraw(): Promise<boolean>;
  /** The page may hold its window for a while before it closes or reloads. */
  control(action: WindowAction): void;
  toFront(): void;
  /** Gives up an attempt to close or reload that the page holds up. */
  stay(): void;
  /** Ends the browser, which a closed window alone doesn't do everywhere; resolves when it has gone. */
  end(): Promise<void>;
}

const ENDS_WITHIN_MS = 3000;
const ASK_AGAIN_MS = 500;
const LET_GO_MS = 300;
/** A project of hundreds of megabytes may need it on a slow machine. */
const HOLDS_AT_MOST_MS = 60_000;

interface Bounds {
  width: number;
  height: number;
  windowState: string;
}

/** Opens a browser for one window, shows the page at `address` in it and steers it. */
export function openBrowserWindow(
  program: string,
  switches: readonly string[],
  smallest: { width: number; height: number },
  address: string,
): BrowserWindow {
  const browser = spawn(program, switches, { stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"] });
  const pipe = browserPipe(browser.stdio[3] as Writable, browser.stdio[4] as Readable);
  const gone = new Promise<void>((resolve) => {
    browser.once("error", () => resolve()).once("exit", () => resolve());
  });

  let targetId = "";
  let sessionId = "";
  /** Nobody waits for these, and a window that has gone needs none of them. */
  const tell = (method: string, params = {}) => void pipe.send(method, params, sessionId).catch(() => {});
  let giveUp = () => {};
  const closed = new Promise<void>((resolve) => {
    giveUp = resolve;
    void gone.then(resolve);
    pipe.on("Target.targetDestroyed", (target) => target.targetId === targetId && resolve());
  });

  pipe.on("Target.targetCreated", async ({ targetInfo }) => {
    const target = targetInfo as { targetId: string; type: string };
    if (targetId || target.type !== "page") return;
    targetId = target.targetId;
    const session = await pipe.send("Target.attachToTarget", { targetId, flatten: true }).catch(() => null);
    sessionId = String(session?.sessionId);
    tell("Page.enable");
    tell("Page.navigate", { url: address });
    // For the menu's own paste.
    tell("Browser.setPermission", { permission: { name: "clipboard-read" }, setting: "granted" });
  });
  void pipe.send("Target.setDiscoverTargets", { discover: true }).catch(() => {});

  // A page holds its window while a save is under way. Nobody needs to be asked about that: it is tried again.
  let leaving = "Page.close";
  let heldSince = 0;
  let stayedAt = Number.NEGATIVE_INFINITY;
  let next: NodeJS.Timeout | undefined;
  /** Runs while the page owes an answer to the wish to close it. */
  let unanswered: NodeJS.Timeout | undefined;
  let isClosing = false;
  const leave = (method: string) => {
    leaving = method;
    tell(method);
    if (method !== "Page.close") return;
    isClosing = true;
    unanswered ??= setTimeout(giveUp, HOLDS_AT_MOST_MS);
  };
  const answered = () => {
    clearTimeout(unanswered);
    unanswered = undefined;
  };
  pipe.on("Page.javascriptDialogOpening", ({ type }) => {
    if (type !== "beforeunload") return;
    answered();
    isClosing = leaving === "Page.close";
    heldSince ||= performance.now();
    const accept = performance.now() - heldSince > HOLDS_AT_MOST_MS;
    tell("Page.handleJavaScriptDialog", { accept });
    const hasFailed = performance.now() - stayedAt < ASK_AGAIN_MS;
    if (!accept && !hasFailed) next = setTimeout(() => leave(leaving), ASK_AGAIN_MS);
  });
  let hasLoaded = false;
  pipe.on("Page.loadEventFired", () => {
    leaving = "Page.close";
    heldSince = 0;
    hasLoaded = true;
    isClosing = false;
  });
  // The page comes back and offers what was saved, unless the user was leaving; one that can't even load stays as it is.
  pipe.on("Target.targetCrashed", (target) => {
    if (target.targetId !== targetId) return;
    if (isClosing) giveUp();
    else if (hasLoaded) tell("Page.reload");
    hasLoaded = false;
  });

  const changeBounds = async (change: (bounds: Bounds) => Partial<Bounds> | null) => {
    const { windowId, bounds } = await pipe.send("Browser.getWindowForTarget", { targetId });
    const changed = change(bounds as Bounds);
    if (changed) await pipe.send("Browser.setWindowBounds", { windowId, bounds: changed });
  };
  const growBack = ({ width, height, windowState }: Bounds) =>
    windowState === "normal" && (width < smallest.width || height < smallest.height)
      ? { width: Math.max(width, smallest.width), height: Math.max(height, smallest.height) }
      : null;
  // A browser's window knows no smallest size: one that was made too small grows back when it is let go.
  let resized: NodeJS.Timeout | undefined;
  pipe.on("Page.frameResized", () => {
    clearTimeout(resized);
    resized = setTimeout(() => void changeBounds(growBack).catch(() => {}), LET_GO_MS);
  });

  const actions: Record<WindowAction, () => void> = {
    quit: () => leave("Page.close"),
    reload: () => leave("Page.reload"),
    toggleDevTools: () => void pipe.send("Target.openDevTools", { targetId }).catch(() => {}),
    togglefullscreen: () =>
      void changeBounds(({ windowState }) => ({
        windowState: windowState === "fullscreen" ? "normal" : "fullscreen",
      })).catch(() => {}),
  };
  return {
    closed,
    async canDraw() {
      const { gpu } = await pipe.send("SystemInfo.getInfo");
      return (gpu as { featureStatus: Record<string, string> }).featureStatus.gpu_compositing === "enabled";
    },
    control: (action) => actions[action](),
    toFront() {
      void changeBounds(({ windowState }) => (windowState === "minimized" ? { windowState: "normal" } : null))
        .then(() => tell("Page.bringToFront"))
        .catch(() => {});
    },
    stay() {
      clearTimeout(next);
      answered();
      isClosing = false;
      stayedAt = performance.now();
      heldSince = 0;
    },
    end() {
      void pipe.send("Browser.close").catch(() => {});
      setTimeout(() => browser.kill(), ENDS_WITHIN_MS).unref();
      return gone;
    },
  };
}
