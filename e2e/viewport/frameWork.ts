import { type Material, Mesh } from "three";
import { withMergedParts } from "../../src/renderer/graphics/frame/mergedScene";
import type { Viewport } from "../../src/renderer/graphics/viewport/Viewport";
import { perRecord } from "../../src/shared/perRecord";

const FRAMES = 15;

/**
 * What a display frame costs the page while the user turns the model, without what the graphics card does with it:
 * the middle of many, in milliseconds.
 */
export async function frameWork(viewport: Viewport): Promise<number> {
  const { requestAnimationFrame } = window;
  const nextFrame = () => new Promise(requestAnimationFrame);
  let longest = 0;
  window.requestAnimationFrame = (work) =>
    requestAnimationFrame((time) => {
      const start = performance.now();
      work(time);
      longest = Math.max(longest, performance.now() - start);
    });
  // The viewport has asked for its next frame already.
  await nextFrame();
  const middle = await turning(viewport, async () => {
    longest = 0;
    await nextFrame();
    return longest;
  });
  window.requestAnimationFrame = requestAnimationFrame;
  return middle;
}

/** The same for the engine's plain `render`. */
export async function plainFrameWork(viewport: Viewport): Promise<number> {
  const { renderer, built, camera } = viewport;
  viewport.paused = true;
  const middle = await turning(viewport, async () => {
    const start = performance.now();
    renderer.render(built!.scene, camera);
    return performance.now() - start;
  });
  viewport.paused = false;
  return middle;
}

async function turning(viewport: Viewport, draw: () => Promise<number>): Promise<number> {
  const { camera, orbit } = viewport;
  const times: number[] = [];
  for (let i = 0; i < FRAMES; i++) {
    camera.position.sub(orbit.target).applyAxisAngle(camera.up, 0.02).add(orbit.target);
    camera.lookAt(orbit.target);
    times.push(await draw());
    // A card that is still busy would make the page wait in the next frame.
    viewport.snapshot();
  }
  return times.sort((a, b) => a - b)[FRAMES >> 1];
}

const [WIDTH, HEIGHT] = [640, 360];

export const picture = (viewport: Viewport): Promise<string> => viewport.captureRealtime(WIDTH, HEIGHT);

/** The same with the engine's own materials, and without any effect. */
export function plainPicture(viewport: Viewport): string {
  const { renderer, camera, built } = viewport;
  renderer.setDrawingBufferSize(WIDTH, HEIGHT, 1);
  withMergedParts(built!, () => {
    const dressed = new Map<Mesh, Material>();
    built!.root.traverse((part) => {
      if (!(part instanceof Mesh)) return;
      dressed.set(part, part.material);
      part.material = plain(part.material);
    });
    renderer.render(built!.scene, camera);
    for (const [part, material] of dressed) part.material = material;
  });
  const drawn = viewport.snapshot();
  viewport.resize();
  return drawn;
}

const plain = perRecord((material: Material) => material.clone());
