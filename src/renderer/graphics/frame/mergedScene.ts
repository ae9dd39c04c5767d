import { type InstancedMesh, type Light, type Mesh, type Object3D, Vector3 } from "three";
import { isOfModel } from "../furniture/placeModel";
import type { BuiltScene } from "../kit/types";
import { copiesOf, instancedParts } from "./instancedParts";
import { mergeParts } from "./mergeParts";
import { clearView, neighboursOf } from "./neighbours";

interface MergedScene {
  /** The building, its ground, and what lies farther away. */
  own: Mesh[];
  neighbours: Mesh[][];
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

/** The same for path tracers. `eye`: engine space. `lights`: those of the rooms. */
export function withTracedParts<Result>(
  built: BuiltScene,
  eye: Readonly<Vector3>,
  lights: readonly Light[],
  work: () => Result,
): Result {
  const merged = mergedSceneOf(built);
  merged.copies ??= copiesOf(merged.models);
  clearView(merged.neighbours, eye, built.center);
  const around = merged.neighbours.flat().filter(({ visible }) => visible);
  return withChildren(built, [...merged.own, ...around, ...merged.copies, ...lights], work);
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
  const around = merged?.neighbours.flat() ?? [];
  for (const { geometry } of [...(merged?.own ?? []), ...around, ...(merged?.copies ?? [])]) geometry.dispose();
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
    const { own: apart, drawn: neighbours } = neighboursOf(built);
    const own = mergeParts(built.root, (part) => !isOfModel(part) && !apart.has(part));
    const models = instancedParts(built.root);
    const children = [...own, ...neighbours.flat(), ...models, ...built.lamps];
    merged = { own, neighbours, models, copies: null, children };
    const eye = new Vector3();
    // Each picture is taken from somewhere else.
    built.scene.onBeforeRender = (_, __, camera) =>
      clearView(neighbours, eye.setFromMatrixPosition(camera.matrixWorld), built.center);
    known.set(built, merged);
  }
  return merged;
}
