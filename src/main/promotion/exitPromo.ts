import type { Settings } from "../settings/settings";
import { TRELVIX_LINKS, utm } from "./links";

const MIN_SESSIONS = 2;
const MIN_SESSION_MS = 3 * 60_000;
const RARE_INTERVAL_MS = 14 * 24 * 60 * 60_000;

const sessionStart = Date.now();

type Preferences = Pick<Settings, "getPrefs" | "setPrefs">;

export function noteSessionStart(settings: Preferences): void {
  settings.setPrefs({ promoSessions: String(numberIn(settings.getPrefs().promoSessions) + 1) });
}

/**
 * The maker's packages page on quitting. Null at once when it isn't due, so that a quit which shows no page is never
 * held up; else the address it opened, or null when that failed.
 */
export function exitPromo(
  settings: Preferences,
  openInBrowser: (address: string) => Promise<void>,
  now = Date.now(),
): Promise<string | null> | null {
  const prefs = settings.getPrefs();
  const mode = prefs.exitPromo ?? "rare";
  if (mode === "off" || prefs.trelvixSubscriber === "1") return null;
  if (mode === "rare") {
    if (numberIn(prefs.promoSessions) < MIN_SESSIONS) return null;
    if (now - sessionStart < MIN_SESSION_MS) return null;
    if (now - numberIn(prefs.promoLastAt) < RARE_INTERVAL_MS) return null;
  }
  const address = utm(TRELVIX_LINKS.packages, "exit", mode);
  const open = async () => {
    settings.setPrefs({ promoLastAt: String(now) });
    await openInBrowser(address);
    return address;
  };
  return open().catch(() => null);
}

const numberIn = (text: string | undefined): number => Number(text) || 0;
