import { type Camera, Color, PCFShadowMap, type Scene, WebGLRenderer } from "three";
import type { SceneSetup } from "../../../shared/scene/setup";
import { base64Of } from "../../lib/dataUrl";
import { disposeScene, withMergedParts } from "../frame/mergedScene";
import { drawSceneMaps } from "../frame/sceneMaps";
import {
  CANCELLED,
  GRAPHICS_LOST,
  type GuidanceMaps,
  NO_GRAPHICS,
  NO_SCENE,
  type OrthoSide,
  type PathTraceOptions,
} from "../frame/types";
import type { BuiltScene } from "../kit/types";
import type { Tracing } from "../pathtrace/tracing";
import type { WebGLTracer } from "../pathtrace/webglTracer";
import type { PictureSize } from "./BaseViewport";
import { depthGrey, lineArt } from "./guidanceMaps";
import { orthoCamera, paperBelowGround } from "./orthoCamera";
import { greyPng } from "./png";
import { PostPipeline, type Quality } from "./postPipeline";
import { TracingViewport } from "./TracingViewport";
import { toneMappingOf } from "./toneMapping";

/** Draws on WebGL. It wants a canvas of its own: the graphics context goes with the viewport. */
export class Viewport extends TracingViewport {
  readonly engine = "webgl";
  readonly renderer: WebGLRenderer;
  quality: Quality = "quality";
  protected readonly tracerName = "path tracer";
  /** None draws the scene plainly. */
  private pipeline: PostPipeline | null = null;
  private tracer: WebGLTracer | null = null;
  private readonly listening = new AbortController();

  constructor(canvas: HTMLCanvasElement) {
    super(canvas);
    try {
      // The canvas is read back after it was drawn.
      const kept = { preserveDrawingBuffer: true };
      this.renderer = new WebGLRenderer({ canvas, antialias: true, powerPreference: "high-performance", ...kept });
    } catch {
      super.dispose();
      throw new Error(NO_GRAPHICS);
    }
    this.renderer.shadowMap.enabled = true;
    this.renderer.shadowMap.type = PCFShadowMap;
    const { signal } = this.listening;
    canvas.addEventListener("webglcontextlost", () => this.graphicsChanged(GRAPHICS_LOST), { signal });
    canvas.addEventListener("webglcontextrestored", () => this.recover(), { signal });
    this.start();
  }

  setQuality(quality: Quality): void {
    if (quality === this.quality) return;
    this.quality = quality;
    if (this.built && this.setup && this.mode !== "sequence") this.equip(this.built, this.setup);
  }

  /** Draws the viewport's own view with all effects, anything else plainly. */
  renderFrame(scene: Scene, camera: Camera): void {
    if (this.pipeline && camera === this.camera && scene === this.built?.scene) this.pipeline.render();
    else this.renderer.render(scene, camera);
  }

  async captureRealtime(width: number, height: number): Promise<string> {
    await this.pipeline?.ready;
    return this.drawnAt(width, height, () => this.drawFrame());
  }

  /** One side of the building, or its plan, without perspective. */
  async captureOrtho(side: OrthoSide, width: number, height: number, northAngleDeg = 0): Promise<string> {
    return this.drawnAt(width, height, (built) => {
      const { scene } = built;
      const { background } = scene;
      const camera = orthoCamera(side, built, width / height, northAngleDeg);
      const paper = paperBelowGround(built, camera);
      scene.background = new Color("white");
      scene.add(camera.add(paper));
      // The scene stands still, and moves nothing that comes into it.
      camera.updateMatrixWorld();
      try {
        withMergedParts(built, () => this.renderFrame(scene, camera));
      } finally {
        scene.background = background;
        scene.remove(camera);
        paper.geometry.dispose();
        paper.material.dispose();
      }
    });
  }

  /** Another scene from where the user looks; it is disposed. */
  async captureWithBuilt(built: BuiltScene, setup: SceneSetup, width: number, height: number): Promise<string> {
    try {
      await this.pipeline?.ready;
      this.check();
      const { built: ownBuilt, setup: ownSetup } = this;
      try {
        this.present(built, setup);
        return this.drawnAt(width, height, () => this.drawFrame());
      } finally {
        if (ownBuilt && ownSetup) this.present(ownBuilt, ownSetup);
      }
    } finally {
      disposeScene(built);
    }
  }

  async captureMaps(width: number, height: number): Promise<GuidanceMaps> {
    const base = base64Of(await this.captureRealtime(width, height));
    const { built, camera } = this;
    if (!built) throw new Error(NO_SCENE);
    const { aspect } = camera;
    this.setAspect(width / height);
    try {
      const draw = () => drawSceneMaps(this.renderer, built, camera, width, height);
      const { depths, normals } = withMergedParts(built, draw);
      const grey = depthGrey(depths);
      const lines = lineArt(grey, normals, width, height);
      return { base, depth: greyPng(grey, width, height), line: greyPng(lines, width, height) };
    } finally {
      this.setAspect(aspect);
    }
  }

  override dispose(): void {
    super.dispose();
    // A context that was lost and came back is never quite let go by the engine, nor is its canvas.
    this.listening.abort();
    this.tracer?.dispose();
    this.pipeline?.dispose();
    this.renderer.dispose();
    // Browsers keep few contexts: left to itself this one would push out another view's.
    this.renderer.forceContextLoss();
  }

  protected drawScene(scene: Scene): void {
    this.renderFrame(scene, this.camera);
  }

  protected showScene(built: BuiltScene, setup: SceneSetup): void {
    this.quality = setup.realtime?.quality ?? this.quality;
    this.tracer?.forgetScene();
    this.equip(built, setup);
  }

  protected tone({ toneMapping, exposure }: SceneSetup): void {
    this.renderer.toneMapping = toneMappingOf(toneMapping);
    this.renderer.toneMappingExposure = exposure;
  }

  protected resizeBuffers({ width, height, pixelRatio }: PictureSize): void {
    this.renderer.setDrawingBufferSize(width, height, pixelRatio);
  }

  protected async beginTracing(built: BuiltScene, options: PathTraceOptions, preview: boolean): Promise<Tracing> {
    const { WebGLTracer } = await import("../pathtrace/webglTracer").catch((error) => {
      console.error(error);
      throw new Error("Ο path tracer δεν φορτώθηκε (three-gpu-pathtracer).");
    });
    if (this.disposed) throw new Error(CANCELLED);
    try {
      this.tracer ??= new WebGLTracer(this.renderer);
      return await this.tracer.start(built, { camera: this.camera, target: this.orbit.target }, options, preview);
    } catch (error) {
      throw new Error(`Αποτυχία προετοιμασίας path tracer: ${(error as Error).message}`);
    }
  }

  protected frameImage(): HTMLCanvasElement {
    return this.canvas;
  }

  private present(built: BuiltScene, setup: SceneSetup): void {
    this.built = built;
    this.setup = setup;
    this.tone(setup);
    this.equip(built, setup);
  }

  /** Effects and shadows of the current quality for this scene. */
  private equip(built: BuiltScene, { night }: SceneSetup): void {
    const { quality, renderer } = this;
    this.light(built);
    this.redraw();
    if (quality === "fast") {
      this.pipeline?.dispose();
      this.pipeline = null;
      return;
    }
    if (!this.pipeline) {
      this.pipeline = new PostPipeline(renderer, built.scene, this.camera);
      void this.pipeline.ready.then(() => this.redraw());
    }
    const { pipeline } = this;
    withMergedParts(built, () => pipeline.show(built, quality, night === true));
    const { shadow } = built.sun;
    const side = quality === "ultra" ? 4096 : 2048;
    if (shadow.mapSize.x === side) return;
    shadow.mapSize.set(side, side);
    shadow.map?.dispose();
    shadow.map = null;
    shadow.needsUpdate = true;
  }

  /** The context is back, but empty. */
  private recover(): void {
    this.tracer?.dispose();
    this.tracer = null;
    if (this.built) this.built.sun.shadow.needsUpdate = true;
    this.graphicsChanged(null);
  }
}
