import { distToRing } from "../../../shared/bim/geometry/ringEdges";
import type { Point3, Roof } from "../../../shared/bim/model";
import { pointInPolygon } from "../../../shared/geometry/polygon";
import { distPointSeg } from "../../../shared/geometry/segment";
import { add, cross, dist, mul, norm, type Point, perp, sub } from "../../../shared/geometry/vector";

type Corner = Readonly<Point3>;

/**
 * The wall that closes a gable, in the plane of the wall below. Roofs have their upright ends at the eaves, where nothing
 * stands; null for every other face.
 */
export function gableWall(face: readonly Corner[], { overhang }: Pick<Roof, "overhang">) {
  if (face.length !== 3) return null;
  const top = face.reduce((highest, corner, i) => (corner[2] > face[highest][2] ? i : highest), 0);
  const [apex, a, b] = [0, 1, 2].map((i): Point => [face[(top + i) % 3][0], face[(top + i) % 3][1]]);
  const along = norm(sub(b, a));
  const isUpright = Math.abs(cross(along, sub(apex, a))) < 1e-3;
  if (!isUpright) return null;

  // Faces run counter-clockwise seen from outside, so the house lies to the left of the lower edge.
  const inward = mul(perp(along), overhang);
  return face.map(([x, y, z]): Point3 => {
    const run = dist(apex, [x, y]);
    // Up the slope, to above the corner of the house.
    const share = run > overhang ? overhang / run : 0;
    const [shiftedX, shiftedY] = add(add([x, y], mul(sub(apex, [x, y]), share)), inward);
    return [shiftedX, shiftedY, z + (face[top][2] - z) * share];
  });
}

/** Whether water runs down to an edge of a roof's outline: not under a gable, nor where another part of the roof goes on. */
export function isEaves(start: Point, end: Point, roof: Pick<Roof, "faces" | "overhang" | "parts">): boolean {
  const middle = mul(add(start, end), 0.5);
  const goesOn = roof.parts?.some(
    ({ footprint }) => pointInPolygon(middle, footprint) && distToRing(middle, footprint) > 0.01,
  );
  if (goesOn) return false;
  return !roof.faces.some((face) => {
    if (!gableWall(face, roof)) return false;
    const [a, b] = [...face].sort((p, q) => p[2] - q[2]).map(([x, y]): Point => [x, y]);
    return [start, end].every((corner) => distPointSeg(corner, a, b) < 0.01);
  });
}
