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
import type { BuiltScene } from "../scene/types";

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
  const materials = new Map<Side, ShaderMaterial>();
  const clearColor = renderer.getClearColor(new Color());
  const clearAlpha = renderer.getClearAlpha();
  const dressed = dress(root, (material) => {
    if (unseen?.has(material)) return NOTHING;
    const surface = materials.get(material.side) ?? surfaceMaterial(material.side);
    materials.set(material.side, surface);
    return surface;
  });
  try {
    renderer.setClearColor("black", 0);
    renderer.setRenderTarget(target);
    renderer.render(root, camera);
    const pixels = new Float32Array(width * height * 4);
    renderer.readRenderTargetPixels(target, 0, 0, width, height, pixels);
    return upright(pixels, width, height);
  } finally {
    for (const [mesh, material] of dressed) mesh.material = material;
    renderer.setRenderTarget(null);
    renderer.setClearColor(clearColor, clearAlpha);
    target.dispose();
    for (const material of materials.values()) material.dispose();
  }
}

const NOTHING = new ShaderMaterial({ visible: false });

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

/** Writes the surface's direction as colour and its distance as alpha. */
const surfaceMaterial = (side: Side): ShaderMaterial =>
  new ShaderMaterial({
    side,
    blending: NoBlending,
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
        vec3 facing = normalize(direction) * (gl_FrontFacing ? 1.0 : -1.0);
        gl_FragColor = vec4(facing * 0.5 + 0.5, depth);
      }`,
  });

/** Graphics cards hand out the bottom row first. */
function upright(pixels: Float32Array, width: number, height: number): SceneMaps {
  const depths = new Float32Array(width * height);
  const normals = new Uint8Array(width * height * 4);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const from = ((height - 1 - y) * width + x) * 4;
      const to = y * width + x;
      for (let channel = 0; channel < 3; channel++) {
        normals[to * 4 + channel] = Math.round(255 * pixels[from + channel]);
      }
      depths[to] = pixels[from + 3];
    }
  }
  return { depths, normals };
}
