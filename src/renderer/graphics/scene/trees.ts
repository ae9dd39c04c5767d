import { CylinderGeometry, type Mesh } from "three";
import type { BimModel } from "../../../shared/bim/model";
import { bboxCenter, bboxSize } from "../../../shared/geometry/box";
import { add, mul, type Point } from "../../../shared/geometry/vector";
import { foliage, leafy } from "../furniture/foliage";
import { sharedGeometry } from "../furniture/sharedGeometry";
import { plainMaterial } from "../kit/plainMaterial";
import { solid, upright } from "../kit/solids";
import type { GeometryList, MaterialPool } from "../kit/types";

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

/** Those round a house without a survey. Scattered without chance: every build shows the same ones. */
export function treesOnLawn({ bbox }: BimModel): { place: Point; shape: TreeShape }[] {
  const radius = 0.8 * Math.hypot(...bboxSize(bbox)) + 4;
  return Array.from({ length: 10 }, (_, i) => {
    const angle = (i * Math.PI) / 5 + 0.3;
    const distance = radius * (1 + ((i * 7919) % 5) / 10);
    const place = add(bboxCenter(bbox), mul([Math.cos(angle), Math.sin(angle)], distance));
    return { place, shape: treeOfHeight(4 + ((i * 31) % 4)) };
  });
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
  const stem = sharedGeometry(
    pool,
    geometries,
    `trunk ${Object.values(trunk)}`,
    () => new CylinderGeometry(trunk.top, trunk.bottom, trunk.height, 8),
  );
  const trunkMesh = upright(solid(stem, pool.outdoors(TRUNK), [], name));
  trunkMesh.position.set(x, y, ground + trunk.height / 2);
  const leaves = sharedGeometry(pool, geometries, `crown ${crown.radius}`, () => foliage(crown.radius));
  const crownMesh = upright(solid(leaves, leafy(pool.outdoors(CROWN)), [], name));
  // No two beside each other look alike.
  crownMesh.rotation.y = (Math.round(5 * x + 3 * y) * Math.PI) / 2;
  crownMesh.position.set(x, y, ground + crown.z);
  return [trunkMesh, crownMesh];
}
