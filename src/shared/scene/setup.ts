import type { Camera } from "./camera";
import type { MaterialDef, MaterialSlot } from "./material";

/** How the building model is shown and rendered. Stored in the project file. */
export interface SceneSetup {
  materials: Record<MaterialSlot, MaterialDef>;
  /** Floor material of single rooms, by the room's name. */
  spaceFloorOverrides: Record<string, MaterialDef>;
  sun: SunSetup;
  exposure: number;
  toneMapping: ToneMapping;
  cameras: Camera[];
  activeCameraId: string;
  /** Free brief, in the user's words. */
  style: string;
  context: ContextSetup;
  interiorLights: { enabled: boolean; intensity: number; colorTemperature: number };
  plan3d?: Plan3DSetup;
  furnitureVolumes: boolean;
  notes: string;
  environment?: EnvironmentSetup;
  presetId?: string;
  night?: boolean;
  /** Only what the user changed; the shown defaults depend on the preset. */
  detail?: Partial<DetailSettings>;
  realtime?: { quality?: "fast" | "quality" | "ultra" };
  /** False: no library models. */
  furnitureModels?: boolean;
}

/**
 * What an edit, the assistant or a preset changes of a setup. Slots and cameras are laid over those that exist, a
 * room's floor is replaced whole, and `environment: null` brings the analytic sky back.
 */
export interface ScenePatch extends Partial<Omit<SceneSetup, MergedField>> {
  materials?: Partial<Record<MaterialSlot, Partial<MaterialDef>>>;
  sun?: Partial<SunSetup>;
  cameras?: (Partial<Camera> & Pick<Camera, "id">)[];
  context?: Partial<ContextSetup>;
  interiorLights?: Partial<SceneSetup["interiorLights"]>;
  plan3d?: Partial<Plan3DSetup>;
  environment?: Partial<EnvironmentSetup> | null;
}

type MergedField = "materials" | "sun" | "cameras" | "context" | "interiorLights" | "plan3d" | "environment";

/** The look of a 3D plan: the cut faces of its walls, and what lies under it. */
export interface Plan3DSetup {
  cut: "dark" | "light" | "wall";
  backdrop?: string;
}

export type ToneMapping = "ACES" | "AgX" | "Neutral" | "Reinhard";

export interface SunSetup {
  /** "2026-06-21T15:30", the machine's local time. */
  dateTime: string;
  /** Clockwise from true north. */
  azimuthDeg: number;
  elevationDeg: number;
  intensity: number;
  skyIntensity: number;
  turbidity: number;
}

export interface ContextSetup {
  ground: boolean;
  /** Side in metres. */
  groundSize: number;
  trees: boolean;
  skyline: boolean;
  /** 0 to 3. */
  people?: number;
  car?: boolean;
  planters?: boolean;
}

/** A sky image in place of the analytic sky. */
export interface EnvironmentSetup {
  hdriPath: string | null;
  hdriName?: string;
  intensity: number;
  rotationDeg: number;
  /** The sun follows the image's brightest spot. */
  sunFromHdri: boolean;
}

/** How much facade and room detail is shown. */
export interface DetailSettings {
  level: "rich" | "basic";
  shutters: "none" | "hinged" | "rolling";
  shutterColor: string;
  baseboards: boolean;
  gutters: boolean;
  cornice: boolean;
  /** Metres that windows sit behind the facade. */
  reveal: number;
  glazingBars: boolean;
}
