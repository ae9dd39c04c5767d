/** A point, or the same pair read as a direction. Functions work in whatever unit their points are in. */
export type Point = [number, number];

export const sub = (a: Readonly<Point>, b: Readonly<Point>): Point => [a[0] - b[0], a[1] - b[1]];
export const add = (a: Readonly<Point>, b: Readonly<Point>): Point => [a[0] + b[0], a[1] + b[1]];
export const mul = (a: Readonly<Point>, s: number): Point => [a[0] * s, a[1] * s];
export const dot = (a: Readonly<Point>, b: Readonly<Point>): number => a[0] * b[0] + a[1] * b[1];
export const cross = (a: Readonly<Point>, b: Readonly<Point>): number => a[0] * b[1] - a[1] * b[0];
/** Drawings hold nothing so large or small that its square is lost, and `Math.hypot` takes ten times as long. */
export const len = (a: Readonly<Point>): number => Math.sqrt(a[0] * a[0] + a[1] * a[1]);
export function dist(a: Readonly<Point>, b: Readonly<Point>): number {
  const x = a[0] - b[0];
  const y = a[1] - b[1];
  return Math.sqrt(x * x + y * y);
}

/** Unit vector; [0, 0] for a vector too short to have a direction. */
export function norm(a: Readonly<Point>): Point {
  const length = len(a);
  return length < 1e-9 ? [0, 0] : [a[0] / length, a[1] / length];
}

/** A quarter turn counter-clockwise. */
export const perp = (a: Readonly<Point>): Point => [-a[1], a[0]];

/** Counter-clockwise about the origin, angle in radians. */
export function rotate(p: Readonly<Point>, angle: number): Point {
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  return [p[0] * cos - p[1] * sin, p[0] * sin + p[1] * cos];
}

/** Rounds to d decimals, halves toward positive infinity, never to -0. */
export function round(v: number, d = 4): number {
  const scale = 10 ** d;
  return Math.round(v * scale) / scale + 0;
}
