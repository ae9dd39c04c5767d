import type { BBox } from "../../shared/geometry/box";
import { dist, type Point } from "../../shared/geometry/vector";
import { fitView, type PlanView, panned, toWorld, zoomed } from "./view";

/** What a canvas shows, and what the pointer means there. */
export interface PlanScene {
  /** Fitted into the canvas whenever it is another one. */
  bounds: BBox | null;
  /** Pixels that stay free around it. */
  margin?: number;
  /** The least and the most pixels per plan unit that one can zoom to. */
  scales?: readonly [least: number, most: number];
  /** Pixels from the press beyond which it is no click any more, even if it comes back. */
  clickRadius?: number;
  paint(ctx: CanvasRenderingContext2D, view: PlanView, frame: Frame): void;
  /** Takes a press of the main button for a drag of its own; any other press moves the plan. */
  grab?(at: Spot): Drag | null;
  /** A press let go where it began. */
  click?(at: Spot): void;
  hover?(at: Spot | null): void;
  /** The user has moved or zoomed the plan. */
  moved?(): void;
}

export interface Frame {
  /** The end of a zoom is painted once more. */
  isZooming: boolean;
  /** Asks for another frame. */
  again(): void;
}

export interface Spot {
  /** Pixels from the canvas's corner. */
  at: Point;
  /** Plan units. */
  point: Point;
  view: PlanView;
  shiftKey: boolean;
}

export interface Drag {
  move(to: Spot): void;
  end(): void;
  /** Ends it without effect where the pointer leaves the canvas; without this it goes on out there. */
  drop?(): void;
}

const ZOOM_STEP = 1.15;
/** Pixels that a wheel turns at a step; touchpads send steps in crumbs. */
const WHEEL_STEP = 40;
/** Pixels; a longer way is no click. */
export const CLICK_REACH = 3;
const PAN_STEP = 60;
/** Milliseconds without a step that end a zoom. */
const ZOOM_REST = 120;

/** Makes a canvas fill its box, sharp on every screen, and lets the wheel, the pointer and the keys move the plan. */
export class PanZoom {
  private scene: PlanScene = { bounds: null, paint: () => {} };
  /** None until the box has a size. */
  private view: PlanView | null = null;
  /** Nobody has touched the plan since it was fitted: it follows the box. */
  private isFitted = true;
  private drag: Drag | null = null;
  private frame = 0;
  /** Runs while a zoom goes on. */
  private zoomTimer = 0;
  private readonly listening = new AbortController();
  private readonly watcher = new ResizeObserver(([entry]) => this.resize(entry.contentRect));

  constructor(private readonly canvas: HTMLCanvasElement) {
    const { signal } = this.listening;
    // Else the page would scroll too.
    canvas.addEventListener("wheel", (event) => this.turnWheel(event), { signal, passive: false });
    canvas.addEventListener("pointerdown", (event) => this.press(event), { signal });
    // Where a page can scroll, the middle button would scroll it.
    canvas.addEventListener("mousedown", (event) => event.button === 1 && event.preventDefault(), { signal });
    canvas.addEventListener("pointermove", (event) => this.move(event), { signal });
    canvas.addEventListener("pointerup", () => this.release(), { signal });
    canvas.addEventListener("lostpointercapture", () => this.release(), { signal });
    canvas.addEventListener("pointerleave", () => this.scene.hover?.(null), { signal });
    canvas.addEventListener("keydown", (event) => this.pressKey(event), { signal });
    // The first label may be what makes the browser load its font.
    document.fonts.addEventListener("loadingdone", () => this.repaint(), { signal });
    // The box in device pixels also changes when the window goes to another screen.
    this.watcher.observe(canvas.parentElement as Element, { box: "device-pixel-content-box" });
  }

  dispose(): void {
    this.listening.abort();
    this.watcher.disconnect();
    cancelAnimationFrame(this.frame);
    clearTimeout(this.zoomTimer);
  }

  show(scene: PlanScene): void {
    const { bounds, paint } = this.scene;
    this.scene = scene;
    if (scene.bounds !== bounds) this.fit();
    else if (scene.paint !== paint) this.repaint();
  }

  /** Lets go of what is dragged: it stays as it was. */
  drop(): void {
    const { drag } = this;
    if (!drag?.drop) return;
    this.drag = null;
    drag.drop();
  }

  fit(): void {
    if (!this.view) return;
    this.look(this.fitted(this.view.width, this.view.height));
    this.isFitted = true;
  }

  private fitted(width: number, height: number): PlanView {
    const { bounds, margin } = this.scene;
    return fitView(bounds, width, height, margin);
  }

  private look(view: PlanView): void {
    this.view = view;
    this.isFitted = false;
    this.repaint();
  }

  private repaint(): void {
    this.frame ||= requestAnimationFrame(() => this.paint());
  }

  private paint(): void {
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    const ctx = this.canvas.getContext("2d", { alpha: false });
    if (!ctx || !this.view) return;
    const ratio = window.devicePixelRatio || 1;
    ctx.setTransform(ratio, 0, 0, ratio, 0, 0);
    this.scene.paint(ctx, this.view, { isZooming: this.zoomTimer !== 0, again: () => this.repaint() });
  }

  private resize({ width, height }: DOMRectReadOnly): void {
    if (width === 0 || height === 0) return;
    const { canvas, view } = this;
    const ratio = window.devicePixelRatio || 1;
    canvas.width = Math.round(width * ratio);
    canvas.height = Math.round(height * ratio);
    canvas.style.width = `${canvas.width / ratio}px`;
    canvas.style.height = `${canvas.height / ratio}px`;
    this.view = view && !this.isFitted ? { ...view, width, height } : this.fitted(width, height);
    // A canvas is empty after it got another size: not a frame later.
    this.paint();
  }

  private spotOf(event: MouseEvent, view: PlanView): Spot {
    const { left, top } = this.canvas.getBoundingClientRect();
    const at: Point = [event.clientX - left, event.clientY - top];
    return { at, point: toWorld(view, ...at), view, shiftKey: event.shiftKey };
  }

  private turnWheel(event: WheelEvent): void {
    event.preventDefault();
    if (!this.view || event.deltaY === 0) return;
    this.zoom(Math.max(-1, Math.min(1, -event.deltaY / WHEEL_STEP)), this.spotOf(event, this.view).at);
  }

  private zoom(steps: number, at: Point): void {
    if (!this.view) return;
    clearTimeout(this.zoomTimer);
    this.zoomTimer = window.setTimeout(() => {
      this.zoomTimer = 0;
      this.repaint();
    }, ZOOM_REST);
    const { scale } = this.view;
    const [least, most] = this.scene.scales ?? [0, Number.POSITIVE_INFINITY];
    // A plan that was fitted beyond the limits stays there until it comes nearer.
    const next = Math.min(Math.max(most, scale), Math.max(Math.min(least, scale), scale * ZOOM_STEP ** steps));
    this.look(zoomed(this.view, next / scale, ...at));
    this.scene.moved?.();
  }

  private press(event: PointerEvent): void {
    if (!this.view || this.drag) return;
    this.canvas.setPointerCapture(event.pointerId);
    // What a click brings up may take some of the box: the next one shall find the plan where it was.
    this.isFitted = false;
    const start = this.spotOf(event, this.view);
    const isMain = event.button === 0;
    this.drag = (isMain && this.scene.grab?.(start)) || this.panFrom(start, isMain);
  }

  private panFrom(start: Spot, canClick: boolean): Drag {
    const { clickRadius } = this.scene;
    let last = start;
    let farthest = 0;
    return {
      move: (to) => {
        const way = dist(to.at, start.at);
        farthest = Math.max(farthest, way);
        if (clickRadius !== undefined && farthest <= clickRadius) return;
        this.look(panned(to.view, to.at[0] - last.at[0], to.at[1] - last.at[1]));
        last = to;
        if (way < CLICK_REACH) return;
        this.canvas.dataset.panning = "";
        this.scene.moved?.();
      },
      end: () => {
        delete this.canvas.dataset.panning;
        const isNear = clickRadius === undefined ? dist(last.at, start.at) < CLICK_REACH : farthest <= clickRadius;
        const isClick = canClick && isNear;
        if (isClick && this.view)
          this.scene.click?.({ ...last, view: this.view, point: toWorld(this.view, ...last.at) });
      },
    };
  }

  private move(event: PointerEvent): void {
    if (!this.view) return;
    const spot = this.spotOf(event, this.view);
    if (this.drag?.drop && !isWithin(spot)) this.drop();
    if (this.drag) this.drag.move(spot);
    else this.scene.hover?.(isWithin(spot) ? spot : null);
  }

  private release(): void {
    const { drag } = this;
    this.drag = null;
    drag?.end();
  }

  private pressKey(event: KeyboardEvent): void {
    const { view } = this;
    if (!view || event.ctrlKey || event.metaKey || event.altKey) return;
    const middle: Point = [view.width / 2, view.height / 2];
    const move = PANS.get(event.key);
    if (move) this.look(panned(view, ...move));
    else if (event.key === "+" || event.key === "=") this.zoom(1, middle);
    else if (event.key === "-") this.zoom(-1, middle);
    else if (event.key === "0") this.fit();
    else return;
    event.preventDefault();
  }
}

const isWithin = ({ at: [x, y], view }: Spot): boolean => x >= 0 && y >= 0 && x <= view.width && y <= view.height;

/** What lies in the arrow's direction comes into sight. */
const PANS = new Map<string, Point>([
  ["ArrowLeft", [PAN_STEP, 0]],
  ["ArrowRight", [-PAN_STEP, 0]],
  ["ArrowUp", [0, PAN_STEP]],
  ["ArrowDown", [0, -PAN_STEP]],
]);
