import {
  DataTexture,
  EquirectangularReflectionMapping,
  FloatType,
  LinearFilter,
  LinearSRGBColorSpace,
  MathUtils,
  RGBAFormat,
  Vector3,
} from "three";
import { HDRLoader } from "three/addons/loaders/HDRLoader.js";
import { base64ToBytes } from "../../../shared/geometry/meshEncoding";
import { round } from "../../../shared/geometry/vector";
import { perRecord } from "../../../shared/perRecord";
import type { ScenePatch, SceneSetup } from "../../../shared/scene/setup";
import type { SunPosition } from "../../../shared/scene/sun";
import { fromV3 } from "../kit/axes";
import type { SkyImage } from "../kit/types";
import { type FoundSun, findSun } from "./findSun";
import { lightWithoutSun } from "./skylight";

/** A sky photograph. All views share its texture. */
export interface HdriEntry extends FoundSun {
  texture: DataTexture;
  width: number;
  height: number;
}

/** Skies whose brightest spot stands out less are overcast. */
const LEAST_CONTRAST = 25;

/** On average. Photographs of nights have half of it, those of the first and last sun of a day twice as much. */
const NIGHT_LIGHT = 0.12;

const sunOf = ({ sunDir, sunContrast }: FoundSun): Vector3 | null => (sunContrast > LEAST_CONTRAST ? sunDir : null);

/** As a scene shows it, and is lit by it. */
export const skyImage = perRecord((entry: HdriEntry): SkyImage => {
  const { texture, width, height } = entry;
  const isNight = entry.light < NIGHT_LIGHT;
  const sun = isNight ? null : sunOf(entry);
  const data = texture.image.data as Float32Array;
  return { background: texture, light: sun ? lightWithoutSun({ data, width, height }, sun) : texture, isNight };
});

const entries = new Map<string, HdriEntry>();
const loading = new Map<string, Promise<HdriEntry | null>>();

export const getHdri = (path: string): HdriEntry | null => entries.get(path) ?? null;

/** Null when the file is missing or no sky image; the next call looks again. */
export function ensureHdri(path: string): Promise<HdriEntry | null> {
  const known = entries.get(path);
  if (known) return Promise.resolve(known);
  let load = loading.get(path);
  if (!load) {
    load = readHdri(path)
      .catch(() => null)
      .finally(() => loading.delete(path));
    loading.set(path, load);
  }
  return load;
}

async function readHdri(path: string): Promise<HdriEntry | null> {
  const file = await window.tirva.hdri.read(path);
  return file && loadHdriFromBase64(path, file.data);
}

/** Replaces what was known of this path. Throws when the data is no Radiance image. */
export function loadHdriFromBase64(path: string, data: string): HdriEntry {
  const image = new HDRLoader().setDataType(FloatType).parse(base64ToBytes(data).slice().buffer);
  const { width, height } = image as { width: number; height: number };
  const pixels = image.data as Float32Array<ArrayBuffer>;
  const texture = new DataTexture(pixels, width, height, RGBAFormat, FloatType);
  texture.mapping = EquirectangularReflectionMapping;
  texture.colorSpace = LinearSRGBColorSpace;
  texture.minFilter = LinearFilter;
  texture.magFilter = LinearFilter;
  // The file begins with the top of the sky.
  texture.flipY = true;
  texture.needsUpdate = true;
  const entry = { texture, width, height, ...findSun(pixels, width, height) };
  entries.set(path, entry);
  return entry;
}

/** Where the sun of a sky image stands once the image is turned by `rotationDeg`. The inverse of `sunVectorDrawing`. */
export function sunAnglesFromDir(
  direction: Readonly<Vector3>,
  rotationDeg: number,
  northAngleDeg: number,
): SunPosition {
  const turned = direction
    .clone()
    .applyAxisAngle(new Vector3(0, 1, 0), MathUtils.degToRad(rotationDeg))
    .normalize();
  const [east, north, up] = fromV3(turned);
  const azimuth = MathUtils.radToDeg(Math.atan2(east, north)) - northAngleDeg;
  return {
    azimuthDeg: round(MathUtils.euclideanModulo(azimuth, 360), 1) % 360,
    elevationDeg: round(MathUtils.radToDeg(Math.asin(MathUtils.clamp(up, -1, 1))), 1),
  };
}

/** What changes in a setup that takes this sky; the sun goes to where the image has one. */
export async function environmentPatchForHdri(
  path: string,
  name: string,
  setup: Pick<SceneSetup, "sun">,
  northAngleDeg: number,
  rotationDeg = 0,
  intensity = 1,
): Promise<{ patch: ScenePatch; sunFound: boolean }> {
  const entry = await ensureHdri(path);
  const sunDir = entry && !skyImage(entry).isNight ? sunOf(entry) : null;
  const environment = { hdriPath: path, hdriName: name, intensity, rotationDeg, sunFromHdri: sunDir !== null };
  if (!sunDir) return { patch: { environment }, sunFound: false };
  const sun = { ...setup.sun, ...sunAnglesFromDir(sunDir, rotationDeg, northAngleDeg) };
  return { patch: { environment, sun }, sunFound: true };
}
