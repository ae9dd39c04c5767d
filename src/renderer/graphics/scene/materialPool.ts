import { DoubleSide, FrontSide, type Material, type MeshPhysicalMaterial, type Side, Texture } from "three";
import type { MaterialDef } from "../../../shared/scene/material";
import { makeMaterial } from "../materials/makeMaterial";
import type { MaterialPool } from "./types";

/** A scene of thousands of elements has a few dozen materials. */
export function materialPool(): MaterialPool {
  const made = new Map<string, MeshPhysicalMaterial>();
  const all: Material[] = [];
  return {
    all,
    get(def: MaterialDef, side: Side = FrontSide) {
      const key = `${JSON.stringify(def)}${side}`;
      let material = made.get(key);
      if (!material) {
        material = makeMaterial(def, { side });
        // Back faces alone let the sun shine in where two walls meet.
        material.shadowSide = DoubleSide;
        // The model writers name their materials by these.
        material.name ||= def.name;
        made.set(key, material);
        all.push(material);
      }
      return material;
    },
  };
}

/** Releases a material and its textures, which are clones of its own. */
export function disposeMaterial(material: Material): void {
  for (const value of Object.values(material)) if (value instanceof Texture) value.dispose();
  material.dispose();
}
