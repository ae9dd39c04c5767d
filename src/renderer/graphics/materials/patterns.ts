import type { Pattern } from "../../../shared/scene/material";
import { fbm, hash, SIZE } from "./noise";

/** 0 to 255. */
export type Rgb = readonly [r: number, g: number, b: number];

/** A square image, RGBA, its top row first. */
export interface Pixels {
  size: number;
  data: Uint8ClampedArray<ArrayBuffer>;
}

/** How strongly the colours of a pattern stand out as relief. */
export const BUMP: Readonly<Record<Pattern, number>> = {
  none: 0,
  plaster: 0.25,
  brick: 0.9,
  stone: 1.1,
  concrete: 0.3,
  planks: 0.35,
  wood: 0.3,
  tiles: 0.5,
  marble: 0.08,
  rooftile: 0.9,
  metal: 0.1,
  grass: 0.5,
  asphalt: 0.3,
  gravel: 0.8,
};

/** The colour of a surface; a pattern that no one knows is one colour. */
export function paintColor(pattern: string, base: Rgb, accent: Rgb): Pixels {
  if (!Object.hasOwn(PAINTERS, pattern)) return perPixel(64, () => base);
  return perPixel(SIZE, PAINTERS[pattern as keyof typeof PAINTERS](base, accent));
}

/** Only plain coats of plaster and concrete are rougher in places. */
export function paintRoughness(pattern: string): Pixels | null {
  if (pattern !== "plaster" && pattern !== "concrete") return null;
  const noise = fbm(16, 16, 4, 3);
  return perPixel(SIZE, (_u, _v, pixel) => {
    const grey = 160 + 80 * noise[pixel];
    return [grey, grey, grey];
  });
}

/** The colour at u across and v down the image, both from 0 to 1; `pixel` counts row by row. */
export type PixelColor = (u: number, v: number, pixel: number) => Rgb;

export function perPixel(size: number, colorAt: PixelColor): Pixels {
  const data = new Uint8ClampedArray(size * size * 4);
  let next = 0;
  for (let y = 0; y < size; y++) {
    for (let x = 0; x < size; x++) {
      const color = colorAt(x / size, y / size, y * size + x);
      data[next++] = color[0];
      data[next++] = color[1];
      data[next++] = color[2];
      data[next++] = 255;
    }
  }
  return { size, data };
}

export const mix = (a: Rgb, b: Rgb, t: number): Rgb => [
  a[0] + (b[0] - a[0]) * t,
  a[1] + (b[1] - a[1]) * t,
  a[2] + (b[2] - a[2]) * t,
];

const times = (color: Rgb, factor: number): Rgb => [color[0] * factor, color[1] * factor, color[2] * factor];
const frac = (value: number): number => value - Math.floor(value);
const BLACK: Rgb = [0, 0, 0];
/** Some of it is in every lawn; without it the blue sky makes grass look like felt. */
const DRY_GRASS: Rgb = [146, 132, 66];

type Painter = (base: Rgb, accent: Rgb) => PixelColor;

const PAINTERS: Readonly<Record<Exclude<Pattern, "none">, Painter>> = {
  plaster: mottled(0.06, 0.015),
  concrete: mottled(0.14, 0.14),

  brick: (base, accent) => {
    const mortar = mix(accent, [200, 200, 200], 0.3);
    const noise = fbm(60, 60, 3, 2);
    return (u, v, pixel) => {
      const row = Math.floor(16 * v);
      const across = 8 * (u + (row % 2) / 16);
      const grain = 1 + (noise[pixel] - 0.5) * 0.15;
      if (frac(across) < 0.06 || frac(16 * v) < 0.12) return times(mortar, grain);
      // Half of the last brick stands at the other edge of the image.
      const brick = Math.floor(across) % 8;
      return times(base, (0.85 + 0.3 * hash(brick + 97 * row, row, 5)) * grain);
    };
  },

  stone: (base, accent) => {
    const noise = fbm(40, 40, 4, 4);
    const stoneAt = nearestStone(10);
    return (u, v, pixel) => {
      const { light, joint } = stoneAt(u, v);
      if (joint < 0.07) return accent;
      return times(base, light * (1 + (noise[pixel] - 0.5) * 0.2));
    };
  },

  planks: boards(12),
  wood: boards(1),
  tiles: slabs(4, (base) => () => base),
  marble: slabs(2, veined),

  rooftile: (base, accent) => (u, v) => {
    const row = Math.floor(6 * v);
    const across = 6 * (u + (row % 2) / 12);
    const curve = Math.cos(Math.PI * (frac(across) - 0.5));
    const vary = 0.85 + 0.3 * hash((Math.floor(across) % 6) + 53 * row, row, 17);
    return times(mix(accent, base, curve), vary * (frac(6 * v) < 0.15 ? 0.6 : 1));
  },

  metal: (base) => {
    const streaks = fbm(2, 200, 3, 19);
    return (_u, _v, pixel) => times(base, 1 + (streaks[pixel] - 0.5) * 0.12);
  },

  grass: (base, accent) => {
    const blades = fbm(90, 90, 3, 8);
    const patches = fbm(5, 5, 4, 9);
    return (_u, _v, pixel) => {
      // From the mean of each noise.
      const blade = blades[pixel] - 0.22;
      const patch = patches[pixel] - 0.23;
      const green = mix(base, accent, 0.4 - 1.5 * blade);
      return times(mix(green, DRY_GRASS, 0.48 + 0.5 * patch + 0.8 * blade), 0.92 + 0.9 * blade + 0.1 * patch);
    };
  },

  asphalt: specked,
  gravel: specked,
};

/** `stains` a metre wide suit bare concrete; on plaster they would look damp. */
function mottled(grain: number, stains: number): Painter {
  return (base) => {
    const fine = fbm(24, 24, 5, 1);
    const broad = fbm(3, 3, 3, 7);
    return (_u, _v, pixel) => times(base, 1 + 2 * grain * (fine[pixel] - 0.5) + stains * (broad[pixel] - 0.5));
  };
}

function specked(base: Rgb): PixelColor {
  const noise = fbm(90, 90, 4, 13);
  return (u, v, pixel) => {
    const speck = hash(Math.floor(200 * u), Math.floor(200 * v), 14) > 0.93 ? 0.35 : 0;
    return times(base, 1 + 0.5 * (noise[pixel] - 0.5) + speck);
  };
}

/** Boards that run down the image, side by side; several show their seams and ends, and each is from another tree. */
function boards(count: number): Painter {
  return (base, accent) => {
    const seam = mix(accent, BLACK, 0.4);
    const bends = fbm(4, 2, 3, 0);
    const fibres = fbm(128, 6, 2, 2);
    // Whole years, since the image repeats.
    const years = count > 1 ? 4 * count : 24;
    const bending = count > 1 ? 7 : 4;
    return (u, v, pixel) => {
      const across = count * u;
      const board = Math.floor(across);
      const end = hash(board, 0, 21);
      if (count > 1 && (frac(across) < 0.03 || Math.abs(v - end) < 0.0015)) return seam;
      const own = (pixel + SIZE * Math.floor(SIZE * hash(board, 2, 23))) % (SIZE * SIZE);
      // They lie close together in one place and far apart in the next.
      const year = frac(years * u + bending * bends[own]);
      const grain = year * (year < 0.8 ? 1.25 * year : 4 * (1 - year));
      // From the mean of the noise.
      const fibre = fibres[own] - 0.19;
      const tone = count > 1 ? 0.86 + 0.2 * hash(board, v > end ? 1 : 3, 22) : 0.95;
      return times(mix(base, accent, 0.25 * grain + 0.6 * fibre), (1.03 - 0.06 * grain - 0.3 * fibre) * tone);
    };
  };
}

/** Square slabs with joints in the accent colour, `count` along each side. */
function slabs(count: number, face: Painter): Painter {
  return (base, accent) => {
    const faceAt = face(base, accent);
    const noise = fbm(30, 30, 3, 1);
    return (u, v, pixel) => {
      if (frac(count * u) < 0.02 || frac(count * v) < 0.02) return accent;
      return times(faceAt(u, v, pixel), 1 + (noise[pixel] - 0.5) * 0.08);
    };
  };
}

/** Clouds, and soft veins that come and go. */
function veined(base: Rgb, accent: Rgb): PixelColor {
  const bends = fbm(6, 6, 4, 3);
  const clouds = fbm(4, 4, 4, 6);
  return (u, v, pixel) => {
    const fromVein = Math.abs(Math.sin(6 * (3 * u + 2 * v) + 10 * bends[pixel]));
    // To the power of 6; other exponents than 2 are slow.
    const near = (1 - fromVein) ** 2;
    return mix(base, accent, clouds[pixel] * (0.3 + 1.2 * near * near ** 2));
  };
}

/** Stones grow round one random point in each cell of a lattice; `joint` is 0 where two of them meet. */
function nearestStone(cells: number): (u: number, v: number) => { light: number; joint: number } {
  const side = cells + 2;
  const points = Array.from({ length: side * side }, (_, i) => {
    const x = (i % side) - 1;
    const y = Math.floor(i / side) - 1;
    // Those beyond the edge are the ones that the next image begins with.
    const [column, row] = [(x + cells) % cells, (y + cells) % cells];
    return { x: x + hash(column, row, 11), y: y + hash(column, row, 12), light: lightOfStone(column, row, cells) };
  });
  const nearest = { light: 0, joint: 0 };
  return (u, v) => {
    const x = cells * u;
    const y = cells * v;
    const first = Math.floor(y) * side + Math.floor(x);
    let closest = 9;
    let second = 9;
    for (let row = 0; row < 3; row++) {
      for (let column = 0; column < 3; column++) {
        const point = points[first + row * side + column];
        // Math.hypot is ten times slower.
        const distance = Math.sqrt((point.x - x) ** 2 + (point.y - y) ** 2);
        if (distance < closest) {
          second = closest;
          closest = distance;
          nearest.light = point.light;
        } else if (distance < second) second = distance;
      }
    }
    nearest.joint = second - closest;
    return nearest;
  };
}

/**
 * Beside those around it. From afar, groups of dark and of light stones would show how often the image repeats.
 */
function lightOfStone(column: number, row: number, cells: number): number {
  const shade = (x: number, y: number) => hash(((x + cells) % cells) * 131 + ((y + cells) % cells), 0, 9);
  let around = 0;
  for (const y of [row - 1, row, row + 1]) for (const x of [column - 1, column, column + 1]) around += shade(x, y) / 9;
  return 1 + 0.4 * (shade(column, row) - around);
}
