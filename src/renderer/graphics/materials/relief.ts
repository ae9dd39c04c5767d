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
    const row = y * size;
    const above = (y === 0 ? size - 1 : y - 1) * size;
    const below = (y === size - 1 ? 0 : y + 1) * size;
    for (let x = 0; x < size; x++) {
      const left = height[x === 0 ? row + size - 1 : row + x - 1];
      const right = height[x === size - 1 ? row : row + x + 1];
      const nx = (left - right) * slope;
      const ny = (height[below + x] - height[above + x]) * slope;
      const scale = 127.5 / Math.sqrt(nx * nx + ny * ny + 1);
      // Halves go up, which the array's own rounding doesn't do.
      normals[next++] = (128 + nx * scale) | 0;
      normals[next++] = (128 + ny * scale) | 0;
      normals[next++] = (128 + scale) | 0;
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
  for (let row = 0; row < values.length; row += size) {
    const last = row + size - 1;
    for (let i = row; i <= last; i++) {
      inRows[i] = values[i === row ? last : i - 1] + values[i] + values[i === last ? row : i + 1];
    }
  }
  // The values have done their work: the means take their place.
  for (let y = 0; y < size; y++) {
    const row = y * size;
    const above = (y === 0 ? size - 1 : y - 1) * size;
    const below = (y === size - 1 ? 0 : y + 1) * size;
    for (let x = 0; x < size; x++) values[row + x] = (inRows[above + x] + inRows[row + x] + inRows[below + x]) / 9;
  }
  return values;
}
