import type { DxfModel } from "../../shared/dxf/model";
import { drawLayers, isLargeInSight, type PlanLook } from "./drawPlan";
import type { Frame } from "./panZoom";
import { type PlanView, toPx, toWorld } from "./view";

export interface ShownPlan {
  model: DxfModel;
  look: PlanLook;
  view: PlanView;
}

/** A large drawing is painted in as many frames. */
const BANDS = 16;

/**
 * The drawing as it was last painted. Moving the plan moves the picture and paints only what comes into sight, so a
 * drawing of any size follows the hand.
 */
export class PlanPicture {
  private front = newContext();
  /** A canvas copies itself slowly, but quickly to another one. */
  private back = newContext();
  private shown: ShownPlan | null = null;
  /** What the back is getting after a zoom. */
  private coming: { plan: ShownPlan; painted: number } | null = null;

  /** Fills the target. While a zoom goes on, a large drawing is only stretched. */
  show(target: CanvasRenderingContext2D, plan: ShownPlan, frame: Frame): void {
    const { model, look, view } = plan;
    const { width, height } = target.canvas;
    if (this.front.canvas.width !== width || this.front.canvas.height !== height) this.resize(width, height);
    const { shown } = this;
    const isKnown = shown?.model === model && shown.look === look;
    if (!isKnown) this.paintAll(plan);
    else if (shown.view.scale !== view.scale) {
      if (!isLargeInSight(model, view, look)) this.paintAll(plan);
      else if (frame.isZooming || !this.paintNextBand(plan)) {
        this.stretch(target, shown, view);
        if (!frame.isZooming) frame.again();
        return;
      }
    }
    this.scroll(view);
    target.save();
    target.resetTransform();
    target.drawImage(this.front.canvas, 0, 0);
    target.restore();
  }

  private resize(width: number, height: number): void {
    for (const { canvas } of [this.front, this.back]) {
      canvas.width = width;
      canvas.height = height;
    }
    this.shown = null;
  }

  private paintAll(plan: ShownPlan): void {
    const { width, height } = this.front.canvas;
    this.paint(this.front, plan, 0, 0, width, height);
    this.shown = plan;
    this.coming = null;
  }

  /** Tells whether it was the last one. The plan may move meanwhile. */
  private paintNextBand(plan: ShownPlan): boolean {
    const { width, height } = this.back.canvas;
    if (this.coming?.plan.view.scale !== plan.view.scale) this.coming = { plan, painted: 0 };
    const { coming } = this;
    const band = Math.ceil(height / BANDS);
    this.paint(this.back, coming.plan, 0, coming.painted, width, band);
    coming.painted += band;
    if (coming.painted < height) return false;
    [this.front, this.back] = [this.back, this.front];
    this.shown = coming.plan;
    this.coming = null;
    return true;
  }

  private stretch(target: CanvasRenderingContext2D, { view: old, look }: ShownPlan, view: PlanView): void {
    const [x, y] = toPx(view, toWorld(old, 0, 0));
    const factor = view.scale / old.scale;
    target.fillStyle = look.background;
    target.fillRect(0, 0, view.width, view.height);
    target.drawImage(this.front.canvas, x, y, old.width * factor, old.height * factor);
  }

  /** By whole pixels, so that old and new parts fit together; the rest is less than one can see. */
  private scroll(to: PlanView): void {
    const shown = this.shown as ShownPlan;
    const { width, height } = this.front.canvas;
    const ratio = width / to.width;
    const dx = Math.round((to.ox - shown.view.ox) * ratio);
    const dy = Math.round((to.oy - shown.view.oy) * ratio);
    if (dx === 0 && dy === 0) return;
    const moved = { ...shown, view: { ...to, ox: shown.view.ox + dx / ratio, oy: shown.view.oy + dy / ratio } };
    this.shown = moved;
    this.coming = null;
    this.back.resetTransform();
    this.back.drawImage(this.front.canvas, dx, dy);
    [this.front, this.back] = [this.back, this.front];
    if (dx !== 0) this.paint(this.front, moved, dx > 0 ? 0 : width + dx, 0, Math.abs(dx), height);
    if (dy !== 0) this.paint(this.front, moved, 0, dy > 0 ? 0 : height + dy, width, Math.abs(dy));
  }

  /** That part of the canvas, in its own pixels. */
  private paint(
    ctx: CanvasRenderingContext2D,
    { model, look, view }: ShownPlan,
    x: number,
    y: number,
    width: number,
    height: number,
  ): void {
    const ratio = ctx.canvas.width / view.width;
    const part: PlanView = {
      scale: view.scale,
      ox: view.ox - x / ratio,
      oy: view.oy - y / ratio,
      width: width / ratio,
      height: height / ratio,
    };
    ctx.save();
    ctx.setTransform(ratio, 0, 0, ratio, x, y);
    ctx.beginPath();
    ctx.rect(0, 0, part.width, part.height);
    ctx.clip();
    drawLayers(ctx, model, part, look);
    ctx.restore();
  }
}

const newContext = () =>
  document.createElement("canvas").getContext("2d", { alpha: false }) as CanvasRenderingContext2D;
