import { cameraViewMatrix, diffuseColor, luminance, materialReference, max, vec3, vec4 } from "three/tsl";
import {
  type AnalyticLightNode,
  type LightingModel,
  type Material,
  type Node,
  type NodeBuilder,
  PhysicalLightingModel,
  PointLight,
  type WebGPURenderer,
} from "three/webgpu";
import { LAMPS_TO_FLOOR, placeOf } from "../kit/materialPool";

/** Lights materials on WebGPU by their places, as their own changes to three's shaders do on WebGL. */
export function lightByPlace({ library }: WebGPURenderer): void {
  const fromMaterial = library.fromMaterial.bind(library);
  library.fromMaterial = (material: Material) => {
    const lit = fromMaterial(material);
    const Light = LIGHTS[placeOf(material)];
    if (Light) lit.setupLightingModel = () => new Light();
    return lit;
  };
}

type DirectLight = Parameters<LightingModel["direct"]>[0];
type Vector = Node<"vec3">;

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
    for (const daylight of [iblIrradiance, irradiance, radiance]) daylight.assign(vec3(luminance(daylight)));
    super.indirect(builder);
  }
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

class DoorwayLight extends PhysicalLightingModel {
  override direct(light: DirectLight, builder: NodeBuilder): void {
    const share: Node = materialReference("lampsInDoorways.value", "float");
    const lightColor = isLamp(light) ? (light.lightColor as Vector).mul(share as Node<"float">) : light.lightColor;
    super.direct({ ...light, lightColor }, builder);
  }
}

class OutdoorLight extends PhysicalLightingModel {
  override direct(light: DirectLight, builder: NodeBuilder): void {
    if (!isLamp(light)) super.direct(light, builder);
  }
}

const LIGHTS = {
  indoors: IndoorLight,
  ceilings: CeilingLight,
  outdoors: OutdoorLight,
  doorways: DoorwayLight,
  between: null,
};

const isLamp = ({ lightNode }: DirectLight): boolean =>
  (lightNode as Node & { light?: unknown }).light instanceof PointLight;
