import { useEffect, useState } from "react";
import { type SnapshotMeta, workOf } from "../../shared/project/snapshot";
import { useStore } from "../store/store";
import { leftIsKept } from "./autosave";
import { isSaved } from "./projectCommands";

export interface Recovery {
  /** Newest first. */
  copies: readonly SnapshotMeta[];
  /** The first is from this run: another project has just taken its place. */
  wasLeft: boolean;
}

/**
 * What the user may want back: at the start what earlier runs left, later also the work that they have just left. It stays
 * on offer until they have answered.
 */
export function useRecovery(): [Recovery | null, answered: () => void] {
  const [recovery, setRecovery] = useState<Recovery>({ copies: [], wasLeft: false });
  useEffect(() => {
    let isThere = true;
    const offer = async (find: () => Promise<SnapshotMeta[]>, wasLeft: boolean) => {
      const found = await find().catch(() => []);
      if (!isThere || found.length === 0) return;
      setRecovery(({ copies }) => ({ copies: [...found, ...without(copies, found)], wasLeft }));
    };
    void offer(copiesOnDisk, false);
    const stop = useStore.subscribe(({ ui }, { project, ui: { work } }) => {
      if (ui.work !== work && !isSaved(project)) void offer(() => copiesOf(work), true);
    });
    return () => {
      isThere = false;
      stop();
    };
  }, []);
  // Whoever takes one back leaves another work by that, which is on offer then.
  const answered = () => setRecovery((now) => ({ ...now, copies: without(now.copies, recovery.copies) }));
  return [recovery.copies.length > 0 ? recovery : null, answered];
}

const without = (copies: readonly SnapshotMeta[], others: readonly SnapshotMeta[]): SnapshotMeta[] =>
  copies.filter((copy) => !others.some((other) => workOf(other) === workOf(copy)));

async function copiesOnDisk(): Promise<SnapshotMeta[]> {
  const newest = await window.tirva.snapshots.autosaveInfo();
  return newest ? [newest, ...(newest.older ?? [])] : [];
}

async function copiesOf(work: string): Promise<SnapshotMeta[]> {
  await leftIsKept();
  return (await copiesOnDisk()).filter((copy) => workOf(copy) === work);
}
