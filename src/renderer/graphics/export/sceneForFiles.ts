import {
  BufferAttribute,
  DirectionalLight,
  DoubleSide,
  HemisphereLight,
  type Material,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  type Scene,
} from "three";
import { floorName } from "../kit/names";
import type { BuiltScene } from "../kit/types";
import { buildScene } from "../scene/buildScene";
import { LAND_LAYER } from "../scene/openLand";
import { ROOF_UNDERSIDE } from "../scene/roof";

/**
 * The scene of a model as other programs should get it: the building and its site, without the land to the horizon and
 * the paper under a plan, and with the rooms' names on their floors. It is no scene for a view; whoever asked for it disposes it.
 */
export function sceneForFiles(...model: Parameters<typeof buildScene>): BuiltScene {
  const built = buildScene(...model);
  const { scene } = built;
  const [{ spaces }] = model;
  for (const { id, name } of spaces) {
    for (const floor of scene.getObjectsByProperty("name", floorName(id))) floor.name += ` ${name}`;
  }
  leaveOneSkin(scene);
  scene.traverse(shareRoughness);
  scene.traverse(limitColours);
  scene.getObjectByName("backdrop")?.removeFromParent();
  for (const part of [...scene.children]) {
    // Files know no light of the sky.
    if (part.layers.isEnabled(LAND_LAYER) || part instanceof HemisphereLight) part.removeFromParent();
    if (part instanceof DirectionalLight) pointForward(part);
  }
  scene.traverse(nameParts);
  return built;
}

/** Other programs list the parts of a thing one by one. */
function nameParts({ name, children }: Object3D): void {
  for (const part of children) part.name ||= name;
}

/** Most programs draw both sides of a face: the underside of a roof would show through its tiles. */
function leaveOneSkin(scene: Scene): void {
  for (const part of scene.getObjectsByProperty("name", ROOF_UNDERSIDE)) part.removeFromParent();
  for (const part of scene.getObjectsByProperty("name", "roof")) {
    for (const material of materialsOf(part)) material.side = DoubleSide;
  }
}

const materialsOf = (part: Object3D): Material[] => (part instanceof Mesh ? [part.material].flat() : []);

/** The tips of leaves are brighter than their material; files know no colour beyond white. */
function limitColours(part: Object3D): void {
  const colours = part instanceof Mesh && part.geometry.getAttribute("color");
  if (!colours) return;
  const limited = colours.array.map((value: number) => Math.min(1, value));
  part.geometry.setAttribute("color", new BufferAttribute(limited, colours.itemSize));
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
  for (const material of materialsOf(part)) {
    if (!(material instanceof MeshStandardMaterial) || material.metalness > 0) continue;
    material.metalnessMap ??= material.roughnessMap;
  }
}
