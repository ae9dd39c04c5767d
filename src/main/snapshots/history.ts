import { mkdir, readdir, rm } from "node:fs/promises";
import { join, resolve } from "node:path";
import type { TextPieces } from "../../shared/channels/textPieces";
import type { Project } from "../../shared/project/project";
import type { ProjectSummary, SnapshotMeta } from "../../shared/project/snapshot";
import { DRAFT_ENDING } from "../files/draft";
import { inTurn } from "../files/inTurn";
import { isBelow } from "../files/isBelow";
import { describeCopy, moveCopy, PROJECT_ENDING, readCopy, removeCopy, summarise, writeCopy } from "./copies";
import { labelOf, safeId, slug, timeName, timeOf } from "./names";

const MAX_SNAPSHOTS_PER_PROJECT = 40;

export interface History {
  addSnapshot(
    project: Project | TextPieces,
    label: string,
    stage?: string,
    summary?: ProjectSummary,
  ): Promise<SnapshotMeta>;
  /** An autosave that has no place there any more. */
  takeOver(copy: SnapshotMeta): Promise<void>;
  /** Newest first. */
  listSnapshots(projectId: string): Promise<SnapshotMeta[]>;
  readSnapshot(file: string): Promise<Blob>;
  deleteSnapshot(file: string): Promise<void>;
  clearSnapshots(projectId: string): Promise<void>;
}

/** The named versions of each project. `autosaves` may be read and removed by path as well. */
export function openHistory(folder: string, autosaves: string): History {
  const folderOf = (projectId: string) => join(folder, safeId(projectId));
  const guarded = (file: string): string => {
    const path = resolve(file);
    if (![folder, autosaves].some((home) => isBelow(home, path))) {
      throw new Error("Μη έγκυρη διαδρομή στιγμιότυπου.");
    }
    return path;
  };
  return {
    addSnapshot(project, label, stage, summary) {
      const about = summarise(project, summary);
      const home = folderOf(about.projectId);
      return inTurn(home, async () => {
        await mkdir(home, { recursive: true });
        // The time comes first and in a fixed width: names in order are snapshots in order. A clock that was set back
        // doesn't make the new one older than those that are there.
        const newest = Math.max(...(await projectFiles(home)).map(timeOf), 0);
        const time = timeName(Math.max(Date.now(), newest + 1));
        const file = join(home, `${time}__${slug(label)}${PROJECT_ENDING}`);
        const meta = await writeCopy(file, project, about, { label, stage });
        await prune(home, file);
        return meta;
      });
    },
    takeOver(copy) {
      const home = folderOf(copy.projectId);
      return inTurn(home, async () => {
        await mkdir(home, { recursive: true });
        const label = "Αυτόματη αποθήκευση";
        const file = join(home, `${timeName(Date.parse(copy.at) || Date.now())}__${slug(label)}${PROJECT_ENDING}`);
        await moveCopy({ ...copy, label }, file);
        await prune(home, file);
      });
    },
    async listSnapshots(projectId) {
      const newestFirst = (await projectFiles(folderOf(projectId))).reverse();
      const described = newestFirst.map((file) => describeCopy(file, labelOf(file), timeOf(file)));
      return (await Promise.all(described)).filter((meta) => meta !== null);
    },
    readSnapshot: async (file) => readCopy(guarded(file)),
    deleteSnapshot: async (file) => removeCopy(guarded(file)),
    clearSnapshots: (projectId) => rm(folderOf(projectId), { recursive: true, force: true }),
  };
}

/** Keeps the newest copies, and the one just written whatever the others are called. */
async function prune(home: string, written: string): Promise<void> {
  const others = (await projectFiles(home)).filter((file) => file !== written);
  for (const file of others.slice(0, 1 - MAX_SNAPSHOTS_PER_PROJECT)) await removeCopy(file);
  // What an earlier run was cut short in.
  const drafts = (await readdir(home)).filter((name) => name.endsWith(DRAFT_ENDING));
  for (const name of drafts) await rm(join(home, name), { force: true });
}

/** Oldest first. */
async function projectFiles(home: string): Promise<string[]> {
  const names = await readdir(home).catch(() => []);
  return names
    .filter((name) => name.endsWith(PROJECT_ENDING))
    .sort()
    .map((name) => join(home, name));
}
