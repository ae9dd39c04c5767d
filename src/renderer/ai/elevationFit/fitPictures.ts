/*
 * Draws elevations, sections and roof plans on canvases and returns them as base64 pictures, with
 * the facts that belong beside them. overlayPicture paints in layers: grid, drawing, model edges,
 * opening numbers; later layers cover earlier ones, so the order matters. referencePicture shows
 * one drawing alone, scaled to fit. Each has its own `at`, which turns metres into pixels and
 * flips the vertical axis, as canvas y grows downwards, and both share the helpers for sheets,
 * grid values and linework.
 */
import type { FitElevationsRequest } from "../../../shared/ai/elevationFit";
import type { Alignment } from "../../../shared/bim/elevations/alignSheet";
import type { ElevationRaster } from "../../../shared/bim/elevations/raster";
import { middleOf, type SheetLinework, type SheetText } from "../../../shared/bim/elevations/sheetLinework";
import type { FitSheet } from "../../../shared/bim/elevations/storedFit";
import { type Point, round } from "../../../shared/geometry/vector";
import type { OpeningKind } from "../../../shared/interpretation/record";
import { newCanvas, pngOf } from "../../plan2d/rasters";
import { WHITE } from "../../plan2d/roleColors";

type View = FitElevationsRequest["views"][number];

/** What the request says beside the picture of an elevation. */
export type OverlayPicture = Pick<View, "gridStepM" | "openings" | "levelMarks"> & { base64: string };

interface OverlayOptions {
  raster: ElevationRaster;
  sheet: SheetLinework;
  align: Pick<Alignment, "dx" | "dz">;
  /** Where the model begins on the view: the metres of the grid count from there. */
  uLeft: number;
  numberOf(openingId: string): number;
  openingOf(openingId: string): { storey: number; kind: OpeningKind };
}

/** Around the drawing, for the numbers of the grid; pixels. */
const MARGIN = 44;
const GRID = { line: "rgba(40,110,220,0.18)", text: "#2a5db0" };
const OVERLAY = { line: "#8a8a8a", text: "#6e6e6e" };
const REFERENCE = { line: "#555", text: "#444" };
const MODEL_EDGE = "#e60000";

/** Metres on the view. What is seen nearly from its side has no room for a number, and is judged where it is faced. */
const NARROWEST_OPENING = 0.3;

/**
 * Keeps the grid lines countable: a span of 18 m gets a line each metre, 40 m one every 2, and
 * anything above that one every 5.
 */
const gridStep = (span: number): number => (span > 40 ? 5 : span > 18 ? 2 : 1);
const levelLabel = (z: number): string => (z === 0 ? "±0" : `${z > 0 ? "+" : ""}${z}`);

/** The drawing in grey under the model's own edges in red, on a grid of metres. */
export function overlayPicture(options: OverlayOptions): OverlayPicture {
  const { raster, sheet, align, uLeft, numberOf, openingOf } = options;
  const { u0, z0, s, width, height } = raster.frame;
  const ctx = newSheet(width + 2 * MARGIN, height + 2 * MARGIN);
  // `s` is pixels per metre. With u0 = -2 and s = 50, u = 0 falls on x = 44 + 100 = 144. The
  // height z0 lies on the lower border of the drawing area.
  const at = (u: number, z: number): Point => [MARGIN + (u - u0) * s, MARGIN + height - (z - z0) * s];
  const gridStepM = gridStep(width / s);

  ctx.strokeStyle = GRID.line;
  ctx.fillStyle = GRID.text;
  ctx.font = "11px sans-serif";
  // Counts from uLeft, not from the frame's own zero: with u0 = 4 and uLeft = 5 the first line is
  // labelled -1. The openings below are given from the same zero, so numbers read off the grid can
  // be compared with them.
  for (const metres of multiples(gridStepM, u0 - uLeft, u0 + width / s - uLeft)) {
    const [x] = at(uLeft + metres, z0);
    strokeLine(ctx, [x, MARGIN], [x, MARGIN + height]);
    for (const y of [MARGIN + height + 14, MARGIN - 6]) ctx.fillText(String(metres), x - 6, y);
  }
  for (const level of multiples(gridStepM, z0, z0 + height / s)) {
    const [, y] = at(u0, level);
    strokeLine(ctx, [MARGIN, y], [MARGIN + width, y]);
    for (const x of [4, MARGIN + width + 4]) ctx.fillText(levelLabel(level), x, y + 4);
  }

  // The shifted drawing can reach beyond the frame; without the clip it would run over the grid's
  // numbers in the margin.
  ctx.save();
  ctx.beginPath();
  ctx.rect(MARGIN, MARGIN, width, height);
  ctx.clip();
  // Subtracting dx and dz takes a point of the sheet to its place on the model's view.
  drawSheet(ctx, sheet, (x, y) => at(x - align.dx, y - align.dz), s, OVERLAY);
  ctx.restore();
  drawEdges(ctx, raster);

  const legible = raster.openings.filter((seen) => seen.u1 - seen.u0 >= NARROWEST_OPENING);
  // The id is taken out and replaced by the number that is painted on the picture, which ties an
  // answer about that number to its opening.
  const openings = legible.map(({ ref, ...seen }): View["openings"][number] => ({
    n: numberOf(ref),
    ...openingOf(ref),
    ...{ u0: seen.u0 - uLeft, u1: seen.u1 - uLeft, sill: seen.z0, head: seen.z1 },
  }));
  ctx.font = "bold 13px sans-serif";
  for (const { n, ...opening } of openings) {
    // The opening now counts from uLeft, while `at` expects the view's own metres, so uLeft is
    // added back.
    const middle = uLeft + (opening.u0 + opening.u1) / 2;
    drawNumber(ctx, String(n), at(middle, (opening.sill + opening.head) / 2));
  }
  // A mark within 5 mm of any earlier one is dropped, even if that one was dropped itself: of
  // 3.000, 3.004 and 3.008 only the first stays. `value` is what the drawing says, `z` the height
  // at which the mark lies on the model's view.
  const levelMarks = sheet.levels
    .filter(({ value }, i) => !sheet.levels.slice(0, i).some((one) => Math.abs(one.value - value) <= 0.005))
    .map(({ value, y }) => ({ value, z: round(y - align.dz, 3) }));
  return { base64: pngOf(ctx), gridStepM, openings, levelMarks };
}

/**
 * Pixel for pixel over everything else: they are what the drawing is compared with. Most lie in long lines, which are
 * filled in one go: taking the picture's pixels out and back takes as long as drawing all the rest.
 */
function drawEdges(ctx: CanvasRenderingContext2D, { frame: { width, height }, edges }: ElevationRaster): void {
  // The limits on x are needed because the rows lie end to end in one array: x = -1 would
  // otherwise read the last pixel of the row above.
  const isEdge = (x: number, y: number) => x >= 0 && x < width && y >= 0 && y < height && edges[y * width + x] === 1;
  // An edge pixel without a neighbour to its left or right. Such pixels are drawn as columns, the
  // others as rows.
  const isUpright = (x: number, y: number) => isEdge(x, y) && !isEdge(x - 1, y) && !isEdge(x + 1, y);
  ctx.fillStyle = MODEL_EDGE;
  // Goes through the pixels row by row, so a run is met first at its left or upper end. A column
  // is filled whole from its top pixel, and its lower pixels are passed over when their rows come.
  for (let i = edges.indexOf(1); i >= 0; i = edges.indexOf(1, i + 1)) {
    const [x, y] = [i % width, Math.floor(i / width)];
    let [across, down] = [1, 1];
    if (!isUpright(x, y)) {
      while (isEdge(x + across, y)) across++;
      // Moves to the last pixel of the run, and the loop goes on after it: a run of 5 adds 4.
      i += across - 1;
    } else if (isUpright(x, y - 1)) continue;
    else while (isUpright(x, y + down)) down++;
    ctx.fillRect(MARGIN + x, MARGIN + y, across, down);
  }
}

function drawNumber(ctx: CanvasRenderingContext2D, text: string, [x, y]: Point): void {
  // Measured with the font that is set on the canvas, so the caller has to set it first.
  const { width } = ctx.measureText(text);
  ctx.fillStyle = "rgba(255,255,255,0.85)";
  ctx.fillRect(x - width / 2 - 3, y - 9, width + 6, 16);
  ctx.fillStyle = "#0a48c8";
  ctx.fillText(text, x - width / 2, y + 4);
}

/** A section or a roof plan by itself, with levels where it tells its own. */
export function referencePicture(
  { kind, segs, texts, levels }: Pick<FitSheet, "kind" | keyof SheetLinework>,
  maxPx = 1300,
): { base64: string; note: string } {
  // Without lines the extent would stay infinite and no scale could be found.
  if (segs.length === 0) return { base64: pngOf(newSheet(10, 10)), note: "κενό σχέδιο" };
  const [x0, y0, x1, y1] = extentOf(segs);
  const [spanX, spanY] = [x1 - x0, y1 - y0];
  const inner = maxPx - 2 * MARGIN;
  // The smaller scale lets both directions fit within maxPx. The floor of 0.1 prevents a division
  // by zero when all lines lie on one level.
  const scale = Math.min(inner / Math.max(0.1, spanX), inner / Math.max(0.1, spanY));
  const [width, height] = [spanX, spanY].map((span) => Math.round(span * scale + 2 * MARGIN));
  const ctx = newSheet(width, height);
  const at = (x: number, y: number): Point => [MARGIN + (x - x0) * scale, height - MARGIN - (y - y0) * scale];

  const hasLevels = kind === "section" && levels.length > 0;
  if (hasLevels) {
    // Each mark tells where zero lies on the sheet: the value 3.2 at y = 13.2 puts it at 10. The
    // middle of these is used for all, so one misplaced mark need not shift the grid.
    const zero = middleOf(levels.map(({ value, y }) => y - value));
    ctx.strokeStyle = GRID.line;
    ctx.fillStyle = GRID.text;
    ctx.font = "11px sans-serif";
    for (const level of multiples(gridStep(spanY), y0 - zero, y1 - zero)) {
      const [, y] = at(x0, zero + level);
      strokeLine(ctx, [MARGIN, y], [width - MARGIN, y]);
      ctx.fillText(levelLabel(level), 4, y + 4);
    }
  }
  drawSheet(ctx, { segs, texts }, at, scale, REFERENCE);
  const note = hasLevels
    ? "levels on the left are absolute (from the level marks of the drawing)"
    : kind === "section"
      ? "no level marks found: read the levels written on the drawing"
      : "roof plan: ridge / hips / gables and the slope direction";
  return { base64: pngOf(ctx), note };
}

function newSheet(width: number, height: number): CanvasRenderingContext2D {
  const ctx = newCanvas(width, height, { willReadFrequently: true });
  ctx.fillStyle = WHITE;
  ctx.fillRect(0, 0, width, height);
  ctx.lineWidth = 1;
  return ctx;
}

/** Lines at a border count as inside it. */
const SLACK = 1e-9;

/**
 * Step 2 from -3 to 4 gives -2, 0, 2, 4. Each value is multiplied out, not summed up, so rounding
 * errors don't grow along the way, and the added 0 turns -0 into 0.
 */
function* multiples(step: number, from: number, to: number): Generator<number> {
  for (let i = Math.ceil(from / step - SLACK); i * step <= to + SLACK; i++) yield i * step + 0;
}

function strokeLine(ctx: CanvasRenderingContext2D, from: Point, to: Point): void {
  ctx.beginPath();
  ctx.moveTo(...from);
  ctx.lineTo(...to);
  ctx.stroke();
}

/** Longer paths take far more time to draw, for each of their lines. */
const PATH_LINES = 250;
/** Pixels below which a text is a smudge. */
const LEAST_TEXT = 6;

function drawSheet(
  ctx: CanvasRenderingContext2D,
  { segs, texts }: { segs: readonly number[]; texts: readonly SheetText[] },
  at: (x: number, y: number) => Point,
  scale: number,
  colors: typeof OVERLAY,
): void {
  ctx.strokeStyle = colors.line;
  // A line takes four numbers, x and y of both ends, so 600 lines are stroked as 250, 250 and 100.
  for (let from = 0; from < segs.length; from += 4 * PATH_LINES) {
    ctx.beginPath();
    for (let i = from; i < Math.min(segs.length, from + 4 * PATH_LINES); i += 4) {
      ctx.moveTo(...at(segs[i], segs[i + 1]));
      ctx.lineTo(...at(segs[i + 2], segs[i + 3]));
    }
    ctx.stroke();
  }
  ctx.fillStyle = colors.text;
  for (const { t, x, y, h, r } of texts) {
    const size = h * scale;
    // Judged by the true size, before the limits below: a text of 5 px is left out, one of 7 px is
    // drawn at 8, one of 30 px at 18.
    if (size < LEAST_TEXT) continue;
    ctx.save();
    ctx.translate(...at(x, y));
    // Negative because the vertical axis is flipped: a turn that is anticlockwise on the sheet
    // must be so on the canvas, where positive angles turn clockwise.
    ctx.rotate(-r);
    ctx.font = `${Math.min(18, Math.max(8, size))}px sans-serif`;
    ctx.fillText(t, 0, 0);
    ctx.restore();
  }
}

/**
 * Takes both ends of each line, two numbers at a time. Texts don't count, so one that lies outside
 * the lines can be cut off at the picture's border.
 */
function extentOf(segs: readonly number[]): [x0: number, y0: number, x1: number, y1: number] {
  const extent: [number, number, number, number] = [Infinity, Infinity, -Infinity, -Infinity];
  for (let i = 0; i < segs.length; i += 2) {
    extent[0] = Math.min(extent[0], segs[i]);
    extent[1] = Math.min(extent[1], segs[i + 1]);
    extent[2] = Math.max(extent[2], segs[i]);
    extent[3] = Math.max(extent[3], segs[i + 1]);
  }
  return extent;
}
