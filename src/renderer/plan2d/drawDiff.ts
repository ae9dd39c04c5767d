/*
 * Paints the differences between a drawing and its model as two sets of lines over the plan. Both
 * sets go through `toD` and `toPx`, and each is gathered into one path and stroked once. The blue
 * dashes come second, so they lie over red where the two meet.
 */
import type { BimModel } from "../../shared/bim/model";
import type { PointMap } from "../../shared/bim/plan/flatten";
import type { PlanDiff } from "../../shared/bim/planDiff";
import type { Point } from "../../shared/geometry/vector";
import { type PlanView, toPx } from "./view";

/** Red: drawn wall lines without a wall. Blue: walls of the model without lines under them. */
export function drawPlanDiff(
  ctx: CanvasRenderingContext2D,
  view: PlanView,
  diff: Pick<PlanDiff, "uncovered" | "unsupported">,
  bim: BimModel,
  storey: number,
  toD: PointMap,
): void {
  const addLine = (a: Point, b: Point) => {
    ctx.moveTo(...toPx(view, toD(a)));
    ctx.lineTo(...toPx(view, toD(b)));
  };
  ctx.save();
  ctx.lineCap = "round";
  ctx.strokeStyle = "#ff5a5a";
  ctx.lineWidth = 3;
  ctx.beginPath();
  for (const { a, b } of diff.uncovered) addLine(a, b);
  ctx.stroke();

  // The entries name walls only by id, so the ends and the storey come from the model's own walls
  // below.
  const unsupported = new Set(diff.unsupported.map(({ wallId }) => wallId));
  ctx.strokeStyle = "#4cc9f0";
  ctx.lineWidth = 2;
  ctx.setLineDash([6, 4]);
  ctx.beginPath();
  for (const wall of bim.walls) {
    if (wall.storey === storey && unsupported.has(wall.id)) addLine(wall.start, wall.end);
  }
  ctx.stroke();
  ctx.restore();
}
