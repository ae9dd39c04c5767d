import type { DxfModel } from "../../shared/dxf/model";
import { bboxSize } from "../../shared/geometry/box";
import { drawInSteps } from "../plan2d/drawPlan";
import { WHITE } from "../plan2d/roleColors";
import { fitView } from "../plan2d/view";

/** Pixels. */
const SHORTEST_SIDE = 120;
const MARGIN = 12;

/** An image of a drawing in the colours of its layers, as a data URL. */
export function raster(dxf: DxfModel, maxDim: number, texts: boolean, mime = "image/png"): string {
  const picture = rasterInSteps(dxf, maxDim, texts, mime);
  for (;;) {
    const { done, value } = picture.next();
    if (done) return value;
  }
}

/** The same in small steps, so that a large drawing doesn't hold up the window. */
export function* rasterInSteps(dxf: DxfModel, maxDim: number, texts: boolean, mime: string): Generator<void, string> {
  const [width, height] = dxf.bbox ? bboxSize(dxf.bbox).map((side) => Math.max(1e-6, side)) : [1, 1];
  const aspect = width / height;
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(SHORTEST_SIDE, Math.round(aspect >= 1 ? maxDim : maxDim * aspect));
  canvas.height = Math.max(SHORTEST_SIDE, Math.round(aspect >= 1 ? maxDim / aspect : maxDim));
  const ctx = canvas.getContext("2d") as CanvasRenderingContext2D;
  const view = fitView(dxf.bbox, canvas.width, canvas.height, MARGIN);
  const look = { colorMode: "layer", roles: new Map(), background: WHITE, showTexts: texts } as const;
  for (const _ of drawInSteps(ctx, dxf, view, { ...look, lineWidth: maxDim > 600 ? 1.2 : 1 })) yield;
  return canvas.toDataURL(mime, 0.85);
}
