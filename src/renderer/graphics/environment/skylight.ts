import { type DataTexture, Vector3 } from "three";
import { asSky, SKY_HEIGHT, SKY_WIDTH } from "../scene/skyTexture";

/** Linear RGBA, the rows from its top. */
export interface SkyPixels {
  data: ArrayLike<number>;
  width: number;
  height: number;
}

/** The sky right round the sun, as cosines of the angles from its middle: 8° and 16°. */
const ROUND_SUN = { near: 0.99, far: 0.961 };

/**
 * What lights a scene of a sky image whose sun is a lamp of its own: an image shines through walls and roofs, and throws
 * no shadows in realtime. So its brightest spot is held to the brightness round it.
 */
export function lightWithoutSun(image: SkyPixels, sun: Readonly<Vector3>): DataTexture {
  const pixels = shrunken(image);
  const nearSun: { at: number; light: number; isRound: boolean }[] = [];
  const place = new Vector3();
  for (let at = 0; at < pixels.length; at += 4) {
    const closeness = directionOf(at / 4, place).dot(sun);
    if (closeness < ROUND_SUN.far) continue;
    const light = 0.2126 * pixels[at] + 0.7152 * pixels[at + 1] + 0.0722 * pixels[at + 2];
    nearSun.push({ at, light, isRound: closeness < ROUND_SUN.near && place.y > 0 });
  }
  const round = nearSun.filter(({ isRound }) => isRound);
  const most = round.reduce((sum, { light }) => sum + light, 0) / Math.max(1, round.length);
  for (const { at, light } of nearSun) {
    if (light > most) for (let k = at; k < at + 3; k++) pixels[k] *= most / light;
  }
  return asSky(pixels);
}

/** In the size of a drawn sky, and like that from the nadir up. Light needs no more. */
function shrunken({ data, width, height }: SkyPixels): Float32Array<ArrayBuffer> {
  const pixels = new Float32Array(SKY_WIDTH * SKY_HEIGHT * 4).fill(1);
  const stretch = (at: number, parts: number, size: number) => {
    const from = Math.floor((at * size) / parts);
    return [from, Math.max(from + 1, Math.floor(((at + 1) * size) / parts))];
  };
  for (let row = 0; row < SKY_HEIGHT; row++) {
    const [top, bottom] = stretch(SKY_HEIGHT - 1 - row, SKY_HEIGHT, height);
    for (let column = 0; column < SKY_WIDTH; column++) {
      const [left, right] = stretch(column, SKY_WIDTH, width);
      const sum = [0, 0, 0];
      for (let y = top; y < bottom; y++) {
        for (let i = (y * width + left) * 4; i < (y * width + right) * 4; i += 4) {
          for (let k = 0; k < 3; k++) sum[k] += data[i + k];
        }
      }
      const to = (row * SKY_WIDTH + column) * 4;
      for (let k = 0; k < 3; k++) pixels[to + k] = sum[k] / ((bottom - top) * (right - left));
    }
  }
  return pixels;
}

function directionOf(pixel: number, into: Vector3): Vector3 {
  const longitude = (((pixel % SKY_WIDTH) + 0.5) / SKY_WIDTH - 0.5) * 2 * Math.PI;
  const latitude = ((Math.floor(pixel / SKY_WIDTH) + 0.5) / SKY_HEIGHT - 0.5) * Math.PI;
  const level = Math.cos(latitude);
  return into.set(level * Math.cos(longitude), Math.sin(latitude), level * Math.sin(longitude));
}
