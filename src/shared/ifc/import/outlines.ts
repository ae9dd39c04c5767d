import { convexHull } from "../../geometry/hull";
import { polygonArea, type Ring } from "../../geometry/polygon";
import { meshBounds, ownVolume, type TriMesh } from "../../geometry/triMesh";
import type { Point } from "../../geometry/vector";
import type { Footprints } from "../geometry/products";
import type { StepEntity } from "../step/stepModel";
import type { IfcSource } from "./source";

/** An upright prism. */
export interface Prism {
  ring: Ring;
  zMin: number;
  zMax: number;
}

/** Share of a prism's volume below which a cut shows. */
export const WHOLE = 0.985;

/** The mesh of a product that is cut by more than a trifle, as by a roof; nothing for one that its prisms describe. */
export function cutMesh(source: IfcSource, product: StepEntity, footprints: Footprints): TriMesh | undefined {
  if (!footprints.clipped || !source.csg) return undefined;
  const { mesh } = source.geometry.productMesh(product);
  const area = footprints.polys.reduce((sum, { outer, holes }) => sum + areaOf(outer) - holes.reduce(addArea, 0), 0);
  const full = area * Math.max(0, footprints.zMax - footprints.zMin);
  return mesh && full > 1e-6 && Math.abs(ownVolume(mesh)) < WHOLE * full ? mesh : undefined;
}

const areaOf = (ring: Ring) => Math.abs(polygonArea(ring));
const addArea = (sum: number, ring: Ring) => sum + areaOf(ring);

/** Metres above its lowest point within which a mesh stands on the ground. */
const BASE = 0.02;

/** A hull around what a mesh stands on, as high as the mesh. */
export function prismAround(mesh: TriMesh): Prism | undefined {
  const box = meshBounds(mesh);
  if (!box) return undefined;
  const { positions } = mesh;
  const [zMin, zMax] = [box.min[2], box.max[2]];
  const base: Point[] = [];
  for (let i = 0; i + 2 < positions.length; i += 3) {
    if (positions[i + 2] < zMin + BASE) base.push([positions[i], positions[i + 1]]);
  }
  return base.length < 3 ? undefined : { ring: convexHull(base), zMin, zMax };
}

/** The outline of the level faces at the foot of a mesh; nothing where they leave no single one. */
function soleOf(mesh: TriMesh): Ring | undefined {
  const { positions, indices } = mesh;
  const top = (meshBounds(mesh)?.min[2] ?? 0) + BASE;
  const placeOf = (vertex: number) =>
    `${Math.round(positions[3 * vertex] * 1e4)} ${Math.round(positions[3 * vertex + 1] * 1e4)}`;
  const edges = new Map<string, { to: string; from: string; at: Point }>();
  for (let i = 0; i + 2 < indices.length; i += 3) {
    const face = [indices[i], indices[i + 1], indices[i + 2]];
    if (face.some((vertex) => positions[3 * vertex + 2] > top)) continue;
    for (const [k, vertex] of face.entries()) {
      const [from, to] = [placeOf(vertex), placeOf(face[(k + 1) % 3])];
      // Two faces run along the edge between them both ways.
      if (!edges.delete(`${to}>${from}`)) {
        edges.set(`${from}>${to}`, { from, to, at: [positions[3 * vertex], positions[3 * vertex + 1]] });
      }
    }
  }
  const next = new Map([...edges.values()].map((edge) => [edge.from, edge]));
  const ring: Ring = [];
  let [edge] = next.values();
  for (; edge && ring.length < edges.size; edge = next.get(edge.to)!) ring.push(edge.at);
  return ring.length >= 3 && edge === [...next.values()][0] ? ring : undefined;
}

/** The outline of what a mesh stands on, as high as the mesh. */
export function prismOn(mesh: TriMesh): Prism | undefined {
  const prism = prismAround(mesh);
  return prism && { ...prism, ring: soleOf(mesh) ?? prism.ring };
}

/** The prism around a mesh that fills it. */
export function prismOf(mesh: TriMesh): Prism | undefined {
  const prism = prismAround(mesh);
  if (!prism) return undefined;
  const share = Math.abs(ownVolume(mesh)) / volumeOf(prism);
  return share > WHOLE && share < 2 - WHOLE ? prism : undefined;
}

export const volumeOf = ({ ring, zMin, zMax }: Prism): number => areaOf(ring) * (zMax - zMin);
