import { useEffect, useState } from "react";
import type { AutosaveInfo } from "../../shared/project/snapshot";
import { startAutosave } from "../projects/autosave";

/** Each answer of the host is applied alone, whenever it arrives; one that fails leaves its piece as it was. */
export function useStartUp() {
  const [version, setVersion] = useState("");
  const [recovery, setRecovery] = useState<AutosaveInfo | null>(null);
  useEffect(() => {
    let shown = true;
    const apply = <Answer>(answer: Promise<Answer>, use: (value: Answer) => void) =>
      answer.then((value) => shown && use(value)).catch(() => undefined);

    apply(window.tirva.app.version(), setVersion);
    const stopAutosave = startAutosave();
    apply(window.tirva.snapshots.autosaveInfo(), (copy) => {
      if (copy && (copy.counts.floors || copy.counts.walls || copy.counts.renders)) setRecovery(copy);
    });
    return () => {
      shown = false;
      stopAutosave();
    };
  }, []);
  return { version, recovery, closeRecovery: () => setRecovery(null) };
}
