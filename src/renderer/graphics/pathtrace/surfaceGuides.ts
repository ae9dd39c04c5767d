import {
  HalfFloatType,
  type Material,
  MeshBasicMaterial,
  type MeshPhysicalMaterial,
  NearestFilter,
  type PerspectiveCamera,
  SRGBColorSpace,
  type WebGLRenderer,
  WebGLRenderTarget,
} from "three";
import { withMergedParts } from "../frame/mergedScene";
import { drawDressed, NOTHING, SurfaceMaterials } from "../frame/sceneMaps";
import type { BuiltScene } from "../kit/types";

/** Draws what each pixel of a picture shows, without any light. */
export class SurfaceGuides {
  private readonly renderer: WebGLRenderer;
  private readonly surfaces = new SurfaceMaterials();
  /** Of the last picture: shaders go with the last material that has them, and the next one needs them again. */
  private colorMaterials: Material[] = [];

  constructor(renderer: WebGLRenderer) {
    this.renderer = renderer;
  }

  /**
   * `colors`: of the surfaces themselves; white where there are none. `shapes`: their directions in the camera's space,
   * and as alpha their metres before the eye, 0 where there is nothing. Glass is left out: what lies behind it is what
   * is seen.
   */
  draw(
    built: BuiltScene,
    camera: PerspectiveCamera,
    width: number,
    height: number,
  ): Record<"colors" | "shapes", WebGLRenderTarget> {
    const { renderer, surfaces } = this;
    const { scene, glass, contactShadows } = built;
    // Soft edges between colours, like the picture's own; a place belongs to one surface only.
    const colors = new WebGLRenderTarget(width, height, { colorSpace: SRGBColorSpace, samples: 4 });
    const nearest = { minFilter: NearestFilter, magFilter: NearestFilter };
    const shapes = new WebGLRenderTarget(width, height, { type: HalfFloatType, ...nearest });
    const unseen = new Set<Material>(glass.map(({ material }) => material));
    const seen = (dress: (material: Material) => Material) => (material: Material) =>
      unseen.has(material) ? NOTHING : dress(material);

    const former = this.colorMaterials;
    this.colorMaterials = [];
    const { background } = scene;
    scene.background = null;
    contactShadows.visible = false;
    try {
      withMergedParts(built, () => {
        const dress = seen((material) => this.colorMaterial(material as MeshPhysicalMaterial));
        drawDressed(renderer, scene, camera, colors, dress, true);
        const shape = seen(({ side }) => surfaces.of(side));
        drawDressed(renderer, scene, camera, shapes, shape);
      });
    } finally {
      scene.background = background;
      contactShadows.visible = true;
      for (const material of former) material.dispose();
    }
    return { colors, shapes };
  }

  dispose(): void {
    for (const material of this.colorMaterials) material.dispose();
    this.surfaces.dispose();
  }

  private colorMaterial({ map, color, side, vertexColors }: MeshPhysicalMaterial): Material {
    const material = new MeshBasicMaterial({ map, color, side, vertexColors, toneMapped: false });
    this.colorMaterials.push(material);
    return material;
  }
}
