import { mkdir, readdir } from "node:fs/promises";
import { join } from "node:path";
import type { TextPieces } from "../../shared/channels/textPieces";
import type { Project } from "../../shared/project/project";
import { type AutosaveInfo, type ProjectSummary, type SnapshotMeta, workOf } from "../../shared/project/snapshot";
import { inTurn } from "../files/inTurn";
import { describeCopy, moveCopy, PROJECT_ENDING, readCopy, removeCopy, summarise, writeCopy } from "./copies";
import type { History } from "./history";
import { timeName } from "./names";

/** Works that were left keep their copies beside the current one, at most this many. */
const MOST_LEFT = 4;

export interface Autosave {
  autosaveProject(project: Project | TextPieces, summary?: ProjectSummary): Promise<{ at: string; size: number }>;
  autosaveInfo(): Promise<AutosaveInfo | null>;
  readAutosave(work?: string): Promise<Blob | null>;
  clearAutosave(): Promise<void>;
}

/**
 * The last state of the work on the open project, and of those that were left before it. Only its own work writes over a
 * copy. What has no place here any more becomes a version in its project's history.
 */
export function openAutosave(folder: string, history: Pick<History, "takeOver">): Autosave {
  const current = join(folder, `current${PROJECT_ENDING}`);

  const projectFiles = async (): Promise<string[]> =>
    (await readdir(folder).catch(() => []))
      .filter((name) => name.endsWith(PROJECT_ENDING))
      .map((name) => join(folder, name));

  /** Newest first. */
  const copies = async (): Promise<SnapshotMeta[]> => {
    const found = (await Promise.all((await projectFiles()).map(describe))).filter((copy) => copy !== null);
    const time = ({ file, at }: SnapshotMeta) => (file === current ? Infinity : Date.parse(at) || 0);
    return found.sort((a, b) => time(b) - time(a) || 0);
  };

  const makeRoom = async (work: string): Promise<void> => {
    const left = (await copies()).filter(({ file }) => file !== current);
    // What was recovered from there is in the current copy now.
    for (const copy of left) if (workOf(copy) === work) await removeCopy(copy.file);
    const others = left.filter((copy) => workOf(copy) !== work);
    while (others.length > MOST_LEFT) {
      // An older copy of the same project gives way before another one's only copy.
      const older = others.findLastIndex(({ projectId }, i) =>
        others.slice(0, i).some((newer) => newer.projectId === projectId),
      );
      const [leaving] = others.splice(older, 1);
      await history.takeOver(leaving);
    }
  };

  // One after the other: a copy must not be moved while it is written or read.
  return {
    autosaveProject: (project, summary) =>
      inTurn(folder, async () => {
        await mkdir(folder, { recursive: true });
        const about = summarise(project, summary);
        const work = about.work ?? about.projectId;
        const last = await describe(current);
        const isAnother = last && workOf(last) !== work;
        const { at, size } = await writeCopy(current, project, { ...about, work }, { label: "autosave" }, async () => {
          if (isAnother) await moveCopy(last, join(folder, timeName(Date.now()) + PROJECT_ENDING));
        });
        // The copy is safe; what doesn't find its place now does so after the next one.
        await makeRoom(work).catch(() => {});
        return { at, size };
      }),

    autosaveInfo: () =>
      inTurn(folder, async () => {
        const [newest, ...older] = await copies();
        return newest ? { ...newest, ...(older.length > 0 && { older }) } : null;
      }),

    readAutosave: (work) =>
      inTurn(folder, async () => {
        const copy = (await copies()).find((copy) => work === undefined || workOf(copy) === work);
        return copy ? readCopy(copy.file).catch(() => null) : null;
      }),

    clearAutosave: () =>
      inTurn(folder, async () => {
        for (const file of await projectFiles()) await removeCopy(file);
      }),
  };
}

const describe = (file: string) => describeCopy(file, "autosave");
