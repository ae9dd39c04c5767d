/*
 * Draws a survey and the building's footprint on a canvas as a preview. The bounds are computed
 * separately from the drawing, which takes a ready view and converts survey points to pixels
 * through it. Layers are painted from the background up, so the footprint and the scale bar end on
 * top.
 */
import { type BBox, bboxOfPoints } from "../../shared/geometry/box";
import type { Ring } from "../../shared/geometry/polygon";
import type { Point } from "../../shared/geometry/vector";
import type { SiteData } from "../../shared/site/types";
import { LABEL_FONT } from "../plan2d/tags";
import { type PlanView, toPx } from "../plan2d/view";

type Context = CanvasRenderingContext2D;

/** Around the survey and the building, in survey metres. */
export function previewBounds({ bbox }: SiteData, footprint: Ring | null): BBox | null {
  // Two opposite corners are enough to stand for the survey's whole box.
  const corners: Point[] = bbox
    ? [
        [bbox.minX, bbox.minY],
        [bbox.maxX, bbox.maxY],
      ]
    : [];
  return bboxOfPoints([...corners, ...(footprint ?? [])]);
}

/** What was read of a survey, each kind in its colour, and where the building stands on it. */
export function drawSurvey(context: Context, view: PlanView, data: SiteData, footprint: Ring | null): void {
  context.fillStyle = "#0f1114";
  context.fillRect(0, 0, view.width, view.height);
  context.lineJoin = "round";
  drawContours(context, view, data.contours);
  context.fillStyle = "#e9a23b";
  for (const { p } of data.spots) {
    const [x, y] = toPx(view, p);
    context.fillRect(x - 1.5, y - 1.5, 3, 3);
  }
  for (const road of data.roads) stroke(context, view, road, "#9b9b9b", 3);
  if (data.boundary) stroke(context, view, closed(data.boundary), "#f3c46b", 2);
  if (data.buildingOutline) {
    context.setLineDash([6, 4]);
    stroke(context, view, closed(data.buildingOutline), "white", 2);
    // The dash pattern stays on the context, so without this reset the footprint's outline would
    // be dashed too.
    context.setLineDash([]);
  }
  context.fillStyle = "rgba(94,194,122,0.5)";
  for (const { position, radius } of data.trees) {
    context.beginPath();
    // Small crowns stay visible: a radius of 3 m at 0.4 pixels a metre would be 1.2 pixels and is
    // raised to 2.
    context.arc(...toPx(view, position), Math.max(2, radius * view.scale), 0, 2 * Math.PI);
    context.fill();
  }
  if (footprint && footprint.length >= 3) {
    // stroke leaves its path on the context, and the fill below uses that same path. Nothing may
    // begin a new path in between.
    stroke(context, view, closed(footprint), "#e9a23b", 2);
    context.fillStyle = "rgba(233,162,59,0.35)";
    context.fill();
  }
  drawScaleBar(context, view);
}

/** From blue for the lowest to red for the highest. */
function drawContours(context: Context, view: PlanView, contours: SiteData["contours"]): void {
  const heights = contours.map(({ z }) => z);
  const lowest = heights.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
  // The lower limit avoids dividing by zero when all contours have one height; they then get hue
  // 220.
  const range = Math.max(1e-6, heights.reduce((a, b) => Math.max(a, b), Number.NEGATIVE_INFINITY) - lowest);
  for (const { z, points } of contours) {
    // Heights of 100, 105 and 110 m give the hues 220, 120 and 20.
    const hue = Math.round(220 - (200 * (z - lowest)) / range);
    stroke(context, view, points, `hsl(${hue}, 70%, 55%)`, 1);
  }
}

const closed = (ring: Ring): Ring => [...ring, ring[0]];

function stroke(context: Context, view: PlanView, points: readonly Point[], color: string, width: number): void {
  context.beginPath();
  // On an empty path the first lineTo only sets the starting point, so no moveTo is needed.
  for (const point of points) context.lineTo(...toPx(view, point));
  context.strokeStyle = color;
  context.lineWidth = width;
  context.stroke();
}

/** Of 1, 10 or 100 metres, at most a quarter of what is seen. */
function drawScaleBar(context: Context, { scale, width, height }: PlanView): void {
  // For 800 pixels at 4 pixels a metre, 200 m are seen and a quarter is 50 m. Rounded down to a
  // power of ten, the bar stands for 10 m and is 40 pixels long.
  const length = 10 ** Math.floor(Math.log10(width / scale / 4));
  context.fillStyle = "#e8eaee";
  context.fillRect(24, height - 26, length * scale, 2);
  context.font = `11px ${LABEL_FONT}`;
  context.fillText(`${length} m`, 24, height - 30);
}
