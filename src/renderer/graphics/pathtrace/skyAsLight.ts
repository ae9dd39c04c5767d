import { DataTexture } from "three";
import { perRecord } from "../../../shared/perRecord";
import type { BuiltScene } from "../kit/types";
import { isDrawnSky } from "../scene/sharedSky";
import { asSky } from "../scene/skyTexture";

/** A camera that is set for white walls in the shade sees less of the sky's blue on them. */
const PALENESS = 0.6;

/** After sunset the sky is the only light outside, and the picture is exposed for it. */
const EVENING = 1.8;

/** Runs `work` while the drawn sky lights the scene as such a camera shows it. What is seen of it stays as it is. */
export function withPaleSkylight<Result>({ scene, sun }: BuiltScene, work: () => Result): Result {
  const { environment, environmentIntensity } = scene;
  if (environment instanceof DataTexture && isDrawnSky(environment)) {
    scene.environment = paleSky(environment);
    if (sun.intensity === 0) scene.environmentIntensity *= EVENING;
  }
  try {
    return work();
  } finally {
    Object.assign(scene, { environment, environmentIntensity });
  }
}

const paleSky = perRecord((sky: DataTexture): DataTexture => {
  const colors = (sky.image.data as Float32Array<ArrayBuffer>).slice();
  for (let i = 0; i < colors.length; i += 4) {
    const light = 0.2126 * colors[i] + 0.7152 * colors[i + 1] + 0.0722 * colors[i + 2];
    for (let k = i; k < i + 3; k++) colors[k] += (light - colors[k]) * PALENESS;
  }
  return asSky(colors);
});
