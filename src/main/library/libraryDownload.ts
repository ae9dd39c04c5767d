import { readdir, stat } from "node:fs/promises";
import { join } from "node:path";
import type { FetchProgress, FetchStatus } from "../../shared/channels/library";
import type { FetchOptions } from "../../shared/library/downloadSelection";
import { messageOf } from "../../shared/text/messageOf";
import { fetchLibrary } from "./fetchLibrary";
import type { LibraryRoots } from "./libraryRoots";

const PUSH_EVERY_MS = 250;

const now = (): string => new Date().toISOString();

/** The download of the whole library: at most one at a time, behind the user's work. */
export function openLibraryDownload(
  { libraryFolder, ensureLibraryFolder }: Pick<LibraryRoots, "libraryFolder" | "ensureLibraryFolder">,
  push: (status: FetchStatus) => void,
  fetch = fetchLibrary,
) {
  let status: Omit<FetchStatus, "folder"> = {
    running: false,
    startedAt: null,
    finishedAt: null,
    progress: null,
    error: null,
    folderBytes: 0,
    options: null,
  };
  let cancel: AbortController | null = null;
  let lastPush = Number.NEGATIVE_INFINITY;

  const known = (): FetchStatus => ({ ...status, folder: libraryFolder() });
  const send = () => {
    lastPush = performance.now();
    push(known());
  };
  const follow = (progress: FetchProgress) => {
    const isTurn = progress.phase !== status.progress?.phase;
    status = { ...status, progress };
    if (isTurn || performance.now() - lastPush >= PUSH_EVERY_MS) send();
  };
  const run = async (options: Partial<FetchOptions>, signal: AbortSignal) => {
    let error: string | null = null;
    try {
      const out = await ensureLibraryFolder();
      status = { ...status, folderBytes: await folderSize(out) };
      await fetch({ ...options, out }, follow, signal);
    } catch (reason) {
      error = messageOf(reason);
    }
    const folderBytes = await folderSize(libraryFolder());
    status = { ...status, running: false, stopping: false, finishedAt: now(), folderBytes, error };
    cancel = null;
    send();
  };

  const libraryFetchStatus = async (): Promise<FetchStatus> => {
    await ensureLibraryFolder().catch(() => {});
    const folderBytes = status.running ? status.folderBytes : await folderSize(libraryFolder());
    return { ...known(), folderBytes };
  };

  return {
    libraryFetchStatus,
    /** Answers at once. A running download goes on; its state is the answer. */
    startLibraryFetch(options: Partial<FetchOptions> = {}): FetchStatus {
      if (cancel) return known();
      cancel = new AbortController();
      const { folderBytes } = status;
      status = { running: true, startedAt: now(), finishedAt: null, progress: null, error: null, folderBytes, options };
      void run(options, cancel.signal);
      return known();
    },
    /** The download ends when the items at work are finished. */
    cancelLibraryFetch(): Promise<FetchStatus> {
      if (cancel && !status.stopping) {
        cancel.abort();
        status = { ...status, stopping: true };
        send();
      }
      return libraryFetchStatus();
    },
  };
}

const walks = new Map<string, Promise<number>>();

/** Bytes of all files below a folder. All who ask while it is being measured get the same answer. */
function folderSize(folder: string): Promise<number> {
  const walk = walks.get(folder) ?? sizeBelow(folder).finally(() => walks.delete(folder));
  walks.set(folder, walk);
  return walk;
}

async function sizeBelow(folder: string): Promise<number> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  let size = 0;
  const folders = entries.filter((entry) => entry.isDirectory());
  const files = entries.filter((entry) => entry.isFile());
  for (const { size: own } of await Promise.all(
    files.map(({ name }) => stat(join(folder, name)).catch(() => ({ size: 0 }))),
  )) {
    size += own;
  }
  // One after another: thousands of folders at once would keep the disk from everyone else.
  for (const { name } of folders) size += await sizeBelow(join(folder, name));
  return size;
}
