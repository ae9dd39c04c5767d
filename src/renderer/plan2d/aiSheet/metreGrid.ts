import { type BBox, bboxSize } from "../../../shared/geometry/box";
import type { Point } from "../../../shared/geometry/vector";
import { type PlanView, toPx } from "../view";

const DIVISIONS = 20;
const STRONG = "rgba(40,110,220,0.55)";
const FAINT = "rgba(40,110,220,0.22)";
const INK = "#0b3d91";
/** Lines at a border count as inside it. */
const SLACK = 1e-9;

/**
 * Lines of round metres over a window of a drawing, each with its number at both ends. They count from `origin`, the
 * lower-left corner of the whole drawing. Answers the metres from line to line.
 */
export function drawMetreGrid(
  ctx: CanvasRenderingContext2D,
  view: PlanView,
  window: BBox,
  origin: Point,
  toMeters: number,
): number {
  const metres = roundStep((Math.max(...bboxSize(window)) * toMeters) / DIVISIONS);
  const step = metres / toMeters;
  const [left, top] = toPx(view, [window.minX, window.maxY]);
  const [right, bottom] = toPx(view, [window.maxX, window.minY]);
  const written = (i: number) => (metres >= 1 ? String(Math.round(i * metres)) : (i * metres).toFixed(1));
  const write = (text: string, align: CanvasTextAlign, x: number, y: number) => {
    ctx.textAlign = align;
    ctx.fillText(text, x, y);
  };

  ctx.save();
  ctx.font = "bold 13px system-ui, sans-serif";
  ctx.textBaseline = "middle";
  ctx.fillStyle = INK;
  ctx.lineWidth = 1;
  const line = (i: number, from: Point, to: Point) => {
    ctx.strokeStyle = i % 5 === 0 ? STRONG : FAINT;
    ctx.beginPath();
    ctx.moveTo(...from);
    ctx.lineTo(...to);
    ctx.stroke();
  };
  for (const i of linesBetween(window.minX - origin[0], window.maxX - origin[0], step)) {
    const x = Math.round(toPx(view, [origin[0] + i * step, 0])[0]) + 0.5;
    line(i, [x, top], [x, bottom]);
    write(written(i), "center", x, bottom + 16);
    write(written(i), "center", x, top - 14);
  }
  for (const j of linesBetween(window.minY - origin[1], window.maxY - origin[1], step)) {
    const y = Math.round(toPx(view, [0, origin[1] + j * step])[1]) + 0.5;
    line(j, [left, y], [right, y]);
    write(written(j), "right", left - 6, y);
    write(written(j), "left", right + 6, y);
  }
  ctx.font = "bold 12px system-ui, sans-serif";
  write("m", "left", left - 38, bottom + 16);
  ctx.restore();
  return metres;
}

function* linesBetween(from: number, to: number, step: number): Generator<number> {
  for (let i = Math.ceil(from / step - SLACK); i * step <= to + SLACK; i++) yield i;
}

/** The next 1, 2 or 5 of some power of ten. */
function roundStep(least: number): number {
  const power = 10 ** Math.floor(Math.log10(least));
  const share = least / power;
  return power * ([1, 2, 5].find((round) => share <= round) ?? 10);
}
