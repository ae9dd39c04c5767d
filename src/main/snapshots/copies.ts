import { readFile, rm, stat, writeFile } from "node:fs/promises";
import type { TextPieces } from "../../shared/channels/textPieces";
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
  const size = await writeAtomic(file, projectText(project));
  const meta: SnapshotMeta = { file, at, ...about, projectId, name, size, counts };
  await writeFile(metaPath(file), JSON.stringify(meta));
  return meta;
}

/** As it stands on disk now; null when the copy or its meta file is missing or damaged. */
export async function readMeta(file: string): Promise<SnapshotMeta | null> {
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
