/** Describes an autosaved or kept copy of a project without opening it. */
export interface SnapshotMeta {
  file: string;
  /** ISO time of the write. */
  at: string;
  label: string;
  stage?: string;
  projectId: string;
  name: string;
  /** Characters in the answer of a write, bytes in lists. */
  size: number;
  counts: { floors: number; walls: number; renders: number; aiImages: number; annotations: number };
}
