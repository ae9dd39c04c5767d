/*
 * Switches a scene between 21:30 and 15:30 on its stored date and has the sun worked out anew.
 */
import type { BuildParams } from "../bim/params";
import type { SceneSetup } from "./setup";
import { recomputeSun } from "./sun";

/** Lamps on and the sun below the horizon, or back to the afternoon. The date stays. */
export function atNight(scene: SceneSetup, night: boolean, params: BuildParams): SceneSetup {
  const { sun, exposure, interiorLights } = scene;
  const day = sun.dateTime.slice(0, 10);
  // The limits spare a scene that is already bright enough. An exposure of 1.05 becomes 1.6 at
  // night and 1.2 on the way back, so a round trip doesn't restore it.
  const changed: SceneSetup = night
    ? {
        ...scene,
        night,
        sun: { ...sun, dateTime: `${day}T21:30`, skyIntensity: Math.max(0.3, sun.skyIntensity) },
        interiorLights: { ...interiorLights, enabled: true, intensity: Math.max(1.2, interiorLights.intensity) },
        exposure: Math.max(1.6, exposure),
      }
    : { ...scene, night, sun: { ...sun, dateTime: `${day}T15:30` }, exposure: Math.min(1.2, exposure) };
  // Must come last: the sun's angles follow from the `dateTime` set above.
  return recomputeSun(changed, params);
}
