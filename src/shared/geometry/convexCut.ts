import { pointInPolygon, polygonArea, type Ring } from "./polygon";
import { triangulate } from "./triangulate";
import { type Box3, meshBounds, type TriMesh, vertexAt } from "./triMesh";
import { dist, type Point } from "./vector";
import { add3, cross3, dot3, mul3, norm3, type Point3, sub3 } from "./vector3";

// Half spaces and openings, nearly all that cuts a building's parts, are convex. Cutting by planes takes a hundredth of
// the time of a general boolean, and faces of both solids in one plane do no harm.

/** The points with n·p = distance; n looks out of the solid. */
interface Plane {
  n: Point3;
  distance: number;
}

/** A plane with the box around the face that lies in it. */
interface Face extends Plane {
  box: Box3;
}

/** Metres: a point so near to a plane lies on it. */
const ON = 1e-4;

/** Metres beside a plane at which a solid is looked at: in the plane itself may lie one of its faces. */
const BESIDE = 1.01 * ON;

/** Rounder solids are left to others: each plane may split every triangle. */
const MOST_PLANES = 60;

/**
 * What a closed mesh keeps outside a convex solid, or inside it. Nothing when the solid isn't convex or the mesh has
 * gaps. Near the origin, please: distances are compared to hundredths of a millimetre.
 */
export function cutByConvex(mesh: TriMesh, solid: TriMesh, keep: "outside" | "inside"): TriMesh | undefined {
  const all = planesOf(solid);
  if (!all) return undefined;
  const planes: Face[] = [];
  for (const plane of all) {
    const [least, most] = reach(heightsOf(mesh, plane));
    if (least >= -ON) return keep === "outside" ? mesh : { positions: [], indices: [] };
    if (most > ON) planes.push(plane);
  }
  const cut: TriMesh = { positions: [], indices: [] };
  const { indices } = mesh;
  for (let i = 0; i + 2 < indices.length; i += 3) {
    const triangle = [vertexAt(mesh, indices[i]), vertexAt(mesh, indices[i + 1]), vertexAt(mesh, indices[i + 2])];
    const { outside, inside, flush } = split(triangle, planes);
    if (keep === "inside") {
      if (inside && !flush) addPolygon(cut, inside);
    } else if (inside) for (const piece of outside) addPolygon(cut, piece);
    else addPolygon(cut, triangle);
  }
  for (const plane of planes) {
    const cap = section(mesh, plane, keep === "outside" ? BESIDE : -BESIDE);
    if (!cap) return undefined;
    const others = planes.filter((other) => other !== plane);
    for (const triangle of cap) {
      if (!isNear(triangle, plane.box)) continue;
      const { inside } = split(triangle, others);
      if (inside) addPolygon(cut, keep === "outside" ? inside.reverse() : inside);
    }
  }
  return cut;
}

/** The planes of a solid's faces, if all of it lies behind each of them. */
function planesOf(solid: TriMesh): Face[] | undefined {
  const planes: Face[] = [];
  const { indices } = solid;
  for (let i = 0; i + 2 < indices.length; i += 3) {
    const a = vertexAt(solid, indices[i]);
    const normal = cross3(sub3(vertexAt(solid, indices[i + 1]), a), sub3(vertexAt(solid, indices[i + 2]), a));
    if (Math.hypot(...normal) < 1e-12) continue;
    const n = norm3(normal);
    const distance = dot3(n, a);
    if (planes.some((p) => dot3(p.n, n) > 1 - 1e-9 && Math.abs(p.distance - distance) < ON)) continue;
    const heights = heightsOf(solid, { n, distance });
    if (planes.length === MOST_PLANES || reach(heights)[1] > ON) return undefined;
    const face = solid.positions.filter((_, k) => heights[Math.floor(k / 3)] >= -ON);
    planes.push({ n, distance, box: meshBounds({ positions: face })! });
  }
  return planes.length > 3 ? planes : undefined;
}

/** How far each vertex lies before a plane. */
function heightsOf({ positions }: TriMesh, { n: [x, y, z], distance }: Plane): Float64Array {
  const heights = new Float64Array(positions.length / 3);
  for (let i = 0; i < heights.length; i++) {
    heights[i] = x * positions[3 * i] + y * positions[3 * i + 1] + z * positions[3 * i + 2] - distance;
  }
  return heights;
}

function reach(heights: Float64Array): [number, number] {
  let [least, most] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (const height of heights) {
    if (height < least) least = height;
    if (height > most) most = height;
  }
  return [least, most];
}

const isNear = (triangle: readonly Point3[], { min, max }: Box3): boolean =>
  [0, 1, 2].every(
    (axis) => triangle.some((p) => p[axis] >= min[axis] - ON) && triangle.some((p) => p[axis] <= max[axis] + ON),
  );

/** A convex polygon's part behind all planes, and the pieces before them. `flush`: it lies in one of the planes. */
function split(polygon: Point3[], planes: readonly Plane[]) {
  const outside: Point3[][] = [];
  let inside = polygon;
  let flush = false;
  for (const { n, distance } of planes) {
    const heights = inside.map((p) => {
      const height = dot3(n, p) - distance;
      return Math.abs(height) <= ON ? 0 : height;
    });
    if (heights.every((height) => height <= 0)) {
      flush ||= heights.every((height) => height === 0);
      continue;
    }
    if (heights.every((height) => height >= 0)) return { outside: [...outside, inside], inside: undefined, flush };
    const [before, behind]: [Point3[], Point3[]] = [[], []];
    for (let i = 0; i < inside.length; i++) {
      const next = (i + 1) % inside.length;
      if (heights[i] >= 0) before.push(inside[i]);
      if (heights[i] <= 0) behind.push(inside[i]);
      if (heights[i] * heights[next] >= 0) continue;
      const between = mix(inside[i], inside[next], heights[i], heights[next]);
      before.push(between);
      behind.push(between);
    }
    outside.push(before);
    inside = behind;
  }
  return { outside, inside, flush };
}

/** Where the line between two points at these heights passes zero: the same point from either end. */
function mix(a: Point3, b: Point3, heightA: number, heightB: number): Point3 {
  if (heightA > heightB) return mix(b, a, heightB, heightA);
  return add3(a, mul3(sub3(b, a), heightA / (heightA - heightB)));
}

function addPolygon({ positions, indices }: TriMesh, polygon: readonly Point3[]): void {
  const first = positions.length / 3;
  for (const [x, y, z] of polygon) positions.push(x, y, z);
  for (let i = 2; i < polygon.length; i++) indices.push(first, first + i - 1, first + i);
}

/** The triangles that a solid fills in a plane, looked at `beside` it; nothing when its outline has gaps. */
function section(mesh: TriMesh, plane: Plane, beside: number): Point3[][] | undefined {
  const { n, distance } = plane;
  const all = heightsOf(mesh, { n, distance: distance + beside });
  const u = norm3(cross3(n, Math.abs(n[2]) < 0.9 ? [0, 0, 1] : [1, 0, 0]));
  const v = cross3(n, u);
  const segments: [Point, Point][] = [];
  const { indices } = mesh;
  for (let i = 0; i + 2 < indices.length; i += 3) {
    const heights = [all[indices[i]], all[indices[i + 1]], all[indices[i + 2]]];
    const above = heights.map((height) => height >= 0);
    const single = [0, 1, 2].find((k) => above[k] !== above[(k + 1) % 3] && above[k] !== above[(k + 2) % 3]);
    if (single === undefined) continue;
    const corners = [vertexAt(mesh, indices[i]), vertexAt(mesh, indices[i + 1]), vertexAt(mesh, indices[i + 2])];
    const [next, last] = [(single + 1) % 3, (single + 2) % 3];
    const ends = [next, last].map((k): Point => {
      const p = mix(corners[single], corners[k], heights[single], heights[k]);
      return [dot3(p, u), dot3(p, v)];
    });
    // Seen from before the plane the solid lies on the left.
    segments.push(above[single] ? [ends[0], ends[1]] : [ends[1], ends[0]]);
  }
  const loops = closedLoops(segments);
  if (!loops) return undefined;
  const inPlane = ([x, y]: Point): Point3 => add3(mul3(n, distance), add3(mul3(u, x), mul3(v, y)));
  return loops
    .filter((loop) => polygonArea(loop) > 0)
    .flatMap((outer) => {
      const holes = loops.filter((loop) => polygonArea(loop) < 0 && pointInPolygon(loop[0], outer));
      const points = [outer, ...holes].flat();
      let count = outer.length;
      const starts = holes.map((hole) => {
        count += hole.length;
        return count - hole.length;
      });
      const triangles = triangulate(points.flat(), starts);
      return Array.from({ length: triangles.length / 3 }, (_, i) =>
        [0, 1, 2].map((k) => inPlane(points[triangles[3 * i + k]])),
      );
    });
}

/** Metres between ends that meet: earlier cuts leave corners on the edges of their neighbours. */
const GAP = 1e-3;
/** Each end is looked for among all segments. */
const MOST_SEGMENTS = 1000;

function closedLoops(segments: readonly [Point, Point][]): Ring[] | undefined {
  const left = segments.filter(([a, b]) => dist(a, b) > 1e-9);
  if (left.length > MOST_SEGMENTS) return undefined;
  const loops: Ring[] = [];
  while (left.length > 0) {
    const [start, second] = left.pop()!;
    const loop = [start];
    let end = second;
    while (dist(end, start) > 1e-9) {
      let [nearest, gap] = [-1, dist(end, start)];
      for (let i = 0; i < left.length; i++) {
        const distance = dist(left[i][0], end);
        if (distance < gap) [nearest, gap] = [i, distance];
      }
      if (gap > GAP) return undefined;
      if (nearest < 0) break;
      loop.push(end);
      end = left[nearest][1];
      left[nearest] = left[left.length - 1];
      left.pop();
    }
    if (loop.length > 2) loops.push(loop);
  }
  return loops;
}
