import { Color, type Vector3 } from "three";
import { prepareForRealtime, prepareForTracing } from "../scene/prepareScene";
import type { BuiltScene } from "../scene/types";
import { restoreSplitMeshes, splitMultiMaterialMeshes } from "./splitMeshes";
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
  const { scene, root } = built;
  const { background } = scene;
  const removeSunDisc = installSunDisc(built, sunAngularDeg);
  const splits = splitMultiMaterialMeshes(root);
  try {
    prepareForTracing(built);
    // A plain backdrop is laid in behind the finished picture.
    if (background instanceof Color) scene.background = null;
    return handOver();
  } finally {
    scene.background = background;
    prepareForRealtime(built, eye);
    restoreSplitMeshes(splits);
    removeSunDisc();
  }
}
