/** Pixels along each side of a painted image. */
export const SIZE = 512;

/** A number from 0 to 1 for a lattice point. Painted images hang on its exact values. */
export function hash(x: number, y: number, seed: number): number {
  const first = (x * 374761393 + y * 668265263 + seed * 1274126177) | 0;
  // The product is rounded to a double before it is wrapped: Math.imul would give other values.
  const second = ((first ^ (first >> 13)) * 1274126177) | 0;
  return ((second ^ (second >> 16)) >>> 0) / 4294967295;
}

const smooth = (t: number): number => t * t * (3 - 2 * t);

/**
 * Cloudy noise for every pixel of an image, row by row: octaves, each twice as fine and half as strong as the one
 * before. The first has `across` by `down` cells. Images repeat, so the noise meets itself at their edges.
 */
export function fbm(across: number, down: number, octaves = 4, seed = 0): Float64Array {
  const image = new Float64Array(SIZE * SIZE);
  for (let octave = 0; octave < octaves; octave++) {
    const cells = 2 ** octave;
    addValueNoise(image, across * cells, down * cells, seed + octave, 0.5 / cells);
  }
  return image;
}

/** Adds smooth noise through the hashes of a lattice: those of a row are made once for all its pixels. */
function addValueNoise(image: Float64Array, across: number, down: number, seed: number, strength: number): void {
  const columns = new Int32Array(SIZE);
  const weights = new Float64Array(SIZE);
  for (let x = 0; x < SIZE; x++) {
    const u = (across * x) / SIZE;
    columns[x] = Math.floor(u);
    weights[x] = smooth(u - columns[x]);
  }

  const above = new Float64Array(across + 1);
  const below = new Float64Array(across + 1);
  const between = new Float64Array(across + 1);
  let row = -1;
  let pixel = 0;
  for (let y = 0; y < SIZE; y++) {
    const v = (down * y) / SIZE;
    if (Math.floor(v) !== row) {
      row = Math.floor(v);
      for (let column = 0; column <= across; column++) {
        above[column] = hash(column % across, row, seed);
        below[column] = hash(column % across, (row + 1) % down, seed);
      }
    }
    const weight = smooth(v - row);
    for (let column = 0; column <= across; column++) {
      between[column] = strength * (above[column] + (below[column] - above[column]) * weight);
    }
    for (let x = 0; x < SIZE; x++) {
      const left = between[columns[x]];
      image[pixel++] += left + (between[columns[x] + 1] - left) * weights[x];
    }
  }
}
