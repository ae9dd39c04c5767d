import { type BufferGeometry, Group, InstancedMesh, type Material, Mesh, type Object3D } from "three";
import { isOfModel } from "../furniture/placeModel";
import { mergeParts } from "./mergeParts";
import { thinned } from "./thinned";

/** Triangles of all models in a scene. More would hold up a plain graphics card, and path tracers copy them all. */
const MOST_TRIANGLES = 3_000_000;

const trianglesOf = ({ index, attributes }: BufferGeometry): number => (index ?? attributes.position).count / 3;

/** Each visible part of a library model once for all its places, in world space: copies of thirty chairs are heavy. */
export function instancedParts(root: Object3D): InstancedMesh[] {
  const batches = new Map<string, Mesh[]>();
  let triangles = 0;
  root.traverseVisible((part) => {
    if (!(part instanceof Mesh) || !isOfModel(part)) return;
    triangles += trianglesOf(part.geometry);
    const key = `${part.geometry.id},${(part.material as Material).id}`;
    const batch = batches.get(key);
    if (batch) batch.push(part);
    else batches.set(key, [part]);
  });
  // Halved as often as needed, so that one more chair doesn't make all models anew.
  const share = 0.5 ** Math.max(0, Math.ceil(Math.log2(triangles / MOST_TRIANGLES)));
  return [...batches.values()].map((parts) => {
    const [{ geometry, material, castShadow, receiveShadow }] = parts;
    const mesh = new InstancedMesh(share < 1 ? thinned(geometry, share) : geometry, material, parts.length);
    for (const [at, { matrixWorld }] of parts.entries()) mesh.setMatrixAt(at, matrixWorld);
    return Object.assign(mesh, { castShadow, receiveShadow });
  });
}

/** The same for path tracers, which know no instances. */
export function copiesOf(parts: readonly InstancedMesh[]): Mesh[] {
  const copies = parts.flatMap((part) =>
    Array.from({ length: part.count }, (_, at) => {
      const copy = new Mesh(part.geometry, part.material);
      part.getMatrixAt(at, copy.matrixWorld);
      return Object.assign(copy, { castShadow: part.castShadow, receiveShadow: part.receiveShadow });
    }),
  );
  return copies.length > 0 ? mergeParts(new Group().add(...copies)) : [];
}
