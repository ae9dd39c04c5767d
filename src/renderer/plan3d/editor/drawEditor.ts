/*
 * Paints the editor's layer over the drawing, from the bottom up: the hot room, walls, openings,
 * pieces, names, then the handles and the preview of a tool. The order matters, since later
 * strokes cover earlier ones. Geometry comes in plan metres and a small brush turns it into
 * pixels, while line widths are pixels throughout. What is hot or chosen changes only colours and
 * widths, and nothing here is kept from one painting to the next.
 */
import type { Point } from "../../../shared/geometry/vector";
import type { PlanPiece } from "../../../shared/reading/furniture/labels";
import { drawGrips } from "../../plan2d/drawGrips";
import { drawTag } from "../../plan2d/tags";
import { type PlanView, toPx } from "../../plan2d/view";
import { COLORS, withOpacity } from "./colors";
import { drawNames } from "./drawNames";
import type { Hit } from "./hits";
import { cornersOf, degreesOf, objectBoxOf } from "./pieceBox";
import { bandOf, type NumberedWall, type ShownSheet } from "./shownSheet";
import { placeSize, type Tools } from "./tools";

/** What the user points at, has chosen and holds. */
export interface EditorHand {
  tools: Tools;
  /** What is under the pointer, else what the open menu belongs to. */
  hot: Hit | null;
  /** The chosen piece; while it is dragged, it stands where the hand has it. */
  selected: PlanPiece | undefined;
  isDragged: boolean;
  /** Of a wall that is being drawn. */
  firstEnd: Point | null;
  /** Where a tool is held over the plan. */
  pointer: Point | null;
}

/** All that lies over the drawing's own lines. */
export function drawEditor(
  ctx: CanvasRenderingContext2D,
  view: PlanView,
  shown: ShownSheet,
  { tools, hot, selected, isDragged, firstEnd, pointer }: EditorHand,
): void {
  // The context is shared with the drawing below, so its state is saved here and given back at the
  // end.
  const brush = new Brush(ctx, view);
  ctx.save();
  const room = hot?.is === "room" && shown.rooms.find(({ id }) => id === hot.id);
  if (room) brush.fill([room.outline], withOpacity("#5aaaff", 0.18));
  // Numbered runs are drawn one by one, with their state and origin. Without them the walls are
  // filled as one area in one colour.
  if (shown.numbered.length > 0) drawNumbered(brush, shown.numbered, hot);
  else
    brush.fill(
      shown.walls.map((wall) => brush.band(wall)),
      withOpacity(COLORS.wall, 0.55),
    );
  for (const { a, b } of shown.userWalls) brush.line(a, b, COLORS.userWall, 2);
  for (const opening of shown.openings) {
    const { kind, a, b } = opening;
    // Openings carry no id here and are compared as objects, so the hit must come from the same
    // shown sheet.
    const isHot = hot?.is === "opening" && hot.opening === opening;
    // Grows with the plan but stays visible when it is small: at 50 pixels per metre it is 10
    // pixels wide, at 10 it is held at 4. A hot one gets 2 more.
    brush.line(a, b, (isHot ? HOT_OPENING : COLORS)[kind], Math.max(4, 0.2 * view.scale) + (isHot ? 2 : 0));
  }
  const object = hot?.is === "object" && shown.objects.find(({ n }) => n === hot.n);
  if (object) brush.stroke(object.corners, "#d8dee8", 1.2, [3, 3]);
  for (const piece of shown.pieces) {
    drawPiece(brush, piece, piece.id === selected?.id || (hot?.is === "piece" && hot.id === piece.id));
  }
  drawNames(ctx, view, shown, selected?.id);
  if (selected) {
    // Handles come after pieces and names, so nothing of these hides them.
    drawGrips(ctx, view, objectBoxOf(selected));
    if (isDragged) drawMeasure(ctx, view, selected);
  }
  if (pointer) drawPreview(brush, tools, firstEnd, pointer);
  ctx.restore();
}

/**
 * Has the same keys as the openings' colours in `COLORS`, so a kind finds its tone in either.
 */
const HOT_OPENING = { door: "#ffd08a", window: "#a8d8ff" };
/** Pixels: thin partitions stay in sight. */
const THINNEST = 2.5;

/** Draws in plan metres. */
class Brush {
  constructor(
    readonly ctx: CanvasRenderingContext2D,
    readonly view: PlanView,
  ) {}

  /**
   * Widened for the eye only: 0.1 m at 10 pixels per metre would be 1 pixel, so it is drawn as
   * 0.25 m. It is an arrow function because it is passed on as `brush.band` and must keep its
   * `this`.
   */
  band = ({ a, b, thickness }: { a: Point; b: Point; thickness: number }): Point[] =>
    bandOf({ a, b, thickness: Math.max(thickness, THINNEST / this.view.scale) });

  /** As one area: where rings overlap, nothing shines through. */
  fill(rings: readonly (readonly Point[])[], color: string): void {
    this.ctx.beginPath();
    for (const ring of rings) this.trace(ring);
    this.ctx.fillStyle = color;
    this.ctx.fill();
  }

  stroke(ring: readonly Point[], color: string, width: number, dash: number[] = []): void {
    this.ctx.beginPath();
    this.trace(ring);
    this.finish(color, width, dash);
  }

  line(a: Point, b: Point, color: string, width: number): void {
    this.ctx.beginPath();
    this.ctx.moveTo(...toPx(this.view, a));
    this.ctx.lineTo(...toPx(this.view, b));
    this.finish(color, width, []);
  }

  private trace(ring: readonly Point[]): void {
    ring.forEach((point, i) => {
      const [x, y] = toPx(this.view, point);
      if (i === 0) this.ctx.moveTo(x, y);
      else this.ctx.lineTo(x, y);
    });
    this.ctx.closePath();
  }

  private finish(color: string, width: number, dash: number[]): void {
    this.ctx.strokeStyle = color;
    this.ctx.lineWidth = width;
    this.ctx.setLineDash(dash);
    this.ctx.stroke();
    // Back to a solid line, or a later stroke that sets no dash, like the circle of the preview,
    // would inherit this one.
    this.ctx.setLineDash([]);
  }
}

/**
 * Walls that are on are filled, the others only outlined with dashes. The fills wait until all
 * runs are sorted by colour.
 */
function drawNumbered(brush: Brush, walls: readonly NumberedWall[], hot: Hit | null): void {
  const areas = new Map<string, Point[][]>();
  for (const { run, isProposal, isOn } of walls) {
    const isHot = hot?.is === "wall" && hot.n === run.n;
    const bands = run.pieces.map(brush.band);
    if (isOn) {
      // A proposal is shown as one whatever its source; only the others are told apart by how they
      // were read.
      const meaning = isProposal ? "proposedWall" : run.source === "as-read" ? "unseenWall" : "wall";
      const color = withOpacity(COLORS[meaning], isHot ? 0.85 : 0.6);
      // Bands of one colour go into a single fill, as separate half-transparent fills would darken
      // where walls meet. The hot run has another opacity, hence another colour and a fill of its
      // own.
      areas.set(color, [...(areas.get(color) ?? []), ...bands]);
    } else {
      const color = isProposal ? "#5aaae6" : "#eb786e";
      for (const band of bands) brush.stroke(band, withOpacity(color, 0.9), isHot ? 2 : 1.2, [5, 4]);
    }
  }
  for (const [color, bands] of areas) brush.fill(bands, color);
}

function drawPiece(brush: Brush, piece: PlanPiece, isHot: boolean): void {
  const isDrawn = piece.from === "cad";
  const color = isDrawn ? COLORS.drawnPiece : COLORS.addedPiece;
  const corners = cornersOf(piece);
  brush.fill([corners], withOpacity(color, isHot ? 0.5 : 0.28));
  // A dashed outline marks a piece that is shown as a mere volume.
  brush.stroke(corners, color, isHot ? 2 : 1.3, piece.look === "volume" ? [6, 3] : []);
}

/** Above the piece, and never outside the canvas. */
function drawMeasure(ctx: CanvasRenderingContext2D, view: PlanView, piece: PlanPiece): void {
  const { center, size, angle } = piece;
  const [x, y] = toPx(view, center);
  const text = `${size[0].toFixed(2)} × ${size[1].toFixed(2)} m · ${degreesOf(angle)}°`;
  // Half the longer side clears the piece roughly at any angle. A piece of 2 × 1 m centred at y =
  // 300, at 100 pixels per metre, gets its tag at 300 − 100 − 35 = 165.
  const top = y - (Math.max(...size) / 2) * view.scale - 35;
  // The tag is centred, so 80 pixels are left on either side: a piece at x = 20 has its tag at 80.
  // On a canvas too small for both limits, the upper one wins.
  const inside = (at: number, from: number, to: number) => Math.min(to, Math.max(from, at));
  drawTag(ctx, text, inside(x, 80, view.width - 80), inside(top, 6, view.height - 24), "#ffffff", "center");
}

/** What a click would make here. */
function drawPreview(brush: Brush, tools: Tools, firstEnd: Point | null, pointer: Point): void {
  const { tool, placeKind, openKind, openWidth, wallThickness } = tools;
  const { ctx, view } = brush;
  // Before the first click there is no line to show yet, so the wall tool previews nothing.
  if (tool === "wall" && firstEnd) {
    brush.line(firstEnd, pointer, withOpacity(COLORS.userWall, 0.6), Math.max(2, wallThickness * view.scale));
  } else if (tool === "furniture") {
    const box = { center: pointer, size: placeSize(placeKind), angle: 0 };
    brush.stroke(cornersOf(box), COLORS.addedPiece, 1.5);
  } else if (tool === "opening") {
    ctx.beginPath();
    // The circle is as wide as the opening would be: 0.9 m at 100 pixels per metre gives a radius
    // of 45, and it never falls below 6.
    ctx.arc(...toPx(view, pointer), Math.max(6, (openWidth * view.scale) / 2), 0, 2 * Math.PI);
    ctx.strokeStyle = COLORS[openKind];
    ctx.lineWidth = 2;
    ctx.stroke();
  }
}
