import type { Mesh } from "three";
import type { BuiltScene } from "../scene/types";
import { mergeParts } from "./mergeParts";

const known = new WeakMap<BuiltScene, Mesh[]>();

/**
 * Runs `work` while the scene holds its merged parts in the place of its elements, which stay what picks and exports
 * see. `lamps`: those that are on.
 */
export function withMergedParts<Result>(built: BuiltScene, work: () => Result, lamps = built.lamps): Result {
  const { root } = built;
  const { children } = root;
  root.children = [...mergedPartsOf(built), ...lamps];
  try {
    return work();
  } finally {
    root.children = children;
  }
}

export function disposeScene(built: BuiltScene): void {
  for (const { geometry } of known.get(built) ?? []) geometry.dispose();
  known.delete(built);
  built.dispose();
}

function mergedPartsOf(built: BuiltScene): Mesh[] {
  let merged = known.get(built);
  if (!merged) {
    merged = mergeParts(built.root);
    known.set(built, merged);
  }
  return merged;
}
