import { randomBytes } from "node:crypto";
import type { Stats } from "node:fs";
import { type FileHandle, open, readdir, rm, stat } from "node:fs/promises";
import { basename, dirname, join } from "node:path";

export const DRAFT_ENDING = ".tmp";

/** A draft that nobody has written to for so long was left by a crash. */
const LEFT_AFTER_MS = 600_000;

/** At a name that can be guessed there may be a link into another file, or a colleague's draft of the same one. */
export const newDraftName = (path: string): string => `${path}.${randomBytes(4).toString("hex")}${DRAFT_ENDING}`;

/** A new file beside another one, with the rights of that one. */
export async function openDraft(path: string): Promise<{ draft: string; file: FileHandle }> {
  const old = await stat(path).catch(() => null);
  const draft = newDraftName(path);
  const file = await open(draft, "wx", old ? 0o600 : 0o666);
  if (old) await takeRights(file, old);
  return { draft, file };
}

/** A group that the draft can't be given to has only the rights of everybody else. */
async function takeRights(file: FileHandle, { mode, gid }: Stats): Promise<void> {
  const rights = await file.chown(-1, gid).then(
    () => mode & 0o777,
    () => (mode & 0o707) | ((mode & 0o007) << 3),
  );
  // Some network drives know no rights.
  await file.chmod(rights).catch(() => {});
}

export async function removeLeftDrafts(path: string): Promise<void> {
  const [folder, start] = [dirname(path), `${basename(path)}.`];
  const names = await readdir(folder).catch(() => []);
  for (const name of names.filter(
    (one) => one.startsWith(start) && /^[0-9a-f]{8}\.tmp$/.test(one.slice(start.length)),
  )) {
    const draft = await stat(join(folder, name)).catch(() => null);
    if (draft && Date.now() - draft.mtimeMs > LEFT_AFTER_MS) await rm(join(folder, name), { force: true });
  }
}
