import { type OrientedBox, orientedBBox } from "../../geometry/hull";
import { ccw, cleanRing, polygonArea, type Ring } from "../../geometry/polygon";
import { closestPointOnSeg } from "../../geometry/segment";
import type { Point } from "../../geometry/vector";
import { axisLines, snapRing } from "../geometry/axisLines";
import { BitGrid, type Run } from "../geometry/bitGrid";
import type { GridFrame } from "../geometry/gridFrame";
import { offsetPolygon } from "../geometry/offsetPolygon";
import { simplify, traceOutlines } from "../geometry/outlines";
import { ringEdges } from "../geometry/ringEdges";
import { octagon, square } from "../geometry/shapes";
import { SlantedLines } from "../walls/slantedLines";
import type { FloorRaster } from "./floorRaster";

/** Metres to either side of a room's middle. */
const NARROWEST = 0.25;
/** Cells round a room, for what it is widened by. */
const RIM = 6;
/** Cells that lines inside a room take up, with what is kept free beside them. */
const OVER_LINES = square(3);

/** A function that draws the clear outline of a room from its runs; null for what is no room. */
export function outliner({ frame, hard, solids, lines, toPlan }: FloorRaster): (runs: readonly Run[]) => Ring | null {
  const { x0, y0, cell, width } = frame;
  const drawn = axisLines([...lines, ...solids.flatMap(ringEdges)]);
  const slanted = new SlantedLines(lines, cell);
  const hardRows = Array.from({ length: hard.height }, (): Run[] => []);
  for (const run of hard.runs()) hardRows[run.y].push(run);
  return (runs) => {
    // On a grid of its own, as large as the room.
    const left = runs.reduce((x, run) => Math.min(x, run.from), width) - RIM;
    const right = runs.reduce((x, run) => Math.max(x, run.to), 0) + RIM;
    const low = runs[0].y - RIM;
    const high = runs[runs.length - 1].y + RIM + 1;
    const own = new BitGrid(right - left, high - low);
    for (const { y, from, to } of runs) own.fill({ y: y - low, from: from - left, to: to - left });
    const walls = new BitGrid(right - left, high - low);
    for (let y = low; y < high; y++) {
      for (const { from, to } of hardRows[y] ?? []) {
        if (to <= left || from >= right) continue;
        walls.fill({ y: y - low, from: Math.max(0, from - left), to: Math.min(right, to) - left });
      }
    }
    const free = walls.inverted();
    const whole = own.dilate(OVER_LINES).erode(OVER_LINES).or(own).and(free);
    if (whole.erode(octagon(Math.round(NARROWEST / cell))).count() === 0) return null;
    const [outline] = traceOutlines(whole.dilate(square(1)).and(free))
      .filter((ring) => polygonArea(ring) > 0)
      .sort((p, q) => polygonArea(q) - polygonArea(p));
    if (!outline) return null;
    const corners = onDrawnCells(outline.map(([x, y]): Point => [x + left, y + low]));
    const ring = simplify([...corners, corners[0]], 1.5)
      .slice(1)
      .map(([x, y]): Point => [x0 + x * cell, y0 + y * cell]);
    const onLines = snapRing(ring, drawn, 2 * cell).map((p, i, list) => {
      const line = slanted.under(list[(i || list.length) - 1], p) ?? slanted.under(p, list[(i + 1) % list.length]);
      return line ? closestPointOnSeg(p, line.a, line.b).point : p;
    });
    const clean = cleanRing(onLines, 0.01);
    return clean.length < 3 ? null : ccw(clean).map(toPlan);
  };
}

/** Free areas begin a cell after the line on their left and below. */
const onDrawnCells = (ring: Ring): Ring =>
  ring.map(([x, y], i) => {
    const [beforeX, beforeY] = ring[(i || ring.length) - 1];
    const [afterX, afterY] = ring[(i + 1) % ring.length];
    const onLeftSide = y < beforeY || afterY < y;
    const onLowerSide = x > beforeX || afterX > x;
    return [onLeftSide ? x - 1 : x, onLowerSide ? y - 1 : y];
  });

/** Metres. */
const THINNEST_BLOCK = 0.15;

/** The rectangle that runs of cells fill, out to the lines round it; null when they are no block. */
export function blockOf(runs: readonly Run[], size: number, { x0, y0, cell }: GridFrame): OrientedBox | null {
  const ends = runs.flatMap(({ y, from, to }): Point[] => [
    [from, y],
    [to - 1, y],
  ]);
  const { width, height, corners } = orientedBBox(ends);
  if (Math.min(width, height) * cell < THINNEST_BLOCK || size < 0.7 * (width + 1) * (height + 1)) return null;
  return orientedBBox(offsetPolygon(corners, 2).map(([x, y]): Point => [x0 + x * cell, y0 + y * cell]));
}
