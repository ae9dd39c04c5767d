import { mkdir, rename, rm } from "node:fs/promises";
import { join } from "node:path";
import type { TextPieces } from "../../shared/channels/textPieces";
import type { Project } from "../../shared/project/project";
import type { AutosaveInfo, ProjectSummary, SnapshotMeta } from "../../shared/project/snapshot";
import { inTurn } from "../files/inTurn";
import { replaceFile } from "../files/replaceFile";
import { describeCopy, metaPath, PROJECT_ENDING, readCopy, removeCopy, summarise, writeCopy } from "./copies";

/** Newest first. Only the first is written to; what another project would overwrite there moves on to the next. */
const NAMES = ["current", "previous", "earlier"];

export interface Autosave {
  autosaveProject(project: Project | TextPieces, summary?: ProjectSummary): Promise<{ at: string; size: number }>;
  autosaveInfo(): Promise<AutosaveInfo | null>;
  readAutosave(file?: string): Promise<Blob | null>;
  clearAutosave(): Promise<void>;
}

/**
 * The last state of the open project, and of those that were left before it. What an earlier run left is offered to
 * the user, who may be working on something else by the time of the answer.
 */
export function openAutosave(folder: string): Autosave {
  const files = NAMES.map((name) => join(folder, name + PROJECT_ENDING));
  /** The project whose copy this run has written or handed back: it may be overwritten by its next state. */
  let continued: string | null = null;
  let reported: SnapshotMeta[] = [];
  const restored = new Set<string>();

  const moveAside = async (from: number): Promise<void> => {
    const copy = await describe(files[from]);
    const next = from + 1;
    if (!copy || isEmpty(copy) || next === files.length) return;
    // An older copy of the same project gives way to the newer one.
    const inTheWay = await describe(files[next]);
    if (inTheWay && inTheWay.projectId !== copy.projectId) await moveAside(next);
    // A crash may come in between: a copy is never left with another one's description.
    await rm(metaPath(files[next]), { force: true });
    await replaceFile(files[from], files[next]);
    await rename(metaPath(files[from]), metaPath(files[next])).catch(() => {});
  };
  const forgetRestored = async (projectId: string): Promise<void> => {
    for (const file of files.slice(1)) {
      const copy = await describe(file);
      if (copy?.projectId === projectId && restored.has(copy.at)) await removeCopy(file);
    }
  };
  const find = async (file: string | undefined): Promise<SnapshotMeta | null> => {
    const copies = await Promise.all(files.map(describe));
    const wanted = file ? reported.find((copy) => copy.file === file) : reported[0];
    if (!wanted) return file ? null : copies[0];
    const moved = copies.find((copy) => copy?.at === wanted.at && copy.projectId === wanted.projectId);
    // It may have been written again since.
    return moved ?? (copies[0]?.projectId === wanted.projectId ? copies[0] : null);
  };

  // One after the other: a copy must not be moved while it is written or read.
  return {
    autosaveProject: (project, summary) =>
      inTurn(folder, async () => {
        await mkdir(folder, { recursive: true });
        const about = summarise(project, summary);
        if (about.projectId !== continued) await moveAside(0);
        const { at, size } = await writeCopy(files[0], project, about, { label: "autosave" });
        continued = about.projectId;
        await forgetRestored(about.projectId);
        return { at, size };
      }),

    autosaveInfo: () =>
      inTurn(folder, async () => {
        const found = (await Promise.all(files.map(describe))).filter((copy) => copy !== null);
        // A page that starts knows no project yet, also when it does so in the middle of a run.
        continued = null;
        const isNewest = (copy: SnapshotMeta, i: number) =>
          found.findIndex(({ projectId }) => projectId === copy.projectId) === i;
        reported = found.filter(isNewest);
        const [newest, ...older] = reported;
        return newest ? { ...newest, ...(older.length > 0 && { older }) } : null;
      }),

    readAutosave: (file) =>
      inTurn(folder, async () => {
        const copy = await find(file);
        const stored = copy && (await readCopy(copy.file).catch(() => null));
        if (!copy || !stored) return null;
        if (copy.file === files[0]) continued = copy.projectId;
        restored.add(copy.at);
        return stored;
      }),

    clearAutosave: () =>
      inTurn(folder, async () => {
        for (const file of files) await removeCopy(file);
      }),
  };
}

const describe = (file: string) => describeCopy(file, "autosave");

const isEmpty = ({ counts }: SnapshotMeta): boolean => Object.values(counts).every((count) => count === 0);
