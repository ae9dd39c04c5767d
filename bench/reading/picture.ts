/*
 * Paints a plan reading over its drawing, to be checked by eye. Two places are mapped in turn:
 * `toDrawing` leads from model metres to the drawing, and the view from there to pixels. Linework
 * and the marks of the score are already in drawing places and need just the second step. Later
 * strokes cover earlier ones, so the order of drawing decides what stays visible. The paper, the
 * tracer and the drawing functions are exported for use on their own.
 */
import { createCanvas, type SKRSContext2D } from "@napi-rs/canvas";
import { fitView, toPx } from "../../src/renderer/plan2d/view";
import type { PlanAnalysis } from "../../src/shared/bim/analysis/types";
import { entityToSegments } from "../../src/shared/bim/plan/flatten";
import { along, wallDirection } from "../../src/shared/bim/walls/measures";
import { wallPolygon } from "../../src/shared/bim/walls/wallAxis";
import { explodeInsert } from "../../src/shared/dxf/explode";
import type { DxfModel } from "../../src/shared/dxf/model";
import { type BBox, bboxOfPoints, bboxSize } from "../../src/shared/geometry/box";
import type { Point } from "../../src/shared/geometry/vector";
import { hiddenLayers } from "../../src/shared/interpretation/hiddenLayers";
import type { FloorReading, Score } from "./score";

/** Pixels. */
const PER_METRE = 70;
const LARGEST = 4000;
const MARGIN = 60;
const ROOMS = ["#fde2c4", "#d5ecd0", "#d3e3f5", "#f3d3e6", "#efe9bd", "#d8d3f0", "#c9ecea"];

/**
 * The linework in grey, over it what was read: rooms, walls in black, doors in green, windows in blue. What is wrong
 * has a red line: dashed where it is missing, full where it was invented.
 */
export function picture(dxf: DxfModel, toMeters: number, floors: readonly FloorReading[], wrong: Score): Buffer {
  // The paper is fitted to the rooms and walls that were read, so far-off linework doesn't shrink
  // them. If nothing was read, the box of the whole drawing is used.
  const read = floors.flatMap(({ axes, faceSpaces, toDrawing }) =>
    [...axes.flatMap(wallPolygon), ...faceSpaces.flatMap(({ polygon }) => polygon)].map(toDrawing),
  );
  // `1 / toMeters` is a metre in drawing units: 1,000 where a unit is 0.001 metres.
  const { canvas, ctx, view } = whitePaper(bboxOfPoints(read) ?? dxf.bbox, 1 / toMeters, PER_METRE);
  const trace = tracer(ctx, (p) => toPx(view, p));
  for (const floor of floors) drawReading(ctx, dxf, floor, (p) => toPx(view, p), floor.toDrawing);
  ctx.strokeStyle = "#e00000";
  ctx.lineWidth = 2.5;
  for (const ring of wrong.inventedRooms) trace(ring);
  for (const { a, b } of wrong.inventedOpenings) trace([a, b]);
  // The dashes stay on for all later strokes, so what was invented has to be drawn before this and
  // what was missed after it.
  ctx.setLineDash([9, 6]);
  for (const box of wrong.missedRooms) trace(cornersOf(box));
  ctx.lineWidth = 5;
  for (const { a, b } of wrong.missedOpenings) trace([a, b]);
  return canvas.toBuffer("image/png");
}

/**
 * `metre` is the length of a metre in units of the box. A side of 10 metres at 70 pixels each
 * gives 700 + 2 × 60 = 820 pixels. Longer sides stop at `LARGEST`, and the view then fits the box
 * into the smaller paper. Without a box the paper is just its margins, 120 by 120.
 */
export function whitePaper(box: BBox | null, metre: number, perMetre: number) {
  const [width, height] = (box ? bboxSize(box) : [0, 0]).map((side) =>
    Math.round(Math.min(LARGEST, (side / metre) * perMetre + 2 * MARGIN)),
  );
  const canvas = createCanvas(width, height);
  const ctx = canvas.getContext("2d");
  ctx.fillStyle = "white";
  ctx.fillRect(0, 0, width, height);
  return { canvas, ctx, view: fitView(box, width, height, MARGIN) };
}

type ToPoint = (p: Readonly<Point>) => Point;

/** Draws along points, round them when there are more than two. */
export const tracer =
  (ctx: SKRSContext2D, at: ToPoint) =>
  (points: readonly Readonly<Point>[], how: "stroke" | "fill" = "stroke"): void => {
    ctx.beginPath();
    // On an empty path the first `lineTo` acts as a `moveTo`, so no point needs special treatment.
    for (const p of points) ctx.lineTo(...at(p));
    if (points.length > 2) ctx.closePath();
    ctx[how]();
  };

/** What was read of one plan, under and over the linework of its drawing. */
export function drawReading(
  ctx: SKRSContext2D,
  dxf: DxfModel,
  { axes, placed, faceSpaces, slabRing, slabRings }: PlanAnalysis,
  at: ToPoint,
  toDrawing: ToPoint,
): void {
  const trace = tracer(ctx, (p) => at(toDrawing(p)));
  // Rooms come first and walls half transparent over them, then the linework, so the drawn lines
  // stay visible on top of both. Openings, slab edges and names follow. Colours start over after
  // the last one in `ROOMS`.
  faceSpaces.forEach(({ polygon }, i) => {
    ctx.fillStyle = ROOMS[i % ROOMS.length];
    trace(polygon, "fill");
  });
  ctx.fillStyle = "rgba(60, 60, 60, 0.45)";
  for (const wall of axes) trace(wallPolygon(wall), "fill");
  drawLines(ctx, dxf, at);
  ctx.lineWidth = 5;
  // An opening is stored as a distance along its wall's axis: an `offset` of 1 and a `width` of
  // 0.9 give a line from 1 to 1.9 metres after the wall's start.
  for (const { kind, wallIndex, offset, width } of placed) {
    const wall = axes[wallIndex];
    ctx.strokeStyle = kind === "door" ? "#2a9d3a" : "#2f6fe0";
    trace([offset, offset + width].map((t) => along(wall.start, wallDirection(wall), t)));
  }
  ctx.lineWidth = 2;
  ctx.strokeStyle = "#e08a00";
  // The list of rings goes before the single ring; with neither, no slab is drawn.
  for (const ring of slabRings ?? (slabRing ? [slabRing] : [])) trace(ring);
  ctx.fillStyle = "#222";
  ctx.font = "13px sans-serif";
  for (const { name, area, centroid } of faceSpaces) {
    const [x, y] = at(toDrawing(centroid));
    ctx.fillText(`${name} ${area.toFixed(1)}`, x - 30, y);
  }
}

export function drawLines(ctx: SKRSContext2D, dxf: DxfModel, at: (p: Readonly<Point>) => Point): void {
  const hidden = hiddenLayers(dxf);
  ctx.strokeStyle = "#999";
  ctx.lineWidth = 0.8;
  // All segments go into one path with a single stroke at the end, which spares a stroke for each
  // entity.
  ctx.beginPath();
  for (const entity of dxf.entities.flatMap((one) =>
    one.kind === "insert" ? explodeInsert(one, dxf.blocks) : [one],
  )) {
    // Tested after inserts are exploded, so a block's members are hidden by their own layers.
    if (entity.kind === "hatch" || hidden.has(entity.layer)) continue;
    for (const { a, b } of entityToSegments(entity, ([x, y]) => [x, y])) {
      ctx.moveTo(...at(a));
      ctx.lineTo(...at(b));
    }
  }
  ctx.stroke();
}

/**
 * In order round the box, so that a tracer given these four points closes them to a rectangle
 * without crossing.
 */
export const cornersOf = ({ minX, minY, maxX, maxY }: BBox): Point[] => [
  [minX, minY],
  [maxX, minY],
  [maxX, maxY],
  [minX, maxY],
];
