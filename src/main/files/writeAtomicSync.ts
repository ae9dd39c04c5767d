import { closeSync, fsyncSync, openSync, rmSync, writeFileSync } from "node:fs";
import { newDraftName } from "./draft";
import { replaceFileSync } from "./replaceFile";

/** For small files that are read and written in one step; everything else goes through `writeAtomic`. */
export function writeAtomicSync(path: string, text: string): void {
  const draft = newDraftName(path);
  try {
    const file = openSync(draft, "wx", 0o600);
    try {
      writeFileSync(file, text);
      // A rename can reach the disk before the content does: after a power cut the file would be empty.
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    replaceFileSync(draft, path);
  } catch (error) {
    rmSync(draft, { force: true });
    throw error;
  }
}
