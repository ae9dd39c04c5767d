import type { PointMap } from "../../../shared/bim/plan/flatten";
import { bboxCenter, bboxOfPoints, bboxSize } from "../../../shared/geometry/box";
import type { ElementBody } from "../../building/elements";
import { type PlanView, toPx } from "../../plan2d/view";

/** Pixels; what is smaller gets a circle round it, to be found at a glance. */
const SMALL = 18;

/** `toD` leads from model metres to the view's plan units. */
export function drawSelection(ctx: CanvasRenderingContext2D, view: PlanView, body: ElementBody, toD: PointMap): void {
  const outline = body.outline.map((point) => toPx(view, toD(point)));
  const box = bboxOfPoints(outline);
  if (!box) return;
  ctx.save();
  ctx.fillStyle = "rgba(107,166,255,0.35)";
  ctx.strokeStyle = "#6ba6ff";
  ctx.lineWidth = 2.5;
  ctx.beginPath();
  for (const point of outline) ctx.lineTo(...point);
  ctx.closePath();
  ctx.fill();
  if (Math.max(...bboxSize(box)) < SMALL) {
    const [x, y] = bboxCenter(box);
    ctx.moveTo(x + SMALL, y);
    ctx.arc(x, y, SMALL, 0, 2 * Math.PI);
  }
  ctx.stroke();
  ctx.restore();
}
