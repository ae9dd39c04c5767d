import {
  cameraViewMatrix,
  diffuseColor,
  int,
  luminance,
  materialReference,
  max,
  metalness,
  mix,
  normalWorld,
  positionWorld,
  renderGroup,
  textureSize,
  uniform,
  vec2,
  vec3,
  vec4,
} from "three/tsl";
import {
  type AnalyticLightNode,
  type LightingModel,
  type Material,
  type Node,
  type NodeBuilder,
  PhysicalLightingModel,
  PointLight,
  type TextureNode,
  type WebGPURenderer,
} from "three/webgpu";
import { LAMPS_TO_FLOOR, type PlaceUniforms, placeOf } from "../kit/materialPool";
import { FACING_WINDOWS, INTO_ROOM } from "../kit/roomDaylight";

/** Lights materials on WebGPU by their places, as their own changes to three's shaders do on WebGL. */
export function lightByPlace({ library }: WebGPURenderer): void {
  const fromMaterial = library.fromMaterial.bind(library);
  library.fromMaterial = (material: Material) => {
    const lit = fromMaterial(material);
    const Light = LIGHTS[placeOf(material)];
    lit.setupLightingModel = () => new Light();
    return lit;
  };
}

type DirectLight = Parameters<LightingModel["direct"]>[0];
type Vector = Node<"vec3">;

/**
 * What changes with the place of the eye, for all materials of a scene at once. The renderer doesn't see that it has
 * changed, so it is read anew for every picture: a reference of each material would stay as it was first drawn.
 */
const ofScene = (told: (material: PlaceUniforms) => { value: number }): Node<"float"> =>
  uniform(1)
    .setGroup(renderGroup)
    .onRenderUpdate(({ material }) => told(material as unknown as PlaceUniforms).value);

const daylightShare = ofScene(({ daylight }) => daylight.share);
const lampsInDoorways = ofScene((material) => material.lampsInDoorways);

class IndoorLight extends PhysicalLightingModel {
  override direct(light: DirectLight, builder: NodeBuilder): void {
    if (!isLamp(light)) {
      super.direct(light, builder);
      return;
    }
    const color = light.lightColor as Vector;
    const lightColor = color.div(max(1, color.r.div(2))).toVar();
    const comingBack = lightColor.mul(0.35 / Math.PI).mul(diffuseColor.rgb);
    (light.reflectedLight.indirectDiffuse as Vector).addAssign(comingBack);
    super.direct({ ...light, lightColor }, builder);
  }

  override indirect(builder: NodeBuilder): void {
    const { iblIrradiance, irradiance, radiance } = builder.context as Record<string, Vector>;
    const share = daylightAt(builder).toVar();
    for (const daylight of [iblIrradiance, irradiance, radiance]) daylight.assign(vec3(luminance(daylight).mul(share)));
    super.indirect(builder);
  }
}

/** The same as the function of this name for WebGL. */
function daylightAt(builder: NodeBuilder): Node<"float"> {
  const map = materialReference("daylight.map.value", "texture") as unknown as TextureReference;
  map.updateReference(builder);
  map.updateValue();
  const area = materialReference("daylight.area.value", "vec4") as unknown as Node<"vec4">;
  const heights = materialReference("daylight.levels.value", "vec2") as unknown as Node<"vec2">;
  const p = positionWorld.add(normalWorld.mul(INTO_ROOM));
  const plan = vec2(p.x, p.z.negate()).sub(area.xy).mul(area.zw);
  const size = vec2(textureSize(map.node, int(0)) as unknown as Node<"vec2">);
  const levels = size.y.div(size.x);
  const level = p.y.sub(heights.x).mul(heights.y).mul(levels).floor().clamp(0, levels.sub(1));
  map.node.uvNode = vec2(plan.x, level.add(plan.y).div(levels));
  const light = vec4(map as unknown as Node<"vec4">).toVar();
  const windows = light.xy.mul(2).sub(1);
  const facing = windows.dot(vec2(normalWorld.x, normalWorld.z.negate()));
  return light.z
    .mul(mix(1, daylightShare, light.w))
    .mul(2)
    .mul(facing.mul(FACING_WINDOWS).add(1));
}

/** A reference to a texture, which is read at the place that its node says. */
interface TextureReference {
  node: TextureNode;
  updateReference(builder: NodeBuilder): void;
  updateValue(): void;
}

class CeilingLight extends IndoorLight {
  override direct(light: DirectLight, builder: NodeBuilder): void {
    if (!isLamp(light)) {
      super.direct(light, builder);
      return;
    }
    const toLamp = (light.lightNode as AnalyticLightNode<PointLight>).getLightVector(builder) as Vector;
    const toFloor = toLamp.sub(cameraViewMatrix.mul(vec4(0, LAMPS_TO_FLOOR, 0, 0)).xyz).toVar();
    const lightColor = (light.lightColor as Vector).mul(toLamp.dot(toLamp)).div(toFloor.dot(toFloor));
    super.direct({ ...light, lightColor, lightDirection: toFloor.normalize() }, builder);
  }
}

/** The same for metal as the changes for WebGL. */
class OuterLight extends PhysicalLightingModel {
  override indirect(builder: NodeBuilder): void {
    const { radiance } = builder.context as Record<string, Vector>;
    radiance.assign(mix(radiance, vec3(luminance(radiance)), metalness.mul(0.8)));
    super.indirect(builder);
  }
}

class DoorwayLight extends OuterLight {
  override direct(light: DirectLight, builder: NodeBuilder): void {
    const lightColor = isLamp(light) ? (light.lightColor as Vector).mul(lampsInDoorways) : light.lightColor;
    super.direct({ ...light, lightColor }, builder);
  }
}

class OutdoorLight extends OuterLight {
  override direct(light: DirectLight, builder: NodeBuilder): void {
    if (!isLamp(light)) super.direct(light, builder);
  }
}

const LIGHTS = {
  indoors: IndoorLight,
  ceilings: CeilingLight,
  outdoors: OutdoorLight,
  doorways: DoorwayLight,
  between: OuterLight,
};

const isLamp = ({ lightNode }: DirectLight): boolean =>
  (lightNode as Node & { light?: unknown }).light instanceof PointLight;
