import { renameSync } from "node:fs";
import { rename } from "node:fs/promises";
import { setTimeout as pause } from "node:timers/promises";

/** On Windows, virus scanners and cloud folders hold a file for a moment after it was written. */
const HELD = ["EACCES", "EBUSY", "EPERM"];
const HELD_AT_MOST_MS = 1000;
/** The window waits for this one. */
const HELD_AT_MOST_SYNC_MS = 200;

const isHeld = (error: unknown, until: number): boolean =>
  HELD.includes((error as NodeJS.ErrnoException).code ?? "") && performance.now() < until;

/** Puts one file in the place of another, as a finished draft. */
export async function replaceFile(draft: string, path: string): Promise<void> {
  for (const until = performance.now() + HELD_AT_MOST_MS; ; await pause(20)) {
    try {
      return await rename(draft, path);
    } catch (error) {
      if (!isHeld(error, until)) throw error;
    }
  }
}

export function replaceFileSync(draft: string, path: string): void {
  for (const until = performance.now() + HELD_AT_MOST_SYNC_MS; ; ) {
    try {
      renameSync(draft, path);
      return;
    } catch (error) {
      if (!isHeld(error, until)) throw error;
    }
  }
}
