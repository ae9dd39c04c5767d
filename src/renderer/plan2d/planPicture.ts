import type { DxfModel } from "../../shared/dxf/model";
import { drawInSteps, drawLayers, isLargeInSight, MOST_LINES, type PlanLook, prepareToDraw } from "./drawPlan";
import type { Frame } from "./panZoom";
import { type PlanView, toPx, toWorld } from "./view";

export interface ShownPlan {
  model: DxfModel;
  look: PlanLook;
  view: PlanView;
}

/** Milliseconds in a frame for what drawing a large plan needs. */
const PREPARATION_MS = 20;

/**
 * The drawing as it was last painted. Moving the plan moves the picture and paints only what comes into sight, so a
 * drawing of any size follows the hand.
 */
export class PlanPicture {
  private front = newContext();
  /** A canvas copies itself slowly, but quickly to another one. */
  private back = newContext();
  private shown: ShownPlan | null = null;
  /** What the back is getting of a large drawing. */
  private coming: { plan: ShownPlan; steps: Generator<number> } | null = null;

  /** Fills the target. Until a large drawing is painted, its last picture is shown, stretched if need be. */
  show(target: CanvasRenderingContext2D, plan: ShownPlan, frame: Frame): void {
    const { width, height } = target.canvas;
    if (fitInto(this.back, width, height)) this.coming = null;
    const isPainted =
      isSamePicture(this.shown, plan) && this.front.canvas.width === width && this.front.canvas.height === height;
    if (!isPainted && !this.renew(plan, frame)) {
      this.stretch(target, plan);
      if (!frame.isZooming) frame.again();
      return;
    }
    fitInto(this.back, width, height);
    this.scroll(plan.view);
    target.save();
    target.resetTransform();
    target.drawImage(this.front.canvas, 0, 0);
    target.restore();
  }

  /** A little in every frame when the drawing is large; answers whether that is done. */
  private renew(plan: ShownPlan, { isZooming }: Frame): boolean {
    const { model, look, view } = plan;
    if (!prepareToDraw(model, look, performance.now() + PREPARATION_MS)) return false;
    if (isLargeInSight(model, view, look)) return !isZooming && this.paintOn(plan);
    this.paintAll(plan);
    return true;
  }

  private paintAll(plan: ShownPlan): void {
    const { width, height } = this.back.canvas;
    fitInto(this.front, width, height);
    this.paint(this.front, plan, 0, 0, width, height);
    this.shown = plan;
    this.coming = null;
  }

  /** As much as a frame bears; answers whether that was the rest. The plan may move meanwhile. */
  private paintOn(plan: ShownPlan): boolean {
    if (!this.coming || !isSamePicture(this.coming.plan, plan)) {
      const { back } = this;
      const ratio = back.canvas.width / plan.view.width;
      back.setTransform(ratio, 0, 0, ratio, 0, 0);
      this.coming = { plan, steps: drawInSteps(back, plan.model, plan.view, plan.look) };
    }
    const { coming } = this;
    // Not by the clock: browsers put painting off until the picture is needed.
    for (let lines = 0; lines < MOST_LINES; ) {
      const { done, value } = coming.steps.next();
      if (done) {
        [this.front, this.back] = [this.back, this.front];
        this.shown = coming.plan;
        this.coming = null;
        return true;
      }
      lines += value;
    }
    return false;
  }

  /** What is there: the last picture, and where it has nothing the one that is coming. */
  private stretch(target: CanvasRenderingContext2D, { model, look, view }: ShownPlan): void {
    target.fillStyle = look.background;
    target.fillRect(0, 0, view.width, view.height);
    const lay = ({ canvas }: CanvasRenderingContext2D, old: PlanView) => {
      const [x, y] = toPx(view, toWorld(old, 0, 0));
      const factor = view.scale / old.scale;
      target.drawImage(canvas, x, y, old.width * factor, old.height * factor);
    };
    if (this.coming?.plan.model === model) lay(this.back, this.coming.plan.view);
    if (this.shown?.model === model) lay(this.front, this.shown.view);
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

/** The same but for the place: one can be moved to where the other is. */
const isSamePicture = (a: ShownPlan | null, b: ShownPlan): boolean =>
  a?.model === b.model && a.look === b.look && a.view.scale === b.view.scale;

/** Answers whether the canvas had another size; it is empty then. */
function fitInto({ canvas }: CanvasRenderingContext2D, width: number, height: number): boolean {
  if (canvas.width === width && canvas.height === height) return false;
  canvas.width = width;
  canvas.height = height;
  return true;
}

const newContext = () =>
  document.createElement("canvas").getContext("2d", { alpha: false }) as CanvasRenderingContext2D;
