import type { PerspectiveCamera, WebGLRenderer } from "three";
import type { WebGPURenderer } from "three/webgpu";
import { WebGLPathTracer } from "three-gpu-pathtracer";
import { WebGPUPathTracer } from "three-gpu-pathtracer/webgpu";
import type { PathTraceOptions } from "../../src/renderer/graphics/frame/types";
import type { BuiltScene } from "../../src/renderer/graphics/kit/types";
import { dressedForTracing } from "../../src/renderer/graphics/pathtrace/dressForTracing";
import type { AnyViewport } from "../../src/renderer/graphics/viewport/openViewport";

/**
 * Both path tracers as their manuals show them: one call in each display frame, and nothing around it. They get the
 * view's own renderer, so that shaders are made once, and the scene as the view's stills show it.
 */
export async function plainTrace(viewport: AnyViewport, still: PathTraceOptions): Promise<string> {
  const { camera, built } = viewport;
  viewport.paused = true;
  viewport.renderer!.setDrawingBufferSize(still.width, still.height, 1);
  camera.aspect = still.width / still.height;
  camera.updateProjectionMatrix();
  trace ??=
    viewport.engine === "webgl" ? webgl(viewport.renderer, built!, camera) : webgpu(viewport.renderer!, built!, camera);
  await trace(still);
  const picture = viewport.snapshot();
  viewport.paused = false;
  viewport.resize();
  return picture;
}

type Trace = (still: PathTraceOptions) => Promise<void>;
let trace: Trace | null = null;

function webgl(renderer: WebGLRenderer, built: BuiltScene, camera: PerspectiveCamera): Trace {
  const tracer = new WebGLPathTracer(renderer);
  tracer.tiles.set(1, 1);
  tracer.renderDelay = 0;
  // It would draw the whole view below the first samples.
  tracer.rasterizeScene = false;
  dressedForTracing(built, 0, camera.position, () => tracer.setScene(built.scene, camera));
  return async ({ samples, bounces }) => {
    tracer.bounces = bounces;
    tracer.reset();
    do {
      tracer.renderSample();
      await new Promise(requestAnimationFrame);
    } while (tracer.samples < samples);
  };
}

function webgpu(renderer: WebGPURenderer, built: BuiltScene, camera: PerspectiveCamera): Trace {
  const tracer = new WebGPUPathTracer(renderer);
  dressedForTracing(built, 0, camera.position, () => tracer.setScene(built.scene, camera));
  return async ({ width, height, samples, bounces }) => {
    tracer.maxBounces = bounces;
    tracer.maxSamples = samples;
    // Its own first choice suits pictures many times as large.
    tracer.frameBudget = Math.min(tracer.frameBudget, 16 * width * height);
    do {
      tracer.renderSample();
      await new Promise(requestAnimationFrame);
    } while (!tracer.complete);
  };
}
