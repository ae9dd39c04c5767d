import { type Camera, DepthTexture, type Scene, type WebGLRenderer, type WebGLRenderTarget } from "three";
import { GTAOPass } from "three/addons/postprocessing/GTAOPass.js";

const READ = "texture2D( tDiffuse, vUv )";
/** Nothing lies beside a pixel in a narrow gap that could take its grain off, so the nine around it are mixed. */
const READ_SOFTLY = `0.25 * ( ${[
  [-1, -1],
  [1, -1],
  [-1, 1],
  [1, 1],
]
  .map(([x, y]) => `texture2D( tDiffuse, vUv + vec2( ${x}, ${y} ) * 0.5 / vec2( textureSize( tDiffuse, 0 ) ) )`)
  .join(" + ")} )`;

/**
 * Darkens corners by the depth that the scene's own pass has left behind. Drawing the scene once more for that would
 * double the work of every frame, and shut plans with the ceilings that are only seen from below.
 */
export class AmbientOcclusionPass extends GTAOPass {
  constructor(scene: Scene, camera: Camera) {
    super(scene, camera, 1, 1, { depthTexture: new DepthTexture(1, 1) });
    this.updateGtaoMaterial({
      radius: 0.3,
      distanceExponent: 1.2,
      thickness: 0.3,
      scale: 1,
      distanceFallOff: 1,
      screenSpaceRadius: false,
    });
    this.blendMaterial.fragmentShader = this.blendMaterial.fragmentShader.replace(READ, READ_SOFTLY);
    this.updatePdMaterial({ lumaPhi: 10, depthPhi: 0.5, normalPhi: 3, radius: 6, radiusExponent: 1, rings: 2 });
  }

  override render(renderer: WebGLRenderer, writeBuffer: WebGLRenderTarget, readBuffer: WebGLRenderTarget): void {
    for (const { uniforms } of [this.gtaoMaterial, this.pdMaterial]) uniforms.tDepth.value = readBuffer.depthTexture;
    super.render(renderer, writeBuffer, readBuffer, 0, false);
  }
}
