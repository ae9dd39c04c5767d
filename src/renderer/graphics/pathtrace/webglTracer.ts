import {
  type BufferGeometry,
  Color,
  type Light,
  MathUtils,
  NormalBlending,
  PerspectiveCamera,
  Scene,
  type ShaderMaterial,
  type Texture,
  type Vector3,
  type WebGLRenderer,
} from "three";
import { FullScreenQuad } from "three/addons/postprocessing/Pass.js";
import { DenoiseMaterial, PhysicalCamera, WebGLPathTracer } from "three-gpu-pathtracer";
import type { MeshBVH } from "three-mesh-bvh";
import { GenerateMeshBVHWorker } from "three-mesh-bvh/worker";
import { backdropOf, withoutBackdrop } from "../frame/backdrop";
import { CANCELLED, type PathTraceOptions } from "../frame/types";
import type { BuiltScene } from "../kit/types";
import { Turns } from "../turns";
import { CardQueue } from "./cardQueue";
import { dressedForTracing } from "./dressForTracing";
import { lampsInView } from "./lampsInView";
import { Smoothing } from "./smoothing";
import { IDLE_MS, type Tracing } from "./tracing";

export interface TracedView {
  camera: PerspectiveCamera;
  /** What the camera turns round; engine space. */
  target: Vector3;
}

/** Traces on WebGL. It keeps what it has made of a scene: the next picture of it only needs the camera. */
export class WebGLTracer {
  private readonly renderer: WebGLRenderer;
  private readonly tracer: WebGLPathTracer;
  private readonly smoothing: Smoothing;
  private readonly queue: CardQueue;
  private readonly worker = new GenerateMeshBVHWorker();
  private shown: { built: BuiltScene; sunAngularDeg: number; isIndoors: boolean } | null = null;
  /** The worker does one scene at a time, and can't be stopped half way. */
  private readonly turns = new Turns();
  private isDisposed = false;
  private idle = 0;

  constructor(renderer: WebGLRenderer) {
    this.renderer = renderer;
    this.smoothing = new Smoothing(renderer);
    this.queue = new CardQueue(renderer.getContext() as WebGL2RenderingContext);
    this.tracer = new WebGLPathTracer(renderer);
    this.tracer.setBVHWorker(this.worker);
    this.tracer.renderDelay = 0;
    this.tracer.fadeDuration = 0;
    this.tracer.minSamples = 1;
    this.tracer.lowResScale = 0.25;
    // What the view showed last stays until there is something better.
    this.tracer.rasterizeSceneCallback = () => {};
  }

  /** Takes up a new picture of the size of the canvas. The one before it is given up. */
  async start(built: BuiltScene, view: TracedView, options: PathTraceOptions, preview: boolean): Promise<Tracing> {
    clearTimeout(this.idle);
    await this.turns.take(() => this.handOver(built, view, options.sunAngularDeg ?? 0));
    if (this.isDisposed) throw new Error(CANCELLED);
    const { tracer } = this;
    const tiles = MathUtils.clamp(Math.round(options.tiles ?? 3), 1, 8);
    tracer.tiles.set(tiles, tiles);
    tracer.bounces = options.bounces;
    tracer.renderScale = options.renderScale ?? 1;
    tracer.filterGlossyFactor = options.filterGlossy ?? 0.5;
    tracer.dynamicLowRes = preview;
    return this.picture(built, view, options);
  }

  /** Keeps only its shader, which takes longest to make. */
  forgetScene(): void {
    clearTimeout(this.idle);
    void this.turns.take(() => {
      if (this.isDisposed) return;
      this.shown = null;
      this.tracer.setScene(new Scene(), new PerspectiveCamera());
      partsOf(this.tracer)._pathTracer.setSize(1, 1);
    });
  }

  dispose(): void {
    this.isDisposed = true;
    clearTimeout(this.idle);
    void this.turns.take(() => {
      this.tracer.dispose();
      this.worker.dispose();
      this.smoothing.dispose();
    });
  }

  private async handOver(built: BuiltScene, { camera }: TracedView, sunAngularDeg: number): Promise<void> {
    const { tracer, shown } = this;
    const isKnown = shown?.built === built;
    if (isKnown && shown.sunAngularDeg === sunAngularDeg) return;
    this.shown = null;
    const dressed = (work: () => unknown) =>
      dressedForTracing(built, sunAngularDeg, camera.position, () => withoutBackdrop(built.scene, work));
    if (!isKnown) {
      // The library only ever adds to them.
      partsOf(tracer)._generator.geometry.clearGroups();
      await dressed(() => tracer.setSceneAsync(built.scene, camera));
      // While its tree grew, the scene was the view's again.
      dressed(() => {
        tracer.updateMaterials();
        tracer.updateEnvironment();
      });
    }
    dressed(() => tracer.updateLights());
    this.shown = { built, sunAngularDeg, isIndoors: built.isIndoors(camera.position) };
  }

  /** For where the eye is now. */
  private light({ position }: PerspectiveCamera, lamps: Light[]): void {
    const { tracer, shown } = this;
    if (!shown) return;
    const { built, sunAngularDeg } = shown;
    const isIndoors = built.isIndoors(position);
    const update = () => {
      if (isIndoors !== shown.isIndoors) tracer.updateMaterials();
      tracer.updateLights();
    };
    dressedForTracing(built, sunAngularDeg, position, update, lamps);
    shown.isIndoors = isIndoors;
  }

  private picture(built: BuiltScene, view: TracedView, options: PathTraceOptions): Tracing {
    const { tracer, renderer, smoothing, queue } = this;
    const backdrop = backdropOf(built.scene);
    const camera = pathCamera(view, options);
    tracer.renderToCanvasCallback = (_, renderer, quad) => {
      if (backdrop) (quad.material as ShaderMaterial).blending = NormalBlending;
      drawOver(renderer, backdrop, quad);
    };
    tracer.setCamera(camera);
    compileOnce(tracer, options.fStop !== undefined, !backdrop);

    const tiles = tracer.tiles.x;
    let target = options.samples;
    let hasMoved = true;
    let hasLamps = false;
    return {
      step: (slices = 1) => {
        // Not while the user is still turning the view.
        if (!hasMoved && !hasLamps) {
          this.light(view.camera, lampsInView(renderer, built, view.camera, partsOf(tracer)._generator.bvh));
          hasLamps = true;
        }
        hasMoved = false;
        // It counts from the next sample on.
        tracer.tiles.setScalar(Math.ceil(tiles / Math.sqrt(Math.min(1, slices))));
        const count = Math.max(1, slices);
        // Only the last one is worth showing.
        for (let i = 1; i <= count && tracer.samples < target; i++) {
          tracer.renderToCanvas = i === count || tracer.samples < 1;
          tracer.renderSample();
        }
        queue.add();
      },
      get isBusy() {
        return queue.isFull;
      },
      caughtUp: () => queue.caughtUp(),
      get samples() {
        return tracer.samples;
      },
      get target() {
        return target;
      },
      get isFinished() {
        return tracer.samples >= target;
      },
      finish() {
        target = Math.max(1, Math.floor(tracer.samples));
      },
      restart() {
        if (camera !== view.camera) PerspectiveCamera.prototype.copy.call(camera, view.camera);
        tracer.updateCamera();
        hasMoved = true;
        hasLamps = false;
      },
      smooth: () => {
        // Behind a lens the surfaces are not where they are seen.
        if (options.fStop) {
          drawSmoothed(renderer, backdrop, tracer.target.texture);
          return;
        }
        const clean = smoothing.clean(tracer.target.texture, built, view.camera);
        drawSmoothed(renderer, backdrop, clean.texture);
        clean.dispose();
      },
      end: () => {
        clearTimeout(this.idle);
        this.idle = window.setTimeout(() => this.forgetScene(), IDLE_MS);
      },
    };
  }
}

/** With an f-stop the camera has a lens, which is sharp only at one distance. */
function pathCamera({ camera, target }: TracedView, { fStop, focusDistance }: PathTraceOptions): PerspectiveCamera {
  if (!fStop) return camera;
  const lens = new PhysicalCamera();
  // Its own copy would ask the plain camera for a lens.
  PerspectiveCamera.prototype.copy.call(lens, camera);
  lens.fStop = fStop;
  lens.apertureBlades = 6;
  lens.focusDistance = focusDistance ?? camera.position.distanceTo(target);
  return lens;
}

function drawOver(renderer: WebGLRenderer, backdrop: Color | null, quad: FullScreenQuad): void {
  const { autoClear } = renderer;
  renderer.autoClear = false;
  if (backdrop) {
    const before = renderer.getClearColor(new Color());
    const alpha = renderer.getClearAlpha();
    renderer.setClearColor(backdrop, 1);
    renderer.clear();
    renderer.setClearColor(before, alpha);
  }
  quad.render(renderer);
  renderer.autoClear = autoClear;
}

function drawSmoothed(renderer: WebGLRenderer, backdrop: Color | null, map: Texture): void {
  const material = new DenoiseMaterial({ map, sigma: 4, threshold: 0.025, kSigma: 1 });
  if (backdrop) {
    material.transparent = true;
    material.blending = NormalBlending;
    // Its colours are as strong as their alpha; toned so, soft edges would shine.
    const tone = "#include <tonemapping_fragment>";
    const whole = `gl_FragColor.rgb /= max( gl_FragColor.a, 0.001 );\n${tone}`;
    material.fragmentShader = material.fragmentShader.replace(tone, whole);
  }
  const quad = new FullScreenQuad(material);
  drawOver(renderer, backdrop, quad);
  quad.dispose();
  material.dispose();
}

/**
 * The tracer would switch these features one by one, and compile its large shader, which takes seconds, after each.
 */
function compileOnce(tracer: WebGLPathTracer, hasLens: boolean, hasSky: boolean): void {
  const { material } = partsOf(tracer)._pathTracer;
  const features = { FEATURE_DOF: Number(hasLens), FEATURE_BACKGROUND_MAP: Number(hasSky), FEATURE_FOG: 0 };
  const isReady = Object.entries(features).every(([name, value]) => material.defines[name] === value);
  if (isReady) return;
  Object.assign(material.defines, features);
  material.needsUpdate = true;
}

/** What the library keeps to itself. */
interface TracerParts {
  _pathTracer: { material: ShaderMaterial; setSize(width: number, height: number): void };
  _generator: { bvh: MeshBVH; geometry: BufferGeometry };
}

const partsOf = (tracer: WebGLPathTracer) => tracer as unknown as TracerParts;
