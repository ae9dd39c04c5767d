import { useStore } from "../store/store";
import { autosaveNow, takeSnapshot } from "./autosave";
import { readProject } from "./readProject";

/**
 * Puts a kept copy in the place of the open project, which is kept first. The copy is read before that: a full history
 * drops its oldest entry for the new one, and that may be the chosen one.
 */
export async function restoreSnapshot(file: string): Promise<void> {
  const { getState } = useStore;
  const { work } = getState().ui;
  const stored = await readProject(await window.tirva.snapshots.read(file));
  let kept: unknown;
  // Work that ends while the copy is written belongs to it too.
  while (kept !== getState().project) {
    kept = getState().project;
    await takeSnapshot("Πριν την επαναφορά", getState().ui.stage, true);
  }
  getState().loadProject(stored, work);
  await autosaveNow();
}
