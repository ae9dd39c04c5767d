import type { BimModel, ImportedMesh } from "../bim/model";
import { convexHull } from "../geometry/hull";
import { decodeF32, decodeU32 } from "../geometry/meshEncoding";
import type { Ring } from "../geometry/polygon";
import { dist, type Point } from "../geometry/vector";

/** What a level plane cuts from the imported meshes of a model, seen from above. Shared: never change it. */
export interface MeshSection {
  segments: [Point, Point][];
  /** Around all meshes, not only what is cut; empty when there is nothing to go around. */
  outline: Ring;
  /** The height of the plane. */
  zCut: number;
  /** How many were looked at. */
  triangles: number;
}

/** Models are replaced, never changed. */
const remembered = new WeakMap<BimModel, Map<string, MeshSection>>();

/** `height`: metres above the floor of that storey. */
export function planSection(bim: BimModel, storey: number, height = 1.2): MeshSection {
  let sections = remembered.get(bim);
  if (!sections) {
    sections = new Map();
    remembered.set(bim, sections);
  }
  const key = `${storey} ${height}`;
  let section = sections.get(key);
  if (!section) {
    const floor = bim.storeys[storey] ?? bim.storeys[0];
    section = cut(bim.imported ?? [], (floor?.elevation ?? 0) + height);
    sections.set(key, section);
  }
  return section;
}

/** Vertices of one mesh that are enough to tell how far it reaches. */
const SAMPLES = 4000;

function cut(meshes: readonly ImportedMesh[], zCut: number): MeshSection {
  const segments: [Point, Point][] = [];
  const corners: Point[] = [];
  let triangles = 0;
  for (const mesh of meshes) {
    const positions = decodeF32(mesh.positions);
    const indices = decodeU32(mesh.indices);
    for (const corner of convexHull(sampled(positions))) corners.push(corner);
    triangles += cutTriangles(positions, indices, zCut, segments);
  }
  return { segments, outline: corners.length < 3 ? [] : convexHull(corners), zCut, triangles };
}

function sampled(positions: Float32Array): Point[] {
  const count = Math.floor(positions.length / 3);
  const step = Math.max(1, Math.floor(count / SAMPLES));
  const points: Point[] = [];
  for (let i = 0; i < count; i += step) points.push([positions[3 * i], positions[3 * i + 1]]);
  return points;
}

/** Adds the cut of each triangle and tells how many there are. */
function cutTriangles(positions: Float32Array, indices: Uint32Array, zCut: number, segments: [Point, Point][]): number {
  const count = Math.floor(indices.length / 3);
  for (let i = 0; i < count; i++) {
    const a = 3 * indices[3 * i];
    const b = 3 * indices[3 * i + 1];
    const c = 3 * indices[3 * i + 2];
    const za = positions[a + 2] - zCut;
    const zb = positions[b + 2] - zCut;
    const zc = positions[c + 2] - zCut;
    if ((za > 0 && zb > 0 && zc > 0) || (za < 0 && zb < 0 && zc < 0)) continue;
    const hits: Point[] = [];
    addHit(hits, positions, a, b, za, zb);
    addHit(hits, positions, b, c, zb, zc);
    addHit(hits, positions, c, a, zc, za);
    // A corner on the plane is hit by both of its edges.
    const end = hits.find((hit) => dist(hit, hits[0]) > 1e-4);
    if (end) segments.push([hits[0], end]);
  }
  return count;
}

function addHit(hits: Point[], positions: Float32Array, from: number, to: number, zFrom: number, zTo: number): void {
  if (zFrom * zTo > 0 || Math.abs(zFrom - zTo) < 1e-12) return;
  const t = zFrom / (zFrom - zTo);
  const x = positions[from];
  const y = positions[from + 1];
  hits.push([x + t * (positions[to] - x), y + t * (positions[to + 1] - y)]);
}
