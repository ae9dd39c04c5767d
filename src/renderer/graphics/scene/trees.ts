import { CylinderGeometry, type Mesh, SphereGeometry } from "three";
import type { Point } from "../../../shared/geometry/vector";
import { outdoors } from "./outdoors";
import { plainMaterial } from "./plainMaterial";
import { solid, upright } from "./solids";
import type { GeometryList, MaterialPool } from "./types";

const TRUNK = plainMaterial("κορμός", "#5a4030", 0.9, { pattern: "wood", patternScale: 0.5 });
const CROWN = plainMaterial("φύλλωμα", "#3f6b2e", 0.9, {
  pattern: "grass",
  patternScale: 0.8,
  accentColor: "#2c4f20",
});

/** Metres, heights above the ground. */
export interface TreeShape {
  trunk: { top: number; bottom: number; height: number };
  crown: { radius: number; z: number };
}

/** A tree of which only the height is known. */
export const treeOfHeight = (height: number): TreeShape => ({
  trunk: { top: 0.12, bottom: 0.18, height: 0.4 * height },
  crown: { radius: 0.35 * height, z: 0.55 * height },
});

export function treeAt(
  [x, y]: Point,
  ground: number,
  { trunk, crown }: TreeShape,
  name: string,
  pool: MaterialPool,
  geometries: GeometryList,
): Mesh[] {
  const stem = new CylinderGeometry(trunk.top, trunk.bottom, trunk.height, 8);
  const trunkMesh = upright(solid(stem, outdoors(pool.get(TRUNK)), geometries, name));
  trunkMesh.position.set(x, y, ground + trunk.height / 2);
  const crownMesh = upright(
    solid(new SphereGeometry(crown.radius, 12, 10), outdoors(pool.get(CROWN)), geometries, name),
  );
  crownMesh.position.set(x, y, ground + crown.z);
  return [trunkMesh, crownMesh];
}
