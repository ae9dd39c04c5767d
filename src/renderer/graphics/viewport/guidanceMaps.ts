/** Near and far when a view shows nothing, metres. */
const EMPTY: readonly [near: number, far: number] = [0.3, 30];

/**
 * Inverse depth as grey: near is white, far and empty is black. `depths` holds the distance before the eye of each
 * pixel, 0 where there is nothing.
 */
export function depthGrey(depths: Float32Array): Uint8Array {
  const [near, far] = depthRange(depths);
  const end = 4 * far;
  const whole = 1 / near - 1 / end;
  return Uint8Array.from(depths, (depth) => {
    if (depth <= 0) return 0;
    return Math.round((255 * (1 / Math.min(Math.max(depth, near), end) - 1 / end)) / whole);
  });
}

/** All but the nearest and the farthest hundredth: a branch before the lens must not darken the house. */
function depthRange(depths: Float32Array): readonly [near: number, far: number] {
  const seen = depths.filter((depth) => depth > 0);
  if (seen.length === 0) return EMPTY;
  const near = Math.max(0.05, nth(seen, Math.floor(0.01 * seen.length)));
  return [near, Math.max(1.5 * near, nth(seen, Math.floor(0.99 * seen.length)))];
}

/** The value that would stand at this place if they were sorted. Puts them into another order. */
export function nth(values: Float32Array, place: number): number {
  let from = 0;
  let to = values.length - 1;
  while (from < to) {
    const pivot = values[(from + to) >> 1];
    let left = from;
    let right = to;
    while (left <= right) {
      while (values[left] < pivot) left++;
      while (values[right] > pivot) right--;
      if (left > right) break;
      const value = values[left];
      values[left++] = values[right];
      values[right--] = value;
    }
    if (place <= right) to = right;
    else if (place >= left) from = left;
    else break;
  }
  return values[place];
}

/** A bend between two surfaces, in steps of a normal's colour. */
const LEAST_BEND = 40;

/** White lines where the depth jumps or a surface bends. `normals` are RGBA; rows run from the top. */
export function lineArt(grey: Uint8Array, normals: Uint8Array, width: number, height: number): Uint8Array {
  const lines = new Uint8Array(grey.length);
  for (let y = 0; y < height; y++) {
    const row = y * width;
    const above = Math.max(0, y - 1) * width;
    const below = Math.min(height - 1, y + 1) * width;
    for (let x = 0; x < width; x++) {
      const left = Math.max(0, x - 1);
      const right = Math.min(width - 1, x + 1);
      const across =
        grey[above + right] +
        2 * grey[row + right] +
        grey[below + right] -
        grey[above + left] -
        2 * grey[row + left] -
        grey[below + left];
      const down =
        grey[below + left] +
        2 * grey[below + x] +
        grey[below + right] -
        grey[above + left] -
        2 * grey[above + x] -
        grey[above + right];
      const here = grey[row + x];
      const jumps = Math.hypot(across, down) / 8 > Math.max(3, 0.05 * here);
      if (jumps || (here > 2 && bend(normals, row + x, row + right, below + x) > LEAST_BEND)) lines[row + x] = 255;
    }
  }
  return lines;
}

function bend(normals: Uint8Array, here: number, beside: number, below: number): number {
  let most = 0;
  for (let channel = 0; channel < 3; channel++) {
    const value = normals[here * 4 + channel];
    const toSide = Math.abs(value - normals[beside * 4 + channel]);
    const toBelow = Math.abs(value - normals[below * 4 + channel]);
    most = Math.max(most, toSide, toBelow);
  }
  return most;
}
