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

/** What each pixel shows, without any light. */
export interface SurfaceGuides {
  /** RGB of the surface itself, linear; white where there is none. */
  colors: WebGLRenderTarget;
  /** RGB: its direction in the camera's space. Alpha: metres before the eye, 0 where there is nothing. */
  shapes: WebGLRenderTarget;
  dispose(): void;
}

/** Glass is left out: what lies behind it is what is seen. */
export function drawSurfaceGuides(
  renderer: WebGLRenderer,
  built: BuiltScene,
  camera: PerspectiveCamera,
  width: number,
  height: number,
): SurfaceGuides {
  // Soft edges between colours, like the picture's own; a place belongs to one surface only.
  const colors = new WebGLRenderTarget(width, height, { type: HalfFloatType, samples: 4 });
  const nearest = { minFilter: NearestFilter, magFilter: NearestFilter };
  const shapes = new WebGLRenderTarget(width, height, { type: FloatType, ...nearest });
  const clearColor = renderer.getClearColor(new Color());
  const clearAlpha = renderer.getClearAlpha();
  const { background } = built.scene;
  built.scene.background = null;
  try {
    withMergedParts(built, () => {
      renderer.setClearColor("white", 1);
      drawWith(renderer, built, camera, colors, colorMaterial);
      renderer.setClearColor("black", 0);
      drawWith(renderer, built, camera, shapes, ({ side }) => shapeMaterial(side));
    });
  } finally {
    built.scene.background = background;
    renderer.setRenderTarget(null);
    renderer.setClearColor(clearColor, clearAlpha);
  }
  return {
    colors,
    shapes,
    dispose() {
      colors.dispose();
      shapes.dispose();
    },
  };
}

function drawWith(
  renderer: WebGLRenderer,
  { scene, glass }: BuiltScene,
  camera: PerspectiveCamera,
  target: WebGLRenderTarget,
  replace: (material: MeshPhysicalMaterial) => MeshBasicMaterial | ShaderMaterial,
): void {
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
    for (const [mesh, material] of dressed) {
      (mesh.material as Material).dispose();
      mesh.material = material;
    }
    for (const [mesh] of hidden) mesh.visible = true;
  }
}

const colorMaterial = ({ map, color, side, vertexColors }: MeshPhysicalMaterial): MeshBasicMaterial =>
  new MeshBasicMaterial({ map, color, side, vertexColors, toneMapped: false, fog: false });

const shapeMaterial = (side: Side): ShaderMaterial =>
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
        gl_FragColor = vec4(normalize(direction) * (gl_FrontFacing ? 1.0 : -1.0), depth);
      }`,
  });
