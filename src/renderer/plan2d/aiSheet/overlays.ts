/*
 * Lays numbered shapes over a drawing that is already on the canvas: bars, boxes, outlines, marks
 * or a whole building model. Shapes come in drawing units with y upwards, and toPx turns them into
 * pixels with y downwards, while line widths, plates and margins are set in pixels. Bars, marks
 * and the model are filled first and numbered afterwards, so no fill hides a number. Numbers of
 * bars, walls, openings and stairs go through Labels, which looks for a free place; the others
 * stand at a fixed spot.
 */
import { midpoint, pointBetween } from "../../../shared/bim/walls/measures";
import { wallPolygon } from "../../../shared/bim/walls/wallAxis";
import type { BBox } from "../../../shared/geometry/box";
import { centreOf } from "../../../shared/geometry/polygon";
import type { Segment } from "../../../shared/geometry/segment";
import { add, dist, dot, norm, type Point, perp, sub } from "../../../shared/geometry/vector";
import type { OpeningKind } from "../../../shared/interpretation/record";
import { fillRing } from "../drawModel";
import { type PlanView, toPx } from "../view";
import { drawPlate, Labels } from "./labels";

/*
 * What is laid over a drawing so that the assistant can speak of it by number. Places and thicknesses are drawing units.
 */

interface Band extends Segment {
  /**
   * The full thickness, from face to face; the drawing functions halve it for bandRing.
   */
  thickness: number;
}

/** A wall in as many pieces as its openings leave. */
export interface Bar {
  n: number;
  colour: keyof typeof BARS;
  pieces: Band[];
}

export interface NumberedBox {
  n: number;
  bbox: BBox;
}

export interface NumberedOutline {
  n: number;
  points: readonly Point[];
  /**
   * When true, the drawing code joins the last point to the first, so the first need not be
   * repeated.
   */
  closed: boolean;
}

export interface NumberedMark {
  n: number;
  corners: readonly Point[];
}

/** A building model over its drawing. */
export interface ModelOverlay {
  rooms: { polygon: readonly Point[]; label: string; at: Point }[];
  walls: (Band & { n: number })[];
  openings: (Band & {
    n: number;
    kind: OpeningKind;
    /** A door's, from its hinge to its free end. */
    leaf?: readonly [Point, Point];
  })[];
  stairs?: { n: number; polygon: readonly Point[] }[];
  /** Ends of walls that touch nothing. */
  free: readonly Point[];
}

/**
 * The fills are translucent, so the drawing stays readable below them; the badges are opaque, so
 * the white numbers stand out.
 */
const BARS = {
  red: { fill: "rgba(225,30,30,0.42)", badge: "#c01010" },
  purple: { fill: "rgba(170,0,200,0.42)", badge: "#8a00a8" },
  orange: { fill: "rgba(255,140,0,0.5)", badge: "#c06a00" },
  blue: { fill: "rgba(0,120,255,0.42)", badge: "#0a55d0" },
};

/** Shared by everything whose number has a colour of its own. */
const MARK_COLORS = [
  "#d62728",
  "#1f77b4",
  "#2ca02c",
  "#9467bd",
  "#ff7f0e",
  "#17becf",
  "#8c564b",
  "#e377c2",
  "#bcbd22",
  "#7f7f7f",
];
/**
 * Numbers start at 1, and the colours repeat after ten: 1 and 11 both take the first. Zero would
 * give no colour.
 */
const colorOf = (n: number): string => MARK_COLORS[(n - 1) % MARK_COLORS.length];

/** Where a wall's number may stand: in its middle first. */
const SHARES = [0.5, 0.3, 0.7, 0.15, 0.85];

type Context = CanvasRenderingContext2D;

export function drawBars(ctx: Context, view: PlanView, bars: readonly Bar[]): void {
  for (const { colour, pieces } of bars) {
    for (const piece of pieces) fillRing(ctx, bandRing(view, piece, piece.thickness / 2, 1.5), BARS[colour].fill);
  }
  const labels = new Labels(ctx, { font: "bold 15px Helvetica, Arial, sans-serif", height: 20 });
  for (const { n, colour, pieces } of bars) {
    // Without pieces there is no place for a number, and the reduce below has no start value, so
    // it would throw on an empty list.
    if (pieces.length === 0) continue;
    // The number goes on the longest piece, the first one if several are equally long.
    const { a, b } = pieces.reduce((most, piece) => (dist(piece.a, piece.b) > dist(most.a, most.b) ? piece : most));
    labels.put(String(n), BARS[colour].badge, placesOn(view, a, b));
  }
}

export function drawBoxes(ctx: Context, view: PlanView, boxes: readonly NumberedBox[]): void {
  for (const { n, bbox } of boxes) {
    // The upper left corner in pixels is minX with maxY, because y turns over. The frame is set 5
    // pixels outside the box to keep its dashes off the lines they surround.
    const [left, top] = sub(toPx(view, [bbox.minX, bbox.maxY]), [5, 5]);
    const [right, bottom] = add(toPx(view, [bbox.maxX, bbox.minY]), [5, 5]);
    ctx.save();
    ctx.strokeStyle = colorOf(n);
    ctx.lineWidth = 2.5;
    ctx.setLineDash([10, 5]);
    ctx.strokeRect(left, top, right - left, bottom - top);
    // Ends the dashes too, which would otherwise carry over to later strokes on this context.
    ctx.restore();
    drawBadge(ctx, n, [left, top]);
  }
}

export function drawOutlines(ctx: Context, view: PlanView, outlines: readonly NumberedOutline[]): void {
  for (const { n, points, closed } of outlines) {
    if (points.length < 2) continue;
    const path = points.map((p) => toPx(view, p));
    ctx.save();
    ctx.globalAlpha = 0.75;
    ctx.strokeStyle = colorOf(n);
    ctx.lineWidth = 3.5;
    ctx.beginPath();
    // On an empty path the first lineTo only sets the starting point, so no moveTo is needed.
    for (const [x, y] of path) ctx.lineTo(x, y);
    if (closed) ctx.closePath();
    ctx.stroke();
    ctx.restore();
    // A closed outline is numbered at its highest point, a single line at its middle, and a longer
    // open one at its middle point: index 1 of 4 points, 2 of 5.
    const anchor = closed
      ? topmost(path)
      : path.length === 2
        ? midpoint(path[0], path[1])
        : path[(path.length - 1) >> 1];
    drawBadge(ctx, n, sub(anchor, [10, 13]));
  }
}

/** With its upper left corner there, and never outside the picture. */
function drawBadge(ctx: Context, n: number, corner: Point): void {
  ctx.font = "bold 20px system-ui, sans-serif";
  const width = ctx.measureText(String(n)).width + 12;
  // A corner at [-4, 7] becomes [0, 7], so a box at the left or upper border keeps its number in
  // sight.
  const [x, y] = corner.map((value) => Math.max(0, value));
  drawPlate(ctx, String(n), [x + width / 2, y + 13], width, 26, colorOf(n));
}

export function drawMarks(ctx: Context, view: PlanView, marks: readonly NumberedMark[]): void {
  const shown = marks
    .filter(({ corners }) => corners.length >= 3)
    .map(({ n, corners }) => ({ n, ring: corners.map((p) => toPx(view, p)) }));
  for (const { ring } of shown) {
    fillRing(ctx, ring, "rgba(0,150,60,0.10)");
    strokePath(ctx, "#0a8a2a", 2);
  }
  // Set once for all plates, since drawPlate writes in whatever font is set and the width must be
  // measured in the same one.
  ctx.font = "bold 13.5px Helvetica, Arial, sans-serif";
  for (const { n, ring } of shown) {
    const width = ctx.measureText(String(n)).width + 7;
    drawPlate(ctx, String(n), add(topmost(ring), [2, 2]), width, 18, "#0a6a22");
  }
}

/** Of pixels, where y goes down; the leftmost of several. */
const topmost = (ring: readonly Point[]): Point =>
  ring.reduce((best, p) => (p[1] < best[1] || (p[1] === best[1] && p[0] < best[0]) ? p : best));

const OPENINGS = {
  door: { fill: "rgba(255,140,0,0.92)", badge: "#b35f00" },
  window: { fill: "rgba(60,180,255,0.92)", badge: "#0a6fb8" },
};

/**
 * Areas lie lowest, then walls, then openings over the walls they cut, then the rings at free
 * ends. Openings are numbered before walls, so they get their first choice of place and wall
 * numbers give way. Room labels are drawn last, at their given points, without a search for room.
 */
export function drawModelOver(ctx: Context, view: PlanView, model: ModelOverlay): void {
  const { rooms, walls, openings, stairs = [], free } = model;
  const areas = (rings: readonly { polygon: readonly Point[] }[]) =>
    rings.filter(({ polygon }) => polygon.length >= 3).map(({ polygon }) => polygon.map((p) => toPx(view, p)));
  for (const ring of areas(rooms)) fillRing(ctx, ring, "rgba(40,170,80,0.20)");
  for (const ring of areas(stairs)) {
    fillRing(ctx, ring, "rgba(150,70,230,0.30)");
    strokePath(ctx, "rgba(110,30,200,0.95)", 2.5);
  }
  for (const wall of walls) {
    fillRing(ctx, bandRing(view, wall, wall.thickness / 2, 1.5), "rgba(225,30,30,0.40)");
    strokePath(ctx, "rgba(170,15,15,0.9)", 1);
  }
  for (const opening of openings) {
    const { kind, thickness, leaf } = opening;
    // Made 0.1 drawing units thicker than given, and at least 6 pixels against a wall's 3, so an
    // opening shows on both sides of its wall.
    fillRing(ctx, bandRing(view, opening, (thickness + 0.1) / 2, 3), OPENINGS[kind].fill);
    if (!leaf) continue;
    ctx.beginPath();
    ctx.moveTo(...toPx(view, leaf[0]));
    ctx.lineTo(...toPx(view, leaf[1]));
    strokePath(ctx, "#7a3d00", 3);
  }
  for (const end of free) {
    const [x, y] = toPx(view, end);
    ctx.beginPath();
    ctx.arc(x, y, 11, 0, 2 * Math.PI);
    strokePath(ctx, "#d000c0", 3);
  }
  const labels = new Labels(ctx, { font: "bold 14px Helvetica, Arial, sans-serif", height: 19 });
  for (const opening of openings) {
    labels.put(String(opening.n), OPENINGS[opening.kind].badge, placesBeside(view, opening));
  }
  for (const { n, a, b } of walls) labels.put(String(n), "#b01010", placesOn(view, a, b));
  for (const { n, polygon } of stairs) {
    if (polygon.length >= 3) labels.put(String(n), "#6a1fc0", [toPx(view, centreOf(polygon))]);
  }
  ctx.font = "bold 15px Helvetica, Arial, sans-serif";
  for (const { label, at } of rooms) {
    const width = ctx.measureText(label).width + 8;
    drawPlate(ctx, label, toPx(view, at), width, 20, "rgba(255,255,255,0.85)", "#0a6a2a");
  }
}

/** An opening's number stands beside its wall, on the side that the door's leaf leaves free. */
function placesBeside(view: PlanView, { a, b, thickness, leaf }: ModelOverlay["openings"][number]): Point[] {
  const normal = perp(norm(sub(b, a)));
  // From the middle of the wall to that of the plate, in pixels: a thickness of 0.2 at 100 pixels
  // a unit gives 10 + 15 = 25.
  const away = (thickness / 2) * view.scale + 15;
  const middle = toPx(view, midpoint(a, b));
  // The normal is in drawing units, so its y is subtracted to point the same way on screen.
  const toSide = (sign: number): Point => [middle[0] + sign * normal[0] * away, middle[1] - sign * normal[1] * away];
  // A positive product means that the leaf opens towards the normal, so the other side is tried
  // first. Without a leaf, the normal's side comes first.
  const free = leaf && dot(sub(leaf[1], leaf[0]), normal) > 0 ? -1 : 1;
  return [toSide(free), toSide(-free), middle];
}

const placesOn = (view: PlanView, a: Point, b: Point): Point[] =>
  SHARES.map((share) => toPx(view, pointBetween(a, b, share)));

/** In pixels, and never so thin that it can't be seen. */
function bandRing(view: PlanView, { a, b }: Segment, halfWidth: number, leastPixels: number): Point[] {
  // At 10 pixels a unit, a half width of 0.0005 with a least of 1.5 pixels becomes 0.15, so the
  // band is 0.3 units or 3 pixels thick.
  const thickness = 2 * Math.max(halfWidth, leastPixels / view.scale);
  return wallPolygon({ start: a, end: b, thickness, startExt: 0, endExt: 0 }).map((p) => toPx(view, p));
}

/**
 * Strokes the path that the context holds and begins none itself, so it must directly follow the
 * code that made the path.
 */
function strokePath(ctx: Context, color: string, width: number): void {
  ctx.strokeStyle = color;
  ctx.lineWidth = width;
  ctx.stroke();
}
