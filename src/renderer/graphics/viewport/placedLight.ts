import { diffuseColor, luminance, max, vec3 } from "three/tsl";
import {
  type LightingModel,
  type Material,
  type Node,
  type NodeBuilder,
  PhysicalLightingModel,
  PointLight,
  type WebGPURenderer,
} from "three/webgpu";
import { placeOf } from "../scene/materialPool";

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
type Color = Node<"vec3">;

class IndoorLight extends PhysicalLightingModel {
  override direct(light: DirectLight, builder: NodeBuilder): void {
    if (!isLamp(light)) {
      super.direct(light, builder);
      return;
    }
    const color = light.lightColor as Color;
    const lightColor = color.div(max(1, color.r.div(2))).toVar();
    const comingBack = lightColor.mul(0.35 / Math.PI).mul(diffuseColor.rgb);
    (light.reflectedLight.indirectDiffuse as Color).addAssign(comingBack);
    super.direct({ ...light, lightColor }, builder);
  }

  override indirect(builder: NodeBuilder): void {
    const { iblIrradiance, radiance } = builder.context as Record<"iblIrradiance" | "radiance", Color>;
    for (const skylight of [iblIrradiance, radiance]) skylight.assign(vec3(luminance(skylight)));
    super.indirect(builder);
  }
}

class OutdoorLight extends PhysicalLightingModel {
  override direct(light: DirectLight, builder: NodeBuilder): void {
    if (!isLamp(light)) super.direct(light, builder);
  }
}

const LIGHTS = { indoors: IndoorLight, outdoors: OutdoorLight, between: null };

const isLamp = ({ lightNode }: DirectLight): boolean =>
  (lightNode as Node & { light?: unknown }).light instanceof PointLight;
