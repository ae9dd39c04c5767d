import type { Annotation } from "../../../shared/bim/annotation";
import type { BuildParams } from "../../../shared/bim/params";
import type { Camera } from "../../../shared/scene/camera";
import type { SceneSetup } from "../../../shared/scene/setup";
import type { SurroundingsSheet } from "../../../shared/scene/surroundings";

/** Two equal keys mean that the same model gives the same scene. */
export function sceneKey(
  setup: SceneSetup,
  { northAngleDeg }: Pick<BuildParams, "northAngleDeg">,
  annotations: readonly Annotation[],
  surroundings: SurroundingsSheet | null,
): string {
  const { materials, sun, context, interiorLights, spaceFloorOverrides, environment } = setup;
  const { night, furnitureModels, furnitureVolumes, plan3d, detail, presetId } = setup;
  return JSON.stringify([
    [materials, sun, context, interiorLights, spaceFloorOverrides, environment],
    [night, furnitureModels, furnitureVolumes, plan3d, detail, presetId],
    northAngleDeg,
    annotations.map(({ id, position, z, kind, placeholder, size, rotationDeg, storey, look }) => [
      [id, position, z, kind, placeholder, size, rotationDeg, storey, look],
    ]),
    surroundings?.items.map(({ dir, kind, distance, height, source }) => [dir, kind, distance, height, source]),
  ]);
}

/** The views of a 3D plan follow their records; any other is only taken up when it is chosen. */
export const planPose = ({ id, position, target, fov }: Camera): string =>
  id.startsWith("plan-") ? JSON.stringify([position, target, fov]) : "";
