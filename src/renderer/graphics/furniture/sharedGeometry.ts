import type { BufferGeometry } from "three";
import type { GeometryList } from "../scene/types";

/** Houses repeat their chairs and windows: equal parts of a scene share one geometry, listed once for disposal. */
export function sharedGeometry(geometries: GeometryList, key: string, make: () => BufferGeometry): BufferGeometry {
  let ofScene = known.get(geometries);
  if (!ofScene) {
    ofScene = new Map();
    known.set(geometries, ofScene);
  }
  let geometry = ofScene.get(key);
  if (!geometry) {
    geometry = make();
    ofScene.set(key, geometry);
    geometries.push(geometry);
  }
  return geometry;
}

const known = new WeakMap<GeometryList, Map<string, BufferGeometry>>();
