import { BufferAttribute, BufferGeometry, CylinderGeometry } from "three";
import type { Point3 } from "../../../shared/bim/model";

// Solids by their sides. Textures run in metres.

/** Three faces meet in each corner, each with a vertex of its own: number `axis * 8 + corner`, a bit for each axis. */
const CORNERS = 8;
const FACES = new Uint16Array(faceTriangles());
const FACES_AND_EDGES = new Uint16Array([...FACES, ...edgeTriangles()]);

/** The broken edge of a thinner board would not be seen. */
const THIN = 0.03;

/**
 * A box with straight faces. Its edges are broken by a few millimetres and catch the light, as real ones do. The grain
 * of wood runs along the longer side of each face, or along the axis that is given.
 */
export function boardBox(size: Readonly<Point3>, grain?: number): BufferGeometry {
  const edge = Math.min(...size) < THIN ? 0 : 0.003;
  const positions = new Float32Array(3 * CORNERS * 3);
  const normals = new Float32Array(positions.length);
  const uvs = new Float32Array(3 * CORNERS * 2);
  for (let axis = 0; axis < 3; axis++) {
    const [u, v] = textureAxes(size, axis, grain);
    for (let corner = 0; corner < CORNERS; corner++) {
      const vertex = axis * CORNERS + corner;
      for (let i = 0; i < 3; i++) {
        positions[vertex * 3 + i] = signOf(corner, i) * (size[i] / 2 - (i === axis ? 0 : edge));
      }
      normals[vertex * 3 + axis] = signOf(corner, axis);
      uvs[vertex * 2] = positions[vertex * 3 + u];
      uvs[vertex * 2 + 1] = positions[vertex * 3 + v];
    }
  }
  return geometryOf(positions, normals, uvs, edge > 0 ? FACES_AND_EDGES : FACES);
}

/** A box that is round at its edges, in so many segments over each half of a quarter turn. */
export function roundedBox(size: Readonly<Point3>, radius: number, segments: number): BufferGeometry {
  const core = size.map((side) => side / 2 - radius);
  const grids = core.map((side) => gridAlong(side, radius, segments));
  const lines = grids[0].length;
  const positions = new Float32Array(6 * lines * lines * 3);
  const normals = new Float32Array(positions.length);
  const uvs = new Float32Array(6 * lines * lines * 2);
  const index: number[] = [];

  const onBox: Point3 = [0, 0, 0];
  let vertex = 0;
  for (let axis = 0; axis < 3; axis++) {
    const [across, along] = [(axis + 1) % 3, (axis + 2) % 3];
    const [u, v] = textureAxes(size, axis);
    for (const side of [-1, 1]) {
      addGrid(index, vertex, lines, side > 0);
      onBox[axis] = (side * size[axis]) / 2;
      for (const a of grids[across]) {
        onBox[across] = a;
        for (const b of grids[along]) {
          onBox[along] = b;
          roundOff(onBox, core, radius, positions, normals, vertex * 3);
          uvs[vertex * 2] = onBox[u];
          uvs[vertex * 2 + 1] = onBox[v];
          vertex++;
        }
      }
    }
  }
  return geometryOf(positions, normals, uvs, new Uint16Array(index));
}

/** Round or oval, with its axis along z. */
export function uprightCylinder([width, depth, height]: Readonly<Point3>, segments: number): BufferGeometry {
  const geometry = new CylinderGeometry(0.5, 0.5, 1, segments).rotateX(Math.PI / 2);
  const uv = geometry.getAttribute("uv");
  const normal = geometry.getAttribute("normal");
  for (let i = 0; i < uv.count; i++) {
    if (Math.abs(normal.getZ(i)) > 0.5) uv.setXY(i, uv.getX(i) * width, uv.getY(i) * depth);
    else uv.setXY(i, uv.getX(i) * Math.PI * width, uv.getY(i) * height);
  }
  return geometry.scale(width, depth, height);
}

/** Lines from end to end, close together over the rounding: at equal angles as seen from its centre. */
function gridAlong(core: number, radius: number, segments: number): number[] {
  const ends: number[] = [];
  for (let i = 0; i <= segments; i++) ends.push(core + radius * Math.tan((Math.PI / 4) * (i / segments)));
  return [...ends.map((end) => -end).reverse(), ...ends];
}

/** Moves a point of the sharp box towards the core until it is a radius away. */
function roundOff(
  onBox: Point3,
  core: readonly number[],
  radius: number,
  positions: Float32Array,
  normals: Float32Array,
  at: number,
): void {
  let squared = 0;
  for (let i = 0; i < 3; i++) {
    const onCore = Math.min(core[i], Math.max(-core[i], onBox[i]));
    positions[at + i] = onCore;
    normals[at + i] = onBox[i] - onCore;
    squared += normals[at + i] ** 2;
  }
  const scale = 1 / Math.sqrt(squared);
  for (let i = 0; i < 3; i++) {
    normals[at + i] *= scale;
    positions[at + i] += radius * normals[at + i];
  }
}

/** The axes that u and v run along on the faces across an axis. */
function textureAxes(size: Readonly<Point3>, axis: number, grain?: number): [u: number, v: number] {
  const [across, along] = [(axis + 1) % 3, (axis + 2) % 3];
  const runsAlong = grain === undefined || grain === axis ? size[along] >= size[across] : grain === along;
  return runsAlong ? [across, along] : [along, across];
}

function geometryOf(positions: Float32Array, normals: Float32Array, uvs: Float32Array, index: Uint16Array) {
  const geometry = new BufferGeometry();
  geometry.setAttribute("position", new BufferAttribute(positions, 3));
  geometry.setAttribute("normal", new BufferAttribute(normals, 3));
  geometry.setAttribute("uv", new BufferAttribute(uvs, 2));
  return geometry.setIndex(new BufferAttribute(index, 1));
}

function signOf(corner: number, axis: number): 1 | -1 {
  return (corner >> axis) & 1 ? 1 : -1;
}

function faceTriangles(): number[] {
  const index: number[] = [];
  for (let axis = 0; axis < 3; axis++) {
    const [across, along] = [1 << ((axis + 1) % 3), 1 << ((axis + 2) % 3)];
    for (const side of [0, 1]) {
      const first = axis * CORNERS + (side << axis);
      addQuad(index, first, first + across, first + across + along, first + along, side === 1);
    }
  }
  return index;
}

/** Bands between the faces, and triangles where three bands meet. */
function edgeTriangles(): number[] {
  const index: number[] = [];
  for (let axis = 0; axis < 3; axis++) {
    const [i, j] = [(axis + 1) % 3, (axis + 2) % 3];
    for (let corner = 0; corner < CORNERS; corner++) {
      if ((corner >> axis) & 1) continue;
      const [a, b] = [i * CORNERS + corner, j * CORNERS + corner];
      const isFront = signOf(corner, i) === signOf(corner, j);
      addQuad(index, a, b, b + (1 << axis), a + (1 << axis), isFront);
    }
  }
  for (let corner = 0; corner < CORNERS; corner++) {
    const isFront = signOf(corner, 0) * signOf(corner, 1) * signOf(corner, 2) > 0;
    const [b, c] = [corner + CORNERS, corner + 2 * CORNERS];
    index.push(corner, ...(isFront ? [b, c] : [c, b]));
  }
  return index;
}

function addGrid(index: number[], first: number, lines: number, isFront: boolean): void {
  for (let i = 0; i + 1 < lines; i++) {
    for (let j = 0; j + 1 < lines; j++) {
      const corner = first + i * lines + j;
      addQuad(index, corner, corner + lines, corner + lines + 1, corner + 1, isFront);
    }
  }
}

function addQuad(index: number[], a: number, b: number, c: number, d: number, isFront: boolean): void {
  if (isFront) index.push(a, b, c, a, c, d);
  else index.push(a, c, b, a, d, c);
}
