import type { Point3 } from "../bim/model";
import { round } from "../geometry/vector";
import type { Camera } from "./camera";

/** Width to height of a picture, unless the caller knows better. */
export const FRAME_ASPECT = 1.5;

/** Nearer than this in front of the camera counts as behind it, metres. */
export const NEAR = 0.05;

export type View = Pick<Camera, "position" | "target" | "fov">;

/** Where a point falls in a camera's picture. */
export interface Projection {
  /** Percent of the width from the left; not a number behind the camera. */
  u: number;
  /** Percent of the height from the top; not a number behind the camera. */
  v: number;
  inFront: boolean;
  /** With 2 % to spare on every side. */
  inFrame: boolean;
  /** From the camera, metres. */
  distance: number;
}

export function projectToCamera(camera: View, p: Point3, aspect = FRAME_ASPECT): Projection {
  const distance = round(Math.hypot(...minus(p, camera.position)), 1);
  const [x, y, depth] = fromCamera(camera, p);
  if (depth < NEAR) return { u: Number.NaN, v: Number.NaN, inFront: false, inFrame: false, distance };
  const u = frameU(camera, x / depth, aspect);
  const v = (1 - y / depth / tanHalf(camera)) * 50;
  const inFrame = u >= -2 && u <= 102 && v >= -2 && v <= 102;
  return { u: round(u, 1), v: round(v, 1), inFront: true, inFrame, distance };
}

const tanHalf = (camera: View): number => Math.tan((camera.fov * Math.PI) / 360);

/** Percent of the width at which a direction is seen that runs so far sideways for each metre ahead. */
export const frameU = (camera: View, slope: number, aspect: number): number =>
  (slope / (tanHalf(camera) * aspect) + 1) * 50;

/** A point as the camera sees it: metres to the right, up and ahead. The camera never rolls. */
export function fromCamera({ position, target }: View, p: Point3): Point3 {
  const ahead = unit(minus(target, position));
  const right = unit([ahead[1], -ahead[0], 0]);
  const up = cross3(right, ahead);
  const d = minus(p, position);
  return [dot3(d, right), dot3(d, up), dot3(d, ahead)];
}

const minus = (a: Point3, b: Point3): Point3 => [a[0] - b[0], a[1] - b[1], a[2] - b[2]];
const dot3 = (a: Point3, b: Point3): number => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
const cross3 = (a: Point3, b: Point3): Point3 => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];

function unit(a: Point3): Point3 {
  const length = Math.hypot(...a) || 1;
  return [a[0] / length, a[1] / length, a[2] / length];
}

export function horizontalBand(u: number): string {
  if (u < 20) return "far left";
  if (u < 40) return "left third";
  if (u < 60) return "centre";
  if (u < 80) return "right third";
  return "far right";
}

export function verticalBand(v: number): string {
  if (v < 35) return "upper part";
  if (v < 65) return "middle height";
  return "lower part";
}

export function frameWords({ u, v, inFront, inFrame }: Projection): string {
  if (!inFront) return "BEHIND the camera — not in the frame";
  if (inFrame) {
    const place = `(${round(u, 0)} % from left, ${round(v, 0)} % from top)`;
    return `${horizontalBand(u)} of the frame, ${verticalBand(v)} ${place}`;
  }
  // A point beyond the margin may be rounded onto it.
  if (u <= -2) return `outside the LEFT edge of the frame (${round(-u, 0)} % beyond it)`;
  if (u >= 102) return `outside the RIGHT edge of the frame (${round(u - 100, 0)} % beyond it)`;
  return v <= -2 ? "above the top edge of the frame" : "below the bottom edge of the frame";
}
