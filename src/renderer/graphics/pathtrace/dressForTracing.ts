import { Color, type Vector3 } from "three";
import { prepareForRealtime, prepareForTracing } from "../scene/prepareScene";
import type { BuiltScene } from "../scene/types";
import { withMergedParts } from "../viewport/mergedScene";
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
): Result {
  const { scene } = built;
  const { background } = scene;
  const removeSunDisc = installSunDisc(built, sunAngularDeg);
  try {
    prepareForTracing(built);
    // A plain backdrop is laid in behind the finished picture.
    if (background instanceof Color) scene.background = null;
    return withMergedParts(built, handOver);
  } finally {
    scene.background = background;
    prepareForRealtime(built, eye);
    removeSunDisc();
  }
}
