import { readFile, rm, stat, writeFile } from "node:fs/promises";
import type { TextPieces } from "../../shared/channels/textPieces";
import { parseProject } from "../../shared/project/parseProject";
import type { Project } from "../../shared/project/project";
import { type ProjectSummary, type SnapshotMeta, summaryOf } from "../../shared/project/snapshot";
import { projectText } from "../files/projects";
import { writeAtomic } from "../files/writeAtomic";

export const PROJECT_ENDING = ".tirva.json";
const META_ENDING = ".meta.json";

/** The small file beside each copy, from which lists are shown without opening whole projects. */
export const metaPath = (projectFile: string): string => projectFile.replace(/\.tirva\.json$/, META_ENDING);

/** What a project's text holds is told with it, so that nobody has to read it. */
export const summarise = (project: Project | TextPieces, summary?: ProjectSummary): ProjectSummary =>
  summary ?? summaryOf(project as Project);

export async function writeCopy(
  file: string,
  project: Project | TextPieces,
  { projectId, name, counts }: ProjectSummary,
  about: Pick<SnapshotMeta, "label" | "stage">,
): Promise<SnapshotMeta> {
  const at = new Date().toISOString();
  // A crash may come between the two writes: no description is better than one of another text.
  await rm(metaPath(file), { force: true });
  const size = await writeAtomic(file, projectText(project));
  const meta: SnapshotMeta = { file, at, ...about, projectId, name, size, counts };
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
    const [meta, { size }] = await Promise.all([readFile(metaPath(file), "utf8"), stat(file)]);
    return { ...(JSON.parse(meta) as SnapshotMeta), file, size };
  } catch {
    return null;
  }
}

export const readCopy = async (file: string): Promise<Blob> => new Blob([await readFile(file)]);

export async function removeCopy(file: string): Promise<void> {
  await rm(file, { force: true });
  await rm(metaPath(file), { force: true });
}
