/*
 * Paints numbered pins on the 2D plan for the annotations of one storey. Positions pass through
 * `toD` into plan units and then through `toPx` into pixels, so all sizes below are in pixels and
 * don't grow with the zoom. A placeholder gets its tinted footprint first, so that its own pin
 * lies on top.
 */
import type { Annotation } from "../../shared/bim/annotation";
import type { PointMap } from "../../shared/bim/plan/flatten";
import type { Point } from "../../shared/geometry/vector";
import { fillRing } from "./drawModel";
import { boxOf, footprint } from "./objectEdit";
import { drawTag, LABEL_FONT } from "./tags";
import { type PlanView, toPx } from "./view";

const AMBER = "#e9a23b";
const SELECTED = "#f3c46b";
const INK = "#14161a";

/** The storey's notes and objects. Each carries its number in the whole list, whatever is on other storeys. */
export function drawAnnotationPins(
  ctx: CanvasRenderingContext2D,
  view: PlanView,
  list: readonly Annotation[],
  storey: number,
  toD: PointMap,
  selected?: string | null,
): void {
  const place = (p: Point) => toPx(view, toD(p));
  list.forEach((annotation, i) => {
    if (annotation.storey !== storey) return;
    if (annotation.placeholder) {
      fillRing(ctx, footprint(boxOf(annotation)).map(place), "rgba(233,162,59,0.25)");
      ctx.strokeStyle = AMBER;
      ctx.lineWidth = 1;
      // Strokes the ring that `fillRing` left as the current path; a `beginPath` in between would
      // lose the outline.
      ctx.stroke();
    }
    drawPin(ctx, place(annotation.position), i + 1, annotation.text, annotation.id === selected);
  });
}

function drawPin(
  ctx: CanvasRenderingContext2D,
  [x, y]: Point,
  number: number,
  text: string,
  isSelected: boolean,
): void {
  const radius = isSelected ? 12 : 10;
  ctx.beginPath();
  ctx.arc(x, y, radius, 0, 2 * Math.PI);
  ctx.fillStyle = isSelected ? SELECTED : AMBER;
  ctx.fill();
  ctx.strokeStyle = INK;
  ctx.lineWidth = 2;
  ctx.stroke();

  ctx.save();
  ctx.fillStyle = INK;
  ctx.font = `bold 11px ${LABEL_FONT}`;
  ctx.textAlign = "center";
  ctx.textBaseline = "middle";
  ctx.fillText(String(number), x, y + 0.5);
  ctx.restore();

  // A text of 28 characters stays whole, while one of 29 is cut to 27 and the ellipsis. The tag
  // starts two pixels beyond the circle, so it moves along when selection widens the radius.
  if (text) drawTag(ctx, text.length > 28 ? `${text.slice(0, 27)}…` : text, x + radius + 2, y - 9, "#e8eaee");
}
