import { meshBounds } from "../../shared/geometry/triMesh";
import type { Triangles } from "../../shared/meshes/meshBuffers";

export interface UpAxis {
  axis: "y" | "z";
  /** 0 to 1. */
  confidence: number;
  /** The share of all faces that lie level if this axis points up. */
  scores: Record<"x" | "y" | "z", number>;
}

const Z_UP = /archicad|graphisoft|rhino|revit|autocad|allplan|tekla|z[- ]?up/i;
const Y_UP = /sketchup|blender|3ds\s*max|maya|cinema\s*4d|y[- ]?up/i;

/** Difference of shares up to which the longer walls of a flat may outweigh its floor. */
const CLOSE = 0.15;

/**
 * Which axis of a file points up: buildings have more level faces than any other. Close calls go by its header, else by
 * its size: few houses are higher than long.
 */
export function detectUpAxis(meshes: readonly Triangles[], headerHint = ""): UpAxis {
  const scores = levelShares(meshes);
  const saysZ = Z_UP.test(headerHint);
  const saysY = Y_UP.test(headerHint);
  const hint = saysZ === saysY ? null : saysZ ? "z" : "y";
  const axis = scores.z > scores.y ? "z" : "y";
  const difference = Math.abs(scores.z - scores.y);
  if (difference < CLOSE) return { axis: hint ?? lowerSide(meshes) ?? axis, confidence: hint ? 0.6 : 0.3, scores };
  const confidence = Math.min(1, 4 * difference);
  return { axis, confidence: hint && hint !== axis ? 0.7 * confidence : confidence, scores };
}

/** Nothing where both sides are alike. */
function lowerSide(meshes: readonly Triangles[]): UpAxis["axis"] | null {
  const boxes = meshes.flatMap((mesh) => meshBounds(mesh) ?? []);
  const sideOf = (axis: number) =>
    boxes.reduce((end, { max }) => Math.max(end, max[axis]), Number.NEGATIVE_INFINITY) -
    boxes.reduce((end, { min }) => Math.min(end, min[axis]), Number.POSITIVE_INFINITY);
  const [y, z] = [sideOf(1), sideOf(2)];
  return Math.max(y, z) < 1.5 * Math.min(y, z) ? null : y < z ? "y" : "z";
}

/** Of all faces, those that would lie level with each axis up. */
export function levelShares(meshes: readonly Triangles[]): UpAxis["scores"] {
  const areas = { x: 0, y: 0, z: 0 };
  let total = 0;
  for (const { positions: p, indices } of meshes) {
    for (let i = 0; i + 2 < indices.length; i += 3) {
      const [a, b, c] = [3 * indices[i], 3 * indices[i + 1], 3 * indices[i + 2]];
      const [ux, uy, uz] = [p[b] - p[a], p[b + 1] - p[a + 1], p[b + 2] - p[a + 2]];
      const [vx, vy, vz] = [p[c] - p[a], p[c + 1] - p[a + 1], p[c + 2] - p[a + 2]];
      const [nx, ny, nz] = [uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx];
      const length = Math.sqrt(nx * nx + ny * ny + nz * nz);
      if (!(length >= 1e-12)) continue;
      total += length / 2;
      if (Math.abs(nx) > 0.9 * length) areas.x += length / 2;
      if (Math.abs(ny) > 0.9 * length) areas.y += length / 2;
      if (Math.abs(nz) > 0.9 * length) areas.z += length / 2;
    }
  }
  const share = (area: number) => (total > 0 ? area / total : 0);
  return { x: share(areas.x), y: share(areas.y), z: share(areas.z) };
}
