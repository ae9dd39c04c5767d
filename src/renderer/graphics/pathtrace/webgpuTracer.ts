import { type Object3D, PerspectiveCamera, Scene } from "three";
import type { WebGPURenderer } from "three/webgpu";
import { type OIDNDenoiser, WebGPUPathTracer } from "three-gpu-pathtracer/webgpu";
import { GenerateMeshBVHWorker } from "three-mesh-bvh/worker";
import { backdropOf } from "../frame/backdrop";
import { CANCELLED, type PathTraceOptions } from "../frame/types";
import type { BuiltScene } from "../kit/types";
import { Turns } from "../turns";
import { makeDenoiser } from "./denoiser";
import { dressedForTracing } from "./dressForTracing";
import { IDLE_MS, type Tracing } from "./tracing";

/** A tracer that hasn't moved for so long won't any more. The denoiser tells nothing while it works at its first tile. */
const PATIENCE_MS = 10_000;
const DENOISER_PATIENCE_MS = 120_000;

/** Traces on WebGPU. It keeps what it has made of a scene: the next picture of it only needs the camera. */
export class WebGPUTracer {
  private readonly renderer: WebGPURenderer;
  private readonly show: (scene: Scene, draw: () => void) => void;
  private readonly tracer: WebGPUPathTracer;
  private shown: Shown | null = null;
  private denoiser: OIDNDenoiser | null = null;
  private isDenoising = false;
  private readonly turns = new Turns();
  private isDisposed = false;
  private idle = 0;

  /** `show` brings what is drawn of a scene onto the canvas. */
  constructor(renderer: WebGPURenderer, show: (scene: Scene, draw: () => void) => void) {
    this.renderer = renderer;
    this.show = show;
    this.tracer = new WebGPUPathTracer(renderer);
    this.tracer.filterGlossyFactor = 0.5;
    this.tracer.renderDelay = 0;
    this.tracer.fadeDuration = 0;
    this.tracer.asyncCompile = true;
    this.tracer.setBVHWorker(GenerateMeshBVHWorker);
  }

  async start(
    built: BuiltScene,
    camera: PerspectiveCamera,
    options: PathTraceOptions,
    preview: boolean,
  ): Promise<Tracing> {
    clearTimeout(this.idle);
    const wantsDenoiser = options.denoise !== false;
    await this.turns.take(async () => {
      if (wantsDenoiser) this.denoiser ??= await makeDenoiser(deviceOf(this.renderer)).catch(logged);
      await this.handOver(built, camera);
    });
    if (this.isDisposed) throw new Error(CANCELLED);
    const { tracer, denoiser } = this;
    tracer.maxBounces = options.bounces;
    // It follows what the card keeps up with. More than a small picture needs would only hold the card up.
    tracer.frameBudget = Math.min(tracer.frameBudget, 16 * options.width * options.height);
    tracer.maxSamples = options.samples;
    tracer.dynamicLowRes = preview;
    const isDenoising = wantsDenoiser && denoiser !== null;
    if (isDenoising !== this.isDenoising) tracer.setDenoiser(isDenoising ? denoiser : null);
    this.isDenoising = isDenoising;
    return this.picture(built, camera);
  }

  /** Keeps only its shaders and the denoiser, which take longest to make. */
  forgetScene(): void {
    clearTimeout(this.idle);
    void this.turns.take(() => {
      if (this.shown && !this.isDisposed) this.tracer.setScene(new Scene(), new PerspectiveCamera());
      this.shown = null;
    });
  }

  dispose(): void {
    this.isDisposed = true;
    clearTimeout(this.idle);
    this.tracer.dispose();
    if (!this.isDenoising) this.denoiser?.dispose();
  }

  private async handOver(built: BuiltScene, camera: PerspectiveCamera): Promise<void> {
    if (this.shown?.built === built) return;
    // While its trees grow the view has its own scene back, so the tracer gets one that stays.
    const stage = new Scene();
    dressedForTracing(built, 0, camera.position, () => {
      const { environment, environmentIntensity, environmentRotation } = built.scene;
      const { background, backgroundIntensity, backgroundRotation } = built.scene;
      Object.assign(stage, { environment, environmentIntensity, backgroundIntensity });
      if (!backdropOf(built.scene)) stage.background = background;
      stage.environmentRotation.copy(environmentRotation);
      stage.backgroundRotation.copy(backgroundRotation);
      stage.children = partsOf(built);
    });
    await this.tracer.setSceneAsync(stage, camera);
    this.shown = { built, stage, isIndoors: null };
    this.light(camera);
  }

  /** For where the eye is now. */
  private light({ position }: PerspectiveCamera): void {
    const { tracer, shown } = this;
    if (!shown) return;
    const { built, stage } = shown;
    const isIndoors = built.isIndoors(position);
    if (isIndoors === shown.isIndoors) return;
    shown.isIndoors = isIndoors;
    dressedForTracing(built, 0, position, () => {
      stage.children = partsOf(built);
      tracer.updateMaterials();
      tracer.updateLights();
    });
  }

  private picture(built: BuiltScene, camera: PerspectiveCamera): Tracing {
    const { tracer, denoiser, show } = this;
    const device = deviceOf(this.renderer);
    let samples = 0;
    let isAbandoned = false;
    let moved = { frames: 0, at: performance.now() };
    const move = () => {
      moved = { frames: 0, at: performance.now() };
    };
    const onProgress = (event: { stage: string; samples?: { avg: number } }) => {
      const now = event.stage === "rendering" ? (event.samples?.avg ?? 0) : samples;
      if (now !== samples || event.stage !== "rendering") move();
      samples = now;
    };
    // It would be waited for for ever; the picture is there without it.
    const onError = ({ error }: { error: Error }) => {
      console.error(error);
      isAbandoned = true;
    };
    tracer.addEventListener("progress", onProgress);
    denoiser?.addEventListener("error", onError);
    return {
      step() {
        show(built.scene, () => tracer.renderSample());
        if (tracer.compiling) move();
        moved.frames++;
        const patience = denoiser?.running ? DENOISER_PATIENCE_MS : PATIENCE_MS;
        if (moved.frames < 1.5 * tracer.maxSamples + 60 || performance.now() - moved.at < patience) return;
        if (samples < 1) throw new Error("η κάρτα γραφικών δεν προχωρά");
        isAbandoned = true;
      },
      // It gives the card only what that keeps up with.
      isBusy: false,
      caughtUp: () => device.queue.onSubmittedWorkDone(),
      get samples() {
        return samples;
      },
      get target() {
        return tracer.maxSamples;
      },
      get isFinished() {
        return tracer.complete || isAbandoned;
      },
      finish() {
        if (denoiser?.running) isAbandoned = true;
        else tracer.maxSamples = Math.max(1, Math.floor(samples));
      },
      restart: () => {
        this.light(camera);
        samples = 0;
        isAbandoned = false;
        move();
        tracer.updateCamera();
      },
      // The denoiser has done it.
      smooth() {},
      end: () => {
        tracer.removeEventListener("progress", onProgress);
        denoiser?.removeEventListener("error", onError);
        this.idle = window.setTimeout(() => this.forgetScene(), IDLE_MS);
      },
    };
  }
}

interface Shown {
  built: BuiltScene;
  /** What the tracer has of it. */
  stage: Scene;
  /** Where the eye was when it was lit. */
  isIndoors: boolean | null;
}

const partsOf = ({ scene, root }: BuiltScene): Object3D[] =>
  scene.children.flatMap((part) => (part === root ? part.children : part));

const deviceOf = ({ backend }: WebGPURenderer) => (backend as unknown as { device: GPUDevice }).device;

function logged(error: unknown): null {
  console.error(error);
  return null;
}
