import { useEffect, useState } from "react";
import type { Project } from "../../shared/project/project";
import type { AutosaveInfo, SnapshotMeta } from "../../shared/project/snapshot";
import { useStore } from "../store/store";
import { autosaveNow } from "./autosave";

export interface Recovery {
  copy: AutosaveInfo;
  /** From this run: the project that another one has just taken the place of. */
  wasLeft: boolean;
}

/** What the user may want back: at the start what the last run left, later the project that they have just left. */
export function useRecovery(): [Recovery | null, close: () => void] {
  const [recovery, setRecovery] = useState<Recovery | null>(null);
  useEffect(() => {
    let asked = 0;
    const offer = async (wasLeft: boolean, find: () => Promise<AutosaveInfo | null | undefined>) => {
      const own = ++asked;
      const copy = await find().catch(() => null);
      if (own === asked) setRecovery(copy && isWorthIt(copy) ? { copy, wasLeft } : null);
    };
    void offer(false, () => window.tirva.snapshots.autosaveInfo());
    const stop = useStore.subscribe(({ project, ui }, { project: left, ui: before }) => {
      if (project.id !== left.id) void offer(true, () => copyOf(left));
      // Whoever begins with something else has decided; the copy is offered again at the next start.
      else if (isEmpty(left) && !isEmpty(project)) setRecovery(null);
      // Also whoever goes on with the project that was opened in its place.
      else if (ui.stage !== before.stage) setRecovery((offered) => (offered?.wasLeft ? null : offered));
    });
    return () => {
      asked++;
      stop();
    };
  }, []);
  return [recovery, () => setRecovery(null)];
}

const isWorthIt = ({ counts }: SnapshotMeta): boolean => counts.floors + counts.walls + counts.renders > 0;

const isEmpty = ({ floors, bim, renders }: Project): boolean => floors.length === 0 && !bim && renders.length === 0;

/** Once it is on disk: the new project moves it aside there. */
async function copyOf(project: Project): Promise<AutosaveInfo | undefined> {
  if (isEmpty(project)) return undefined;
  await autosaveNow();
  const { older = [], ...newest } = (await window.tirva.snapshots.autosaveInfo()) ?? {};
  return [newest as AutosaveInfo, ...older].find(({ projectId }) => projectId === project.id);
}
