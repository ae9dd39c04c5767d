import { type Light, PerspectiveCamera, RectAreaLight, type Scene } from "three";
import type { WebGPURenderer } from "three/webgpu";
import { expect, it, vi } from "vitest";
import { bimOf, spaceOf } from "../../../shared/bim/fixtures/bimOf";
import { defaultParams } from "../../../shared/bim/params";
import { defaultSceneSetup } from "../../../shared/scene/defaultSetup";
import { mergeScene } from "../../../shared/scene/mergeScene";
import { buildScene } from "../scene/buildScene";
import { WebGPUTracer } from "./webgpuTracer";

// They need a graphics card, a worker and canvases.
const traced = vi.hoisted(() => ({ lights: [] as Light[] }));
vi.mock("three-gpu-pathtracer/webgpu", () => ({
  WebGPUPathTracer: class {
    scene?: Scene;
    setBVHWorker() {}
    async setSceneAsync(scene: Scene) {
      this.scene = scene;
    }
    updateMaterials() {}
    updateCamera() {}
    updateLights() {
      traced.lights = this.scene!.children.filter((part) => part instanceof RectAreaLight);
    }
    addEventListener() {}
  },
}));
vi.mock("./denoiser", () => ({ makeDenoiser: vi.fn() }));
vi.mock("three-mesh-bvh/worker", () => ({ GenerateMeshBVHWorker: class {} }));
vi.mock("../materials/patternTextures", () => ({
  textures: () => ({ map: null, roughnessMap: null, normalMap: null }),
}));

it("lights a room for where the camera is now, not for where the first one was", async () => {
  const bim = bimOf({ spaces: [spaceOf("Σαλόνι", "0 0, 4 0, 4 3, 0 3", { centroid: [2, 1.5] })] });
  const setup = mergeScene(defaultSceneSetup(bim, defaultParams()), { night: true });
  const built = buildScene(bim, setup, defaultParams());
  const camera = new PerspectiveCamera();
  camera.position.set(2, 1.5, -1.5);
  const tracer = new WebGPUTracer({ backend: {} } as unknown as WebGPURenderer, (_, draw) => draw());
  const options = { width: 64, height: 36, samples: 1, bounces: 1, denoise: false };
  const tracing = await tracer.start(built, camera, options, false);
  const [inside] = traced.lights;

  camera.position.set(2, 1.5, 20);
  tracing.restart();
  // Evening from the street: lit windows glow warm.
  const [outside] = traced.lights;
  expect(outside.color.b).toBeLessThan(inside.color.b);
  expect(outside.intensity).toBeGreaterThan(inside.intensity);
});
