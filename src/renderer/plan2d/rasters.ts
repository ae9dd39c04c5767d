import type { BimModel } from "../../shared/bim/model";
import type { PointMap } from "../../shared/bim/plan/flatten";
import type { DxfModel } from "../../shared/dxf/model";
import { type BBox, bboxOfPoints, bboxSize, bboxUnion } from "../../shared/geometry/box";
import type { LayerRole } from "../../shared/interpretation/layerRoles";
import type { Interpretation } from "../../shared/interpretation/record";
import { drawBimOverlay, gridCorners } from "./drawModel";
import { drawPlan } from "./drawPlan";
import { layerColor, WHITE } from "./roleColors";
import { fitView } from "./view";

/** PNG bytes in base64, without the head of a data URL. */
type Base64 = string;

/** Pixels. */
const MAX_SIDE = 1568;
const LEGEND_WIDTH = 300;
const MIN_HEIGHT = 420;
const ROW = 19;
const FIRST_ROW = 44;
const MOST_ROWS = 44;

/** The drawing in its own colours, with what its layers are called and a scale: what the AI interprets. */
export function rasterizeForClaude(model: DxfModel, interp: Interpretation, maxDim = MAX_SIDE) {
  const plan = sizeOf(model.bbox, maxDim - LEGEND_WIDTH, maxDim);
  const layers = model.layers.filter(({ total }) => total > 0).slice(0, MOST_ROWS);
  const width = plan.width + LEGEND_WIDTH;
  const height = Math.max(plan.height, MIN_HEIGHT, FIRST_ROW + ROW * (layers.length - 1) + 10);
  const ctx = newCanvas(width, height);

  const look = { colorMode: "layer", roles: rolesOf(interp), background: WHITE, showTexts: true } as const;
  const view = fitView(model.bbox, plan.width, plan.height, 20);
  ctx.save();
  ctx.beginPath();
  ctx.rect(0, 0, plan.width, plan.height);
  ctx.clip();
  drawPlan(ctx, model, view, { ...look, lineWidth: 1.2 });
  ctx.restore();

  ctx.fillStyle = "#f4f4f4";
  ctx.fillRect(plan.width, 0, LEGEND_WIDTH, height);
  ctx.fillStyle = "#111";
  ctx.font = "bold 14px sans-serif";
  ctx.fillText("LAYERS (color → name, entities)", plan.width + 10, 22);
  ctx.font = "12px sans-serif";
  layers.forEach(({ name, total }, row) => {
    const y = FIRST_ROW + ROW * row;
    ctx.fillStyle = layerColor(model, name, look);
    ctx.fillRect(plan.width + 10, y - 11, 14, 14);
    ctx.fillStyle = "#111";
    ctx.fillText(`${name.length > 26 ? `${name.slice(0, 25)}…` : name} (${total})`, plan.width + 30, y);
  });
  drawScaleBar(ctx, extentOf(model.bbox)[0], view.scale, plan.height);
  return { base64: pngOf(ctx), width, height };
}

/** A round number of drawing units, as long as it is in the picture. */
function drawScaleBar(ctx: CanvasRenderingContext2D, planWidth: number, scale: number, bottom: number): void {
  const bar = 10 ** Math.floor(Math.log10(planWidth / 4));
  ctx.fillStyle = "#111";
  ctx.fillRect(20, bottom - 18, bar * scale, 4);
  ctx.fillText(`${bar} drawing units`, 20, bottom - 24);
}

/** The model of one storey over its drawing, with the model's coordinates: what the AI checks. */
export function rasterizeBimCheck(
  model: DxfModel,
  interp: Interpretation,
  bim: BimModel,
  storey: number,
  toD: PointMap,
  maxDim = MAX_SIDE,
): Base64 {
  // The numbers of the grid stand at its ends, which lie outside the house and often outside its drawing.
  const box = bboxUnion(model.bbox, bboxOfPoints(gridCorners(bim).map(toD)));
  const { width, height } = sizeOf(box, maxDim, maxDim);
  const ctx = newCanvas(width, height);
  const view = fitView(box, width, height, 40);
  drawPlan(ctx, model, view, { colorMode: "role", roles: rolesOf(interp), background: "#101418", showTexts: true });
  drawBimOverlay(ctx, bim, view, { storey, toD, grid: "labelled" });
  return pngOf(ctx);
}

const rolesOf = (interp: Interpretation) =>
  new Map<string, LayerRole>(interp.layers.map(({ name, role }) => [name, role]));

const extentOf = (box: BBox | null) => (box ? bboxSize(box) : [1, 1]);

/** The box's own proportions. */
function sizeOf(box: BBox | null, maxWidth: number, maxHeight: number): { width: number; height: number } {
  const [planWidth, planHeight] = extentOf(box);
  const aspect = planWidth / Math.max(planHeight, 1e-6);
  const height = Math.round(maxWidth / aspect);
  if (height > maxHeight) return { width: Math.max(1, Math.round(maxHeight * aspect)), height: maxHeight };
  // A canvas without any height has no picture.
  return { width: maxWidth, height: Math.max(1, height) };
}

export function newCanvas(
  width: number,
  height: number,
  settings?: CanvasRenderingContext2DSettings,
): CanvasRenderingContext2D {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  return canvas.getContext("2d", settings) as CanvasRenderingContext2D;
}

export const pngOf = ({ canvas }: CanvasRenderingContext2D): Base64 => canvas.toDataURL("image/png").split(",")[1];
