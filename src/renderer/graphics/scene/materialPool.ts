import {
  DoubleSide,
  FrontSide,
  type Material,
  type MeshPhysicalMaterial,
  ShaderChunk,
  type Side,
  Texture,
} from "three";
import type { MaterialDef } from "../../../shared/scene/material";
import { makeMaterial } from "../materials/makeMaterial";
import type { MaterialPool } from "./types";

/** A scene of thousands of elements has a few dozen materials. */
export function materialPool(): MaterialPool {
  const made = new Map<string, MeshPhysicalMaterial>();
  const all: Material[] = [];
  const materialOf = (def: MaterialDef, side: Side, isOutdoors: boolean) => {
    const key = `${JSON.stringify(def)}${side}${isOutdoors}`;
    const known = made.get(key);
    if (known) return known;
    const material = makeMaterial(def, { side });
    // Back faces alone let the sun shine in where two walls meet.
    material.shadowSide = DoubleSide;
    material.onBeforeCompile = isOutdoors ? leaveOutLamps : scatterLamps;
    // The model writers name their materials by these.
    material.name ||= def.name;
    made.set(key, material);
    all.push(material);
    return material;
  };
  return {
    all,
    get: (def, side = FrontSide) => materialOf(def, side, false),
    outdoors: (def, side = FrontSide) => materialOf(def, side, true),
  };
}

const leaveOutLamps: Material["onBeforeCompile"] = (shader) => {
  shader.fragmentShader = shader.fragmentShader.replace("#include <lights_fragment_begin>", LIGHTS_WITHOUT_LAMPS);
};

/** Walls throw much of a lamp's light back: no side of a piece of furniture is black. */
const scatterLamps: Material["onBeforeCompile"] = (shader) => {
  shader.fragmentShader = shader.fragmentShader.replace("#include <lights_fragment_begin>", LIGHTS_SCATTERED);
};

const LIGHTS_SCATTERED = ShaderChunk.lights_fragment_begin.replace(
  /pointLight = pointLights[\s\S]*?RE_Direct\([^;]*;/,
  `$&
		reflectedLight.indirectDiffuse += 0.35 * directLight.color * BRDF_Lambert( material.diffuseColor );`,
);

const LIGHTS_WITHOUT_LAMPS = ShaderChunk.lights_fragment_begin.replace("( NUM_POINT_LIGHTS > 0 )", "0");

/** Releases a material and its textures, which are clones of its own. */
export function disposeMaterial(material: Material): void {
  for (const value of Object.values(material)) if (value instanceof Texture) value.dispose();
  material.dispose();
}
