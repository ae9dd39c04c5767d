import {
  Box3,
  Color,
  DepthTexture,
  HalfFloatType,
  type PerspectiveCamera,
  type Scene,
  type ShaderMaterial,
  type Texture,
  Vector2,
  type WebGLRenderer,
  WebGLRenderTarget,
} from "three";
import { EffectComposer } from "three/addons/postprocessing/EffectComposer.js";
import { OutputPass } from "three/addons/postprocessing/OutputPass.js";
import { RenderPass } from "three/addons/postprocessing/RenderPass.js";
import { SMAAPass } from "three/addons/postprocessing/SMAAPass.js";
import { UnrealBloomPass } from "three/addons/postprocessing/UnrealBloomPass.js";
import { backdropOf, withoutBackdrop } from "../frame/backdrop";
import type { BuiltScene } from "../kit/types";
import { AmbientOcclusionPass } from "./AmbientOcclusionPass";

export type Quality = "fast" | "quality" | "ultra";

const OCCLUSION = {
  quality: { blendIntensity: 0.85, samples: 12, denoiseSamples: 8 },
  ultra: { blendIntensity: 1, samples: 24, denoiseSamples: 16 },
} as const;

const NOTHING = new Color("black");

/**
 * What happens to a realtime frame before it is shown. The passes stay while scenes come and go: their shaders and
 * tables are made once.
 */
export class PostPipeline {
  /** Before its tables have arrived, the smoothing leaves edges jagged. */
  readonly ready: Promise<void>;
  private readonly renderer: WebGLRenderer;
  private readonly composer: EffectComposer;
  private readonly beauty: RenderPass;
  private readonly occlusion: AmbientOcclusionPass;
  private readonly smoothing = new SmoothingPass();
  private readonly output = new BackdropOutputPass();
  private bloom: UnrealBloomPass | null = null;
  private readonly size = new Vector2();
  private readonly wanted = new Vector2();

  constructor(renderer: WebGLRenderer, scene: Scene, camera: PerspectiveCamera) {
    this.renderer = renderer;
    const target = new WebGLRenderTarget(1, 1, { type: HalfFloatType, depthTexture: new DepthTexture(1, 1) });
    this.composer = new EffectComposer(renderer, target);
    this.composer.setPixelRatio(1);
    this.beauty = new RenderPass(scene, camera);
    this.occlusion = new AmbientOcclusionPass(scene, camera);
    // The smoothing works on linear colours, so it comes before they are toned for the screen.
    for (const pass of [this.beauty, this.occlusion, this.smoothing, this.output]) this.composer.addPass(pass);
    this.ready = tablesOf(this.smoothing);
  }

  show({ scene, root }: BuiltScene, quality: Exclude<Quality, "fast">, atNight: boolean): void {
    const { blendIntensity, samples, denoiseSamples } = OCCLUSION[quality];
    this.beauty.scene = scene;
    this.occlusion.scene = scene;
    this.occlusion.blendIntensity = blendIntensity;
    this.occlusion.updateGtaoMaterial({ samples });
    this.occlusion.updatePdMaterial({ samples: denoiseSamples });
    const box = new Box3().setFromObject(root);
    if (!box.isEmpty()) this.occlusion.setSceneClipBox(box);
    this.setBloom(quality === "ultra" && atNight);
  }

  render(): void {
    this.followSize();
    const { scene } = this.beauty;
    const backdrop = backdropOf(scene);
    this.beauty.clearColor = backdrop && NOTHING;
    this.beauty.clearAlpha = backdrop && 0;
    this.output.backdrop = backdrop;
    withoutBackdrop(scene, () => this.composer.render());
  }

  dispose(): void {
    for (const pass of this.composer.passes) pass.dispose();
    this.composer.dispose();
  }

  /** Not before there is something to draw: a path-traced picture of another size needs none of the passes. */
  private followSize(): void {
    const { x, y } = this.renderer.getDrawingBufferSize(this.wanted);
    if (this.size.equals(this.wanted)) return;
    this.size.set(x, y);
    this.composer.setSize(x, y);
  }

  private setBloom(on: boolean): void {
    if (on === (this.bloom !== null)) return;
    if (this.bloom) {
      this.composer.removePass(this.bloom);
      this.bloom.dispose();
      this.bloom = null;
      return;
    }
    this.bloom = new UnrealBloomPass(new Vector2(1, 1), 0.35, 0.35, 0.85);
    this.composer.insertPass(this.bloom, this.composer.passes.indexOf(this.smoothing));
  }
}

/** Looks for edges in colours as the eye sees them: in linear ones the shade has none, and its edges stay jagged. */
class SmoothingPass extends SMAAPass {
  constructor() {
    super();
    const { _materialEdges: edges } = this as unknown as Record<string, ShaderMaterial>;
    edges.fragmentShader = edges.fragmentShader.replace(/texture2D\( colorTex, .+? \)\.rgb/g, "sqrt( min( $&, 1.0 ) )");
  }
}

/** Lays the finished picture over a plain colour. */
class BackdropOutputPass extends OutputPass {
  backdrop: Color | null = null;
  private readonly clearColor = new Color();

  constructor() {
    super();
    this.material.transparent = true;
    // Half a bright colour, toned, is more than half as bright: soft edges would shine.
    const read = "texture2D( tDiffuse, vUv );";
    const whole = `${read} gl_FragColor.rgb /= max( gl_FragColor.a, 0.001 );`;
    this.material.fragmentShader = this.material.fragmentShader.replace(read, whole);
  }

  override render(renderer: WebGLRenderer, writeBuffer: WebGLRenderTarget, readBuffer: WebGLRenderTarget): void {
    const before = renderer.getClearColor(this.clearColor);
    const alpha = renderer.getClearAlpha();
    if (this.backdrop) renderer.setClearColor(this.backdrop, 1);
    super.render(renderer, writeBuffer, readBuffer, 0, false);
    renderer.setClearColor(before, alpha);
  }
}

async function tablesOf(smoothing: SMAAPass): Promise<void> {
  const { _areaTexture, _searchTexture } = smoothing as unknown as Record<string, Texture<HTMLImageElement>>;
  for (const table of [_areaTexture, _searchTexture]) {
    await table.image.decode();
    table.needsUpdate = true;
  }
}
