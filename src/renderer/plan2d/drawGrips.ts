/*
 * Draws the handles around an object and the label that tells its measures while it is dragged.
 * Both work from the same box: `screenGrips` turns it into named handle positions in pixels, and
 * `drawMeasure` reads its numbers directly.
 */
import { screenGrips } from "./noteHits";
import type { Grip, ObjectBox } from "./objectEdit";
import { drawTag } from "./tags";
import { type PlanView, toPx } from "./view";

export function drawGrips(ctx: CanvasRenderingContext2D, view: PlanView, box: ObjectBox): void {
  const grips = screenGrips(box, view);
  const at = (name: Grip) => grips.find(({ grip }) => grip === name)?.at ?? [0, 0];
  // The line to the turning handle comes first, so that the handles cover both its ends.
  ctx.beginPath();
  ctx.moveTo(...(at("d+") as [number, number]));
  ctx.lineTo(...(at("turn") as [number, number]));
  ctx.strokeStyle = "#ffffff";
  ctx.lineWidth = 1;
  ctx.stroke();

  ctx.strokeStyle = "#10141a";
  ctx.lineWidth = 1.5;
  for (const {
    grip,
    at: [x, y],
  } of grips) {
    ctx.beginPath();
    if (grip === "turn") ctx.arc(x, y, 5.5, 0, 2 * Math.PI);
    else ctx.rect(x - 4.5, y - 4.5, 9, 9);
    ctx.fillStyle = grip === "turn" ? "#ffd45a" : "#ffffff";
    ctx.fill();
    ctx.stroke();
  }
}

/** What the drag has come to, in words under the object. */
export function drawMeasure(ctx: CanvasRenderingContext2D, view: PlanView, box: ObjectBox, isMove: boolean): void {
  const { position, size, rotationDeg } = box;
  // A move to [1.234, 5] reads "(1.23, 5.00) m"; otherwise a box of 2 by 0.6 turned by 44.6 reads
  // "2.00 × 0.60 m · 45°".
  const text = isMove
    ? `(${position[0].toFixed(2)}, ${position[1].toFixed(2)}) m`
    : `${size.w.toFixed(2)} × ${size.d.toFixed(2)} m · ${Math.round(rotationDeg)}°`;
  const [x, y] = toPx(view, position);
  drawTag(ctx, text, x, y + 14, "#f3c46b", "center");
}
