import type { View } from "../../../shared/scene/frameProjection";
import type { SceneSetup } from "../../../shared/scene/setup";
import { disposeScene } from "../frame/mergedScene";
import { CANCELLED, NO_SCENE, type PathTraceOptions, type SequenceOptions } from "../frame/types";
import type { BuiltScene } from "../kit/types";
import { nextSlices, type Tracing } from "../pathtrace/tracing";
import { BaseViewport } from "./BaseViewport";

/** Makes pictures that take their time: path-traced stills, and the frames of a film. */
export abstract class TracingViewport extends BaseViewport {
  /** How messages name the path tracer. */
  protected abstract readonly tracerName: string;
  private still: Still | null = null;
  private hasTraced = false;
  // What comes during a sequence waits for its end: the film keeps its scene, its light and its way.
  private nextScene: { built: BuiltScene | null; setup: SceneSetup } | null = null;
  private nextView: View | null = null;

  protected abstract beginTracing(built: BuiltScene, options: PathTraceOptions, preview: boolean): Promise<Tracing>;
  /** A frame of a sequence as its receiver gets it. */
  protected abstract frameImage(isTraced: boolean): HTMLCanvasElement | string;

  override setBuilt(built: BuiltScene, setup: SceneSetup): void {
    if (this.mode !== "sequence") {
      super.setBuilt(built, setup);
      return;
    }
    if (this.nextScene?.built) disposeScene(this.nextScene.built);
    this.nextScene = { built, setup };
  }

  override applyToneMapping(setup: SceneSetup): void {
    if (this.mode === "sequence") this.nextScene = { built: this.nextScene?.built ?? null, setup };
    else super.applyToneMapping(setup);
  }

  override setCameraPreset(view: View): void {
    if (this.mode === "sequence") this.nextView = view;
    else super.setCameraPreset(view);
  }

  /** Answers a PNG as a data URL. */
  startPathTrace(options: PathTraceOptions): Promise<string> {
    this.stopPathTrace();
    const { built } = this;
    if (!built || this.mode === "sequence") return Promise.reject(new Error(NO_SCENE));
    return new Promise((resolve, reject) => {
      const still: Still = { options, tracing: null, slices: 1, stepMs: 0, resolve, reject };
      this.still = still;
      this.begin(built, options, true).then(
        (tracing) => {
          // Cancelled while the tracer got ready.
          if (this.still === still) this.enterPathTrace(still, tracing);
          else tracing.end();
        },
        (error: Error) => this.endStill(still, error),
      );
    });
  }

  stopPathTrace(): void {
    if (this.still) this.endStill(this.still, new Error(CANCELLED));
  }

  finishPathTrace(): void {
    this.still?.tracing?.finish();
  }

  /** Draws one frame for each view and hands it out; afterwards the viewport is as the user left it. */
  async renderSequence(views: readonly View[], options: SequenceOptions): Promise<void> {
    this.stopPathTrace();
    const { built } = this;
    if (!built || this.mode === "sequence") throw new Error(NO_SCENE);
    this.exitFirstPerson();
    const before = this.getCameraPose();
    this.mode = "sequence";
    try {
      await this.drawSequence(built, views, options);
    } finally {
      this.mode = "realtime";
      if (!this.disposed) this.catchUp(before);
    }
  }

  override dispose(): void {
    super.dispose();
    if (this.nextScene?.built) disposeScene(this.nextScene.built);
  }

  protected override cameraMoved(): void {
    this.still?.tracing?.restart();
  }

  protected override graphicsChanged(failure: string | null): void {
    if (failure) this.failStill(failure);
    super.graphicsChanged(failure);
  }

  protected failStill(reason: string): void {
    if (this.still) this.endStill(this.still, new Error(reason));
  }

  protected override trace(frameMs: number): void {
    const { still } = this;
    if (!still?.tracing) return;
    const { options, tracing } = still;
    still.stepMs += frameMs;
    if (tracing.isBusy) return;
    // Until the first slice the tracer compiles, and short frames tell nothing.
    still.slices = tracing.samples === 0 ? 1 : nextSlices(still.slices, still.stepMs);
    still.stepMs = 0;
    try {
      tracing.step(still.slices);
      options.onProgress?.(tracing.samples, tracing.target);
      if (!tracing.isFinished) return;
      if (options.denoise !== false) smooth(tracing);
      this.endStill(still, this.snapshot());
    } catch (error) {
      this.failStill(`Σφάλμα ${this.tracerName}: ${(error as Error).message}`);
    }
  }

  private async begin(built: BuiltScene, options: PathTraceOptions, preview: boolean): Promise<Tracing> {
    this.check();
    return this.beginTracing(built, options, preview);
  }

  private enterPathTrace(still: Still, tracing: Tracing): void {
    const { width, height } = still.options;
    this.exitFirstPerson();
    this.mode = "pathtrace";
    this.setSize({ width, height, pixelRatio: 1 });
    // Until the first tracer has made its shaders, for seconds, this is what the user sees.
    if (!this.hasTraced) this.drawFrame();
    this.hasTraced = true;
    tracing.restart();
    still.tracing = tracing;
  }

  /** Whatever the outcome, the viewport is the user's again. */
  private endStill(still: Still, outcome: string | Error): void {
    if (this.still !== still) return;
    this.still = null;
    still.tracing?.end();
    if (still.tracing) this.mode = "realtime";
    if (!this.disposed) this.resize();
    if (outcome instanceof Error) still.reject(outcome);
    else still.resolve(outcome);
  }

  private async drawSequence(built: BuiltScene, views: readonly View[], options: SequenceOptions): Promise<void> {
    const { width, height, mode, samples = 24, bounces = 4, sunAngularDeg = 0.53, denoise } = options;
    const isTraced = mode === "pathtrace";
    const frame = { width, height, samples: Math.max(1, samples), bounces, sunAngularDeg, denoise, tiles: 2 };
    const tracing = isTraced ? await this.begin(built, frame, false) : null;
    try {
      this.setSize({ width, height, pixelRatio: 1 });
      for (const [index, view] of views.entries()) {
        this.check();
        if (options.shouldStop?.()) return;
        super.setCameraPreset(view);
        if (tracing) await this.traceFrame(tracing, index, views.length, options);
        else this.drawFrame();
        await options.onFrame(this.frameImage(isTraced), index);
        options.onProgress?.(index + 1, views.length);
        if (index % 2 === 1) await nextTask();
      }
    } finally {
      tracing?.end();
    }
  }

  private async traceFrame(tracing: Tracing, index: number, total: number, options: SequenceOptions): Promise<void> {
    tracing.restart();
    let isLast = false;
    for (let pass = 1; !tracing.isFinished; pass++) {
      tracing.step();
      if (pass % 3 !== 0) continue;
      options.onProgress?.(index, total, tracing.samples);
      await nextTask();
      await tracing.caughtUp();
      this.check();
      if (isLast || !options.shouldStop?.()) continue;
      // What is there of this frame is still handed out.
      isLast = true;
      tracing.finish();
    }
    if (options.denoise !== false) smooth(tracing);
  }

  private catchUp(before: View): void {
    const { nextScene, nextView } = this;
    this.nextScene = null;
    this.nextView = null;
    this.setCameraPreset(nextView ?? before);
    if (nextScene?.built) this.setBuilt(nextScene.built, nextScene.setup);
    else if (nextScene) this.applyToneMapping(nextScene.setup);
    this.resize();
  }
}

interface Still {
  options: PathTraceOptions;
  /** Null until the tracer has its scene. */
  tracing: Tracing | null;
  /** Drawn in the last step. */
  slices: number;
  /** Since then. */
  stepMs: number;
  resolve(image: string): void;
  reject(error: Error): void;
}

/** A noisy picture is better than none. */
function smooth(tracing: Tracing): void {
  try {
    tracing.smooth();
  } catch (error) {
    console.error(error);
  }
}

const nextTask = () => new Promise<void>((resolve) => setTimeout(resolve));
