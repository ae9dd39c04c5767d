import type { SceneSetup } from "../../shared/scene/setup";
import { useStore } from "../store/store";

/** Furniture as boxes, in the application's own shapes, or as models of the library. A piece's own look wins. */
export type FurnitureLook = "volumes" | "plain" | "models";

export function furnitureLookOf(setup: SceneSetup | null): FurnitureLook {
  if (!setup || setup.furnitureVolumes) return "volumes";
  return setup.furnitureModels === false ? "plain" : "models";
}

export function setFurnitureLook(look: FurnitureLook): void {
  const { ensureScene, patchScene } = useStore.getState();
  if (ensureScene()) patchScene({ furnitureModels: look === "models", furnitureVolumes: look === "volumes" });
}
