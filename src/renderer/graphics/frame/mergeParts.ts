/*
 * Bakes the visible meshes below a root into a few large ones whose vertices are already in world
 * space. Meshes of several materials are first split into pieces, then all parts are batched by
 * material and shadow flags, and each batch is written into shared arrays one part after the
 * other. Indices are resolved on the way, so every triangle gets three corners of its own. World
 * matrices must be current before the call; the source geometry is only read.
 */
import {
  BufferAttribute,
  BufferGeometry,
  type InterleavedBufferAttribute,
  type Material,
  Matrix3,
  type Matrix4,
  Mesh,
  type Object3D,
} from "three";
import { restoreSplitMeshes, splitMultiMaterialMeshes } from "./splitMeshes";

/**
 * The visible parts that are `wanted` as one large mesh for each material, in world space. A furnished house has
 * thousands of parts, and each of them would cost the processor a call to the graphics card in every frame.
 */
export function mergeParts(root: Object3D, wanted: (part: Mesh) => boolean = () => true): Mesh[] {
  const batches = new Map<string, Mesh[]>();
  const splits = splitMultiMaterialMeshes(root);
  // The holders are new and have no world matrix yet. Their parents are not refreshed here, so
  // those must be up to date.
  for (const { holder } of splits) holder.updateWorldMatrix(false, true);
  root.traverseVisible((part) => {
    if (!(part instanceof Mesh) || !wanted(part)) return;
    // One mesh has a single pair of shadow flags, so parts that differ in them can't share a batch
    // even with the same material.
    const key = `${(part.material as Material).id},${part.castShadow},${part.receiveShadow}`;
    const batch = batches.get(key);
    if (batch) batch.push(part);
    else batches.set(key, [part]);
  });
  const merged = [...batches.values()].map(merge);
  // Only after merging: this disposes the pieces' geometry, from which the batches are copied.
  restoreSplitMeshes(splits);
  return merged;
}

function merge(parts: readonly Mesh[]): Mesh {
  const [{ material, castShadow, receiveShadow }] = parts;
  const count = parts.reduce((sum, { geometry }) => sum + cornersOf(geometry), 0);
  // Starts as zeros, as do the normals and uvs: a part that lacks one of those attributes keeps
  // zeros in its stretch.
  const places = new Float32Array(count * 3);
  const normals = new Float32Array(count * 3);
  const uvs = new Float32Array(count * 2);
  // White leaves the material's colour as it is, for parts without vertex colours in a batch whose
  // material reads them.
  const colors = (material as Material).vertexColors ? new Float32Array(count * 4).fill(1) : null;
  const order = new Uint32Array(count);

  let at = 0;
  for (const { geometry, matrixWorld } of parts) {
    const { position, normal, uv, color } = geometry.attributes;
    const corners = geometry.index?.array ?? null;
    const length = cornersOf(geometry);
    copyPlaces(valuesOf(position, 3), corners, matrixWorld, places, at, length);
    if (normal) copyNormals(valuesOf(normal, 3), corners, matrixWorld, normals, at, length);
    if (uv) copyPlain(valuesOf(uv, 2), corners, 2, uvs, at, length);
    if (color && colors) copyPlain(valuesOf(color, 4), corners, 4, colors, at, length);
    // In a mirrored frame the corners of a triangle run the other way round.
    const isMirrored = matrixWorld.determinant() < 0;
    // Triangle 0, 1, 2 is drawn as 0, 2, 1 when mirrored. Otherwise its front would become its
    // back and be culled.
    for (let i = at; i < at + length; i += 3) {
      order[i] = i;
      order[i + 1] = isMirrored ? i + 2 : i + 1;
      order[i + 2] = isMirrored ? i + 1 : i + 2;
    }
    at += length;
  }

  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new BufferAttribute(places, 3));
  geometry.setAttribute("normal", new BufferAttribute(normals, 3));
  geometry.setAttribute("uv", new BufferAttribute(uvs, 2));
  if (colors) geometry.setAttribute("color", new BufferAttribute(colors, 4));
  geometry.setIndex(new BufferAttribute(order, 1));
  return Object.assign(new Mesh(geometry, material), { castShadow, receiveShadow });
}

/**
 * With an index its length counts, not that of the vertices: a plain box has 24 vertices but 36
 * corners.
 */
const cornersOf = ({ index, attributes }: BufferGeometry): number => (index ?? attributes.position)?.count ?? 0;

/** Model files may pack their values into integers, or several attributes into one array. */
function valuesOf(attribute: BufferAttribute | InterleavedBufferAttribute, size: number): Float32Array {
  const { array, count, itemSize } = attribute;
  // This is the geometry's own array, not a copy, so callers must not write to it.
  if (attribute instanceof BufferAttribute && array instanceof Float32Array && itemSize === size) return array;
  // Components that the attribute lacks stay 1: an RGB colour becomes opaque RGBA.
  const values = new Float32Array(count * size).fill(1);
  for (let i = 0; i < count; i++) {
    // Reading by component follows the stride of interleaved data and scales normalized integers
    // back, a byte of 255 to 1.
    for (let k = 0; k < Math.min(size, itemSize); k++) values[i * size + k] = attribute.getComponent(i, k);
  }
  return values;
}

type Corners = ArrayLike<number> | null;

function copyPlaces(from: Float32Array, corners: Corners, m: Matrix4, to: Float32Array, at: number, length: number) {
  // Matrices are stored by column: the first letter is the axis read from, the second the one
  // written to. The holes skip the bottom row.
  const [xx, xy, xz, , yx, yy, yz, , zx, zy, zz, , tx, ty, tz] = m.elements;
  for (let i = 0, k = at * 3; i < length; i++, k += 3) {
    const source = (corners ? corners[i] : i) * 3;
    const x = from[source];
    const y = from[source + 1];
    const z = from[source + 2];
    to[k] = xx * x + yx * y + zx * z + tx;
    to[k + 1] = xy * x + yy * y + zy * z + ty;
    to[k + 2] = xz * x + yz * y + zz * z + tz;
  }
}

function copyNormals(from: Float32Array, corners: Corners, m: Matrix4, to: Float32Array, at: number, length: number) {
  // Under uneven scale normals need the inverse transpose. With scale (-2, 1, 1) the normal (1, 0,
  // 0) becomes (-0.5, 0, 0), then (-1, 0, 0) at unit length.
  const [xx, xy, xz, yx, yy, yz, zx, zy, zz] = new Matrix3().getNormalMatrix(m).elements;
  for (let i = 0, k = at * 3; i < length; i++, k += 3) {
    const source = (corners ? corners[i] : i) * 3;
    const x = from[source];
    const y = from[source + 1];
    const z = from[source + 2];
    const u = xx * x + yx * y + zx * z;
    const v = xy * x + yy * y + zy * z;
    const w = xz * x + yz * y + zz * z;
    // A zero normal stays zero instead of turning into NaN.
    const size = Math.sqrt(u * u + v * v + w * w) || 1;
    to[k] = u / size;
    to[k + 1] = v / size;
    to[k + 2] = w / size;
  }
}

function copyPlain(from: Float32Array, corners: Corners, size: number, to: Float32Array, at: number, length: number) {
  for (let i = 0; i < length; i++) {
    // Offsets count corners, not numbers: with size 4 and `at` 36, writing starts at 144.
    const source = (corners ? corners[i] : i) * size;
    for (let k = 0; k < size; k++) to[(at + i) * size + k] = from[source + k];
  }
}
