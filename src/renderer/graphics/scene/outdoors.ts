import { type Material, ShaderChunk } from "three";

/**
 * Lamps throw no shadows in realtime: they would light the lawn and the eaves through the walls. Outdoor materials leave
 * them out; path tracers see where their light really falls.
 */
export function outdoors<M extends Material>(material: M): M {
  material.onBeforeCompile = leaveOutLamps;
  return material;
}

const leaveOutLamps: Material["onBeforeCompile"] = (shader) => {
  shader.fragmentShader = shader.fragmentShader.replace("#include <lights_fragment_begin>", LIGHTS_WITHOUT_LAMPS);
};

const LIGHTS_WITHOUT_LAMPS = ShaderChunk.lights_fragment_begin.replace("( NUM_POINT_LIGHTS > 0 )", "0");
