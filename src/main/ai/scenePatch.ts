import type { LibraryHdri, TextureSet } from "../../shared/channels/library";
import { MATERIAL_SLOTS, type MaterialDef, PATTERNS } from "../../shared/scene/material";
import type { EnvironmentSetup, ScenePatch, SceneSetup } from "../../shared/scene/setup";
import { choice, flag, listOf, number, orNull, record, text } from "./schema";
import { aFlag, aNumber, aText, fieldsOf, listOfAll, namedFields, oneOfThese, orNothing, type Shape } from "./shapes";

const TONE_MAPPINGS = ["ACES", "AgX", "Neutral", "Reinhard"] as const;
const CAMERA_TYPES = ["exterior", "interior", "aerial"] as const;
const UNIT = { minimum: 0, maximum: 1 };

const MATERIAL_SCHEMA = record({
  name: text("the material's name in Greek"),
  baseColor: text('hex colour such as "#efece4"'),
  roughness: number(undefined, UNIT),
  metalness: number(undefined, UNIT),
  pattern: choice(PATTERNS),
  patternScale: number("metres per repeat of a procedural pattern; 1 (the set's own size) with a library set"),
  "library?": text(
    'key of the material library, such as "ambientcg:Bricks075A": a scanned PBR set that replaces the procedural pattern. Prefer keys marked with a star.',
  ),
  "accentColor?": text(),
  "opacity?": number(),
  "transmission?": number(),
  "ior?": number(),
});

const POINT = listOf(number(), "x, y, z in metres, z up", { minItems: 3, maxItems: 3 });

/** What the assistant may change of a scene. */
export const SCENE_PATCH_SCHEMA = record(
  {
    "materials?": record(Object.fromEntries(MATERIAL_SLOTS.map((slot) => [`${slot}?`, MATERIAL_SCHEMA]))),
    "spaceFloorOverrides?": {
      type: "object",
      description: "floor materials of single rooms, by the room's name",
      additionalProperties: MATERIAL_SCHEMA,
    },
    "sun?": record({
      "dateTime?": text('local ISO time such as "2026-06-21T15:30"'),
      "intensity?": number(),
      "skyIntensity?": number(),
      "turbidity?": number(),
    }),
    "exposure?": number(),
    "toneMapping?": choice(TONE_MAPPINGS),
    "cameras?": listOf(
      record({ id: text(), name: text(), type: choice(CAMERA_TYPES), position: POINT, target: POINT, fov: number() }),
    ),
    "activeCameraId?": text(),
    "context?": record({ "ground?": flag(), "groundSize?": number(), "trees?": flag(), "skyline?": flag() }),
    "interiorLights?": record({ "enabled?": flag(), "intensity?": number(), "colorTemperature?": number() }),
    "environment?": record(
      {
        "hdri?": orNull(text("id of a sky, or null for the analytic sky")),
        "intensity?": number("0.5 to 2"),
        "rotationDeg?": number(),
      },
      "an HDRI sky of the library in place of the analytic sky",
    ),
    "notes?": text(),
  },
  "A partial update of the scene: only the fields that change.",
);

/** With the sky as the assistant names it, before it is looked up. */
export type GivenPatch = Omit<ScenePatch, "environment"> & {
  environment?: (Partial<EnvironmentSetup> & { hdri?: string | null }) | null;
};

const MATERIAL = {
  name: aText,
  baseColor: aText,
  roughness: aNumber,
  metalness: aNumber,
  pattern: oneOfThese(...PATTERNS),
  patternScale: aNumber,
  accentColor: aText,
  opacity: aNumber,
  transmission: aNumber,
  ior: aNumber,
  bump: aNumber,
  library: aText,
};
const WHOLE_MATERIAL = ["name", "baseColor", "roughness", "metalness", "pattern", "patternScale"];

const CAMERA = {
  id: aText,
  name: aText,
  type: oneOfThese(...CAMERA_TYPES),
  position: listOfAll(aNumber, 3),
  target: listOfAll(aNumber, 3),
  fov: aNumber,
  room: aText,
  typeLocked: aFlag,
};

/** Those that can be used. */
const cameras: Shape<unknown[]> = (value) => {
  const good = (Array.isArray(value) ? value : []).map(fieldsOf(CAMERA, ["id"])).filter((camera) => camera);
  return good.length > 0 ? good : undefined;
};

/** As a date field shows it: without seconds or a zone. */
const localTime: Shape<string> = (value) => /^\d{4}-\d\d-\d\dT\d\d:\d\d/.exec(String(value))?.[0];

/** Files on this machine aren't for the assistant to name: they are set when its choice is looked up. */
const SCENE: { [Field in keyof SceneSetup]-?: Shape } = {
  materials: fieldsOf(Object.fromEntries(MATERIAL_SLOTS.map((slot) => [slot, fieldsOf(MATERIAL)]))),
  // A room's floor is replaced whole.
  spaceFloorOverrides: namedFields(fieldsOf(MATERIAL, WHOLE_MATERIAL)),
  sun: fieldsOf({
    dateTime: localTime,
    azimuthDeg: aNumber,
    elevationDeg: aNumber,
    intensity: aNumber,
    skyIntensity: aNumber,
    turbidity: aNumber,
  }),
  exposure: aNumber,
  toneMapping: oneOfThese(...TONE_MAPPINGS),
  cameras,
  activeCameraId: aText,
  style: aText,
  context: fieldsOf({
    ground: aFlag,
    groundSize: aNumber,
    trees: aFlag,
    skyline: aFlag,
    people: aNumber,
    car: aFlag,
    planters: aFlag,
  }),
  interiorLights: fieldsOf({ enabled: aFlag, intensity: aNumber, colorTemperature: aNumber }),
  plan3d: fieldsOf({ cut: oneOfThese("dark", "light", "wall"), backdrop: aText }),
  furnitureVolumes: aFlag,
  notes: aText,
  environment: orNothing(
    fieldsOf({ hdri: orNothing(aText), intensity: aNumber, rotationDeg: aNumber, sunFromHdri: aFlag }),
  ),
  presetId: aText,
  night: aFlag,
  detail: fieldsOf({
    level: oneOfThese("rich", "basic"),
    shutters: oneOfThese("none", "hinged", "rolling"),
    shutterColor: aText,
    baseboards: aFlag,
    gutters: aFlag,
    cornice: aFlag,
    reveal: aNumber,
    glazingBars: aFlag,
  }),
  realtime: fieldsOf({ quality: oneOfThese("fast", "quality", "ultra") }),
  furnitureModels: aFlag,
};

/** What can be laid over a scene of a patch that the assistant wrote. */
export const cleanScenePatch = (patch: unknown): GivenPatch => (fieldsOf(SCENE)(patch) ?? {}) as GivenPatch;

type Sky = Pick<LibraryHdri, "id" | "name" | "gr" | "path">;
type Textures = Pick<TextureSet, "id" | "name" | "size" | "libraryKey">;

/** What the material library offers. Without one the lists are empty. */
export interface SceneLibrary {
  /** How many sets the catalogue has, and their keys: one line a category. */
  materials: { count: number; lines: string };
  /** The skies' ids with their times of day. */
  skyList: string;
  skies: readonly Sky[];
  /** On this machine. */
  textureSets: readonly Textures[];
}

export const EMPTY_LIBRARY: SceneLibrary = {
  materials: { count: 0, lines: "" },
  skyList: "",
  skies: [],
  textureSets: [],
};

/** For the assistant that chooses materials and skies; "" without a library. */
export function libraryPromptText({ materials, skyList }: SceneLibrary): string {
  const sets =
    materials.count > 0 &&
    `MATERIAL LIBRARY (${materials.count} CC0 PBR sets; * = on this machine):\n${materials.lines}`;
  return [sets, skyList && `BUNDLED HDRIS (id (time of day)): ${skyList}`].filter(Boolean).join("\n\n");
}

/** Looks up the sky that the patch names. One that isn't there leaves the scene's own. */
export function resolveEnvironmentPatch(patch: GivenPatch, skies: readonly Sky[]): ScenePatch {
  const { environment, ...others } = patch;
  if (!environment || environment.hdri === undefined) return patch as ScenePatch;
  const { hdri, intensity = 1, rotationDeg = 0 } = environment;
  const sky = skies.find(({ id, path }) => id === hdri && path);
  if (hdri !== null && !sky) return others;
  const file = sky ? { hdriPath: sky.path, hdriName: `${sky.gr || sky.name} (Poly Haven)` } : { hdriPath: null };
  return { ...others, environment: { ...file, intensity, rotationDeg, sunFromHdri: true } };
}

/**
 * Materials that a patch takes from the library get their textures where those are on this machine; the page fetches the
 * others. What it doesn't speak of stays as it is.
 */
export function resolveLibraryChoices(
  setup: SceneSetup,
  patch: Pick<ScenePatch, "materials" | "spaceFloorOverrides">,
  textureSets: readonly Textures[],
): SceneSetup {
  const settled = <T extends Record<string, MaterialDef>>(
    materials: T,
    given: Record<string, Partial<MaterialDef> | undefined> = {},
  ): T => {
    const isGiven = (name: string) => Object.hasOwn(given, name) && given[name]?.library;
    const entries = Object.entries(materials);
    return Object.fromEntries(
      entries.map(([name, one]) => [name, isGiven(name) ? withTextures(one, textureSets) : one]),
    ) as T;
  };
  return {
    ...setup,
    materials: settled(setup.materials, patch.materials),
    spaceFloorOverrides: settled(setup.spaceFloorOverrides, patch.spaceFloorOverrides),
  };
}

function withTextures(material: MaterialDef, textureSets: readonly Textures[]): MaterialDef {
  const { library } = material;
  if (!library) return material;
  const id = library.slice(library.indexOf(":") + 1);
  const set = textureSets.find((one) => one.libraryKey === library || one.id === id);
  if (!set) return material;
  const patternScale = set.size ? 1 : material.patternScale;
  return { ...material, textureSet: set.id, name: material.name || set.name, patternScale };
}
