import { create } from "zustand";
import type { Preferences } from "../../shared/channels/records";
import { messageOf } from "../../shared/text/messageOf";

interface PreferencesState {
  /** As the user sees them: what is stored, with the changes that are on their way. */
  prefs: Preferences;
  /** Why the last change wasn't stored. */
  failure: string | null;
}

export const usePreferences = create<PreferencesState>()(() => ({ prefs: {}, failure: null }));

/** Changes that wait while an earlier one is being written. */
let waiting: Preferences = {};
let writing: Promise<void> | null = null;

/** Other screens and the host change preferences too; one that can't be read leaves the last ones. */
export async function readPreferences(): Promise<void> {
  const stored = await window.tirva.prefs.get().catch(() => null);
  if (stored) usePreferences.setState({ prefs: { ...stored, ...waiting } });
}

/**
 * Stores one choice at once; "" brings its default back. Resolves when it has been written or has failed.
 * While the settings file is written, later letters of a field wait, and only the newest of them is written next.
 */
export function putPreference(key: string, value: string): Promise<void> {
  usePreferences.setState(({ prefs }) => ({ prefs: { ...prefs, [key]: value } }));
  waiting = { ...waiting, [key]: value };
  writing ??= writeWaiting().finally(() => {
    writing = null;
  });
  return writing;
}

async function writeWaiting(): Promise<void> {
  while (Object.keys(waiting).length > 0) {
    const patch = waiting;
    waiting = {};
    try {
      const stored = await write(patch);
      usePreferences.setState({ prefs: { ...stored, ...waiting }, failure: null });
    } catch (error) {
      usePreferences.setState({ failure: `Η ρύθμιση δεν αποθηκεύτηκε: ${messageOf(error)}` });
      await readPreferences();
    }
  }
}

/** The server's address has a channel of its own, which tidies it. */
async function write({ trelvixApiBase, ...patch }: Partial<Preferences>): Promise<Preferences> {
  if (trelvixApiBase !== undefined) await window.tirva.account.setApiBase(trelvixApiBase);
  return window.tirva.prefs.set(patch);
}
