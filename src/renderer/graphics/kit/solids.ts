import { BoxGeometry, type BufferGeometry, ExtrudeGeometry, type Material, Mesh, Path, Shape, Vector2 } from "three";
import { dist, type Point, perp, sub } from "../../../shared/geometry/vector";
import type { GeometryList } from "./types";

const outline = (ring: readonly Point[]): Vector2[] => ring.map(([x, y]) => new Vector2(x, y));

export function polygonShape(ring: readonly Point[], holes: readonly (readonly Point[])[] = []): Shape {
  const shape = new Shape(outline(ring));
  shape.holes = holes.map((hole) => new Path(outline(hole)));
  return shape;
}

/** A prism over a plan polygon, standing on the height z. Textures run in metres. */
export function extrude(
  ring: readonly Point[],
  depth: number,
  material: Material | Material[],
  z: number,
  geometries: GeometryList,
  name = "",
  holes: readonly (readonly Point[])[] = [],
): Mesh {
  const geometry = new ExtrudeGeometry(polygonShape(ring, holes), { depth, bevelEnabled: false, curveSegments: 1 });
  const mesh = solid(geometry, material, geometries, name);
  mesh.position.z = z;
  return mesh;
}

/** A box by its sides and its centre, turned about the vertical. Textures run in metres, along its longer sides. */
export function box(
  sx: number,
  sy: number,
  sz: number,
  x: number,
  y: number,
  z: number,
  material: Material,
  geometries: GeometryList,
  angle = 0,
  name = "",
): Mesh {
  const mesh = solid(boxGeometry(sx, sy, sz), material, geometries, name);
  mesh.position.set(x, y, z);
  mesh.rotation.z = angle;
  return mesh;
}

/** A mesh that casts and takes shadows, its geometry listed for disposal. */
export function solid(
  geometry: BufferGeometry,
  material: Material | Material[],
  geometries: GeometryList,
  name = "",
): Mesh {
  geometries.push(geometry);
  const mesh = new Mesh(geometry, material);
  mesh.castShadow = true;
  mesh.receiveShadow = true;
  mesh.name = name;
  return mesh;
}

/** For surfaces that lie on others: they take shadows and cast none. */
export function onlyLit(mesh: Mesh): Mesh {
  mesh.castShadow = false;
  return mesh;
}

/** The engine's round solids stand along y. */
export function upright(mesh: Mesh): Mesh {
  mesh.rotation.x = Math.PI / 2;
  return mesh;
}

/** The engine maps one image on each face of a box, whatever its size. */
function boxGeometry(sx: number, sy: number, sz: number): BoxGeometry {
  const geometry = new BoxGeometry(sx, sy, sz);
  const uv = geometry.getAttribute("uv");
  // Faces +x, -x, +y, -y, +z, -z of four corners each, by the sides that u and v run along.
  const faces = [
    [sz, sy],
    [sz, sy],
    [sx, sz],
    [sx, sz],
    [sx, sy],
    [sx, sy],
  ];
  for (let corner = 0; corner < uv.count; corner++) {
    const [width, height] = faces[corner >> 2];
    const u = uv.getX(corner) * width;
    const v = uv.getY(corner) * height;
    if (width > height) uv.setXY(corner, v, u);
    else uv.setXY(corner, u, v);
  }
  return geometry;
}

/** An edge of a plan polygon; its normal points to the left. */
export function edgeInfo(a: Readonly<Point>, b: Readonly<Point>) {
  const length = dist(a, b);
  const along = sub(b, a);
  const normal: Point = length > 0 ? (perp(along).map((c) => c / length) as Point) : [0, 1];
  const midpoint: Point = [(a[0] + b[0]) / 2, (a[1] + b[1]) / 2];
  return { length, angle: Math.atan2(along[1], along[0]), midpoint, normal };
}

/** The mean of the corners. */
export function ringCentroid(ring: readonly Point[]): Point {
  let x = 0;
  let y = 0;
  for (const corner of ring) {
    x += corner[0];
    y += corner[1];
  }
  return [x / ring.length, y / ring.length];
}
