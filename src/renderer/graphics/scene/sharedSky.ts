import type { DataTexture, Vector3 } from "three";
import { makeSkyTexture } from "./skyTexture";

/**
 * Scenes follow each other under the same sun. The last sky is kept, and with it the light maps that the renderers
 * made of it; an older one goes with the last scene that shows it.
 */
let last: { key: string; sky: DataTexture } | null = null;
const users = new Map<DataTexture, number>();

export function borrowSky(sun: Readonly<Vector3>, turbidity: number, intensity: number): DataTexture {
  const key = [...sun, turbidity, intensity].join();
  if (last?.key !== key) {
    const before = last?.sky;
    last = { key, sky: makeSkyTexture(sun, turbidity, intensity) };
    if (before && !users.has(before)) before.dispose();
  }
  users.set(last.sky, (users.get(last.sky) ?? 0) + 1);
  return last.sky;
}

/** Not a photograph. */
export const isDrawnSky = (sky: DataTexture): boolean => users.has(sky);

export function returnSky(sky: DataTexture): void {
  const others = (users.get(sky) ?? 0) - 1;
  if (others > 0) {
    users.set(sky, others);
    return;
  }
  users.delete(sky);
  if (sky !== last?.sky) sky.dispose();
}
