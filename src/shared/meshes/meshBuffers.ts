import type { ImportedMesh } from "../bim/model";
import { decodeF32, decodeU32 } from "../geometry/meshEncoding";
import { perRecord } from "../perRecord";

/** Triangles in the model's space, in metres, z up. */
export interface Triangles {
  /** x, y, z of each vertex. */
  positions: ArrayLike<number>;
  /** Three vertices a triangle. */
  indices: ArrayLike<number>;
}

interface MeshBuffers extends Triangles {
  positions: Float32Array<ArrayBuffer>;
  indices: Uint32Array<ArrayBuffer>;
  /** Of the lowest and the highest vertex. */
  zMin: number;
  zMax: number;
}

/** Sections, levels and the scene all look at the same buffers. Shared: never change them. */
export const buffersOf = perRecord((mesh: ImportedMesh): MeshBuffers => {
  const positions = decodeF32(mesh.positions);
  let [zMin, zMax] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (let i = 2; i < positions.length; i += 3) {
    if (positions[i] < zMin) zMin = positions[i];
    if (positions[i] > zMax) zMax = positions[i];
  }
  return { positions, indices: decodeU32(mesh.indices), zMin, zMax };
});
