import type { Texture } from "three";

/** A clone shares the image and is the material's own: scenes dispose it, and may change how often it repeats. */
export function ownCopy(texture: Texture): Texture {
  const { version } = texture.source;
  const clone = texture.clone();
  // Cloning marks the shared image as a new one, and every edit would send all images to the graphics card again.
  texture.source.version = version;
  return clone;
}
