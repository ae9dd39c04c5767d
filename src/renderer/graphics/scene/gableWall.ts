import type { Point3, Roof } from "../../../shared/bim/model";
import { distPointSeg } from "../../../shared/geometry/segment";
import type { Point } from "../../../shared/geometry/vector";

type Corner = Readonly<Point3>;

const isSame = (a: Corner, b: Corner): boolean => Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]) < 1e-6;

/**
 * The wall that closes a gable, in the plane of the wall below. Roofs have their upright ends at the eaves, where nothing
 * stands; null for every other face.
 */
export function gableWall(face: readonly Corner[], { faces, overhang }: Pick<Roof, "faces" | "overhang">) {
  if (face.length !== 3) return null;
  const apex = face.reduce((top, corner) => (corner[2] > top[2] ? corner : top));
  const ridgeEnd = faces
    .filter((slope) => slope.length === 4 && slope.some((corner) => isSame(corner, apex)))
    .flat()
    .find((corner) => Math.abs(corner[2] - apex[2]) < 1e-6 && !isSame(corner, apex));
  if (!ridgeEnd) return null;

  const length = Math.hypot(ridgeEnd[0] - apex[0], ridgeEnd[1] - apex[1]);
  const [ux, uy] = [(ridgeEnd[0] - apex[0]) / length, (ridgeEnd[1] - apex[1]) / length];
  const isUpright = face.every(([x, y]) => Math.abs((x - apex[0]) * ux + (y - apex[1]) * uy) < 1e-3);
  if (!isUpright) return null;

  return face.map((corner): Point3 => {
    const [x, y, z] = corner;
    const run = Math.hypot(apex[0] - x, apex[1] - y);
    // Up the slope, to above the corner of the house.
    const share = run > overhang ? overhang / run : 0;
    return [
      x + (apex[0] - x) * share + overhang * ux,
      y + (apex[1] - y) * share + overhang * uy,
      z + (apex[2] - z) * share,
    ];
  });
}

/** Whether an edge of the roof's outline lies under a gable: no slope ends there, and no water runs down. */
export function isUnderGable(start: Point, end: Point, roof: Pick<Roof, "faces" | "overhang">): boolean {
  return roof.faces.some((face) => {
    if (!gableWall(face, roof)) return false;
    const [a, b] = [...face].sort((p, q) => p[2] - q[2]).map(([x, y]): Point => [x, y]);
    return [start, end].every((corner) => distPointSeg(corner, a, b) < 0.01);
  });
}
