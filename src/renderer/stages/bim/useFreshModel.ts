import { useEffect } from "react";
import { useStore } from "../../store/store";

/** Builds the model of a drawing project whenever there is none, or an older one than the drawings ask for. */
export function useFreshModel(): void {
  const floors = useStore(({ project }) => project.floors);
  const isDue = useStore(({ project, ui }) => project.source === "dxf" && (!project.bim || !!ui.stale.bim));
  const hasNothing = useStore(({ project }) => !project.bim && project.floors.length === 0);
  useEffect(() => {
    // The way back has led to the project before its first drawing.
    if (hasNothing) useStore.getState().setStage("import");
  }, [hasNothing]);
  useEffect(() => {
    if (!isDue || floors.length === 0) return;
    // A large plan takes its time: let the window show first what it is waiting for.
    let timer = 0;
    const frame = requestAnimationFrame(() => {
      timer = window.setTimeout(buildQuietly);
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [isDue, floors]);
}

/** The model follows from the drawings: building it is no step of the user's to undo, and ends no way forward. */
function buildQuietly(): void {
  const { history, future, rebuildBim } = useStore.getState();
  if (rebuildBim()) useStore.setState({ history, future });
}
