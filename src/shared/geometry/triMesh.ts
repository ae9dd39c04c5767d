import { determinant, type RigidMatrix } from "./rigidMatrix";
import { cross3, dot3, norm3, type Point3, sub3 } from "./vector3";

/**
 * Triangles in space, in metres; a triangle faces the side from which it runs counter-clockwise. Nothing changes a
 * mesh once it is made, so meshes are shared freely.
 */
export interface TriMesh {
  /** x, y, z of each vertex, as doubles: 32 bits hold a Greek y of 4,205,000 m in steps of half a metre. */
  positions: number[];
  /** Three vertices a triangle. */
  indices: number[];
}

export interface Box3 {
  min: Point3;
  max: Point3;
}

export const EMPTY_MESH: Readonly<TriMesh> = { positions: [], indices: [] };

export const hasTriangles = (mesh: TriMesh | null | undefined): mesh is TriMesh => !!mesh && mesh.indices.length >= 3;

export function vertexAt({ positions }: TriMesh, vertex: number): Point3 {
  return [positions[3 * vertex], positions[3 * vertex + 1], positions[3 * vertex + 2]];
}

/** Outward faces stay outward, also in a mirror. */
export function transformMesh({ positions, indices }: TriMesh, matrix: RigidMatrix): TriMesh {
  const [a, b, c, d, e, f, g, h, i] = matrix.r;
  const [tx, ty, tz] = matrix.t;
  const moved: number[] = new Array(positions.length);
  for (let k = 0; k + 2 < positions.length; k += 3) {
    const x = positions[k];
    const y = positions[k + 1];
    const z = positions[k + 2];
    moved[k] = a * x + b * y + c * z + tx;
    moved[k + 1] = d * x + e * y + f * z + ty;
    moved[k + 2] = g * x + h * y + i * z + tz;
  }
  return { positions: moved, indices: determinant(matrix) < 0 ? flipWinding(indices) : indices };
}

export function mergeMeshes(meshes: readonly TriMesh[]): TriMesh {
  if (meshes.length === 1) return meshes[0];
  const positions: number[] = new Array(meshes.reduce((sum, mesh) => sum + mesh.positions.length, 0));
  const indices: number[] = new Array(meshes.reduce((sum, mesh) => sum + mesh.indices.length, 0));
  let p = 0;
  let i = 0;
  for (const mesh of meshes) {
    const first = p / 3;
    for (const value of mesh.positions) positions[p++] = value;
    for (const vertex of mesh.indices) indices[i++] = first + vertex;
  }
  return { positions, indices };
}

/** Turns every triangle over. */
export function flipWinding(indices: readonly number[]): number[] {
  const flipped = [...indices];
  for (let i = 0; i + 2 < indices.length; i += 3) {
    flipped[i + 1] = indices[i + 2];
    flipped[i + 2] = indices[i + 1];
  }
  return flipped;
}

export function meshBounds({ positions }: { positions: ArrayLike<number> }): Box3 | undefined {
  if (positions.length < 3) return undefined;
  const min: Point3 = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  const max: Point3 = [Number.NEGATIVE_INFINITY, Number.NEGATIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (let i = 0; i + 2 < positions.length; i += 3) {
    for (let axis = 0; axis < 3; axis++) {
      const value = positions[i + axis];
      if (value < min[axis]) min[axis] = value;
      if (value > max[axis]) max[axis] = value;
    }
  }
  return { min, max };
}

/**
 * m³, positive when a closed mesh faces outward. The sum runs over pyramids from `apex`: far away from the mesh it
 * loses its decimals.
 */
export function meshVolume({ positions, indices }: TriMesh, apex: Readonly<Point3> = [0, 0, 0]): number {
  const [ox, oy, oz] = apex;
  let sum = 0;
  for (let i = 0; i + 2 < indices.length; i += 3) {
    const a = 3 * indices[i];
    const b = 3 * indices[i + 1];
    const c = 3 * indices[i + 2];
    const bx = positions[b] - ox;
    const by = positions[b + 1] - oy;
    const bz = positions[b + 2] - oz;
    const cx = positions[c] - ox;
    const cy = positions[c + 1] - oy;
    const cz = positions[c + 2] - oz;
    sum +=
      (positions[a] - ox) * (by * cz - bz * cy) +
      (positions[a + 1] - oy) * (bz * cx - bx * cz) +
      (positions[a + 2] - oz) * (bx * cy - by * cx);
  }
  return sum / 6;
}

/** The volume of a mesh that may lie anywhere, as in the Greek grid. */
export const ownVolume = (mesh: TriMesh): number => meshVolume(mesh, mesh.positions.slice(0, 3) as Point3);

/** Some files and generators wind a solid inside out. */
export const facingOutward = (mesh: TriMesh): TriMesh =>
  ownVolume(mesh) < 0 ? { positions: mesh.positions, indices: flipWinding(mesh.indices) } : mesh;

/** A solid whose faces have moved outward by so many metres. Vertices at one place stay together. */
export function grown(mesh: TriMesh, by: number): TriMesh {
  if (!by) return mesh;
  const { positions, indices } = mesh;
  const corner = (vertex: number) => [0, 1, 2].map((k) => Math.round(positions[3 * vertex + k] * 1e6)).join();
  const faces = new Map<string, Point3[]>();
  for (let i = 0; i + 2 < indices.length; i += 3) {
    const [a, b, c] = [0, 1, 2].map((k) => vertexAt(mesh, indices[i + k]));
    const normal = norm3(cross3(sub3(b, a), sub3(c, a)));
    for (let k = 0; k < 3; k++) {
      const key = corner(indices[i + k]);
      const known = faces.get(key) ?? [];
      // The triangles of one face count once.
      if (!known.some((other) => dot3(other, normal) > 0.999)) faces.set(key, [...known, normal]);
    }
  }
  const moved = positions.slice();
  for (let vertex = 0; 3 * vertex < positions.length; vertex++) {
    for (const normal of faces.get(corner(vertex)) ?? []) {
      for (let k = 0; k < 3; k++) moved[3 * vertex + k] += by * normal[k];
    }
  }
  return { positions: moved, indices };
}

/** The pieces of a mesh that share no vertices. */
export function separateParts({ positions, indices }: TriMesh): TriMesh[] {
  const leader = Array.from({ length: positions.length / 3 }, (_, i) => i);
  const find = (vertex: number) => {
    let at = vertex;
    while (leader[at] !== at) {
      leader[at] = leader[leader[at]];
      at = leader[at];
    }
    return at;
  };
  for (let i = 0; i + 2 < indices.length; i += 3) {
    leader[find(indices[i + 1])] = find(indices[i]);
    leader[find(indices[i + 2])] = find(indices[i]);
  }
  const parts = new Map<number, TriMesh>();
  const places: number[] = [];
  for (const vertex of indices) {
    const first = find(vertex);
    const part = parts.get(first) ?? { positions: [], indices: [] };
    parts.set(first, part);
    places[vertex] ??= part.positions.push(...positions.slice(3 * vertex, 3 * vertex + 3)) / 3 - 1;
    part.indices.push(places[vertex]);
  }
  return [...parts.values()];
}
