import type { DxfModel } from "../../shared/dxf/model";
import { drawLayers, isLargeInSight, type PlanLook } from "./drawPlan";
import { type PlanView, toPx, toWorld } from "./view";

export interface ShownPlan {
  model: DxfModel;
  look: PlanLook;
  view: PlanView;
}

/**
 * The drawing as it was last painted. Moving the plan moves the picture and paints only what comes into sight, so a
 * drawing of any size follows the hand.
 */
export class PlanPicture {
  private front = newContext();
  /** A canvas copies itself slowly, but quickly to another one. */
  private back = newContext();
  private shown: ShownPlan | null = null;

  /** Fills the target. While it `isZooming`, a large drawing is only stretched. */
  show(target: CanvasRenderingContext2D, plan: ShownPlan, isZooming: boolean): void {
    const { model, look, view } = plan;
    const { width, height } = target.canvas;
    if (this.front.canvas.width !== width || this.front.canvas.height !== height) this.resize(width, height);
    const { shown } = this;
    const isKnown = shown?.model === model && shown.look === look;
    const isMoved = isKnown && shown.view.scale === view.scale;
    if (isKnown && !isMoved && isZooming && isLargeInSight(model, view, look)) {
      this.stretch(target, shown, view);
      return;
    }
    if (isMoved) this.scroll(shown, view);
    else {
      this.shown = plan;
      this.paint(plan, 0, 0, width, height);
    }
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

  private stretch(target: CanvasRenderingContext2D, { view: old, look }: ShownPlan, view: PlanView): void {
    const [x, y] = toPx(view, toWorld(old, 0, 0));
    const factor = view.scale / old.scale;
    target.fillStyle = look.background;
    target.fillRect(0, 0, view.width, view.height);
    target.drawImage(this.front.canvas, x, y, old.width * factor, old.height * factor);
  }

  /** By whole pixels, so that old and new parts fit together; the rest is less than one can see. */
  private scroll(shown: ShownPlan, to: PlanView): void {
    const { width, height } = this.front.canvas;
    const ratio = width / to.width;
    const dx = Math.round((to.ox - shown.view.ox) * ratio);
    const dy = Math.round((to.oy - shown.view.oy) * ratio);
    if (dx === 0 && dy === 0) return;
    const moved = { ...shown, view: { ...to, ox: shown.view.ox + dx / ratio, oy: shown.view.oy + dy / ratio } };
    this.shown = moved;
    this.back.resetTransform();
    this.back.drawImage(this.front.canvas, dx, dy);
    [this.front, this.back] = [this.back, this.front];
    if (dx !== 0) this.paint(moved, dx > 0 ? 0 : width + dx, 0, Math.abs(dx), height);
    if (dy !== 0) this.paint(moved, 0, dy > 0 ? 0 : height + dy, width, Math.abs(dy));
  }

  /** That part of the canvas, in its own pixels. */
  private paint({ model, look, view }: ShownPlan, x: number, y: number, width: number, height: number): void {
    const { front } = this;
    const ratio = front.canvas.width / view.width;
    const part: PlanView = {
      scale: view.scale,
      ox: view.ox - x / ratio,
      oy: view.oy - y / ratio,
      width: width / ratio,
      height: height / ratio,
    };
    front.save();
    front.setTransform(ratio, 0, 0, ratio, x, y);
    front.beginPath();
    front.rect(0, 0, part.width, part.height);
    front.clip();
    drawLayers(front, model, part, look);
    front.restore();
  }
}

const newContext = () =>
  document.createElement("canvas").getContext("2d", { alpha: false }) as CanvasRenderingContext2D;
