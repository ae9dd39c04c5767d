import type { Segment } from "../../geometry/segment";
import { type Area, areasOf, fillArea, touchesRim } from "../geometry/areas";
import { BitGrid } from "../geometry/bitGrid";
import type { GridFrame } from "../geometry/gridFrame";
import { drawLines } from "../geometry/rasterLines";
import { ball, octagon, square, stepDistance } from "../geometry/shapes";

/** Breaks in a face of up to twice this are closed while pockets are looked for. Metres. */
const CLOSING = 0.03;

/**
 * The solid walls of a plan: the narrow pockets that its lines enclose. Lines are in the frame of the grid, lengths in
 * metres; `maxHalf` is half the width of the widest pocket.
 */
export function wallBodies(lines: readonly Segment[], frame: GridFrame, maxHalf: number, minThick: number): BitGrid {
  const { cell } = frame;
  const drawn = new BitGrid(frame.width, frame.height);
  drawLines(drawn, lines, frame);
  const r = Math.max(1, Math.round(CLOSING / cell));
  const closed = drawn.dilate(square(r));
  fillPockets(closed, r, maxHalf / cell, cell);
  const tooThin = Math.max(1, Math.round(minThick / 2 / cell));
  const body = closed.erode(square(r)).open(octagon(tooThin));
  // The opening rounds bodies off at their lines: the drawn cells beside a body belong to it.
  return body.or(drawn.and(body.dilate(square(1))));
}

/** Square metres. */
const MAX_THIN_SHAPED = 30;

/**
 * Fills what lines enclose narrowly. They have been widened by `r` cells, which counts towards `maxHalf`, in cells as
 * well. A free cell is fat when it lies too far from any line for a wall.
 */
function fillPockets(lines: BitGrid, r: number, maxHalf: number, cell: number): void {
  const free = lines.inverted();
  const fat = free.erode(ball(stepDistance, (distance) => distance + r <= maxHalf));
  const thinShaped: Area[] = [];
  for (const area of areasOf(free)) {
    if (touchesRim(area, free)) continue;
    const fatSize = area.runs.reduce((sum, run) => sum + fat.countIn(run), 0);
    if (fatSize === 0) fillArea(lines, area);
    else if (area.size <= MAX_THIN_SHAPED / (cell * cell) && fatSize < 0.2 * area.size) thinShaped.push(area);
  }
  if (thinShaped.length === 0) return;

  // Small enclosures that are mostly narrow, such as a shaft in a wall, keep their core free; their arms are wall.
  const enclosures = new BitGrid(free.width, free.height);
  for (const area of thinShaped) fillArea(enclosures, area);
  const nearCore = enclosures.and(fat).dilate(ball(stepDistance, (distance) => distance <= maxHalf + 0.1 / cell));
  for (const run of enclosures.and(nearCore.inverted()).runs()) lines.fill(run);
}
