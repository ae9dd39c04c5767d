import type { Scene } from "three";
import { WebGPURenderer } from "three/webgpu";
import type { SceneSetup } from "../../../shared/scene/setup";
import { base64Of } from "../../lib/dataUrl";
import { backdropOf, withoutBackdrop } from "../frame/backdrop";
import {
  CANCELLED,
  GRAPHICS_LOST,
  type GuidanceMaps,
  NO_SCENE,
  type OrthoSide,
  type PathTraceOptions,
} from "../frame/types";
import type { BuiltScene } from "../kit/types";
import type { Tracing } from "../pathtrace/tracing";
import type { WebGPUTracer } from "../pathtrace/webgpuTracer";
import type { PictureSize } from "./BaseViewport";
import { BackdropPipeline } from "./backdropPipeline";
import { OffscreenWebGL } from "./OffscreenWebGL";
import { lightByPlace } from "./placedLight";
import { TracingViewport } from "./TracingViewport";
import { toneMappingOf } from "./toneMapping";
import type { Viewport } from "./Viewport";

/**
 * Draws on WebGPU: realtime frames plainly, path-traced pictures with a denoiser that has learnt how rooms look. What
 * only WebGL can do is done by another viewport, off the screen, on a copy of the scene.
 */
export class ViewportWebGPU extends TracingViewport {
  readonly engine = "webgpu";
  readonly ready: Promise<void>;
  /** Null until it is ready. */
  renderer: WebGPURenderer | null = null;
  protected readonly tracerName = "WebGPU path tracer";
  private pipeline: BackdropPipeline | null = null;
  private tracer: WebGPUTracer | null = null;
  private readonly offscreen = new OffscreenWebGL();
  private readonly rebuild: () => BuiltScene;
  /** The scene that the viewport off the screen shows a copy of. */
  private readonly copied = new WeakMap<Viewport, BuiltScene>();

  /** `rebuild` answers a new scene of what is shown. */
  constructor(canvas: HTMLCanvasElement, rebuild: () => BuiltScene) {
    super(canvas);
    this.rebuild = rebuild;
    this.ready = this.initialise();
  }

  private async initialise(): Promise<void> {
    const renderer = new WebGPURenderer({
      canvas: this.canvas,
      antialias: true,
      powerPreference: "high-performance",
      requiredLimits: await largestBuffers(),
      // The path tracer fits its work to the time that frames take.
      trackTimestamp: true,
    });
    await renderer.init();
    // Without an adapter it would go on with WebGL by itself.
    if (!("isWebGPUBackend" in renderer.backend)) throw new Error("no WebGPU backend");
    if (this.disposed) throw new Error(CANCELLED);
    renderer.shadowMap.enabled = true;
    lightByPlace(renderer);
    renderer.onDeviceLost = () => this.graphicsChanged(GRAPHICS_LOST);
    // Memory that ran out, for instance: what is drawn from then on can't be trusted.
    renderer.onError = (error: unknown) => {
      const { message } = error as Error;
      console.error(message);
      this.failStill(`Σφάλμα ${this.tracerName}: ${message}`);
    };
    this.renderer = renderer;
    this.pipeline = new BackdropPipeline(renderer);
    if (this.setup) this.tone(this.setup);
    this.resize();
    this.start();
  }

  async captureRealtime(width: number, height: number): Promise<string> {
    await this.ready;
    return this.drawnAt(width, height, () => this.drawFrame());
  }

  captureOrtho(side: OrthoSide, width: number, height: number, northAngleDeg = 0): Promise<string> {
    return this.withOffscreenWebGL((viewport) => viewport.captureOrtho(side, width, height, northAngleDeg));
  }

  /** Another scene from where the user looks; it is disposed. */
  async captureWithBuilt(built: BuiltScene, setup: SceneSetup, width: number, height: number): Promise<string> {
    return this.withOffscreenWebGL((viewport) => viewport.captureRealtime(width, height), { built, setup });
  }

  async captureMaps(width: number, height: number): Promise<GuidanceMaps> {
    const maps = await this.withOffscreenWebGL((viewport) => viewport.captureMaps(width, height));
    return { ...maps, base: base64Of(await this.captureRealtime(width, height)) };
  }

  override dispose(): void {
    super.dispose();
    this.offscreen.close();
    this.tracer?.dispose();
    this.pipeline?.dispose();
    this.renderer?.dispose();
  }

  protected drawScene(scene: Scene): void {
    this.show(scene, () => withoutBackdrop(scene, () => this.renderer?.render(scene, this.camera)));
  }

  /** Before a plain colour the picture is toned alone. */
  private readonly show = (scene: Scene, draw: () => void): void => {
    const backdrop = backdropOf(scene);
    if (backdrop) this.pipeline?.render(backdrop, draw);
    else draw();
  };

  protected showScene(built: BuiltScene): void {
    this.tracer?.forgetScene();
    this.light(built);
  }

  protected tone({ toneMapping, exposure }: SceneSetup): void {
    if (!this.renderer) return;
    this.renderer.toneMapping = toneMappingOf(toneMapping);
    this.renderer.toneMappingExposure = exposure;
  }

  protected resizeBuffers({ width, height, pixelRatio }: PictureSize): void {
    this.renderer?.setDrawingBufferSize(width, height, pixelRatio);
  }

  protected async beginTracing(built: BuiltScene, options: PathTraceOptions, preview: boolean): Promise<Tracing> {
    await this.ready;
    const { WebGPUTracer } = await import("../pathtrace/webgpuTracer");
    const { renderer } = this;
    if (!renderer || this.disposed) throw new Error(CANCELLED);
    try {
      this.tracer ??= new WebGPUTracer(renderer, this.show);
      return await this.tracer.start(built, this.camera, options, preview);
    } catch (error) {
      throw new Error(`Αποτυχία προετοιμασίας WebGPU path tracer: ${(error as Error).message}`);
    }
  }

  /** The canvas of a traced frame can't be drawn into another one. */
  protected frameImage(isTraced: boolean): HTMLCanvasElement | string {
    return isTraced ? this.snapshot() : this.canvas;
  }

  /** On a copy of the scene, or on another scene if it is given, seen from where the user looks. */
  private withOffscreenWebGL<Result>(
    work: (viewport: Viewport) => Promise<Result>,
    other?: { built: BuiltScene; setup: SceneSetup },
  ): Promise<Result> {
    return this.offscreen.use(async (viewport) => {
      this.check();
      if (other) {
        this.copied.delete(viewport);
        viewport.setBuilt(other.built, other.setup);
      } else this.showCopy(viewport);
      viewport.setCameraPreset(this.getCameraPose());
      return work(viewport);
    });
  }

  private showCopy(viewport: Viewport): void {
    const { built, setup, copied } = this;
    if (!built || !setup) throw new Error(NO_SCENE);
    if (copied.get(viewport) !== built) {
      viewport.setBuilt(this.rebuild(), setup);
      copied.set(viewport, built);
      return;
    }
    viewport.applyToneMapping(setup);
    viewport.setQuality(setup.realtime?.quality ?? viewport.quality);
  }
}

/** Large models don't fit into the buffers that every card must offer. */
async function largestBuffers(): Promise<Record<string, number>> {
  const adapter = await navigator.gpu.requestAdapter();
  if (!adapter) throw new Error("no WebGPU adapter");
  const { maxBufferSize, maxStorageBufferBindingSize } = adapter.limits;
  return { maxBufferSize, maxStorageBufferBindingSize };
}
