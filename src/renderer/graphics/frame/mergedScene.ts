import type { InstancedMesh, Light, Mesh, Object3D } from "three";
import { isOfModel } from "../furniture/placeModel";
import type { BuiltScene } from "../kit/types";
import { copiesOf, instancedParts } from "./instancedParts";
import { mergeParts } from "./mergeParts";

interface MergedScene {
  /** The building. */
  own: Mesh[];
  /** Models of the library, each part once for all its places. */
  models: InstancedMesh[];
  /** The same as copies: path tracers know no instances. */
  copies: Mesh[] | null;
  /** With all lamps, as every frame draws it. */
  children: Object3D[];
}

const known = new WeakMap<BuiltScene, MergedScene>();

/**
 * Runs `work` while the scene holds its merged parts in the place of its elements, which stay what picks and exports
 * see.
 */
export function withMergedParts<Result>(built: BuiltScene, work: () => Result): Result {
  return withChildren(built, mergedSceneOf(built).children, work);
}

/** The same for path tracers. `lights`: those of the rooms. */
export function withTracedParts<Result>(built: BuiltScene, work: () => Result, lights: readonly Light[]): Result {
  const merged = mergedSceneOf(built);
  merged.copies ??= copiesOf(merged.models);
  return withChildren(built, [...merged.own, ...merged.copies, ...lights], work);
}

function withChildren<Result>({ root }: BuiltScene, parts: Object3D[], work: () => Result): Result {
  const { children } = root;
  root.children = parts;
  try {
    return work();
  } finally {
    root.children = children;
  }
}

export function disposeScene(built: BuiltScene): void {
  const merged = known.get(built);
  for (const { geometry } of [...(merged?.own ?? []), ...(merged?.copies ?? [])]) geometry.dispose();
  for (const model of merged?.models ?? []) {
    // Thinned ones are made for this scene.
    model.geometry.dispose();
    model.dispose();
  }
  known.delete(built);
  built.dispose();
}

function mergedSceneOf(built: BuiltScene): MergedScene {
  let merged = known.get(built);
  if (!merged) {
    const own = mergeParts(built.root, (part) => !isOfModel(part));
    const models = instancedParts(built.root);
    merged = { own, models, copies: null, children: [...own, ...models, ...built.lamps] };
    known.set(built, merged);
  }
  return merged;
}
