import type {
  BufferGeometry,
  Color,
  DataTexture,
  DirectionalLight,
  Group,
  HemisphereLight,
  Material,
  MeshPhysicalMaterial,
  Object3D,
  PointLight,
  RectAreaLight,
  Scene,
  Side,
  Texture,
  Vector3,
} from "three";
import type { Annotation } from "../../../shared/bim/annotation";
import type { BimModel } from "../../../shared/bim/model";
import type { BuildParams } from "../../../shared/bim/params";
import type { Ring } from "../../../shared/geometry/polygon";
import type { MaterialDef } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import type { SurroundingsSheet } from "../../../shared/scene/surroundings";
import type { RoomDaylight } from "./roomDaylight";

/** A building model as a lit scene. Whoever asked for it disposes it. */
export interface BuiltScene {
  scene: Scene;
  /** Holds every element, in drawing space. */
  root: Group;
  /** Its shadows are drawn once: whoever changes its shadow map sets `shadow.needsUpdate`. */
  sun: DirectionalLight;
  hemi: HemisphereLight;
  /** One for each room. */
  lamps: PointLight[];
  /** Of all of them, for those who stand in a room. */
  lampColor: Color;
  /** Of all lamps, where they are seen. */
  bulb: MeshPhysicalMaterial | null;
  /** Path tracers let the day in by these; engine space. They are no part of the scene. */
  windowLights: RectAreaLight[];
  /** Of the furniture; only realtime frames need them. */
  contactShadows: Object3D;
  /** `prepareForRealtime` and `prepareForTracing` show lamps and glass as each kind of renderer draws them best. */
  glass: Glass[];
  /** Whether an eye at a place in engine space is in the house. */
  isIndoors(place: Readonly<Vector3>): boolean;
  /** Height of the ground at a place in engine space. */
  groundAt(place: Readonly<Vector3>): number;
  /** A plan, whose rooms lie open to whoever looks from above. */
  isCutOpen: boolean;
  lampsInDoorways: MaterialPool["lampsInDoorways"];
  daylightInside: Pick<RoomDaylight, "share">;
  envTexture: Texture;
  /** Engine space. */
  center: Vector3;
  radius: number;
  /** Drawing space. */
  extents: Record<"x" | "y" | "z", [min: number, max: number]>;
  /** Round the building in plan, where more is known of it than its extents; drawing space. */
  outline?: Ring;
  dispose(): void;
}

export interface Glass {
  material: MeshPhysicalMaterial;
  transmission: number;
  color: Color;
  ior: number;
  /** How much of a room its panes hide from those who stand outside, 0 to 1. */
  hides: number;
}

/** What a scene shows besides the model and its setup. */
export interface SceneExtras {
  annotations?: readonly Annotation[];
  surroundings?: SurroundingsSheet | null;
  /** The sky image that the setup names, once it is loaded. */
  hdri?: SkyImage | null;
}

export interface SkyImage {
  background: DataTexture;
  /** The same without its sun, which is a lamp of the scene. */
  light: DataTexture;
  isNight: boolean;
}

/** One material for each definition and face side of a scene. */
export interface MaterialPool {
  /** Draws front faces when no side is given. */
  get(def: MaterialDef, side?: Side): MeshPhysicalMaterial;
  /**
   * For what stands outside. Lamps throw no shadows in realtime and would light the lawn and the eaves through the
   * walls: these materials leave them out. Path tracers see where their light really falls.
   */
  outdoors(def: MaterialDef, side?: Side): MeshPhysicalMaterial;
  /** For what fills the rooms, where the light of lamps comes back from the walls. */
  indoors(def: MaterialDef, side?: Side): MeshPhysicalMaterial;
  /** By day: the light of lamps that nobody sees leaves no spots on these. */
  ceilings(def: MaterialDef, side?: Side): MeshPhysicalMaterial;
  /** For what reaches through an outer wall round a closed door. */
  doorways(def: MaterialDef, side?: Side): MeshPhysicalMaterial;
  /** The scene's own copy of a material that others share, lit as those of `get`. */
  adopt(material: Material): Material;
  /** As `indoors`. */
  adoptIndoors(material: Material): Material;
  /** 1 while these are seen from inside, where lamps shine on them; 0 from outside, where the door is between. */
  readonly lampsInDoorways: { value: number };
  /** What the scene disposes; builders add the materials that they make themselves. */
  readonly all: Material[];
}

/** What the builders of one scene share. */
export interface SceneBuild {
  bim: BimModel;
  setup: SceneSetup;
  params: BuildParams;
  pool: MaterialPool;
  /** In drawing space. */
  root: Group;
  geometries: GeometryList;
}

/** Every builder adds the geometries it makes; the scene disposes them. */
export type GeometryList = BufferGeometry[];
