import { DirectionalLight, HemisphereLight, type Material, Mesh, MeshStandardMaterial, type Object3D } from "three";
import type { BuiltScene } from "../kit/types";
import { buildScene } from "../scene/buildScene";
import { LAND_LAYER } from "../scene/openLand";

/**
 * The scene of a model as other programs should get it: the building and its site, without the land to the horizon and
 * the paper under a plan. It is no scene for a view; whoever asked for it disposes it.
 */
export function sceneForFiles(...model: Parameters<typeof buildScene>): BuiltScene {
  const built = buildScene(...model);
  const { scene } = built;
  scene.traverse(shareRoughness);
  scene.getObjectByName("backdrop")?.removeFromParent();
  for (const part of [...scene.children]) {
    // Files know no light of the sky.
    if (part.layers.isEnabled(LAND_LAYER) || part instanceof HemisphereLight) part.removeFromParent();
    if (part instanceof DirectionalLight) pointForward(part);
  }
  return built;
}

/** In files lights shine along their own -z, not towards a target. */
function pointForward(light: DirectionalLight): void {
  light.lookAt(light.target.position);
  light.add(light.target);
  light.target.position.set(0, 0, -1);
}

/**
 * glTF keeps roughness and metalness in one image. The exporter paints a new one for each material, unless both are the
 * same already; without metalness it doesn't matter what its image holds.
 */
function shareRoughness(part: Object3D): void {
  if (!(part instanceof Mesh)) return;
  for (const material of [part.material].flat() as Material[]) {
    if (!(material instanceof MeshStandardMaterial) || material.metalness > 0) continue;
    material.metalnessMap ??= material.roughnessMap;
  }
}
