import { BufferGeometry, Float32BufferAttribute, SphereGeometry, Vector3 } from "three";
import { hash } from "../materials/noise";

const LEAVES = 600;
/** A turn that never lets points fall in rows. */
const GOLDEN_ANGLE = Math.PI * (3 - Math.sqrt(5));

let known: BufferGeometry | null = null;

/** A crown of leaves within a sphere: tufts that stand out from a dense core. */
export function foliage(radius: number): BufferGeometry {
  known ??= unitCrown();
  const crown = known.clone().scale(radius, radius, radius);
  // Textures run in metres.
  const uv = crown.getAttribute("uv");
  for (let i = 0; i < uv.count; i++) uv.setXY(i, uv.getX(i) * radius, uv.getY(i) * radius);
  return crown;
}

function unitCrown(): BufferGeometry {
  const core = new SphereGeometry(0.82, 16, 12).toNonIndexed();
  const positions = Array.from(core.getAttribute("position").array);
  const normals = Array.from(core.getAttribute("normal").array);
  for (let leaf = 0; leaf < LEAVES; leaf++) addLeaf(leaf, positions, normals);
  const uvs = positions.filter((_, i) => i % 3 < 2);
  return new BufferGeometry()
    .setAttribute("position", new Float32BufferAttribute(positions, 3))
    .setAttribute("normal", new Float32BufferAttribute(normals, 3))
    .setAttribute("uv", new Float32BufferAttribute(uvs, 2));
}

/** A pointed leaf, seen from both sides. It is lit as the crown is there, a little to its own side. */
function addLeaf(leaf: number, positions: number[], normals: number[]): void {
  const chance = (draw: number) => hash(leaf, draw, 7);
  const height = 1 - (2 * (leaf + 0.5)) / LEAVES;
  const outward = new Vector3().setFromCylindricalCoords(Math.sqrt(1 - height ** 2), leaf * GOLDEN_ANGLE, height);
  const along = new Vector3(chance(1) - 0.5, chance(2) - 0.5, chance(3) - 0.5).cross(outward).normalize();
  const aside = along.clone().cross(outward);
  const length = 0.2 + 0.1 * chance(0);

  const base = outward.clone().multiplyScalar(0.78 + 0.06 * chance(4));
  const at = (forward: number, sideways: number, lift: number) =>
    base
      .clone()
      .addScaledVector(along, forward * length)
      .addScaledVector(aside, sideways * length)
      .addScaledVector(outward, lift * length)
      .clampLength(0, 1);
  const lift = 0.3 + 0.5 * chance(5);
  const tip = at(1, 0, lift);
  const left = at(0.5, 0.3, lift / 2);
  const right = at(0.5, -0.3, lift / 2);
  const light = outward
    .addScaledVector(along, chance(6) - 0.3)
    .addScaledVector(aside, chance(7) - 0.5)
    .normalize();
  for (const corner of [base, left, tip, base, tip, right, base, tip, left, base, right, tip]) {
    corner.toArray(positions, positions.length);
    light.toArray(normals, normals.length);
  }
}
