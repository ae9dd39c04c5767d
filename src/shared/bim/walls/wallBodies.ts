import type { Segment } from "../../geometry/segment";
import { dilate, distanceTransform, erode, type GridFrame, label, open } from "../geometry/raster";

/** Breaks in a face of up to twice this are closed while pockets are looked for. Metres. */
const CLOSING = 0.03;

/**
 * The solid walls of a plan as set cells: the narrow pockets that its lines enclose. Lines are in the frame of the
 * grid, lengths in metres.
 */
export function wallBodies(
  lines: readonly Segment[],
  frame: GridFrame,
  maxHalf: number,
  minThick: number,
): Uint8Array<ArrayBuffer> {
  const { cell, width, height } = frame;
  const drawn = drawLines(lines, frame);
  const r = Math.max(1, Math.round(CLOSING / cell));
  const wall = dilate(drawn, width, height, r);
  fillPockets(wall, frame, r, maxHalf / cell);
  const tooThin = Math.max(1, Math.round(minThick / 2 / cell));
  const body = open(erode(wall, width, height, r), width, height, tooThin);
  addLinesBeside(body, drawn, frame);
  return body;
}

/** Every point falls into the cell with the nearest corner; half a cell a step leaves no hole in a line. */
function drawLines(lines: readonly Segment[], { x0, y0, cell, width, height }: GridFrame): Uint8Array {
  const grid = new Uint8Array(width * height);
  for (const { a, b } of lines) {
    const ax = (a[0] - x0) / cell;
    const ay = (a[1] - y0) / cell;
    const dx = (b[0] - x0) / cell - ax;
    const dy = (b[1] - y0) / cell - ay;
    const steps = Math.ceil(2 * Math.max(Math.abs(dx), Math.abs(dy))) + 1;
    for (let i = 0; i <= steps; i++) {
      const x = Math.round(ax + (dx * i) / steps);
      const y = Math.round(ay + (dy * i) / steps);
      if (x >= 0 && y >= 0 && x < width && y < height) grid[y * width + x] = 1;
    }
  }
  return grid;
}

/**
 * Adds to the closed lines what they enclose narrowly. A cell is fat when a circle round it is too wide for a wall;
 * `maxHalf` and `r`, by which the lines were widened, are in cells.
 */
function fillPockets(wall: Uint8Array, frame: GridFrame, r: number, maxHalf: number): void {
  const { cell, width, height } = frame;
  const { labels, count } = label(wall, width, height, 0);
  const outside = touchingRim(labels, count, width, height);

  const enclosed = new Uint8Array(labels.length);
  for (let i = 0; i < labels.length; i++) enclosed[i] = 1 - outside[labels[i]];
  const distances = distanceTransform(enclosed, width, height);
  const sizes = new Int32Array(count + 1);
  const fat = new Int32Array(count + 1);
  for (let i = 0; i < labels.length; i++) {
    if (!enclosed[i]) continue;
    sizes[labels[i]]++;
    if (distances[i] + r > maxHalf) fat[labels[i]]++;
  }

  // Small enclosures that are mostly narrow are walls with a wide core, such as a shaft: only their arms are filled.
  const maxSize = MAX_THIN_SHAPED / (cell * cell);
  const isThinShaped = sizes.map((size, area) => (fat[area] > 0 && size <= maxSize && fat[area] < 0.2 * size ? 1 : 0));
  const awayFromCore = new Uint8Array(labels.length);
  for (let i = 0; i < labels.length; i++) {
    const area = labels[i];
    if (enclosed[i] && fat[area] === 0) wall[i] = 1;
    awayFromCore[i] = isThinShaped[area] && distances[i] + r > maxHalf ? 0 : 1;
  }
  if (!isThinShaped.includes(1)) return;
  const fromCore = distanceTransform(awayFromCore, width, height);
  for (let i = 0; i < labels.length; i++) {
    if (isThinShaped[labels[i]] && fromCore[i] > maxHalf + 0.1 / cell) wall[i] = 1;
  }
}

/** Square metres. */
const MAX_THIN_SHAPED = 30;

/** 1 for every area that reaches the grid's rim, and for 0, which is no area. */
function touchingRim(labels: Int32Array, count: number, width: number, height: number): Uint8Array {
  const outside = new Uint8Array(count + 1);
  outside[0] = 1;
  for (let x = 0; x < width; x++) {
    outside[labels[x]] = 1;
    outside[labels[(height - 1) * width + x]] = 1;
  }
  for (let y = 0; y < height; y++) {
    outside[labels[y * width]] = 1;
    outside[labels[(y + 1) * width - 1]] = 1;
  }
  return outside;
}

/** The opening rounds bodies off at their lines: the drawn cells beside a body belong to it. */
function addLinesBeside(body: Uint8Array, drawn: Uint8Array, frame: GridFrame): void {
  const beside: number[] = [];
  for (let i = 0; i < drawn.length; i++) {
    if (drawn[i] && !body[i] && touchesBody(body, frame, i % frame.width, Math.floor(i / frame.width))) beside.push(i);
  }
  for (const i of beside) body[i] = 1;
}

/** Whether the cell or one of its eight neighbours is set. */
export function touchesBody(body: Uint8Array, { width, height }: GridFrame, x: number, y: number): boolean {
  for (let row = Math.max(0, y - 1); row <= Math.min(height - 1, y + 1); row++) {
    for (let column = Math.max(0, x - 1); column <= Math.min(width - 1, x + 1); column++) {
      if (body[row * width + column]) return true;
    }
  }
  return false;
}
