import type { Vector3 } from "three";
import { withTracedParts } from "../frame/mergedScene";
import type { BuiltScene } from "../kit/types";
import { prepareForRealtime, prepareForTracing } from "../scene/prepareScene";
import { withFewerImages } from "./fewerImages";
import { roomLights } from "./roomLights";
import { withPaleSkylight } from "./skyAsLight";
import { installSunDisc } from "./sunDisc";

/**
 * Hands the scene over in the form that path tracers need. They copy it, so when `handOver` returns the view has its
 * own scene back, whatever becomes of the picture. `eye`: engine space.
 */
export function dressedForTracing<Result>(
  built: BuiltScene,
  sunAngularDeg: number,
  eye: Readonly<Vector3>,
  handOver: () => Result,
  lights = roomLights(built, eye),
): Result {
  const removeSunDisc = installSunDisc(built, sunAngularDeg);
  try {
    prepareForTracing(built);
    if (built.isIndoors(eye)) mirrorInWindows(built, 0);
    const handOverAll = () => withFewerImages(built.root.children, handOver);
    return withPaleSkylight(built, () => withTracedParts(built, eye, lights, handOverAll));
  } finally {
    mirrorInWindows(built, 1);
    prepareForRealtime(built, eye);
    removeSunDisc();
  }
}

/**
 * By day a room is hardly seen again in its windows, before the bright view. Here the panes of light that let the day in
 * would be: they are much brighter than what they stand for.
 */
function mirrorInWindows({ glass }: BuiltScene, share: number): void {
  for (const { material, hides } of glass) if (hides > 0) material.specularIntensity = share;
}
