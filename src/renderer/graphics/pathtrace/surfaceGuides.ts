import {
  Color,
  FloatType,
  HalfFloatType,
  type Material,
  Mesh,
  MeshBasicMaterial,
  type MeshPhysicalMaterial,
  NearestFilter,
  NoBlending,
  type PerspectiveCamera,
  ShaderMaterial,
  type Side,
  type WebGLRenderer,
  WebGLRenderTarget,
} from "three";
import type { BuiltScene } from "../scene/types";
import { withMergedParts } from "../viewport/mergedScene";

/** Draws what each pixel of a picture shows, without any light. */
export class SurfaceGuides {
  private readonly renderer: WebGLRenderer;
  private readonly shapeMaterials = new Map<Side, ShaderMaterial>();
  /** Of the last picture: shaders go with the last material that has them, and the next one needs them again. */
  private colorMaterials: Material[] = [];

  constructor(renderer: WebGLRenderer) {
    this.renderer = renderer;
  }

  /**
   * `colors`: of the surfaces themselves, linear; white where there are none. `shapes`: their directions in the
   * camera's space, and as alpha their metres before the eye, 0 where there is nothing. Glass is left out: what lies
   * behind it is what is seen.
   */
  draw(
    built: BuiltScene,
    camera: PerspectiveCamera,
    width: number,
    height: number,
  ): Record<"colors" | "shapes", WebGLRenderTarget> {
    const { renderer } = this;
    // Soft edges between colours, like the picture's own; a place belongs to one surface only.
    const colors = new WebGLRenderTarget(width, height, { type: HalfFloatType, samples: 4 });
    const nearest = { minFilter: NearestFilter, magFilter: NearestFilter };
    const shapes = new WebGLRenderTarget(width, height, { type: FloatType, ...nearest });
    const clearColor = renderer.getClearColor(new Color());
    const clearAlpha = renderer.getClearAlpha();
    const { background } = built.scene;
    built.scene.background = null;
    const former = this.colorMaterials;
    this.colorMaterials = [];
    try {
      withMergedParts(built, () => {
        renderer.setClearColor("white", 1);
        this.drawWith(built, camera, colors, (material) => this.colorMaterial(material));
        renderer.setClearColor("black", 0);
        this.drawWith(built, camera, shapes, ({ side }) => this.shapeMaterial(side));
      });
    } finally {
      for (const material of former) material.dispose();
      built.scene.background = background;
      renderer.setRenderTarget(null);
      renderer.setClearColor(clearColor, clearAlpha);
    }
    return { colors, shapes };
  }

  dispose(): void {
    for (const material of [...this.colorMaterials, ...this.shapeMaterials.values()]) material.dispose();
  }

  private drawWith(
    { scene, glass }: BuiltScene,
    camera: PerspectiveCamera,
    target: WebGLRenderTarget,
    replace: (material: MeshPhysicalMaterial) => Material,
  ): void {
    const { renderer } = this;
    const unseen = new Set(glass.map(({ material }) => material));
    const dressed: [Mesh, MeshPhysicalMaterial][] = [];
    scene.traverseVisible((part) => {
      if (part instanceof Mesh) dressed.push([part, part.material]);
    });
    const hidden = dressed.filter(([, material]) => unseen.has(material));
    for (const [mesh] of hidden) mesh.visible = false;
    for (const [mesh, material] of dressed) mesh.material = replace(material);
    try {
      renderer.setRenderTarget(target);
      renderer.clear();
      renderer.render(scene, camera);
    } finally {
      for (const [mesh, material] of dressed) mesh.material = material;
      for (const [mesh] of hidden) mesh.visible = true;
    }
  }

  private colorMaterial({ map, color, side, vertexColors }: MeshPhysicalMaterial): Material {
    const material = new MeshBasicMaterial({ map, color, side, vertexColors, toneMapped: false });
    this.colorMaterials.push(material);
    return material;
  }

  private shapeMaterial(side: Side): Material {
    const material = this.shapeMaterials.get(side) ?? new ShaderMaterial({ side, blending: NoBlending, ...SHAPE });
    this.shapeMaterials.set(side, material);
    return material;
  }
}

const SHAPE = {
  vertexShader: `
    varying vec3 direction;
    varying float depth;
    void main() {
      vec4 place = modelViewMatrix * vec4(position, 1.0);
      direction = normalMatrix * normal;
      depth = -place.z;
      gl_Position = projectionMatrix * place;
    }`,
  fragmentShader: `
    varying vec3 direction;
    varying float depth;
    void main() {
      gl_FragColor = vec4(normalize(direction) * (gl_FrontFacing ? 1.0 : -1.0), depth);
    }`,
};
