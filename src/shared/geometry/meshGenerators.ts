import { cleanRing, polygonArea, type Ring } from "./polygon";
import { frame, matApply } from "./rigidMatrix";
import { triangulate } from "./triangulate";
import { EMPTY_MESH, type TriMesh, vertexAt } from "./triMesh";
import type { Point } from "./vector";
import { add3, cross3, dist3, dot3, mul3, norm3, type Point3, sub3 } from "./vector3";

// Makes triangles of outlines and measures, in metres and in the caller's own frame.

/** A region of the local x-y plane. Its rings may run either way. */
export interface ProfilePolygon {
  outer: Ring;
  holes: Ring[];
}

/** Without points that repeat the one before them, the closing one included. */
export const dedupeRing = (ring: readonly Point[]): Ring => cleanRing(ring, 1e-7);

/** A closed prism that faces outward, whichever way the profile and the direction run. */
export function extrude({ outer, holes }: ProfilePolygon, direction: Point3, depth: number): TriMesh {
  const outline = dedupeRing(outer);
  if (outline.length < 3) return EMPTY_MESH;
  const rings = [turned(outline, 1), ...usable(holes).map((hole) => turned(hole, -1))];
  const points = rings.flat();
  const count = points.length;
  const [dx, dy, dz] = mul3(norm3(direction), depth);
  const positions = points.flatMap(([x, y]) => [x, y, 0]);
  for (const [x, y] of points) positions.push(x + dx, y + dy, dz);

  const indices: number[] = [];
  const isUp = dz >= 0;
  const add = (a: number, b: number, c: number) => (isUp ? indices.push(a, b, c) : indices.push(a, c, b));
  const triangles = triangulate(points.flat(), holeStarts(rings));
  for (let i = 0; i + 2 < triangles.length; i += 3) {
    const [a, b, c] = [triangles[i], triangles[i + 1], triangles[i + 2]];
    add(a, c, b);
    add(a + count, b + count, c + count);
  }
  let first = 0;
  for (const ring of rings) {
    for (let i = 0; i < ring.length; i++) {
      const a = first + i;
      const b = first + ((i + 1) % ring.length);
      add(a, b, b + count);
      add(a, b + count, a + count);
    }
    first += ring.length;
  }
  return { positions, indices };
}

const usable = (holes: readonly Ring[]) => holes.map(dedupeRing).filter((hole) => hole.length >= 3);
const turned = (ring: Ring, way: 1 | -1): Ring => (polygonArea(ring) * way < 0 ? [...ring].reverse() : ring);

/** The number of points before each ring but the first. */
function holeStarts(rings: readonly (readonly unknown[])[]): number[] {
  let points = 0;
  return rings.slice(0, -1).map((ring) => {
    points += ring.length;
    return points;
  });
}

const STEPS_OF_A_TURN = 24;

/**
 * The outer ring swept about an axis by an angle in radians, a whole turn at most, with a cap at both ends. It faces
 * outward or inward, as the ring and the angle run.
 */
export function revolve({ outer }: ProfilePolygon, location: Point3, axis: Point3, turn: number): TriMesh {
  const ring = dedupeRing(outer);
  if (ring.length < 3) return EMPTY_MESH;
  const angle = Math.max(-2 * Math.PI, Math.min(2 * Math.PI, turn));
  const steps = Math.max(3, Math.ceil((Math.abs(angle) / (2 * Math.PI)) * STEPS_OF_A_TURN));
  const a = norm3(axis);
  const positions: number[] = [];
  for (let i = 0; i <= steps; i++) {
    const cos = Math.cos((angle * i) / steps);
    const sin = Math.sin((angle * i) / steps);
    for (const [x, y] of ring) {
      const v = sub3([x, y, 0], location);
      const around = add3(mul3(v, cos), mul3(cross3(a, v), sin));
      positions.push(...add3(location, add3(around, mul3(a, dot3(a, v) * (1 - cos)))));
    }
  }

  const indices: number[] = [];
  const count = ring.length;
  for (let i = 0; i < steps; i++) {
    for (let j = 0; j < count; j++) {
      const a0 = i * count + j;
      const a1 = i * count + ((j + 1) % count);
      indices.push(a0, a1, a1 + count, a0, a1 + count, a0 + count);
    }
  }
  const last = steps * count;
  const cap = triangulate(ring.flat());
  for (let i = 0; i + 2 < cap.length; i += 3) {
    const [t0, t1, t2] = [cap[i], cap[i + 1], cap[i + 2]];
    indices.push(t0, t2, t1, last + t0, last + t1, last + t2);
  }
  return { positions, indices };
}

/** An open pipe along a path. Its faces look at its own axis. */
export function tube(path: readonly Point3[], radius: number, sides: number): TriMesh | undefined {
  if (path.length < 2) return undefined;
  const positions: number[] = [];
  const indices: number[] = [];
  for (let i = 0; i < path.length; i++) {
    const along = norm3(sub3(path[Math.min(i + 1, path.length - 1)], path[Math.max(i - 1, 0)]));
    const ring = frame(path[i], along);
    for (let k = 0; k < sides; k++) {
      const angle = (2 * Math.PI * k) / sides;
      positions.push(...matApply(ring, [radius * Math.cos(angle), radius * Math.sin(angle), 0]));
    }
    if (i === 0) continue;
    for (let k = 0; k < sides; k++) {
      const a0 = (i - 1) * sides + k;
      const a1 = (i - 1) * sides + ((k + 1) % sides);
      indices.push(a0, a0 + sides, a1 + sides, a0, a1 + sides, a1);
    }
  }
  return { positions, indices };
}

/** About the origin; the triangles at the poles that have no area stay. */
export function sphere(radius: number, segments: number, rings: number): TriMesh {
  const positions: number[] = [];
  const indices: number[] = [];
  for (let i = 0; i <= rings; i++) {
    const down = (Math.PI * i) / rings;
    for (let j = 0; j <= segments; j++) {
      const around = (2 * Math.PI * j) / segments;
      const across = radius * Math.sin(down);
      positions.push(across * Math.cos(around), across * Math.sin(around), radius * Math.cos(down));
      if (i === rings || j === segments) continue;
      const a = i * (segments + 1) + j;
      const b = a + segments + 1;
      indices.push(a, b, a + 1, b, b + 1, a + 1);
    }
  }
  return { positions, indices };
}

/** Fills a flat polygon in space. It faces the side from which its outline runs counter-clockwise. */
export function triangulateFace(outer: readonly Point3[], holes: readonly Point3[][]): TriMesh | undefined {
  const rings = [outer.filter((p, i) => i === 0 || dist3(p, outer[i - 1]) > 1e-9), ...holes];
  const mesh: TriMesh = { positions: rings.flat(2), indices: [] };
  let count = 0;
  const [first, ...others] = rings.map((ring) => ring.map(() => count++));
  return fillFace(mesh, first, others) ? mesh : undefined;
}

/** As `triangulateFace`, between vertices that a mesh has already: b-reps have faces by the hundred thousand. */
export function fillFace(mesh: TriMesh, outer: readonly number[], holes: readonly number[][]): boolean {
  if (outer.length < 3) return false;
  const normal = newellNormal(mesh, outer);
  const size = Math.hypot(...normal);
  if (size < 1e-12) return false;
  const rings = [outer, ...holes.filter((hole) => hole.length >= 3)];
  const vertices = rings.length > 1 ? rings.flat() : outer;
  for (const corner of faceTriangles(mesh, rings, vertices, mul3(normal, 1 / size)))
    mesh.indices.push(vertices[corner]);
  return true;
}

/** Twice the ring's area long. Measured from its first point: far from the origin the decimals would be lost. */
function newellNormal({ positions }: TriMesh, ring: readonly number[]): Point3 {
  const sum: Point3 = [0, 0, 0];
  const first = 3 * ring[0];
  const [ox, oy, oz] = [positions[first], positions[first + 1], positions[first + 2]];
  for (let i = 1; i + 1 < ring.length; i++) {
    const [a, b] = [3 * ring[i], 3 * ring[i + 1]];
    const [ax, ay, az] = [positions[a] - ox, positions[a + 1] - oy, positions[a + 2] - oz];
    const [bx, by, bz] = [positions[b] - ox, positions[b + 1] - oy, positions[b + 2] - oz];
    sum[0] += ay * bz - az * by;
    sum[1] += az * bx - ax * bz;
    sum[2] += ax * by - ay * bx;
  }
  return sum;
}

/** Whether a triangle looks the way of a normal. */
function faces({ positions: p }: TriMesh, a: number, b: number, c: number, [nx, ny, nz]: Point3): boolean {
  const [x, y, z] = [p[3 * a], p[3 * a + 1], p[3 * a + 2]];
  const [ux, uy, uz] = [p[3 * b] - x, p[3 * b + 1] - y, p[3 * b + 2] - z];
  const [vx, vy, vz] = [p[3 * c] - x, p[3 * c + 1] - y, p[3 * c + 2] - z];
  return (uy * vz - uz * vy) * nx + (uz * vx - ux * vz) * ny + (ux * vy - uy * vx) * nz >= 0;
}

const TRIANGLE = [0, 1, 2];
const QUAD = [0, 1, 2, 0, 2, 3];
const OTHER_QUAD = [1, 2, 3, 1, 3, 0];

/** Places in the list of all vertices. */
function faceTriangles(
  mesh: TriMesh,
  rings: readonly (readonly number[])[],
  vertices: readonly number[],
  normal: Point3,
): readonly number[] {
  if (vertices.length === 3) return TRIANGLE;
  if (rings.length === 1 && vertices.length === 4) {
    const [a, b, c, d] = vertices;
    // Across a corner that points inward only the other diagonal lies inside.
    return faces(mesh, a, b, c, normal) && faces(mesh, a, c, d, normal) ? QUAD : OTHER_QUAD;
  }
  const u = norm3(cross3(normal, Math.abs(normal[2]) < 0.9 ? [0, 0, 1] : [1, 0, 0]));
  const v = cross3(normal, u);
  // u, v and the normal are right-handed, so the triangles' turn in the plane is their turn in space.
  const flat = vertices.flatMap((vertex) => {
    const p = vertexAt(mesh, vertex);
    return [dot3(p, u), dot3(p, v)];
  });
  return triangulate(flat, holeStarts(rings));
}

/** A circular arc of n chords from a to c through b, in the plane z = a.z; points on a line stay as they are. */
export function arcThrough(a: Point3, b: Point3, c: Point3, n: number): Point3[] {
  // From a on: squares of national grid coordinates have no decimals left.
  const [bx, by] = [b[0] - a[0], b[1] - a[1]];
  const [cx, cy] = [c[0] - a[0], c[1] - a[1]];
  const d = 2 * (bx * cy - by * cx);
  if (Math.abs(d) < 1e-12) return [a, b, c];
  const [bb, cc] = [bx * bx + by * by, cx * cx + cy * cy];
  const ux = (bb * cy - cc * by) / d;
  const uy = (cc * bx - bb * cx) / d;
  const start = Math.atan2(-uy, -ux);
  const full = 2 * Math.PI;
  const sweep = (((Math.atan2(cy - uy, cx - ux) - start) % full) + full) % full;
  const signed = d > 0 ? sweep : sweep - full;
  const radius = Math.hypot(ux, uy);
  return Array.from({ length: n + 1 }, (_, i): Point3 => {
    const angle = start + (signed * i) / n;
    return [a[0] + ux + radius * Math.cos(angle), a[1] + uy + radius * Math.sin(angle), a[2]];
  });
}
