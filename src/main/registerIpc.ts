/*
 * Joins the request handlers of all areas into one table and gives each to the shell under its
 * channel. The gateway, image engine and library are opened once and shared by the handlers that
 * need them. Handlers that write the user's work are wrapped, so that the caller can wait for
 * unfinished writes through the returned object.
 */
import type { RequestChannel } from "../shared/channels/requests";
import type { Account } from "./account/account";
import { accountHandlers } from "./account/accountHandlers";
import { aiHandlers } from "./ai/aiHandlers";
import { openGateway } from "./ai/gateway";
import { fileHandlers } from "./files/fileHandlers";
import { folderHandlers } from "./folder/folderHandlers";
import { openImageEngine } from "./images/imageGeneration";
import { imageHandlers } from "./images/imageHandlers";
import { openLibrary } from "./library/library";
import { libraryHandlers } from "./library/libraryHandlers";
import { trelvixLink } from "./promotion/links";
import { applicationHandlers } from "./settings/applicationHandlers";
import type { Settings } from "./settings/settings";
import type { Handlers } from "./shell/handlers";
import type { Shell } from "./shell/shell";
import { siteHandlers } from "./site/siteHandlers";
import { snapshotHandlers } from "./snapshots/snapshotHandlers";
import { termsHandlers } from "./terms/termsHandlers";
import { usageHandlers } from "./usage/usageHandlers";

/** Every request channel with its work. One without work yet is answered by the shell, which says so. */
export function registerIpc(shell: Shell, settings: Settings, account: Account): RunningWrites {
  const gateway = openGateway(settings, account);
  const images = openImageEngine(settings, account);
  const library = openLibrary(shell, settings);
  // Where two spreads have the same channel, the later one wins.
  const handlers: Partial<Handlers> = {
    ...fileHandlers(shell, settings.getPrefs),
    ...folderHandlers(shell, settings.getPrefs),
    ...libraryHandlers(shell, settings, library, account.anthropicRouteSafe),
    ...snapshotHandlers(shell.userData),
    ...termsHandlers(settings, account.reportTermsToAccount),
    ...usageHandlers(settings, { ...gateway, ...images }),
    ...accountHandlers(shell, settings, account),
    ...aiHandlers(gateway, account, library.forAssistant),
    ...imageHandlers(shell, settings, account, images),
    ...siteHandlers(settings, account),
    ...applicationHandlers(shell, settings),
    "app:trelvixLink": trelvixLink,
  };
  // `shell.stay` is called whenever a watched write fails.
  const writes = runningWrites(shell.stay);
  for (const channel of Object.keys(handlers) as RequestChannel[]) {
    // The union of all handler types can't be called with one list of arguments, hence the cast.
    const work = handlers[channel] as (...args: unknown[]) => unknown;
    // The last argument marks channels that cost credits: those under `claude:` whose next part
    // doesn't begin with get, set or test, and two others by their exact names.
    shell.answer(channel, WRITES.test(channel) ? writes.watch(work) : work, PAID.test(channel));
  }
  account.onCharge((charge) => shell.push("account:charge", charge));
  return writes;
}

/** Requests that cost credits. */
const PAID = /^(claude:(?!get|set|test)|image:generate$|site:fetchSatellite$)/;

/** Requests that put the user's work on disk. */
const WRITES = /^(project|snap):/;
/**
 * The longest that `done` holds anyone up, even if a write never ends.
 */
const WRITES_WITHIN_MS = 10_000;

/**
 * Lets the caller wait for writes without knowing which they are.
 */
export interface RunningWrites {
  /** Resolves when they have ended; null when there are none. */
  done(): Promise<unknown> | null;
}

/** The page may be gone while the host still writes what it sent last. */
function runningWrites(failed: () => void) {
  // Shared by `watch`, which adds and removes, and `done`, which only reads.
  const running = new Set<Promise<unknown>>();
  return {
    watch:
      (work: (...args: unknown[]) => unknown) =>
      (...args: unknown[]) => {
        // Work that returns a plain value is tracked as a promise too.
        const result = Promise.resolve(work(...args));
        running.add(result);
        // This chain handles the failure for itself; the caller still gets `result` with its own
        // rejection.
        result.catch(failed).finally(() => running.delete(result));
        return result;
      },
    done() {
      // Null rather than a resolved promise, so that the caller can go on at once.
      if (running.size === 0) return null;
      const late = new Promise((resolve) => setTimeout(resolve, WRITES_WITHIN_MS));
      // `allSettled` waits for the other writes when one fails. It takes the set as it is now: a
      // write that starts later isn't waited for.
      return Promise.race([Promise.allSettled(running), late]);
    },
  };
}
