import { readFile, rm, stat, writeFile } from "node:fs/promises";
import type { TextPieces } from "../../shared/channels/textPieces";
import { isNumber, isText, maybe, recordOf } from "../../shared/checks";
import { parseProject } from "../../shared/project/parseProject";
import type { Project } from "../../shared/project/project";
import { type ProjectSummary, type SnapshotMeta, summaryOf } from "../../shared/project/snapshot";
import { projectText } from "../files/projects";
import { replaceFile } from "../files/replaceFile";
import { writeAtomic } from "../files/writeAtomic";

export const PROJECT_ENDING = ".tirva.json";
const META_ENDING = ".meta.json";

/** The small file beside each copy, from which lists are shown without opening whole projects. */
const metaPath = (projectFile: string): string => projectFile.replace(/\.tirva\.json$/, META_ENDING);

/** What a project's text holds is told with it, so that nobody has to read it. */
export const summarise = (project: Project | TextPieces, summary?: ProjectSummary): ProjectSummary =>
  summary ?? summaryOf(project as Project);

/** `first` is done once there is room for the copy, before it takes the place of what stands there. */
export async function writeCopy(
  file: string,
  project: Project | TextPieces,
  { projectId, work, name, counts }: ProjectSummary,
  about: Pick<SnapshotMeta, "label" | "stage">,
  first: () => Promise<void> = async () => {},
): Promise<SnapshotMeta> {
  const at = new Date().toISOString();
  const size = await writeAtomic(file, projectText(project), undefined, async () => {
    await first();
    // A crash may come between the two writes: no description is better than one of another text.
    await rm(metaPath(file), { force: true });
  });
  const meta: SnapshotMeta = { file, at, ...about, projectId, ...(work && { work }), name, size, counts };
  await writeFile(metaPath(file), JSON.stringify(meta));
  return meta;
}

/**
 * As it stands on disk now, by its meta file or, without one, by its text with this label and time. Null when there is
 * no copy, or none that can be read.
 */
export async function describeCopy(file: string, label: string, time = 0): Promise<SnapshotMeta | null> {
  const meta = await readMeta(file);
  if (meta) return meta;
  try {
    const stored = await readCopy(file);
    const { updatedAt, ...summary } = summaryOf(parseProject(await stored.text()) as Partial<Project>);
    return { file, at: time ? new Date(time).toISOString() : updatedAt, label, ...summary, size: stored.size };
  } catch {
    return null;
  }
}

async function readMeta(file: string): Promise<SnapshotMeta | null> {
  try {
    const [text, { size }] = await Promise.all([readFile(metaPath(file), "utf8"), stat(file)]);
    const meta: unknown = JSON.parse(text);
    return isMeta(meta) ? { ...meta, file, size } : null;
  } catch {
    return null;
  }
}

const isMeta = recordOf<SnapshotMeta>({
  at: isText,
  label: isText,
  projectId: isText,
  work: maybe(isText),
  name: isText,
  counts: recordOf<SnapshotMeta["counts"]>({ floors: isNumber, walls: isNumber, renders: isNumber }),
});

export const readCopy = async (file: string): Promise<Blob> => new Blob([await readFile(file)]);

/** Its new description is there first: a crash in between leaves the copy with one of its own, or with none. */
export async function moveCopy(copy: SnapshotMeta, file: string): Promise<void> {
  await writeFile(metaPath(file), JSON.stringify({ ...copy, file }));
  await replaceFile(copy.file, file);
  await rm(metaPath(copy.file), { force: true });
}

export async function removeCopy(file: string): Promise<void> {
  await rm(file, { force: true });
  await rm(metaPath(file), { force: true });
}
