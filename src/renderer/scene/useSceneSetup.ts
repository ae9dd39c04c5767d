import { useEffect } from "react";
import type { SceneSetup } from "../../shared/scene/setup";
import { withoutStep } from "../store/steps";
import { store, useStore } from "../store/store";

/** The open project's setup. A model gets its first one here, also when a step back has taken it away. */
export function useSceneSetup(): SceneSetup | null {
  const bim = useStore(({ project }) => project.bim);
  const setup = useStore(({ project }) => project.scene);
  useEffect(() => {
    if (bim && !setup) withoutStep(store().ensureScene);
  }, [bim, setup]);
  return setup;
}
