import type { PointMap } from "../../../shared/bim/plan/flatten";
import { type PlanView, toPx } from "../../plan2d/view";
import type { ElementBody } from "./elements";

/** `toD` leads from model metres to the view's plan units. */
export function drawSelection(ctx: CanvasRenderingContext2D, view: PlanView, body: ElementBody, toD: PointMap): void {
  ctx.save();
  ctx.beginPath();
  for (const point of body.outline) ctx.lineTo(...toPx(view, toD(point)));
  ctx.closePath();
  ctx.fillStyle = "rgba(107,166,255,0.35)";
  ctx.fill();
  ctx.strokeStyle = "#6ba6ff";
  ctx.lineWidth = 2.5;
  ctx.stroke();
  ctx.restore();
}
