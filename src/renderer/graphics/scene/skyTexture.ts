import {
  DataTexture,
  EquirectangularReflectionMapping,
  FloatType,
  LinearFilter,
  LinearSRGBColorSpace,
  RGBAFormat,
  type Vector3,
} from "three";

export const SKY_WIDTH = 512;
export const SKY_HEIGHT = 256;
/** The model knows no night: it is evaluated for a sun at least this high, radians. */
const LEAST_SUN = 0.02;
const DUSK_BEGIN = (12 * Math.PI) / 180;
const DUSK_END = (8 * Math.PI) / 180;
/** The colour that ozone gives the evening sky; the model leaves it out. CIE x and y. */
const EVENING_BLUE = [0.24, 0.24];

/**
 * The clear sky for a sun in the direction `sun` (engine space), by the daylight model of Preetham, Shirley and Smits.
 * It has no solar disc: the sun is a light of its own.
 */
export const makeSkyTexture = (sun: Readonly<Vector3>, turbidity: number, intensity: number): DataTexture =>
  asSky(skyPixels(sun, turbidity, intensity));

/** Of the pixels of such a sky. */
export function asSky(pixels: Float32Array<ArrayBuffer>): DataTexture {
  const texture = new DataTexture(pixels, SKY_WIDTH, SKY_HEIGHT, RGBAFormat, FloatType);
  texture.mapping = EquirectangularReflectionMapping;
  texture.colorSpace = LinearSRGBColorSpace;
  texture.minFilter = LinearFilter;
  texture.magFilter = LinearFilter;
  texture.needsUpdate = true;
  return texture;
}

/** Linear RGBA, the nadir first. */
function skyPixels(sun: Readonly<Vector3>, turbidity: number, intensity: number): Float32Array<ArrayBuffer> {
  const { x: sunX, y: sunY, z: sunZ } = sun.clone().normalize();
  const sunHeight = Math.asin(Math.min(1, Math.max(-1, sunY)));
  const daylight = sunHeight >= 0 ? 1 : Math.max(0.03, 1 + sunHeight / DUSK_END);
  const dusk = Math.min(1, Math.max(0, (DUSK_BEGIN - sunHeight) / (DUSK_BEGIN + DUSK_END)));
  const sky = new DaylightModel(Math.min(10, Math.max(1.7, turbidity)), Math.PI / 2 - Math.max(sunHeight, LEAST_SUN));
  // The zenith comes out at 0.42 times the intensity.
  const scale = (0.42 * intensity * daylight) / sky.zenith;
  const ground = [0.32, 0.3, 0.27].map((channel) => channel * 0.8 * intensity * daylight);

  const pixels = new Float32Array(SKY_WIDTH * SKY_HEIGHT * 4);
  const color = [0, 0, 0];
  let next = 0;
  for (let row = 0; row < SKY_HEIGHT; row++) {
    const latitude = ((row + 0.5) / SKY_HEIGHT - 0.5) * Math.PI;
    const up = Math.sin(latitude);
    const level = Math.cos(latitude);
    const groundShare = up < 0 ? Math.min(1, (-6 * up) ** 0.7) : 0;
    // It turns blue overhead first, and down to the horizon when the glow has gone.
    const evening = dusk * Math.max(0.8 * Math.sqrt(Math.max(0, up)), 0.6 * dusk ** 3);
    // Below the horizon its own colour fades into that of the ground.
    sky.lookUp(up < 0 ? 0.03 : Math.max(up, 0.01), up < 0 ? 6 : 40, evening);
    for (let column = 0; column < SKY_WIDTH; column++) {
      if (groundShare < 1) {
        const longitude = ((column + 0.5) / SKY_WIDTH - 0.5) * 2 * Math.PI;
        const towardsSun = level * (Math.cos(longitude) * sunX + Math.sin(longitude) * sunZ);
        sky.colorTowards(up < 0 ? towardsSun : towardsSun + up * sunY, color);
      }
      for (let channel = 0; channel < 3; channel++) {
        const light = color[channel] * scale;
        pixels[next++] = light + (ground[channel] - light) * groundShare;
      }
      pixels[next++] = 1;
    }
  }
  return pixels;
}

/** Coefficients A to E of the Perez distribution: luminance and the chromaticities x and y, linear in the turbidity. */
const PEREZ = [
  [
    [0.1787, -1.463],
    [-0.3554, 0.4275],
    [-0.0227, 5.3251],
    [0.1206, -2.5771],
    [-0.067, 0.3703],
  ],
  [
    [-0.0193, -0.2592],
    [-0.0665, 0.0008],
    [-0.0004, 0.2125],
    [-0.0641, -0.8989],
    [-0.0033, 0.0452],
  ],
  [
    [-0.0167, -0.2608],
    [-0.095, 0.0092],
    [-0.0079, 0.2102],
    [-0.0441, -1.6537],
    [-0.0109, 0.0529],
  ],
];

/** Zenith chromaticities: rows for turbidity squared, turbidity and 1, columns from the sun angle's cube to 1. */
const ZENITH_X = [
  [0.00166, -0.00375, 0.00209, 0],
  [-0.02903, 0.06377, -0.03202, 0.00394],
  [0.11693, -0.21196, 0.06052, 0.25886],
];
const ZENITH_Y = [
  [0.00275, -0.0061, 0.00317, 0],
  [-0.04214, 0.0897, -0.04153, 0.00516],
  [0.15346, -0.26756, 0.0667, 0.26688],
];

class DaylightModel {
  /** Luminance. */
  readonly zenith: number;
  /** Luminance and chromaticities x and y. */
  private readonly parts: { a: number; b: number; c: number; d: number; e: number; scale: number; level: number }[];
  private brightest = 0;
  private evening = 0;

  /** `sunAngle`: of the sun from the zenith, radians. */
  constructor(turbidity: number, sunAngle: number) {
    const chi = (4 / 9 - turbidity / 120) * (Math.PI - 2 * sunAngle);
    this.zenith = Math.max(0.05, (4.0453 * turbidity - 4.971) * Math.tan(chi) - 0.2155 * turbidity + 2.4192);
    const polynomial = (factors: number[], value: number) => factors.reduce((sum, factor) => sum * value + factor, 0);
    const chromaticity = (rows: number[][]) =>
      polynomial(
        rows.map((row) => polynomial(row, sunAngle)),
        turbidity,
      );
    this.parts = [this.zenith, chromaticity(ZENITH_X), chromaticity(ZENITH_Y)].map((atZenith, i) => {
      const [a, b, c, d, e] = PEREZ[i].map((factors) => polynomial(factors, turbidity));
      const towardsZenith = (1 + a * Math.exp(b)) * (1 + c * Math.exp(d * sunAngle) + e * Math.cos(sunAngle) ** 2);
      return { a, b, c, d, e, scale: atZenith / towardsZenith, level: 0 };
    });
  }

  /**
   * Chooses the height to look at. Its luminance is held at `brightest` times that of the zenith; `evening` is the share
   * of the evening's blue in its colour.
   */
  lookUp(cosZenith: number, brightest: number, evening: number): void {
    this.evening = evening;
    this.brightest = brightest * this.zenith;
    for (const part of this.parts) part.level = part.scale * (1 + part.a * Math.exp(part.b / cosZenith));
  }

  /** Linear RGB in the model's luminance, for a view at this angle from the sun. */
  colorTowards(cosSun: number, color: number[]): void {
    const cosine = Math.min(1, Math.max(-1, cosSun));
    const angle = Math.acos(cosine);
    const [luminance, x, y] = this.parts;
    const light = Math.min(around(luminance, angle, cosine), this.brightest);
    const chromaX = mix(around(x, angle, cosine), EVENING_BLUE[0], this.evening);
    const chromaY = Math.max(daylightY(chromaX), mix(around(y, angle, cosine), EVENING_BLUE[1], this.evening));
    const X = (chromaX * light) / chromaY;
    const Z = ((1 - chromaX - chromaY) * light) / chromaY;
    color[0] = Math.max(0, 3.2406 * X - 1.5372 * light - 0.4986 * Z);
    color[1] = Math.max(0, -0.9689 * X + 1.8758 * light + 0.0415 * Z);
    color[2] = Math.max(0, 0.0557 * X - 0.204 * light + 1.057 * Z);
  }
}

const mix = (a: number, b: number, share: number): number => a + (b - a) * share;

/** No daylight is more purple than this; the model's horizon would be. */
const daylightY = (x: number): number => Math.max(1e-4, -3 * x * x + 2.87 * x - 0.275);

const around = ({ c, d, e, level }: DaylightModel["parts"][number], angle: number, cosine: number): number =>
  level * (1 + c * Math.exp(d * angle) + e * cosine * cosine);
