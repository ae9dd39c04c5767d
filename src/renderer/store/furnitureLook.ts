import type { SceneSetup } from "../../shared/scene/setup";
import { useStore } from "./store";

/** How the scene draws furniture and objects that have no look of their own. */
export type FurnitureLook = "volumes" | "plain" | "models";

export function furnitureLookOf(scene: SceneSetup | null | undefined): FurnitureLook {
  if (!scene || scene.furnitureVolumes) return "volumes";
  return scene.furnitureModels === false ? "plain" : "models";
}

export function setFurnitureLook(look: FurnitureLook): void {
  const { ensureScene, patchScene } = useStore.getState();
  if (!ensureScene()) return;
  patchScene({ furnitureModels: look === "models", furnitureVolumes: look === "volumes" });
}
