import { InstancedMesh, type Material, Mesh, type Object3D } from "three";
import { isOfModel } from "../furniture/placeModel";

/** Each visible part of a library model once for all its places, in world space: copies of thirty chairs are heavy. */
export function instancedParts(root: Object3D): InstancedMesh[] {
  const batches = new Map<string, Mesh[]>();
  root.traverseVisible((part) => {
    if (!(part instanceof Mesh) || !isOfModel(part)) return;
    const materials = [part.material as Material].flat().map(({ id }) => id);
    const key = [part.geometry.id, ...materials].join();
    const batch = batches.get(key);
    if (batch) batch.push(part);
    else batches.set(key, [part]);
  });
  return [...batches.values()].map((parts) => {
    const [{ geometry, material, castShadow, receiveShadow }] = parts;
    const mesh = new InstancedMesh(geometry, material, parts.length);
    for (const [at, { matrixWorld }] of parts.entries()) mesh.setMatrixAt(at, matrixWorld);
    return Object.assign(mesh, { castShadow, receiveShadow });
  });
}
