import { BufferAttribute, BufferGeometry, Mesh, MeshBasicMaterial } from "three";
import { placeOf } from "../furniture/buildFurniture";
import { turnedFurniture } from "../furniture/facing";
import type { SceneBuild } from "../kit/types";

/** Above the floor. */
const CLEARANCE = 0.01;

/** How dark the floor is so far outside the edge of a piece, metres. It ends before the other face of an outer wall. */
type Falloff = readonly (readonly [distance: number, darkness: number])[];

const STANDING: Falloff = [
  [0, 0.5],
  [0.05, 0.3],
  [0.12, 0.13],
  [0.25, 0],
];
/** Light comes in between the legs. */
const ON_LEGS: Falloff = [
  [-0.3, 0.42],
  [0, 0.26],
  [0.12, 0.1],
  [0.25, 0],
];
const LEGGED = new Set(["table", "desk", "chair", "stool"]);

/** Rings of four corners round each piece: a face within the first one, and a band from each to the next. */
const RINGS = 4;
const CORNERS = 4 * RINGS;
const TRIANGLES = trianglesOfPiece();

/**
 * What furniture keeps from the floor of the light that comes from all sides: without it every piece floats. Lamps and
 * sky throw no such shadows in realtime; path tracers find them themselves.
 */
export function contactShadows({ bim, geometries, pool }: SceneBuild): Mesh {
  const pieces = turnedFurniture(bim).filter(({ kind }) => kind !== "rug");
  const positions = new Float32Array(pieces.length * CORNERS * 3);
  const colors = new Float32Array(pieces.length * CORNERS * 4);
  const index = new Uint32Array(pieces.length * TRIANGLES.length);
  let corner = 0;
  for (const [i, piece] of pieces.entries()) {
    for (let k = 0; k < TRIANGLES.length; k++) index[i * TRIANGLES.length + k] = corner + TRIANGLES[k];
    const { long, deep, center, angle } = placeOf(piece);
    const cos = Math.cos(angle);
    const sin = Math.sin(angle);
    for (const [distance, darkness] of LEGGED.has(piece.kind) ? ON_LEGS : STANDING) {
      const right = Math.max(0, long / 2 + distance);
      const up = Math.max(0, deep / 2 + distance);
      for (let k = 0; k < 4; k++, corner++) {
        const x = k === 0 || k === 3 ? -right : right;
        const y = k < 2 ? -up : up;
        positions[corner * 3] = center[0] + cos * x - sin * y;
        positions[corner * 3 + 1] = center[1] + sin * x + cos * y;
        positions[corner * 3 + 2] = piece.elevation + CLEARANCE;
        colors[corner * 4 + 3] = darkness;
      }
    }
  }
  const geometry = new BufferGeometry()
    .setAttribute("position", new BufferAttribute(positions, 3))
    .setAttribute("color", new BufferAttribute(colors, 4))
    .setIndex(new BufferAttribute(index, 1));
  // Black, and as dark as the corners say.
  const material = new MeshBasicMaterial({ vertexColors: true, transparent: true, depthWrite: false });
  geometries.push(geometry);
  pool.all.push(material);
  return new Mesh(geometry, material);
}

function trianglesOfPiece(): number[] {
  const triangles = [0, 1, 2, 0, 2, 3];
  for (let inner = 0; inner < CORNERS - 4; inner++) {
    const next = inner % 4 === 3 ? inner - 3 : inner + 1;
    triangles.push(inner, inner + 4, next + 4, inner, next + 4, next);
  }
  return triangles;
}
