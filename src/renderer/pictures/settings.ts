import type { PathTraceOptions } from "../graphics/frame/types";
import { PATH_QUALITY_PRESETS, type PathQuality } from "../graphics/pathtrace/presets";

export const RES = [
  { label: "1280 × 720 (γρήγορο)", width: 1280, height: 720 },
  { label: "1920 × 1080 (Full HD)", width: 1920, height: 1080 },
  { label: "2560 × 1440 (2K)", width: 2560, height: 1440 },
  { label: "3840 × 2160 (4K, αργό)", width: 3840, height: 2160 },
  { label: "1080 × 1350 (κατακόρυφο)", width: 1080, height: 1350 },
] as const;

/** The sun as wide as it is in the sky. */
const SUN_DEG = 0.53;

export interface RenderSettings {
  /** Index in `RES`. */
  size: number;
  quality: PathQuality;
  samples: number;
  bounces: number;
  softSun: boolean;
  depthOfField: boolean;
  fStop: number;
}

/** A preset is a start: samples, bounces and the sun can be changed after it. */
export function presetSettings(
  quality: PathQuality,
): Pick<RenderSettings, "quality" | "samples" | "bounces" | "softSun"> {
  const { samples, bounces, sunAngularDeg } = PATH_QUALITY_PRESETS[quality];
  return { quality, samples, bounces, softSun: sunAngularDeg > 0 };
}

export const START_SETTINGS: RenderSettings = {
  size: 1,
  ...presetSettings("standard"),
  depthOfField: false,
  fStop: 5.6,
};

export function pathTraceOptions(settings: RenderSettings): PathTraceOptions {
  const { size, quality, samples, bounces, softSun, depthOfField, fStop } = settings;
  const { width, height } = RES[size];
  const { denoise, tiles, filterGlossy } = PATH_QUALITY_PRESETS[quality];
  return {
    ...{ width, height, denoise, tiles, filterGlossy },
    // The fields take what is typed, but without any of them the picture stays black.
    samples: Math.max(1, samples),
    bounces: Math.max(1, Math.round(bounces)),
    sunAngularDeg: softSun ? SUN_DEG : 0,
    ...(depthOfField && { fStop }),
  };
}
