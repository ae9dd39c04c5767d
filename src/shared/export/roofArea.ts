import { coveredArea } from "../bim/geometry/coveredArea";
import type { BimModel, ImportedMesh, Point3, Slab } from "../bim/model";
import { isRoofMesh } from "../bim/roof/importedRoof";
import { outlineOf } from "../bim/spaces";
import { type BBox, isInBox } from "../geometry/box";
import { polygonCentroid } from "../geometry/polygon";
import { meshBounds } from "../geometry/triMesh";
import { buffersOf } from "../meshes/meshBuffers";

/**
 * The slopes of the roof, or its flat plate without its courts; also of an imported model, which tells them as slabs and
 * meshes.
 */
export function roofArea({ roof, slabs, imported = [] }: BimModel): number {
  if (roof && roof.type !== "flat") return roof.faces.reduce((sum, face) => sum + slopeArea(face), 0);
  const slopes = imported.filter(isRoofMesh);
  const covered = slopes.flatMap((mesh): BBox[] => {
    const box = meshBounds(buffersOf(mesh));
    return box ? [{ minX: box.min[0], minY: box.min[1], maxX: box.max[0], maxY: box.max[1] }] : [];
  });
  const floors = slabs.filter(({ kind }) => kind === "floor");
  const isTerrace = ({ elevation }: Slab) => floors.some((floor) => Math.abs(floor.elevation - elevation) < SAME_LEVEL);
  const isCeiling = (slab: Slab) => covered.some((box) => isInBox(polygonCentroid(outlineOf(slab)), box));
  const plates = slabs.filter((slab) => slab.kind === "roof" && !isTerrace(slab) && !isCeiling(slab));
  return coveredArea(plates.map(({ polygon }) => polygon)) + slopes.reduce((sum, mesh) => sum + topArea(mesh), 0);
}

/** Metres between a floor and the terrace before it. */
const SAME_LEVEL = 0.3;

/** What looks up, or down in a sheet that is laid the other way round. */
function topArea(mesh: ImportedMesh): number {
  const { positions, indices } = buffersOf(mesh);
  const corner = (i: number): Point3 => [0, 1, 2].map((axis) => positions[3 * indices[i] + axis]) as Point3;
  const areas = { up: 0, down: 0 };
  for (let i = 0; i + 2 < indices.length; i += 3) {
    const face = [corner(i), corner(i + 1), corner(i + 2)];
    areas[normalOf(face)[2] > 0 ? "up" : "down"] += slopeArea(face);
  }
  return Math.max(areas.up, areas.down);
}

/** 0 for the upright triangles of gables, which are walls. */
function slopeArea(face: Point3[]): number {
  const normal = normalOf(face);
  const length = Math.hypot(...normal);
  return Math.abs(normal[2]) < UPRIGHT * length ? 0 : length / 2;
}

/** After Newell; twice as long as the face is large. */
const normalOf = (face: readonly Point3[]): Point3 =>
  [0, 1, 2].map((axis) => {
    const [u, v] = [(axis + 1) % 3, (axis + 2) % 3];
    return face.reduce((sum, a, i) => {
      const b = face[(i + 1) % face.length];
      return sum + (a[u] - b[u]) * (a[v] + b[v]);
    }, 0);
  }) as Point3;

/** Cosine of the angle that a face leans over the ground; no roof is as steep as 88°. */
const UPRIGHT = 0.035;
