import type { Mesh, Object3D } from "three";
import type { BuiltScene } from "../scene/types";
import { mergeParts } from "./mergeParts";

interface Merged {
  meshes: Mesh[];
  /** What the root holds while they are drawn. */
  children: Object3D[];
}

const known = new WeakMap<BuiltScene, Merged>();

/**
 * Runs `work` while the scene holds its merged parts in the place of its elements, which stay what picks and exports
 * see.
 */
export function withMergedParts<Result>(built: BuiltScene, work: () => Result): Result {
  const { root } = built;
  const { children } = root;
  root.children = mergedPartsOf(built).children;
  try {
    return work();
  } finally {
    root.children = children;
  }
}

export function disposeScene(built: BuiltScene): void {
  for (const { geometry } of known.get(built)?.meshes ?? []) geometry.dispose();
  known.delete(built);
  built.dispose();
}

function mergedPartsOf(built: BuiltScene): Merged {
  let merged = known.get(built);
  if (!merged) {
    const meshes = mergeParts(built.root);
    merged = { meshes, children: [...meshes, ...built.lamps] };
    known.set(built, merged);
  }
  return merged;
}
