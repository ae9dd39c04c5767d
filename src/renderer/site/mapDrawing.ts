import type { Point } from "../../shared/geometry/vector";

// What the pictures of the ground have in common. The texts for the image model name these colours.

export const FOOTPRINT = "#ff8c00";
const CAMERA = "#e9a23b";
export const NORTH = "#ff5252";
export const DARK = "rgba(15, 17, 20, 0.75)";

export type Context = CanvasRenderingContext2D;

/** Of one pixel, clockwise from the top of the canvas. */
export function heading(degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  return [Math.sin(angle), -Math.cos(angle)];
}

export function strokeRing(context: Context, ring: readonly Point[], color: string, width: number): void {
  context.beginPath();
  for (const [x, y] of ring) context.lineTo(x, y);
  context.closePath();
  context.strokeStyle = color;
  context.lineWidth = width;
  context.stroke();
}

export function strokeLine(context: Context, from: Point, to: Point, color: string, width: number): void {
  context.beginPath();
  context.moveTo(...from);
  context.lineTo(...to);
  context.strokeStyle = color;
  context.lineWidth = width;
  context.stroke();
}

export function fillDisc(context: Context, [x, y]: Point, radius: number, color: string): void {
  context.beginPath();
  context.arc(x, y, radius, 0, 2 * Math.PI);
  context.fillStyle = color;
  context.fill();
}

export function drawCamera(context: Context, at: Point): void {
  fillDisc(context, at, 7, CAMERA);
  context.strokeStyle = "white";
  context.lineWidth = 2;
  context.stroke();
}

/** `font`: its weight and size. The outline keeps white words readable on light ground. */
export function write(context: Context, text: string, [x, y]: Point, font: string, color = "white"): void {
  context.font = `${font} sans-serif`;
  context.lineJoin = "round";
  context.lineWidth = 3;
  context.strokeStyle = DARK;
  context.strokeText(text, x, y);
  context.fillStyle = color;
  context.fillText(text, x, y);
}

export function writeCentred(context: Context, text: string, at: Point, font: string, color: string): void {
  context.textAlign = "center";
  context.textBaseline = "middle";
  write(context, text, at, font, color);
  context.textAlign = "start";
  context.textBaseline = "alphabetic";
}

const SCALE_M = 20;

/** A bar of 20 m at the lower left. */
export function drawScale(context: Context, pixelsPerMetre: number): void {
  const length = SCALE_M * pixelsPerMetre;
  const { height } = context.canvas;
  context.fillStyle = DARK;
  context.fillRect(14, height - 40, length + 16, 28);
  context.fillStyle = "white";
  context.fillRect(22, height - 22, length, 5);
  context.font = "bold 13px sans-serif";
  context.fillText(`${SCALE_M} m`, 22, height - 27);
}
