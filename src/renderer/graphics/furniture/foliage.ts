import { BufferGeometry, Float32BufferAttribute, IcosahedronGeometry, type Material, Vector3 } from "three";
import { hash } from "../materials/noise";

const LEAVES = 600;
/** Boughs, of which each carries a cloud of leaves. */
const BOUGHS = 11;
/** A turn that never lets points fall in rows. */
const GOLDEN_ANGLE = Math.PI * (3 - Math.sqrt(5));

interface Bough {
  centre: Vector3;
  radius: number;
}

interface Crown {
  positions: number[];
  normals: number[];
  colors: number[];
}

let known: BufferGeometry | null = null;

/** A material that shows how dark a crown is below and inside, where little light comes. */
export const leafy = <Kind extends Material>(material: Kind): Kind => Object.assign(material, { vertexColors: true });

/** A crown of leaves within a sphere, its top along y: clouds of them round a few boughs. */
export function foliage(radius: number): BufferGeometry {
  known ??= unitCrown();
  const crown = known.clone().scale(radius, radius, radius);
  // Textures run in metres.
  const uv = crown.getAttribute("uv");
  for (let i = 0; i < uv.count; i++) uv.setXY(i, uv.getX(i) * radius, uv.getY(i) * radius);
  return crown;
}

function unitCrown(): BufferGeometry {
  const crown: Crown = { positions: [], normals: [], colors: [] };
  const boughs = Array.from({ length: BOUGHS }, (_, i) => boughAt(i));
  boughs.push({ centre: new Vector3(0, 0, 0), radius: 0.55 });
  for (const [i, bough] of boughs.entries()) {
    addCore(bough, crown);
    const leaves = Math.round(LEAVES / boughs.length);
    for (let leaf = 0; leaf < leaves; leaf++) addLeaf(bough, leaf, leaves, i, crown);
  }
  const positions = filled(crown.positions);
  const uvs = positions.filter((_, i) => i % 3 < 2);
  return new BufferGeometry()
    .setAttribute("position", new Float32BufferAttribute(positions, 3))
    .setAttribute("normal", new Float32BufferAttribute(crown.normals, 3))
    .setAttribute("uv", new Float32BufferAttribute(uvs, 2))
    .setAttribute("color", new Float32BufferAttribute(crown.colors, 4));
}

/** Moved and stretched to reach from -1 to 1 along each axis, so that a tree is as high and wide as was asked. */
function filled(positions: readonly number[]): number[] {
  const ranges = [0, 1, 2].map((axis) => {
    const values = positions.filter((_, i) => i % 3 === axis);
    return { least: Math.min(...values), most: Math.max(...values) };
  });
  return positions.map((value, i) => {
    const { least, most } = ranges[i % 3];
    return (2 * (value - least)) / (most - least) - 1;
  });
}

/** They spread round the stem. */
function boughAt(i: number): Bough {
  const height = 0.85 - (1.7 * (i + 0.5)) / BOUGHS;
  const radius = 0.34 + 0.12 * hash(i, 0, 3);
  const centre = new Vector3().setFromCylindricalCoords(Math.sqrt(1 - height ** 2), i * GOLDEN_ANGLE, height);
  return { centre: centre.multiplyScalar(0.9 - radius + 0.08 * hash(i, 1, 3)), radius };
}

/** No light shines through the middle of a bough. */
function addCore({ centre, radius }: Bough, crown: Crown): void {
  const core = new IcosahedronGeometry(0.8 * radius, 1);
  const place = core.getAttribute("position");
  const normal = core.getAttribute("normal");
  const at = new Vector3();
  for (let i = 0; i < place.count; i++) {
    at.fromBufferAttribute(place, i).add(centre);
    at.toArray(crown.positions, crown.positions.length);
    crown.normals.push(normal.getX(i), normal.getY(i), normal.getZ(i));
    shade(at, 0.75, crown);
  }
}

/** A pointed leaf, seen from both sides. It is lit as the bough is there, a little to its own side. */
function addLeaf({ centre, radius }: Bough, leaf: number, leaves: number, bough: number, crown: Crown): void {
  const chance = (draw: number) => hash(leaf + leaves * bough, draw, 7);
  const height = 1 - (2 * (leaf + 0.5)) / leaves;
  const outward = new Vector3().setFromCylindricalCoords(Math.sqrt(1 - height ** 2), leaf * GOLDEN_ANGLE, height);
  const along = new Vector3(chance(1) - 0.5, chance(2) - 0.5, chance(3) - 0.5).cross(outward).normalize();
  const aside = along.clone().cross(outward);
  const length = 0.17 + 0.1 * chance(0);

  const base = outward.clone().multiplyScalar(radius * (0.72 + 0.12 * chance(4)));
  base.add(centre);
  const at = (forward: number, sideways: number, lift: number) =>
    base
      .clone()
      .addScaledVector(along, forward * length)
      .addScaledVector(aside, sideways * length)
      .addScaledVector(outward, lift * length)
      .clampLength(0, 1);
  const lift = 0.3 + 0.6 * chance(5);
  const tip = at(1, 0, lift);
  const left = at(0.5, 0.3, lift / 2);
  const right = at(0.5, -0.3, lift / 2);
  const light = outward
    .addScaledVector(along, chance(6) - 0.3)
    .addScaledVector(aside, chance(7) - 0.5)
    .normalize();
  for (const corner of [base, left, tip, base, tip, right, base, tip, left, base, right, tip]) {
    corner.toArray(crown.positions, crown.positions.length);
    light.toArray(crown.normals, crown.normals.length);
    shade(corner, 0.8 + 0.4 * chance(8), crown);
  }
}

/** How much of the sky a place in the crown sees; y is up. */
function shade(at: Readonly<Vector3>, own: number, { colors }: Crown): void {
  const light = own * (0.65 + 0.6 * at.length() ** 2 + 0.3 * at.y);
  colors.push(light, light, light, 1);
}
