import {
  DoubleSide,
  FrontSide,
  MeshPhysicalMaterial,
  type MeshPhysicalMaterialParameters,
  type Side,
  type Texture,
  Vector2,
} from "three";
import type { MaterialDef, Pattern } from "../../../shared/scene/material";
import { ownCopy } from "../kit/ownCopy";
import { library } from "../library";
import type { LoadedTextureSet } from "../textureRegistry";
import { textures } from "./patternTextures";

/** Images never repeat more often than every 5 cm. */
const LEAST_TILE = 0.05;

/**
 * A record's scale is the size of one repeat of what the pattern shows; some painted images show several.
 * Bricks, boards and stones come out as large as a mason knows them.
 */
const REPEATS_PAINTED: Partial<Record<Pattern, number>> = {
  rooftile: 3.5,
  tiles: 2,
  planks: 2,
  brick: 3.2,
  stone: 3,
  grass: 4,
};

/** A surface as its record tells: of photographed maps where the library has loaded them, else of painted ones. */
export function makeMaterial(def: MaterialDef, { side = FrontSide }: { side?: Side } = {}): MeshPhysicalMaterial {
  const { roughness, metalness } = def;
  const set = def.textureSet ? library.getTextureSet(def.textureSet) : null;
  if (set) return new MeshPhysicalMaterial({ roughness, metalness, side, ...photographed(def, set), ...opacity(def) });
  return new MeshPhysicalMaterial({
    roughness,
    metalness,
    side,
    ...painted(def),
    ...(refraction(def) ?? opacity(def)),
  });
}

function photographed(def: MaterialDef, set: LoadedTextureSet): MeshPhysicalMaterialParameters {
  const [width, height] = tileOf(def, set);
  const bump = def.bump ?? 1;
  const parameters: MeshPhysicalMaterialParameters = { map: tiled(set.map, width, height) };
  if (set.normalMap) Object.assign(parameters, relief(tiled(set.normalMap, width, height), bump));
  if (set.roughnessMap) {
    parameters.roughnessMap = tiled(set.roughnessMap, width, height);
    // The map only takes away.
    parameters.roughness = Math.max(0.55, def.roughness);
  }
  if (set.aoMap) {
    parameters.aoMap = tiled(set.aoMap, width, height);
    parameters.aoMapIntensity = 0.9;
  }
  if (set.displacementMap) {
    parameters.bumpMap = tiled(set.displacementMap, width, height);
    parameters.bumpScale = 0.004 * bump;
  }
  if (set.metalnessMap) {
    parameters.metalnessMap = tiled(set.metalnessMap, width, height);
    parameters.metalness = 1;
  }
  return parameters;
}

/** A scale of 1, or one that names the set's own width, means its real size. */
function tileOf({ patternScale }: MaterialDef, { size }: LoadedTextureSet): [width: number, height: number] {
  const isOwnScale = patternScale && patternScale !== 1 && patternScale !== size?.[0];
  return size && !isOwnScale ? size : [patternScale || 1, patternScale || 1];
}

function painted(def: MaterialDef): MeshPhysicalMaterialParameters {
  const { map, roughnessMap, normalMap } = textures(def);
  if (!map) return { color: def.baseColor };
  const scale = (def.patternScale || 1) * (REPEATS_PAINTED[def.pattern] ?? 1);
  const parameters: MeshPhysicalMaterialParameters = { map: tiled(map, scale, scale) };
  if (normalMap) Object.assign(parameters, relief(tiled(normalMap, scale, scale), def.bump ?? 1));
  if (roughnessMap) parameters.roughnessMap = tiled(roughnessMap, scale, scale);
  return parameters;
}

function tiled(texture: Texture, width: number, height: number): Texture {
  const clone = ownCopy(texture);
  clone.repeat.set(1 / Math.max(LEAST_TILE, width), 1 / Math.max(LEAST_TILE, height));
  return clone;
}

const relief = (normalMap: Texture, bump: number): MeshPhysicalMaterialParameters => ({
  normalMap,
  normalScale: new Vector2(bump, bump),
});

/** Glass and water. Their colour tints what is seen through them, also over an image. */
function refraction({ transmission, ior, baseColor }: MaterialDef): MeshPhysicalMaterialParameters | null {
  if (!transmission || transmission <= 0) return null;
  return { transmission, ior: ior || 1.5, thickness: 0.02, transparent: true, color: baseColor, side: DoubleSide };
}

const opacity = ({ opacity = 1 }: MaterialDef): MeshPhysicalMaterialParameters =>
  opacity < 1 ? { opacity, transparent: true } : {};
