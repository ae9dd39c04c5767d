import type { BBox } from "../../shared/geometry/box";
import type { Point } from "../../shared/geometry/vector";

/** How plan coordinates, y up, lie on a canvas, y down. */
export interface PlanView {
  /** Pixels per plan unit. */
  scale: number;
  /** Where the plan's origin lies, in pixels. */
  ox: number;
  oy: number;
  /** The canvas, in pixels. */
  width: number;
  height: number;
}

export const toPx = ({ scale, ox, oy }: PlanView, [x, y]: Readonly<Point>): Point => [ox + x * scale, oy - y * scale];

export const toWorld = ({ scale, ox, oy }: PlanView, px: number, py: number): Point => [
  (px - ox) / scale,
  (oy - py) / scale,
];

/** The whole box in the middle of the canvas, with `pad` pixels free around it. */
export function fitView(box: BBox | null, width: number, height: number, pad = 24): PlanView {
  if (!box) return { scale: 1, ox: width / 2, oy: height / 2, width, height };
  const spanX = Math.max(1e-6, box.maxX - box.minX);
  const spanY = Math.max(1e-6, box.maxY - box.minY);
  const scale = Math.min(inner(width, pad) / spanX, inner(height, pad) / spanY);
  return {
    scale,
    ox: width / 2 - ((box.minX + box.maxX) / 2) * scale,
    oy: height / 2 + ((box.minY + box.maxY) / 2) * scale,
    width,
    height,
  };
}

/** Long thin drawings make canvases that are lower than their margins; half of such a side stays for the drawing. */
const inner = (side: number, pad: number): number => (side > 2 * pad ? side - 2 * pad : side / 2);

export const panned = (view: PlanView, dx: number, dy: number): PlanView => ({
  ...view,
  ox: view.ox + dx,
  oy: view.oy + dy,
});

/** What lies under that pixel stays there. */
export function zoomed(view: PlanView, factor: number, px: number, py: number): PlanView {
  const scale = view.scale * factor;
  const [x, y] = toWorld(view, px, py);
  return { ...view, scale, ox: px - x * scale, oy: py + y * scale };
}
