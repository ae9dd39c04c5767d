import type { DxfModel } from "../../../shared/dxf/model";
import { type BBox, bboxCenter, bboxSize } from "../../../shared/geometry/box";
import { drawPlan } from "../drawPlan";
import { newCanvas } from "../rasters";
import { WHITE } from "../roleColors";
import { type PlanView, toPx } from "../view";
import { drawMetreGrid } from "./metreGrid";
import {
  type Bar,
  drawBars,
  drawBoxes,
  drawMarks,
  drawModelOver,
  drawOutlines,
  type ModelOverlay,
  type NumberedBox,
  type NumberedMark,
  type NumberedOutline,
} from "./overlays";

/** Places are drawing units. */
export interface SheetRasterOptions {
  /** Of the picture's long side, pixels. */
  maxDim: number;
  /** The part to show; without it, all of the drawing. */
  window?: BBox | null;
  /** Lines of round metres in the drawing's local frame. */
  grid?: { toMeters: number };
  /** Whether the drawing's texts are shown; they are, unless false. */
  texts?: boolean;
  /** Pixels. */
  lineWidth?: number;
  /** The drawing in grey, so that what lies over it stands out. */
  mono?: boolean;
  bars?: readonly Bar[];
  boxes?: readonly NumberedBox[];
  outlines?: readonly NumberedOutline[];
  marks?: readonly NumberedMark[];
  model?: ModelOverlay;
  mime?: "image/png" | "image/jpeg";
}

export interface SheetRaster {
  dataUrl: string;
  /** Pixels. */
  width: number;
  height: number;
  /** Metres between the lines of the grid. */
  stepM?: number;
}

const NOWHERE: BBox = { minX: 0, minY: 0, maxX: 1, maxY: 1 };
const LINE_WIDTH = 1.3;

/** A drawing as the assistant sees it. The same window and size give the same view, whatever lies over it. */
export function rasterSheet(dxf: DxfModel, options: SheetRasterOptions): SheetRaster {
  const { canvas, stepM } = paintSheet(dxf, options);
  const { width, height } = canvas;
  return { dataUrl: canvas.toDataURL(options.mime ?? "image/png", 0.9), width, height, ...(stepM && { stepM }) };
}

/** The same, not encoded yet. */
export function paintSheet(dxf: DxfModel, options: SheetRasterOptions): { canvas: HTMLCanvasElement; stepM?: number } {
  const { maxDim, grid, texts = true, lineWidth = LINE_WIDTH, mono } = options;
  const extents = dxf.bbox ?? NOWHERE;
  const window = options.window ?? extents;
  const view = viewOf(window, maxDim, grid ? 46 : options.boxes || options.outlines ? 16 : 10);
  const ctx = newCanvas(view.width, view.height, { willReadFrequently: true });
  ctx.fillStyle = WHITE;
  ctx.fillRect(0, 0, view.width, view.height);
  const stepM = grid && drawMetreGrid(ctx, view, window, [extents.minX, extents.minY], grid.toMeters || 1);

  ctx.save();
  // Lines that run on would cross the numbers of the grid.
  if (options.window) clipTo(ctx, view, window);
  drawPlanOnto(ctx, dxf, view, texts, lineWidth, mono);
  ctx.restore();

  if (options.bars) drawBars(ctx, view, options.bars);
  if (options.boxes) drawBoxes(ctx, view, options.boxes);
  if (options.outlines) drawOutlines(ctx, view, options.outlines);
  if (options.marks) drawMarks(ctx, view, options.marks);
  if (options.model) drawModelOver(ctx, view, options.model);
  return { canvas: ctx.canvas, stepM };
}

const SHORTEST_SIDE = 160;

function viewOf(window: BBox, maxDim: number, margin: number): PlanView {
  const [spanX, spanY] = bboxSize(window).map((side) => Math.max(1e-6, side));
  const scale = (maxDim - 2 * margin) / Math.max(spanX, spanY);
  const sideOf = (span: number) => Math.max(SHORTEST_SIDE, Math.round(span * scale + 2 * margin));
  const [width, height] = [sideOf(spanX), sideOf(spanY)];
  const [x, y] = bboxCenter(window);
  return { scale, ox: width / 2 - x * scale, oy: height / 2 + y * scale, width, height };
}

function clipTo(ctx: CanvasRenderingContext2D, view: PlanView, window: BBox): void {
  const [left, top] = toPx(view, [window.minX, window.maxY]);
  const [right, bottom] = toPx(view, [window.maxX, window.minY]);
  ctx.beginPath();
  // With room for the lines that lie on the border.
  ctx.rect(left - 1, top - 1, right - left + 2, bottom - top + 2);
  ctx.clip();
}

/** The drawing without its background, over what the canvas holds, in lines that all show on white. */
export function drawPlanOnto(
  ctx: CanvasRenderingContext2D,
  dxf: DxfModel,
  view: PlanView,
  texts: boolean,
  lineWidth: number,
  mono = false,
): void {
  const { width, height } = view;
  const drawing = newCanvas(width, height, { willReadFrequently: true });
  drawPlan(drawing, dxf, view, {
    colorMode: "layer",
    roles: new Map(),
    background: WHITE,
    showTexts: texts,
    lineWidth,
  });
  const image = drawing.getImageData(0, 0, width, height);
  recolour(new Uint32Array(image.data.buffer), mono ? toGrey : toDark);
  drawing.putImageData(image, 0, 0);
  ctx.drawImage(drawing.canvas, 0, 0);
}

const PAPER = 0xffffffff;
/** Channels above it are background. */
const NEAR_WHITE = 245;
/** No stroke may be lighter. */
const LIGHTEST = 95;

/** Pixels as 32-bit numbers, red in the lowest byte. */
function recolour(pixels: Uint32Array, ink: (red: number, green: number, blue: number) => number): void {
  let [last, became] = [PAPER, 0];
  for (let i = 0; i < pixels.length; i++) {
    const pixel = pixels[i];
    if (pixel !== last) {
      const [red, green, blue] = [pixel & 255, (pixel >>> 8) & 255, (pixel >>> 16) & 255];
      last = pixel;
      became = red > NEAR_WHITE && green > NEAR_WHITE && blue > NEAR_WHITE ? 0 : ink(red, green, blue);
    }
    pixels[i] = became;
  }
}

const luminance = (red: number, green: number, blue: number): number => 0.3 * red + 0.59 * green + 0.11 * blue;

function toGrey(red: number, green: number, blue: number): number {
  const opacity = Math.min(1, Math.max(0.35, 1 - luminance(red, green, blue) / 300));
  return ((Math.round(255 * opacity) << 24) | 0x464646) >>> 0;
}

function toDark(red: number, green: number, blue: number): number {
  const share = Math.min(1, LIGHTEST / luminance(red, green, blue));
  return (
    ((255 << 24) | (Math.round(blue * share) << 16) | (Math.round(green * share) << 8) | Math.round(red * share)) >>> 0
  );
}
