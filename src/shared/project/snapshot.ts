import type { Project } from "./project";

/** Describes an autosaved or kept copy of a project without opening it. */
export interface SnapshotMeta {
  file: string;
  /** ISO time of the write. */
  at: string;
  label: string;
  stage?: string;
  projectId: string;
  /** The work that an autosave is of; absent in versions, and in older copies. */
  work?: string;
  name: string;
  /** Characters in the answer of a write, bytes in lists. */
  size: number;
  counts: { floors: number; walls: number; renders: number; aiImages: number; annotations: number; surveys?: number };
}

/** The newest autosaved copy; `older` are those of works that were left before it, newest first. */
export type AutosaveInfo = SnapshotMeta & { older?: SnapshotMeta[] };

/** What the host tells of a copy; it comes with the text of a project, so that nobody has to read it again. */
export type ProjectSummary = Pick<SnapshotMeta, "projectId" | "work" | "name" | "counts"> & { updatedAt: string };

/** Also of a project that an earlier version stored, with fewer lists. */
export const summaryOf = (project: Partial<Project>): ProjectSummary => ({
  projectId: project.id ?? "",
  name: project.name ?? "",
  updatedAt: project.updatedAt ?? "",
  counts: {
    // A model of another program has storeys without plans.
    floors: project.floors?.length || project.bim?.storeys?.length || 0,
    walls: project.bim?.walls?.length ?? 0,
    renders: project.renders?.length ?? 0,
    aiImages: project.aiImages?.length ?? 0,
    annotations: project.annotations?.length ?? 0,
    ...(project.site && { surveys: 1 }),
  },
});

/**
 * What the copies of one work share. Each opening of a project begins a new one, also of the same file: the id only names
 * the project's versions.
 */
export const workOf = ({ work, at }: Pick<SnapshotMeta, "work" | "at">): string => work ?? at;
