import { type Camera, PerspectiveCamera, type Scene, WebGLRenderer } from "three";
import { WebGPURenderer } from "three/webgpu";
import { WebGLPathTracer } from "three-gpu-pathtracer";
import { WebGPUPathTracer } from "three-gpu-pathtracer/webgpu";
import type { PathTraceOptions } from "../../src/renderer/graphics/viewport/types";

/** Both path tracers as their manuals show them: one call in each display frame, and nothing around it. */
export async function plainTrace(
  engine: "webgl" | "webgpu",
  scene: Scene,
  view: PerspectiveCamera,
  { width, height, samples, bounces }: PathTraceOptions,
): Promise<string> {
  const camera = new PerspectiveCamera(view.fov, width / height, view.near, view.far);
  camera.position.copy(view.position);
  camera.quaternion.copy(view.quaternion);
  tracers[engine] ??= await (engine === "webgl" ? webgl : webgpu)(scene, camera, width, height, bounces);
  return tracers[engine](samples);
}

type Trace = (samples: number) => Promise<string>;
const tracers: { webgl?: Trace; webgpu?: Trace } = {};

async function webgl(scene: Scene, camera: Camera, width: number, height: number, bounces: number): Promise<Trace> {
  const renderer = new WebGLRenderer({ preserveDrawingBuffer: true });
  show(renderer.domElement);
  renderer.setSize(width, height, false);
  const tracer = new WebGLPathTracer(renderer);
  tracer.tiles.set(1, 1);
  tracer.bounces = bounces;
  tracer.renderDelay = 0;
  tracer.setScene(scene, camera);
  return async (samples) => {
    tracer.reset();
    do {
      tracer.renderSample();
      await new Promise(requestAnimationFrame);
    } while (tracer.samples < samples);
    return renderer.domElement.toDataURL();
  };
}

async function webgpu(scene: Scene, camera: Camera, width: number, height: number, bounces: number): Promise<Trace> {
  const renderer = new WebGPURenderer({ trackTimestamp: true });
  await renderer.init();
  show(renderer.domElement);
  renderer.setSize(width, height, false);
  const tracer = new WebGPUPathTracer(renderer);
  tracer.maxBounces = bounces;
  tracer.setScene(scene, camera);
  return async (samples) => {
    tracer.maxSamples = samples;
    tracer.reset();
    do {
      tracer.renderSample();
      await new Promise(requestAnimationFrame);
    } while (!tracer.complete);
    return renderer.domElement.toDataURL();
  };
}

/** What can be seen costs the browser more: it is as large as the view, and beside it. */
function show(canvas: HTMLCanvasElement): void {
  canvas.style.cssText = "position: fixed; top: 60px; left: 400px; width: 320px; height: 180px";
  document.body.append(canvas);
}
