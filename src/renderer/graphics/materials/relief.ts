import type { Pixels } from "./patterns";

/**
 * The normal map of a colour image that repeats: what is darker than its surroundings lies deeper. Green points up the
 * image, as the engine and GLB files have it.
 */
export function reliefOf({ size, data }: Pixels, strength: number): Pixels {
  const height = blurred(brightness(data), size);
  const slope = 6 * strength;
  const normals = new Uint8ClampedArray(data.length);
  let next = 0;
  for (let y = 0; y < size; y++) {
    const above = ((y + size - 1) % size) * size;
    const below = ((y + 1) % size) * size;
    for (let x = 0; x < size; x++) {
      const left = height[y * size + ((x + size - 1) % size)];
      const right = height[y * size + ((x + 1) % size)];
      const nx = (left - right) * slope;
      const ny = (height[below + x] - height[above + x]) * slope;
      const scale = 127.5 / Math.sqrt(nx * nx + ny * ny + 1);
      normals[next++] = Math.round(127.5 + nx * scale);
      normals[next++] = Math.round(127.5 + ny * scale);
      normals[next++] = Math.round(127.5 + scale);
      normals[next++] = 255;
    }
  }
  return { size, data: normals };
}

function brightness(data: Uint8ClampedArray): Float64Array {
  const grey = new Float64Array(data.length / 4);
  for (let i = 0; i < grey.length; i++) {
    grey[i] = (0.299 * data[i * 4] + 0.587 * data[i * 4 + 1] + 0.114 * data[i * 4 + 2]) / 255;
  }
  return grey;
}

/** Each value becomes the mean of the 3 × 3 values around it, across the edges too. */
function blurred(values: Float64Array, size: number): Float64Array {
  const inRows = new Float64Array(values.length);
  for (let y = 0; y < size; y++) {
    const row = y * size;
    for (let x = 0; x < size; x++) {
      inRows[row + x] = values[row + ((x + size - 1) % size)] + values[row + x] + values[row + ((x + 1) % size)];
    }
  }
  const means = new Float64Array(values.length);
  for (let y = 0; y < size; y++) {
    const above = ((y + size - 1) % size) * size;
    const row = y * size;
    const below = ((y + 1) % size) * size;
    for (let x = 0; x < size; x++) means[row + x] = (inRows[above + x] + inRows[row + x] + inRows[below + x]) / 9;
  }
  return means;
}
