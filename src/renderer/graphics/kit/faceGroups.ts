import { BufferAttribute, BufferGeometry, Float32BufferAttribute, ShapeUtils, Vector2, Vector3 } from "three";
import type { Point3 } from "../../../shared/bim/model";
import type { Ring } from "../../../shared/geometry/polygon";

/** A face whose normal leans less than this from an axis counts as facing along it. */
export const FACING = 0.9;

/** Draw groups of an upward extrusion. */
const TOP = 0;
const BOTTOM = 1;
const SIDES = 2;
const HOLES = 3;

/** Gives an upward extrusion, of a slab or a step, the groups top, bottom, sides and the sides of its holes. */
export function regroupTopBottom(geometry: BufferGeometry, holes: readonly Ring[] = []): void {
  const normal = geometry.getAttribute("normal");
  const position = geometry.getAttribute("position");
  const isCornerOf = (ring: Ring, vertex: number) =>
    ring.some(([x, y]) => Math.hypot(x - position.getX(vertex), y - position.getY(vertex)) < 1e-4);
  groupFaces(geometry, (vertex) => {
    const up = normal.getZ(vertex);
    if (Math.abs(up) > FACING) return up > 0 ? TOP : BOTTOM;
    return holes.some((ring) => isCornerOf(ring, vertex)) ? HOLES : SIDES;
  });
}

/**
 * Draws the triangles of a non-indexed geometry in one group for each class, and leaves out those without one.
 * `classOf` is asked for the first vertex of every triangle, whose normal is that of the face.
 */
export function groupFaces(geometry: BufferGeometry, classOf: (vertex: number) => number | null): void {
  const count = geometry.getAttribute("position").count;
  const classes: number[][] = [];
  for (let vertex = 0; vertex < count; vertex += 3) {
    const faceClass = classOf(vertex);
    if (faceClass === null) continue;
    classes[faceClass] ??= [];
    classes[faceClass].push(vertex);
  }

  const order = classes.flat();
  for (const [name, attribute] of Object.entries(geometry.attributes)) {
    const size = attribute.itemSize * 3;
    const source = attribute.array as Float32Array;
    const sorted = new Float32Array(order.length * size);
    for (let i = 0; i < order.length; i++) {
      const from = order[i] * attribute.itemSize;
      for (let k = 0; k < size; k++) sorted[i * size + k] = source[from + k];
    }
    geometry.setAttribute(name, new BufferAttribute(sorted, attribute.itemSize));
  }

  geometry.clearGroups();
  let start = 0;
  for (const [faceClass, vertices] of classes.entries()) {
    if (!vertices) continue;
    geometry.addGroup(start, vertices.length * 3, faceClass);
    start += vertices.length * 3;
  }
}

/**
 * A planar face in space; its normal follows its winding. Its texture runs in metres from its first corner, upright on
 * a slope: rows of tiles are level on hips too.
 */
export function faceGeometry(face: readonly Readonly<Point3>[]): BufferGeometry {
  const corners = face.map((corner) => new Vector3(...corner));
  const origin = corners[0];
  const normal = newellNormal(corners);
  const isLevel = Math.hypot(normal.x, normal.y) < 1e-3;
  const firstEdge = (corners.find((corner) => corner.distanceTo(origin) > 1e-6) ?? origin).clone().sub(origin);
  const u = (isLevel ? firstEdge : new Vector3(-normal.y, normal.x, 0)).normalize();
  const v = normal.clone().cross(u);
  const flat = corners.map((corner) => {
    const offset = corner.clone().sub(origin);
    return new Vector2(offset.dot(u), offset.dot(v));
  });

  const order = ShapeUtils.triangulateShape(flat, []).flat();
  const geometry = new BufferGeometry();
  const attribute = (values: number[], size: number) => new Float32BufferAttribute(values, size);
  geometry.setAttribute(
    "position",
    attribute(
      order.flatMap((i) => corners[i].toArray()),
      3,
    ),
  );
  geometry.setAttribute(
    "uv",
    attribute(
      order.flatMap((i) => flat[i].toArray()),
      2,
    ),
  );
  geometry.setAttribute(
    "normal",
    attribute(
      order.flatMap(() => normal.toArray()),
      3,
    ),
  );
  return geometry;
}

/** Holds for every planar ring, whichever of its corners lie in line. */
function newellNormal(corners: readonly Vector3[]): Vector3 {
  const normal = new Vector3();
  for (const [i, a] of corners.entries()) {
    const b = corners[(i + 1) % corners.length];
    normal.x += (a.y - b.y) * (a.z + b.z);
    normal.y += (a.z - b.z) * (a.x + b.x);
    normal.z += (a.x - b.x) * (a.y + b.y);
  }
  return normal.normalize();
}
