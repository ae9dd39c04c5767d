import { type Material, type PointLight, ShaderChunk, Vector3 } from "three";

/** Every light that is on makes every shader longer. */
const MOST_SHOWN = 24;

/** For realtime views: a lamp farther away than the nearest ones adds nothing that could be seen. `eye`: engine space. */
export function showNearestLamps(lamps: readonly PointLight[], eye: Readonly<Vector3>): void {
  if (lamps.length <= MOST_SHOWN) return;
  const place = new Vector3();
  const byDistance = lamps
    .map((lamp) => ({ lamp, distance: eye.distanceToSquared(place.setFromMatrixPosition(lamp.matrixWorld)) }))
    .sort((a, b) => a.distance - b.distance);
  for (const [i, { lamp }] of byDistance.entries()) lamp.visible = i < MOST_SHOWN;
}

/** For path tracers. */
export function showAllLamps(lamps: readonly PointLight[]): void {
  for (const lamp of lamps) lamp.visible = true;
}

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
