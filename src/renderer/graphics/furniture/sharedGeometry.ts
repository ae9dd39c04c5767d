import type { BufferGeometry } from "three";
import type { GeometryList, MaterialPool } from "../kit/types";

/**
 * Houses repeat their chairs and windows: equal parts of a scene, which is known by its pool, share one geometry. It is
 * listed once for disposal.
 */
export function sharedGeometry(
  pool: MaterialPool,
  geometries: GeometryList,
  key: string,
  make: () => BufferGeometry,
): BufferGeometry {
  let ofScene = known.get(pool);
  if (!ofScene) {
    ofScene = new Map();
    known.set(pool, ofScene);
  }
  let geometry = ofScene.get(key);
  if (!geometry) {
    geometry = make();
    ofScene.set(key, geometry);
    geometries.push(geometry);
  }
  return geometry;
}

const known = new WeakMap<MaterialPool, Map<string, BufferGeometry>>();
