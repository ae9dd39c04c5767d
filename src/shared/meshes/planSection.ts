import type { BimModel, ImportedMesh } from "../bim/model";
import { convexHull } from "../geometry/hull";
import type { Ring } from "../geometry/polygon";
import { dist, type Point } from "../geometry/vector";
import { perRecord } from "../perRecord";
import { buffersOf, type Triangles } from "./meshBuffers";

/** What a level plane cuts from the imported meshes of a model, seen from above. Shared: never change it. */
export interface MeshSection {
  segments: [Point, Point][];
  /** Around all meshes, not only what is cut; empty when there is nothing to go around. */
  outline: Ring;
  /** The height of the plane. */
  zCut: number;
  /** Of all meshes, cut or not. */
  triangles: number;
}

/** `height`: metres above the floor of that storey. */
export function planSection(bim: BimModel, storey: number, height = 1.2): MeshSection {
  const floor = bim.storeys[storey] ?? bim.storeys[0];
  return sectionAt(bim, (floor?.elevation ?? 0) + height);
}

const sectionAt = perRecord(({ imported = [] }: BimModel, zCut: number): MeshSection => {
  const corners = imported.flatMap((mesh) => hullOf(mesh));
  return {
    segments: imported.flatMap((mesh) => cutMesh(mesh, zCut)),
    outline: corners.length < 3 ? [] : convexHull(corners),
    zCut,
    triangles: imported.reduce((sum, mesh) => sum + Math.floor(buffersOf(mesh).indices.length / 3), 0),
  };
});

/** Vertices of one mesh that are enough to tell how far it reaches. */
const SAMPLES = 4000;

const hullOf = perRecord((mesh: ImportedMesh): Point[] => {
  const { positions } = buffersOf(mesh);
  const count = Math.floor(positions.length / 3);
  const step = Math.max(1, Math.floor(count / SAMPLES));
  const points: Point[] = [];
  for (let i = 0; i < count; i += step) points.push([positions[3 * i], positions[3 * i + 1]]);
  return convexHull(points);
});

/** Most changes of a model leave its meshes as they are. */
const cutMesh = perRecord((mesh: ImportedMesh, zCut: number): [Point, Point][] => {
  const buffers = buffersOf(mesh);
  return buffers.zMin > zCut || buffers.zMax < zCut ? [] : cutTriangles(buffers, zCut);
});

function cutTriangles({ positions, indices }: Triangles, zCut: number): [Point, Point][] {
  const segments: [Point, Point][] = [];
  for (let i = 0; i + 2 < indices.length; i += 3) {
    const a = 3 * indices[i];
    const b = 3 * indices[i + 1];
    const c = 3 * indices[i + 2];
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
  return segments;
}

function addHit(
  hits: Point[],
  positions: ArrayLike<number>,
  from: number,
  to: number,
  zFrom: number,
  zTo: number,
): void {
  if (zFrom * zTo > 0 || Math.abs(zFrom - zTo) < 1e-12) return;
  const t = zFrom / (zFrom - zTo);
  const x = positions[from];
  const y = positions[from + 1];
  hits.push([x + t * (positions[to] - x), y + t * (positions[to + 1] - y)]);
}
