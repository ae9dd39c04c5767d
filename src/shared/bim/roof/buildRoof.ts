import { orientedBBox } from "../../geometry/hull";
import type { Ring } from "../../geometry/polygon";
import { add, dist, mul, norm, type Point, sub } from "../../geometry/vector";
import { offsetPolygon } from "../geometry/offsetPolygon";
import type { Point3, Roof } from "../model";

/**
 * A roof over one outline. A flat one follows the outline; a pitched one covers the smallest rectangle round it.
 * `elevation` is that of the eaves. Any type but "flat" and "gable" gives a hip roof.
 */
export function buildRoof(
  footprint: Ring,
  type: Roof["type"],
  elevation: number,
  pitchDeg: number,
  overhang: number,
  ridgeAlong: "long" | "short" = "long",
): Roof {
  const outline = overhang > 0 ? offsetPolygon(footprint, overhang) : footprint;
  const roof = { id: "roof", type, footprint: outline, elevation, overhang };
  if (type === "flat") {
    return { ...roof, pitchDeg: 0, ridgeHeight: 0, faces: [outline.map((p) => at(p, elevation))] };
  }
  const { corners, ridge, width } = ridgeOver(outline, type, ridgeAlong);
  const ridgeHeight = (width / 2) * pitchTangent(pitchDeg);
  const [a, b, c, d] = corners.map((p) => at(p, elevation));
  const [r0, r1] = ridge.map((p) => at(p, elevation + ridgeHeight));
  const faces = [
    [a, b, r1, r0],
    [r0, r1, c, d],
    [a, r0, d],
    [b, c, r1],
  ];
  return { ...roof, pitchDeg, ridgeHeight, faces };
}

/** Rise per metre of run; roofs are built from 5° to 60°. */
export const pitchTangent = (pitchDeg: number): number =>
  Math.tan((Math.min(60, Math.max(5, pitchDeg)) * Math.PI) / 180);

const at = ([x, y]: Point, z: number): Point3 => [x, y, z];

/** The rectangle's corners, the first two along the ridge, and the ridge's ends. */
function ridgeOver(outline: Ring, type: Roof["type"], ridgeAlong: "long" | "short") {
  const [c0, c1, c2, c3] = orientedBBox(outline).corners;
  const firstSide = dist(c0, c1);
  const secondSide = dist(c1, c2);
  const alongFirst = ridgeAlong === "short" ? firstSide < secondSide : firstSide >= secondSide;
  const corners = alongFirst ? [c0, c1, c2, c3] : [c1, c2, c3, c0];
  const [a, b, , d] = corners;
  const width = dist(a, d);
  const toMiddle = mul(sub(d, a), 0.5);
  const inset = type === "gable" ? 0 : Math.min(width, dist(a, b)) / 2;
  const along = mul(norm(sub(b, a)), inset);
  const ridge = [add(add(a, toMiddle), along), sub(add(b, toMiddle), along)];
  return { corners, ridge, width };
}
