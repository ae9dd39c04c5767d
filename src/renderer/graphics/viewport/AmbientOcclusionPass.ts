import { type Camera, DepthTexture, type Scene, type WebGLRenderer, type WebGLRenderTarget } from "three";
import { GTAOPass } from "three/addons/postprocessing/GTAOPass.js";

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
    this.updatePdMaterial({ lumaPhi: 10, depthPhi: 0.5, normalPhi: 3, radius: 6, radiusExponent: 1, rings: 2 });
  }

  override render(renderer: WebGLRenderer, writeBuffer: WebGLRenderTarget, readBuffer: WebGLRenderTarget): void {
    for (const { uniforms } of [this.gtaoMaterial, this.pdMaterial]) uniforms.tDepth.value = readBuffer.depthTexture;
    super.render(renderer, writeBuffer, readBuffer, 0, false);
  }
}
