import { DoubleSide, FrontSide, type Material, MeshPhysicalMaterial, ShaderChunk, type Side, Texture } from "three";
import type { MaterialDef, MaterialSlot } from "../../../shared/scene/material";
import type { SceneSetup } from "../../../shared/scene/setup";
import { makeMaterial } from "../materials/makeMaterial";
import { ownCopy } from "./ownCopy";
import { evenDaylight, FACING_WINDOWS, INTO_ROOM, type RoomDaylight } from "./roomDaylight";
import type { MaterialPool, SceneBuild } from "./types";

/** A scene of thousands of elements has a few dozen materials. */
export function materialPool(daylight = evenDaylight()): MaterialPool {
  const made = new Map<string, MeshPhysicalMaterial>();
  const all: Material[] = [];
  const doorways = { value: 1 };
  const uniforms: PlaceUniforms = { lampsInDoorways: doorways, daylight };
  const materialOf = (def: MaterialDef, side: Side, place: Place) => {
    const key = `${JSON.stringify(def)}${side}${place}`;
    const known = made.get(key);
    if (known) return known;
    const material = makeMaterial(def, { side });
    // Back faces alone let the sun shine in where two walls meet.
    material.shadowSide = DoubleSide;
    lightAsIn(place, material, uniforms);
    // The model writers name their materials by these.
    material.name ||= def.name;
    baseColors.set(material, def.baseColor);
    slots.set(material, (def as SlotDef).slot);
    made.set(key, material);
    all.push(material);
    return material;
  };
  const adopted = new Map<string, Material>();
  const adopt = (shared: Material, place: Place) => {
    const key = `${shared.uuid}${place}`;
    const known = adopted.get(key);
    if (known) return known;
    const material = shared.clone();
    const textures = Object.entries(material).filter(([, value]) => value instanceof Texture);
    Object.assign(material, Object.fromEntries(textures.map(([name, texture]) => [name, ownCopy(texture)])));
    material.shadowSide = DoubleSide;
    lightAsIn(place, material, uniforms);
    adopted.set(key, material);
    all.push(material);
    return material;
  };
  return {
    all,
    lampsInDoorways: doorways,
    adopt: (material) => adopt(material, "between"),
    adoptIndoors: (material) => adopt(material, "indoors"),
    get: (def, side = FrontSide) => materialOf(def, side, "between"),
    indoors: (def, side = FrontSide) => materialOf(def, side, "indoors"),
    outdoors: (def, side = FrontSide) => materialOf(def, side, "outdoors"),
    doorways: (def, side = FrontSide) => materialOf(def, side, "doorways"),
    ceilings: (def, side = FrontSide) => materialOf(def, side, "ceilings"),
  };
}

/** The same scene for those who fill its rooms. */
export const inRooms = (build: SceneBuild): SceneBuild => ({
  ...build,
  pool: { ...build.pool, get: build.pool.indoors, adopt: build.pool.adoptIndoors },
});

type Place = "between" | "indoors" | "outdoors" | "doorways" | "ceilings";

const places = new WeakMap<Material, Place>();

const baseColors = new WeakMap<Material, string>();

/** Of its record, as a CSS colour: a material with an image is itself white. */
export const baseColorOf = (material: Material): string | undefined => baseColors.get(material);

/** A record that knows which of the setup's it is, also when a builder has changed its pattern or name. */
type SlotDef = MaterialDef & { slot?: MaterialSlot };

export function knowingSlots(setup: SceneSetup): SceneSetup {
  const materials = Object.entries(setup.materials).map(([slot, def]) => [slot, { ...def, slot }]);
  return { ...setup, materials: Object.fromEntries(materials) };
}

const slots = new WeakMap<Material, MaterialSlot | undefined>();

/** What the user changes to change the material; some are no slot's. */
export const slotOf = (material: Material): MaterialSlot | undefined => slots.get(material);

/** For renderers that don't read the changed shaders. */
export const placeOf = (material: Material): Place => places.get(material) ?? "between";

const { lights_fragment_begin: LIGHTS, lights_fragment_maps: SKYLIGHT } = ShaderChunk;

/** By day the light of ceilings comes off the floor, so far below the lamps; metres. */
export const LAMPS_TO_FLOOR = 2.2;

const LAMP = "getPointLightInfo( pointLight, geometryPosition, directLight );";

const INDOORS = {
  // A shade keeps the ceiling over a lamp from burning out, and walls throw much of its light back: no side of a piece
  // of furniture is black.
  lights_fragment_begin: LIGHTS.replace(
    LAMP,
    `$&
    directLight.color /= max( 1.0, directLight.color.r / 2.0 );
    reflectedLight.indirectDiffuse += 0.35 * directLight.color * BRDF_Lambert( material.diffuseColor );`,
  ),
  lights_pars_begin: `${ShaderChunk.lights_pars_begin}
    uniform sampler2D daylightMap;
    uniform vec4 daylightArea;
    uniform vec2 daylightLevels;
    uniform float daylightShare;
    float daylightAt( vec3 place, vec3 facing ) {
      vec3 p = place + ${INTO_ROOM} * facing;
      vec2 plan = ( vec2( p.x, - p.z ) - daylightArea.xy ) * daylightArea.zw;
      float levels = float( textureSize( daylightMap, 0 ).y ) / float( textureSize( daylightMap, 0 ).x );
      float level = clamp( floor( ( p.y - daylightLevels.x ) * daylightLevels.y * levels ), 0.0, levels - 1.0 );
      vec4 light = texture2D( daylightMap, vec2( plan.x, ( level + plan.y ) / levels ) );
      vec2 windows = 2.0 * light.rg - 1.0;
      return 2.0 * mix( 1.0, daylightShare, light.a ) * light.b * ( 1.0 + ${FACING_WINDOWS} * dot( windows, vec2( facing.x, - facing.z ) ) );
    }`,
  // The day comes in through the windows, off walls and ceilings: without the blue of the sky and the yellow of the
  // ground.
  lights_fragment_maps: `${SKYLIGHT}
    vec3 place = cameraPosition - ( vec4( vViewPosition, 0.0 ) * viewMatrix ).xyz;
    vec3 facing = ( vec4( normal, 0.0 ) * viewMatrix ).xyz;
    vec3 brightness = daylightAt( place, facing ) * vec3( 0.21, 0.72, 0.07 );
    iblIrradiance = vec3( dot( iblIrradiance, brightness ) );
    irradiance = vec3( dot( irradiance, brightness ) );
    radiance = vec3( dot( radiance, brightness ) );`,
};

/** Metal stands between sky, ground and walls: what it mirrors is greyer than the sky alone. */
const GREY_METAL = `${SKYLIGHT}
    radiance = mix( radiance, vec3( dot( radiance, vec3( 0.21, 0.72, 0.07 ) ) ), 0.8 * metalnessFactor );`;

/** What a place changes of three's shaders: chunks by their names. */
const CHANGES = new Map<Place, Record<string, string>>([
  ["between", { lights_fragment_maps: GREY_METAL }],
  ["indoors", INDOORS],
  [
    "ceilings",
    {
      ...INDOORS,
      lights_fragment_begin: INDOORS.lights_fragment_begin.replace(
        LAMP,
        `pointLight.position -= ${LAMPS_TO_FLOOR} * viewMatrix[ 1 ].xyz;
        $&`,
      ),
    },
  ],
  [
    "outdoors",
    {
      lights_fragment_begin: LIGHTS.replace("( NUM_POINT_LIGHTS > 0 )", "0"),
      lights_fragment_maps: GREY_METAL,
    },
  ],
  [
    "doorways",
    {
      lights_pars_begin: `${ShaderChunk.lights_pars_begin}
        uniform float lampsInDoorways;`,
      lights_fragment_begin: LIGHTS.replace(LAMP, "$& directLight.color *= lampsInDoorways;"),
      lights_fragment_maps: GREY_METAL,
    },
  ],
]);

/** Every material of a scene has them. */
export interface PlaceUniforms {
  lampsInDoorways: { value: number };
  daylight: RoomDaylight;
}

function lightAsIn(place: Place, material: Material, uniforms: PlaceUniforms): void {
  places.set(material, place);
  // Renderers that don't read the changed shaders ask the material.
  Object.assign(material, uniforms);
  const changes = CHANGES.get(place);
  if (!changes) return;
  material.onBeforeCompile = (shader) => {
    const { lampsInDoorways, daylight } = uniforms;
    const { map: daylightMap, area: daylightArea, levels: daylightLevels, share: daylightShare } = daylight;
    Object.assign(shader.uniforms, { lampsInDoorways, daylightMap, daylightArea, daylightLevels, daylightShare });
    for (const [name, chunk] of Object.entries(changes)) {
      shader.fragmentShader = shader.fragmentShader.replace(`#include <${name}>`, chunk);
    }
  };
  // Shaders are shared by this key.
  material.customProgramCacheKey = () => place;
}

/** Releases a material and its textures, which are clones of its own; the sky belongs to the scene. */
export function disposeMaterial(material: Material): void {
  if (material instanceof MeshPhysicalMaterial) material.envMap = null;
  for (const value of Object.values(material)) if (value instanceof Texture) value.dispose();
  material.dispose();
}
