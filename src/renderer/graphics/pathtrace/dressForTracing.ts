import type { Vector3 } from "three";
import { prepareForRealtime, prepareForTracing } from "../scene/prepareScene";
import type { BuiltScene } from "../scene/types";
import { withMergedParts } from "../viewport/mergedScene";
import { roomLights } from "./roomLights";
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
    return withMergedParts(built, handOver, lights);
  } finally {
    prepareForRealtime(built, eye);
    removeSunDisc();
  }
}
