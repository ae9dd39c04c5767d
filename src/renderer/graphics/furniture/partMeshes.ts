import type { BufferGeometry, Material, Mesh } from "three";
import type { SceneSetup } from "../../../shared/scene/setup";
import { solid } from "../kit/solids";
import type { GeometryList, MaterialPool } from "../kit/types";
import { foliage, leafy } from "./foliage";
import { mouldedBody } from "./moulded";
import { type FurnitureMaterial, furnitureMaterials } from "./palette";
import type { Part, Shape } from "./parts";
import { boardBox, roundedBox, uprightCylinder } from "./shapes";
import { sharedGeometry } from "./sharedGeometry";

export function partMeshes(
  parts: Part[],
  pool: MaterialPool,
  setup: Pick<SceneSetup, "materials">,
  geometries: GeometryList,
): Mesh[] {
  const materialOf = materialsOf(pool, setup);
  return parts.filter(hasSize).map(({ material, at, shape }) => {
    const mesh = solid(
      sharedGeometry(pool, geometries, shapeKey(shape), () => geometryOf(shape)),
      materialOf(material),
      [],
    );
    mesh.position.set(...at);
    return mesh;
  });
}

/** Pieces may be drawn smaller than what their kind is made of: a bed of 30 cm has no room for its pillow. */
function hasSize({ shape }: Part): boolean {
  if (shape.kind === "crown") return true;
  const sides = shape.kind === "moulded" ? shape.outlines.flatMap(([, length, width]) => [length, width]) : shape.size;
  return Math.min(...sides) > 0;
}

/** A pool reads a whole record to find its material; thousands of parts are made of a dozen. */
function materialsOf(
  pool: MaterialPool,
  setup: Pick<SceneSetup, "materials">,
): (material: FurnitureMaterial) => Material {
  let materialOf = known.get(pool);
  if (!materialOf) {
    const palette = furnitureMaterials(setup);
    const used = new Map<FurnitureMaterial, Material>();
    materialOf = (name) => {
      const known = used.get(name);
      if (known) return known;
      const material = pool.get(palette[name]);
      used.set(name, name === "leaves" ? leafy(material) : material);
      return material;
    };
    known.set(pool, materialOf);
  }
  return materialOf;
}

const known = new WeakMap<MaterialPool, (material: FurnitureMaterial) => Material>();

const shapeKey = (shape: Shape): string => Object.values(shape).join(" ");

function geometryOf(shape: Shape): BufferGeometry {
  switch (shape.kind) {
    case "box":
      return boardBox(shape.size);
    case "rounded":
      return roundedBox(shape.size, shape.radius, 2);
    case "cylinder":
      return uprightCylinder(shape.size, shape.segments);
    case "moulded":
      return mouldedBody(shape.outlines, shape.squareness);
    case "crown":
      return foliage(shape.radius);
  }
}
