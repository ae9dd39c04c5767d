import type { Engine } from "../../../shared/channels/records";
import type { BuiltScene } from "../kit/types";
import { Viewport } from "./Viewport";
import type { ViewportWebGPU } from "./ViewportWebGPU";

export type AnyViewport = Viewport | ViewportWebGPU;

/**
 * A viewport on a new canvas in this element; it goes with `closeViewport`. Where WebGPU fails WebGL takes over, on
 * another canvas: one that has ever belonged to WebGPU is lost for it. `rebuild` answers a new scene of what is shown.
 */
export async function openViewport(
  holder: HTMLElement,
  engine: Engine,
  rebuild: () => BuiltScene,
): Promise<AnyViewport> {
  if (engine === "webgpu") {
    const canvas = addCanvas(holder);
    try {
      const { ViewportWebGPU } = await import("./ViewportWebGPU");
      const viewport = new ViewportWebGPU(canvas, rebuild);
      await viewport.ready;
      return viewport;
    } catch (error) {
      console.error(error);
      canvas.remove();
    }
  }
  const canvas = addCanvas(holder);
  try {
    return new Viewport(canvas);
  } catch (error) {
    canvas.remove();
    throw new Error(`WebGL δεν είναι διαθέσιμο: ${(error as Error).message}`);
  }
}

export function closeViewport(viewport: AnyViewport): void {
  viewport.dispose();
  viewport.canvas.remove();
}

function addCanvas(holder: HTMLElement): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.tabIndex = 0;
  canvas.ariaLabel = "Προβολή 3D";
  holder.append(canvas);
  return canvas;
}
