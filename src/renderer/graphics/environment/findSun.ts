import { Vector3 } from "three";

export interface FoundSun {
  /** Towards the sun, in engine space. */
  sunDir: Vector3 | null;
  /** How many times brighter its spot is than the whole image. */
  sunContrast: number;
  /** Of the whole image, on average. */
  light: number;
}

/** The brightest block of a sky image: linear RGBA, the rows from its top. */
export function findSun(data: ArrayLike<number>, width: number, height: number): FoundSun {
  const size = Math.max(4, Math.floor(width / 128));
  let brightest = 0;
  let sum = 0;
  let blocks = 0;
  let spotX = 0;
  let spotY = 0;
  for (let top = 0; top + size <= height; top += size) {
    for (let left = 0; left + size <= width; left += size) {
      const light = meanLight(data, width, left, top, size);
      sum += light;
      blocks++;
      if (light <= brightest) continue;
      brightest = light;
      spotX = left + size / 2;
      spotY = top + size / 2;
    }
  }
  if (brightest <= 0) return { sunDir: null, sunContrast: 0, light: 0 };

  const longitude = ((spotX + 0.5) / width - 0.5) * 2 * Math.PI;
  const latitude = (0.5 - (spotY + 0.5) / height) * Math.PI;
  const level = Math.cos(latitude);
  const sunDir = new Vector3(level * Math.cos(longitude), Math.sin(latitude), level * Math.sin(longitude));
  return { sunDir, sunContrast: (brightest * blocks) / sum, light: sum / blocks };
}

function meanLight(data: ArrayLike<number>, width: number, left: number, top: number, size: number): number {
  let light = 0;
  for (let y = top; y < top + size; y++) {
    for (let i = (y * width + left) * 4, end = i + size * 4; i < end; i += 4) {
      light += 0.2126 * data[i] + 0.7152 * data[i + 1] + 0.0722 * data[i + 2];
    }
  }
  return light / (size * size);
}
