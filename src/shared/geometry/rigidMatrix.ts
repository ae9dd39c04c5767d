import { cross3, dot3, mul3, norm3, type Point3, sub3 } from "./vector3";

/** A placement: local p stands at r·p + t. A file may also scale all axes alike, or mirror them. */
export interface RigidMatrix {
  /** Row by row; the columns are the images of the local axes. */
  r: readonly number[];
  /** Metres. */
  t: Readonly<Point3>;
}

export const IDENTITY: RigidMatrix = { r: [1, 0, 0, 0, 1, 0, 0, 0, 1], t: [0, 0, 0] };

export const translation = (t: Point3): RigidMatrix => ({ r: IDENTITY.r, t });

export function matApplyDir({ r }: RigidMatrix, [x, y, z]: Readonly<Point3>): Point3 {
  return [r[0] * x + r[1] * y + r[2] * z, r[3] * x + r[4] * y + r[5] * z, r[6] * x + r[7] * y + r[8] * z];
}

export function matApply(m: RigidMatrix, p: Readonly<Point3>): Point3 {
  const [x, y, z] = matApplyDir(m, p);
  return [x + m.t[0], y + m.t[1], z + m.t[2]];
}

/** First b, then a. */
export function matMul(a: RigidMatrix, b: RigidMatrix): RigidMatrix {
  const [x, y, z] = [0, 1, 2].map((k) => matApplyDir(a, [b.r[k], b.r[3 + k], b.r[6 + k]]));
  return { r: columns(x, y, z), t: matApply(a, b.t) };
}

const columns = (x: Point3, y: Point3, z: Point3) => [x[0], y[0], z[0], x[1], y[1], z[1], x[2], y[2], z[2]];

/** Only for matrices that neither scale nor mirror. */
export function invertRigid({ r, t }: RigidMatrix): RigidMatrix {
  const back = { r: [r[0], r[3], r[6], r[1], r[4], r[7], r[2], r[5], r[8]], t: IDENTITY.t };
  return { r: back.r, t: mul3(matApplyDir(back, t), -1) };
}

export const determinant = ({ r }: RigidMatrix): number =>
  dot3([r[0], r[3], r[6]], cross3([r[1], r[4], r[7]], [r[2], r[5], r[8]]));

/** The placement at a point whose z runs along an axis, and whose x lies as near to a reference as it can. */
export function frame(location: Point3, zAxis?: Point3, xRef?: Point3, scale = 1): RigidMatrix {
  const z = zAxis ? norm3(zAxis) : ([0, 0, 1] as Point3);
  let x = across(z, xRef ?? (Math.abs(z[0]) < 0.9 ? [1, 0, 0] : [0, 1, 0]));
  // The reference lies along the axis: any other direction will do.
  if (!(Math.hypot(...x) > 0.5)) x = norm3(cross3(Math.abs(z[1]) < 0.9 ? [0, 1, 0] : [0, 0, 1], z));
  return { r: columns(mul3(x, scale), mul3(cross3(z, x), scale), mul3(z, scale)), t: location };
}

function across(z: Point3, reference: Point3): Point3 {
  const x = sub3(reference, mul3(z, dot3(reference, z)));
  return Math.hypot(...x) < 1e-9 ? [0, 0, 0] : norm3(x);
}
