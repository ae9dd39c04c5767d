import { useEffect } from "react";
import { isOutdated } from "../store/isOutdated";
import { store, useStore } from "../store/store";
import { buildModel, knowPlans } from "./buildModel";

/**
 * Builds the model of a drawing project whenever there is none, or an older one than the drawings ask for. One that was
 * opened with its project is there already: its plans are read meanwhile, so that the first correction needn't wait.
 */
export function useFreshModel(): void {
  const floors = useStore(({ project }) => project.floors);
  const isDue = useStore((state) => isOutdated(state) || (state.project.source === "dxf" && !state.project.bim));
  useEffect(() => {
    if (floors.length === 0) return;
    const left = new AbortController();
    if (!isDue) {
      knowPlans(left.signal).catch(() => {});
      return () => left.abort();
    }
    void buildModel(left.signal).then((bim) => {
      // Stopped, or refused: the error line says what to do there.
      if (bim || left.signal.aborted || store().project.bim) return;
      const { ui, setStage, setError } = store();
      setStage("interpret");
      setError(ui.error);
    });
    return () => left.abort();
  }, [isDue, floors]);
}
