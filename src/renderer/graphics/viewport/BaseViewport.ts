import { PerspectiveCamera, Vector3 } from "three";
import { OrbitControls } from "three/addons/controls/OrbitControls.js";
import type { Point3 } from "../../../shared/bim/model";
import type { View } from "../../../shared/scene/frameProjection";
import type { SceneSetup } from "../../../shared/scene/setup";
import { nextSlices, type Tracing } from "../pathtrace/tracing";
import { fromV3, toV3 } from "../scene/frames";
import type { BuiltScene } from "../scene/types";
import { FirstPerson, walk } from "./firstPerson";
import { HeldKeys } from "./heldKeys";
import { disposeScene } from "./mergedScene";
import { firstHit, projectToPicture } from "./picking";
import {
  CANCELLED,
  NO_SCENE,
  type PathTraceOptions,
  type PickResult,
  type ProjectedPoint,
  type SequenceOptions,
} from "./types";

/** What both graphics engines share: a scene, a camera that people move round it, and the loop that draws it. */
export abstract class BaseViewport {
  readonly canvas: HTMLCanvasElement;
  readonly camera = new PerspectiveCamera(50, 1, 0.05, 3000);
  readonly orbit: OrbitControls;
  /** While the user walks through the scene. */
  fps: FirstPerson | null = null;
  /** Disposed with the viewport, or when another one takes its place. */
  built: BuiltScene | null = null;
  setup: SceneSetup | null = null;
  /** A sequence draws its own frames. */
  mode: "realtime" | "pathtrace" | "sequence" = "realtime";
  /** Leaves the processor to whoever encodes a video. */
  paused = false;
  disposed = false;

  /** The user moved the camera. */
  onCameraChange?: () => void;
  onFirstPersonChange?: (isWalking: boolean) => void;
  /** The graphics card has gone, with a sentence for the user, or is back. */
  onGraphicsChange?: (failure: string | null) => void;

  /** How messages name the path tracer. */
  protected abstract readonly tracerName: string;

  private readonly keys = new HeldKeys();
  private raf = 0;
  private lastT = 0;
  /** Nothing is drawn again while nothing has changed. */
  private isStale = true;
  private size: PictureSize = { width: 1, height: 1, pixelRatio: 1 };
  private still: Still | null = null;
  private failure: string | null = null;
  // What came during a sequence, which keeps its scene, its light and its size to the end.
  private nextScene: { built: BuiltScene | null; setup: SceneSetup } | null = null;
  private nextView: View | null = null;

  constructor(canvas: HTMLCanvasElement) {
    this.canvas = canvas;
    this.camera.position.set(10, 5, 10);
    this.orbit = new OrbitControls(this.camera, canvas);
    this.orbit.enableDamping = true;
    this.orbit.dampingFactor = 0.08;
    this.orbit.addEventListener("change", () => {
      this.still?.tracing?.restart();
      this.onCameraChange?.();
    });
  }

  /** A PNG of the current view, as a data URL. */
  abstract captureRealtime(width: number, height: number): Promise<string>;
  protected abstract resizeBuffers(size: PictureSize): void;
  protected abstract drawFrame(): void;
  /** A new scene is in place. */
  protected abstract showScene(built: BuiltScene, setup: SceneSetup): void;
  protected abstract tone(setup: SceneSetup): void;
  protected abstract beginTracing(built: BuiltScene, options: PathTraceOptions, preview: boolean): Promise<Tracing>;
  /** A frame of a sequence as its receiver gets it. */
  protected abstract frameImage(isTraced: boolean): HTMLCanvasElement | string;

  // ── The scene and the camera ──

  setBuilt(built: BuiltScene, setup: SceneSetup): void {
    if (this.mode === "sequence") {
      if (this.nextScene?.built) disposeScene(this.nextScene.built);
      this.nextScene = { built, setup };
      return;
    }
    this.stopPathTrace();
    if (this.built) disposeScene(this.built);
    this.built = built;
    this.setup = setup;
    // Nothing moves in it, so no frame needs to look for what did.
    built.scene.updateMatrixWorld();
    built.scene.matrixWorldAutoUpdate = false;
    this.tone(setup);
    this.fitCanvas();
    this.showScene(built, setup);
    this.redraw();
  }

  applyToneMapping(setup: SceneSetup): void {
    if (this.mode === "sequence") {
      this.nextScene = { built: this.nextScene?.built ?? null, setup };
      return;
    }
    this.tone(setup);
    this.redraw();
  }

  setCameraPreset(view: View): void {
    if (this.mode === "sequence") this.nextView = view;
    else this.lookFrom(view);
  }

  getCameraPose(): View {
    return { position: fromV3(this.camera.position), target: fromV3(this.orbit.target), fov: this.camera.fov };
  }

  fitAll(): void {
    if (!this.built) return;
    const { center, radius } = this.built;
    const eye = center.clone().add(new Vector3(-1.2, 0.7, 1.2).multiplyScalar(radius));
    this.setCameraPreset({ position: fromV3(eye), target: fromV3(center), fov: this.camera.fov });
  }

  /** Follows the canvas; pictures that are being made keep their own size. */
  resize(): void {
    if (this.mode !== "realtime") return;
    this.fitCanvas();
    // The browser tells a new size right before it paints, and the canvas is empty now.
    this.drawFrame();
  }

  private fitCanvas(): void {
    const { clientWidth, clientHeight } = this.canvas;
    const pixelRatio = Math.min(2, window.devicePixelRatio || 1);
    this.setSize({ width: clientWidth || 1, height: clientHeight || 1, pixelRatio });
  }

  /** Of the picture, whatever size the canvas has on the screen. */
  private setSize(size: PictureSize): void {
    this.size = size;
    this.setAspect(size.width / size.height);
    this.resizeBuffers(size);
  }

  protected setAspect(aspect: number): void {
    this.camera.aspect = aspect;
    this.camera.updateProjectionMatrix();
  }

  /** What `draw` draws in this size, as a PNG; the view keeps its own. */
  protected drawnAt(width: number, height: number, draw: (built: BuiltScene) => void): string {
    this.check();
    if (!this.built) throw new Error(NO_SCENE);
    const { size } = this;
    try {
      this.setSize({ width, height, pixelRatio: 1 });
      draw(this.built);
      return this.snapshot();
    } finally {
      this.setSize(size);
      this.redraw();
    }
  }

  // ── Walking ──

  enterFirstPerson(): void {
    if (this.fps || this.mode !== "realtime") return;
    this.orbit.enabled = false;
    this.fps = new FirstPerson(this.camera, this.canvas, () => this.exitFirstPerson());
    this.onFirstPersonChange?.(true);
  }

  exitFirstPerson(): void {
    if (!this.fps) return;
    const { fps } = this;
    this.fps = null;
    fps.dispose();
    this.orbit.enabled = true;
    this.orbit.target.copy(this.camera.position).addScaledVector(this.camera.getWorldDirection(new Vector3()), 3);
    this.onFirstPersonChange?.(false);
  }

  stepFirstPerson(seconds: number): void {
    if (this.keys.codes.size === 0) return;
    this.camera.position.add(walk(this.camera.getWorldDirection(new Vector3()), this.keys.codes, seconds));
  }

  // ── Questions about the picture ──

  /** The element at a point of the canvas, in CSS pixels from its top left corner. */
  pick(x: number, y: number): PickResult | null {
    if (!this.built) return null;
    const { width, height } = this.canvas.getBoundingClientRect();
    return firstHit(this.built, this.camera, (2 * x) / width - 1, 1 - (2 * y) / height);
  }

  projectPoints(points: readonly Readonly<Point3>[]): ProjectedPoint[] {
    return points.map((point) => projectToPicture(this.built, this.camera, point));
  }

  /** The canvas as it is. */
  snapshot(): string {
    return this.canvas.toDataURL("image/png");
  }

  // ── Path tracing ──

  /** Answers a PNG as a data URL. */
  startPathTrace(options: PathTraceOptions): Promise<string> {
    this.stopPathTrace();
    const { built } = this;
    if (!built || this.mode === "sequence") return Promise.reject(new Error(NO_SCENE));
    return new Promise((resolve, reject) => {
      const still: Still = { options, tracing: null, slices: 1, resolve, reject };
      this.still = still;
      this.beginTracing(built, options, true).then(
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

  private enterPathTrace(still: Still, tracing: Tracing): void {
    const { width, height } = still.options;
    this.exitFirstPerson();
    this.mode = "pathtrace";
    this.setSize({ width, height, pixelRatio: 1 });
    // Stays on the canvas until the first sample is there.
    this.drawFrame();
    tracing.restart();
    still.tracing = tracing;
  }

  private traceStill(still: Still, tracing: Tracing, frameMs: number): void {
    const { options } = still;
    // Until then it compiles, and short frames tell nothing.
    still.slices = tracing.samples < 1 ? 1 : nextSlices(still.slices, frameMs);
    try {
      tracing.step(still.slices);
      options.onProgress?.(tracing.samples, tracing.target);
      if (!tracing.isFinished) return;
      if (options.denoise !== false) smooth(tracing);
      this.endStill(still, this.snapshot());
    } catch (error) {
      this.endStill(still, new Error(`Σφάλμα ${this.tracerName}: ${(error as Error).message}`));
    }
  }

  /** Whatever the end, the view is the user's again. */
  private endStill(still: Still, outcome: string | Error): void {
    if (this.still !== still) return;
    this.still = null;
    still.tracing?.end();
    if (this.mode === "pathtrace") {
      this.mode = "realtime";
      if (!this.disposed) this.resize();
    }
    if (outcome instanceof Error) still.reject(outcome);
    else still.resolve(outcome);
  }

  // ── Sequences ──

  /** Draws one frame for each view and hands it out; afterwards the view is as the user left it. */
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

  private async drawSequence(built: BuiltScene, views: readonly View[], options: SequenceOptions): Promise<void> {
    const { width, height, mode, samples = 24, bounces = 4, sunAngularDeg = 0.53 } = options;
    const isTraced = mode === "pathtrace";
    const picture = { width, height, samples: Math.max(1, samples), bounces, sunAngularDeg, tiles: 2 };
    const tracing = isTraced ? await this.beginTracing(built, picture, false) : null;
    try {
      this.setSize({ width, height, pixelRatio: 1 });
      for (const [index, view] of views.entries()) {
        this.check();
        if (options.shouldStop?.()) return;
        this.lookFrom(view);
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
      this.check();
      if (isLast || !options.shouldStop?.()) continue;
      // What is there of this frame is still handed out.
      isLast = true;
      tracing.finish();
    }
    if (options.denoise !== false) smooth(tracing);
  }

  protected check(): void {
    if (this.disposed) throw new Error(CANCELLED);
    if (this.failure) throw new Error(this.failure);
  }

  private catchUp(before: View): void {
    const { nextScene, nextView } = this;
    this.nextScene = null;
    this.nextView = null;
    this.lookFrom(nextView ?? before);
    if (nextScene?.built) this.setBuilt(nextScene.built, nextScene.setup);
    else if (nextScene) this.applyToneMapping(nextScene.setup);
    this.resize();
  }

  // ── The loop and the end ──

  dispose(): void {
    this.disposed = true;
    cancelAnimationFrame(this.raf);
    this.keys.dispose();
    this.stopPathTrace();
    this.exitFirstPerson();
    this.orbit.dispose();
    for (const built of [this.nextScene?.built, this.built]) if (built) disposeScene(built);
    this.built = null;
  }

  protected start(): void {
    this.loop(0);
  }

  protected redraw(): void {
    this.isStale = true;
  }

  protected graphicsChanged(failure: string | null): void {
    if (this.disposed) return;
    this.failure = failure;
    if (this.still && failure) this.endStill(this.still, new Error(failure));
    this.redraw();
    this.onGraphicsChange?.(failure);
  }

  protected lookFrom({ position, target, fov }: View): void {
    // What is left of the user's last turn belongs to the old view.
    this.orbit.enableDamping = false;
    this.orbit.update();
    this.orbit.enableDamping = true;

    // Stored angles may be anything; outside these the picture is empty.
    this.camera.fov = Math.min(170, Math.max(1, fov));
    this.camera.updateProjectionMatrix();
    this.camera.position.copy(toV3(position));
    this.orbit.target.copy(toV3(target));
    this.orbit.update();
    this.still?.tracing?.restart();
    this.redraw();
  }

  private readonly loop = (time: number): void => {
    if (this.disposed) return;
    this.raf = requestAnimationFrame(this.loop);
    const frameMs = time - this.lastT;
    this.lastT = time;
    if (!this.built || this.mode === "sequence" || this.paused || this.failure) return;

    if (this.fps) this.stepFirstPerson(Math.min(0.1, frameMs / 1000));
    const hasMoved = this.fps !== null || this.orbit.update();
    const { still } = this;
    if (still?.tracing) {
      this.traceStill(still, still.tracing, frameMs);
      return;
    }
    if (!hasMoved && !this.isStale) return;
    this.isStale = false;
    this.drawFrame();
  };
}

export interface PictureSize {
  width: number;
  height: number;
  /** Pixels of the canvas for each of them. */
  pixelRatio: number;
}

interface Still {
  options: PathTraceOptions;
  /** Null until the tracer has its scene. */
  tracing: Tracing | null;
  /** Drawn in one display frame. */
  slices: number;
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
