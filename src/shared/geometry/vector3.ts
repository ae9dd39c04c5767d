/** A point in space, or the same three numbers read as a direction. */
export type Point3 = [number, number, number];

export const add3 = (a: Readonly<Point3>, b: Readonly<Point3>): Point3 => [a[0] + b[0], a[1] + b[1], a[2] + b[2]];
export const sub3 = (a: Readonly<Point3>, b: Readonly<Point3>): Point3 => [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
export const mul3 = (a: Readonly<Point3>, s: number): Point3 => [a[0] * s, a[1] * s, a[2] * s];
export const dot3 = (a: Readonly<Point3>, b: Readonly<Point3>): number => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
export const dist3 = (a: Readonly<Point3>, b: Readonly<Point3>): number =>
  Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);
export const cross3 = (a: Readonly<Point3>, b: Readonly<Point3>): Point3 => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];

/** Unit vector; a zero vector stays as it is. */
export function norm3(a: Readonly<Point3>): Point3 {
  const length = Math.hypot(a[0], a[1], a[2]);
  return length === 0 ? [a[0], a[1], a[2]] : [a[0] / length, a[1] / length, a[2] / length];
}
