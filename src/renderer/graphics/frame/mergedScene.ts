import type { Light, Mesh, Object3D } from "three";
import type { BuiltScene } from "../kit/types";
import { mergeParts } from "./mergeParts";

interface MergedScene {
  parts: Mesh[];
  /** With all lamps, as every frame draws it. */
  children: Object3D[];
}

const known = new WeakMap<BuiltScene, MergedScene>();

/**
 * Runs `work` while the scene holds its merged parts in the place of its elements, which stay what picks and exports
 * see. `lights`: those of the rooms.
 */
export function withMergedParts<Result>(
  built: BuiltScene,
  work: () => Result,
  lights: readonly Light[] = built.lamps,
): Result {
  const { root } = built;
  const { children } = root;
  const merged = mergedSceneOf(built);
  root.children = lights === built.lamps ? merged.children : [...merged.parts, ...lights];
  try {
    return work();
  } finally {
    root.children = children;
  }
}

export function disposeScene(built: BuiltScene): void {
  for (const { geometry } of known.get(built)?.parts ?? []) geometry.dispose();
  known.delete(built);
  built.dispose();
}

function mergedSceneOf(built: BuiltScene): MergedScene {
  let merged = known.get(built);
  if (!merged) {
    const parts = mergeParts(built.root);
    merged = { parts, children: [...parts, ...built.lamps] };
    known.set(built, merged);
  }
  return merged;
}
