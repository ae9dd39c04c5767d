import type {
  BufferGeometry,
  DataTexture,
  DirectionalLight,
  Group,
  HemisphereLight,
  Material,
  MeshPhysicalMaterial,
  Scene,
  Side,
  Texture,
  Vector3,
} from "three";
import type { Annotation } from "../../../shared/bim/annotation";
import type { MaterialDef } from "../../../shared/scene/material";
import type { SurroundingsSheet } from "../../../shared/scene/surroundings";

/** A building model as a lit scene. Whoever asked for it disposes it. */
export interface BuiltScene {
  scene: Scene;
  /** Holds every element, in drawing space. */
  root: Group;
  sun: DirectionalLight;
  hemi: HemisphereLight;
  envTexture: Texture;
  /** Engine space. */
  center: Vector3;
  radius: number;
  /** Drawing space. */
  extents: Record<"x" | "y" | "z", [min: number, max: number]>;
  dispose(): void;
}

/** What a scene shows besides the model and its setup. */
export interface SceneExtras {
  annotations?: readonly Annotation[];
  surroundings?: SurroundingsSheet | null;
  /** The sky image that the setup names, once it is loaded. */
  hdri?: DataTexture | null;
}

/** One material for each definition and face side of a scene. */
export interface MaterialPool {
  /** Draws front faces when no side is given. */
  get(def: MaterialDef, side?: Side): MeshPhysicalMaterial;
  /** What the scene disposes; builders add the materials that they make themselves. */
  readonly all: Material[];
}

/** Every builder adds the geometries it makes; the scene disposes them. */
export type GeometryList = BufferGeometry[];
