import { lstatSync, readlinkSync } from "node:fs";
import type { WindowAction } from "../../../shared/channels/window";
import type { ShellPlan } from "../shell";
import { type BrowserWindow, openBrowserWindow } from "./browserWindow";
import { hasGraphicsCard, SOFTWARE_GRAPHICS } from "./softwareGraphics";
import { browserSwitches } from "./switches";

/** By then the engine knows whether its graphics work. */
const DRAWS_WITHIN_MS = 1500;

interface Duties {
  startAddress(): string;
  /** `hasShown`: false when the page never came. */
  closed(hasShown: boolean): void;
}

/** The application's one window, drawn by the graphics card where that works and else by the processor. */
export function mainWindow(
  program: string,
  switches: readonly string[],
  profiles: string,
  plan: ShellPlan,
  { startAddress, closed }: Duties,
) {
  const { minWidth: width, minHeight: height } = plan.window;
  const profile = freeProfile(profiles);
  let graphics = hasGraphicsCard() ? [] : SOFTWARE_GRAPHICS;
  let window: BrowserWindow | null = null;
  let hasShown = false;

  function open(): void {
    const all = browserSwitches(plan, profile, [...switches, ...graphics]);
    const opened = openBrowserWindow(program, all, { width, height }, startAddress());
    window = opened;
    void opened.closed.then(() => window === opened && closed(hasShown));
  }

  /** Some drivers leave the window blank. The processor is slower, but it draws. */
  async function reopenIfBlank(): Promise<void> {
    const opened = window;
    if (!opened || graphics === SOFTWARE_GRAPHICS || (await opened.canDraw())) return;
    graphics = SOFTWARE_GRAPHICS;
    window = null;
    await opened.end();
    open();
  }

  return {
    open,
    pageCame() {
      if (!hasShown) setTimeout(() => void reopenIfBlank().catch(() => {}), DRAWS_WITHIN_MS);
      hasShown = true;
    },
    control: (action: WindowAction) => window?.control(action),
    toFront: () => window?.toFront(),
    stay: () => window?.stay(),
    end: () => window?.end(),
  };
}

/** A browser hands a second window on the same profile to the first one's process, where we couldn't steer it. */
function freeProfile(path: string, number = 1): string {
  const profile = number > 1 ? `${path} ${number}` : path;
  return isInUse(`${profile}/SingletonLock`) ? freeProfile(path, number + 1) : profile;
}

/** The lock is a link to "host-process", and stays behind after a crash. */
function isInUse(lock: string): boolean {
  if (!lstatSync(lock, { throwIfNoEntry: false })?.isSymbolicLink()) return false;
  try {
    return process.kill(Number(readlinkSync(lock).split("-").pop()), 0);
  } catch {
    return false;
  }
}
