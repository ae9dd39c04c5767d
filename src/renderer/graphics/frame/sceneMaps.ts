import {
  Color,
  FloatType,
  type Material,
  Mesh,
  NoBlending,
  type Object3D,
  type PerspectiveCamera,
  ShaderMaterial,
  type Side,
  type WebGLRenderer,
  WebGLRenderTarget,
} from "three";
import type { BuiltScene } from "../kit/types";

/** What each pixel shows; rows run from the top. */
export interface SceneMaps {
  /** Metres before the eye, 0 where there is nothing. */
  depths: Float32Array;
  /** RGBA: a direction in the camera's space, -1 to 1 as 0 to 255. */
  normals: Uint8Array;
}

export function drawSceneMaps(
  renderer: WebGLRenderer,
  { root }: BuiltScene,
  camera: PerspectiveCamera,
  width: number,
  height: number,
  unseen?: ReadonlySet<Material>,
): SceneMaps {
  const target = new WebGLRenderTarget(width, height, { type: FloatType });
  const surfaces = new SurfaceMaterials();
  try {
    drawDressed(renderer, root, camera, target, (material) =>
      unseen?.has(material) ? NOTHING : surfaces.of(material.side),
    );
    const pixels = new Float32Array(width * height * 4);
    renderer.readRenderTargetPixels(target, 0, 0, width, height, pixels);
    return upright(pixels, width, height);
  } finally {
    target.dispose();
    surfaces.dispose();
  }
}

export const NOTHING = new ShaderMaterial({ visible: false });

/** Draws a scene, or a part of it, in other materials and without any light; black and clear, or white, where it ends. */
export function drawDressed(
  renderer: WebGLRenderer,
  scene: Object3D,
  camera: PerspectiveCamera,
  target: WebGLRenderTarget,
  replace: (material: Material) => Material,
  isOnWhite = false,
): void {
  const clearColor = renderer.getClearColor(new Color());
  const clearAlpha = renderer.getClearAlpha();
  const dressed = dress(scene, replace);
  try {
    renderer.setClearColor(isOnWhite ? "white" : "black", Number(isOnWhite));
    renderer.setRenderTarget(target);
    renderer.render(scene, camera);
  } finally {
    for (const [mesh, material] of dressed) mesh.material = material;
    renderer.setRenderTarget(null);
    renderer.setClearColor(clearColor, clearAlpha);
  }
}

/** Each face keeps its side: a plan's ceilings, seen from below only, must not cover the rooms. */
function dress(root: Object3D, replace: (material: Material) => Material): Map<Mesh, Material | Material[]> {
  const before = new Map<Mesh, Material | Material[]>();
  root.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    const material = part.material as Material | Material[];
    before.set(part, material);
    part.material = Array.isArray(material) ? material.map(replace) : replace(material);
  });
  return before;
}

/** Write the surface's direction in the camera's space as colour, and its metres before the eye as alpha. */
export class SurfaceMaterials {
  private readonly bySide = new Map<Side, ShaderMaterial>();

  of(side: Side): ShaderMaterial {
    const material = this.bySide.get(side) ?? new ShaderMaterial({ side, blending: NoBlending, ...SURFACE });
    this.bySide.set(side, material);
    return material;
  }

  dispose(): void {
    for (const material of this.bySide.values()) material.dispose();
  }
}

const SURFACE = {
  vertexShader: `
    varying vec3 direction;
    varying float depth;
    void main() {
      vec4 place = vec4(position, 1.0);
      direction = normal;
      #ifdef USE_INSTANCING
        place = instanceMatrix * place;
        direction = mat3(instanceMatrix) * direction;
      #endif
      place = modelViewMatrix * place;
      direction = normalMatrix * direction;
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

/** Graphics cards hand out the bottom row first. */
function upright(pixels: Float32Array, width: number, height: number): SceneMaps {
  const depths = new Float32Array(width * height);
  const normals = new Uint8Array(width * height * 4);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const from = ((height - 1 - y) * width + x) * 4;
      const to = y * width + x;
      depths[to] = pixels[from + 3];
      if (depths[to] === 0) continue;
      for (let channel = 0; channel < 3; channel++) {
        normals[to * 4 + channel] = Math.round(127.5 * (pixels[from + channel] + 1));
      }
    }
  }
  return { depths, normals };
}
