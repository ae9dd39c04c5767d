import { type ComponentProps, createElement, StrictMode } from "react";
import { createRoot } from "react-dom/client";
import type { PathTraceOptions } from "../../src/renderer/graphics/frame/types";
import { Viewport3D } from "../../src/renderer/graphics/view/Viewport3D";
import type { Viewport3DHandle } from "../../src/renderer/graphics/view/viewport3DHandle";
import { bimOf, spaceOf, wallOf } from "../../src/shared/bim/fixtures/bimOf";
import { defaultParams } from "../../src/shared/bim/params";
import { points } from "../../src/shared/fixtures/points";
import { defaultSceneSetup } from "../../src/shared/scene/defaultSetup";

// A page that shows one 3D view and nothing else, for tests and timed runs.

type Props = ComponentProps<typeof Viewport3D>;

const ring = "0 0, 5 0, 5 4, 0 4";
const corners = points(ring);
/** A furnished room of 5 × 4 m, open to the south. */
const room = bimOf({
  spaces: [spaceOf("Σαλόνι", ring, { centroid: [2.5, 2] })],
  walls: ["5 0, 5 4", "5 4, 0 4", "0 4, 0 0"].map((axis, i) => wallOf(axis, { id: `W${i}`, isExterior: true })),
  slabs: [{ id: "SL0", storey: 0, kind: "floor", polygon: [corners], thickness: 0.2, elevation: 0 }],
  furniture: ["bed", "table", "chair", "sofa", "shelf"].map((kind, i) => ({
    ...{ id: `F${i}`, storey: 0, name: "", kind, rotation: 0, elevation: 0, height: 0.8 },
    bbox: { minX: 0.3 + 0.9 * i, minY: 1.5, maxX: 1 + 0.9 * i, maxY: 3.5 },
  })),
  bbox: { minX: 0, minY: 0, maxX: 5, maxY: 4 },
  bbox3: { min: [0, 0, -0.2], max: [5, 4, 2.8] },
});
const params = defaultParams();
const setup = defaultSceneSetup(room, params);
const camera = { ...setup.cameras[0], id: "cam-south", position: [2.5, -4, 1.6], target: [2.5, 4, 1.2] } as const;

const root = createRoot(document.getElementById("root")!);

const view3d = {
  props: {
    ...{ bim: room, params, minHeight: 0 },
    setup: { ...setup, cameras: [camera], activeCameraId: camera.id },
  } as Props,
  handle: null as Viewport3DHandle | null,

  /** Changes what is shown; answers the view when its first scene is there. */
  async show(change: Partial<Props> = {}): Promise<Viewport3DHandle> {
    this.props = { ...this.props, ...change };
    const ref = (handle: Viewport3DHandle | null) => {
      this.handle = handle;
    };
    root.render(createElement(StrictMode, null, createElement(Viewport3D, { ...this.props, ref })));
    while (!this.handle?.viewport?.built) await this.frames(1);
    return this.handle;
  },

  hide: () => root.render(null),

  /** The same still as the view's `pathTrace`, but by the path tracer's plain loop. */
  async plainTrace(still: PathTraceOptions): Promise<string> {
    const { viewport } = await this.show();
    const { plainTrace } = await import("./plainTrace");
    return plainTrace(viewport!, still);
  },

  /** Milliseconds of script for a frame while the view turns: the view's own, or the engine's plain one. */
  async frameWork(isPlain: boolean): Promise<number> {
    const { viewport } = this.handle!;
    if (viewport?.engine !== "webgl") throw new Error("Frames are timed on WebGL");
    const { frameWork, plainFrameWork } = await import("./frameWork");
    return isPlain ? plainFrameWork(viewport) : frameWork(viewport);
  },

  /** Draws the view once, with all its effects or plainly, and waits for the graphics card. */
  async picture(isPlain: boolean): Promise<void> {
    const { viewport } = this.handle!;
    if (viewport?.engine !== "webgl") throw new Error("Frames are timed on WebGL");
    const { picture, plainPicture } = await import("./frameWork");
    await (isPlain ? plainPicture(viewport) : picture(viewport));
  },

  async frames(count: number): Promise<void> {
    for (let i = 0; i < count; i++) await new Promise(requestAnimationFrame);
  },

  /** Its size, its mean colour, how much each pixel differs from its neighbour, and its first pixel, of 255. */
  async look(dataUrl: string): Promise<Look> {
    const image = new Image();
    image.src = dataUrl;
    await image.decode();
    const { width, height } = image;
    const context = new OffscreenCanvas(width, height).getContext("2d")!;
    context.drawImage(image, 0, 0);
    const { data } = context.getImageData(0, 0, width, height);
    const color = [0, 0, 0];
    let noise = 0;
    for (let i = 0; i < data.length; i += 4) {
      for (let k = 0; k < 3; k++) color[k] += (data[i + k] * 4) / data.length;
      if (i >= 4) noise += Math.abs(data[i + 1] - data[i - 3]);
    }
    const pixels = data.length / 4;
    const corner = data.slice(0, 3).join(", ");
    return { size: `${width} × ${height}`, color, light: color[1], noise: noise / pixels, corner };
  },
};

interface Look {
  size: string;
  color: number[];
  light: number;
  noise: number;
  corner: string;
}

declare global {
  interface Window {
    view3d: typeof view3d;
  }
}
window.view3d = view3d;
