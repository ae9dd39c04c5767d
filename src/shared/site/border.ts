import type { Tin } from "./delaunay";

// A side of a triangle is told by the place of its first corner in the list of triangles.

const next = (side: number) => (side % 3 === 2 ? side - 2 : side + 1);

/** The edges that only one triangle has, counter-clockwise around the surface, as pairs of points. */
export const borderEdges = (tin: Tin): [number, number][] =>
  borderSides(tin, sideFinder(tin)).map((side) => [tin.triangles[side], tin.triangles[next(side)]]);

/** The side that leads from one point to another, or -1. */
type FindSide = (from: number, to: number) => number;

function borderSides({ triangles }: Tin, find: FindSide): number[] {
  const border: number[] = [];
  for (let side = 0; side < triangles.length; side++)
    if (find(triangles[next(side)], triangles[side]) < 0) border.push(side);
  return border;
}

function sideFinder({ points, triangles }: Tin): FindSide {
  // The sides that leave a point stand together, from `first` of it to that of the next point.
  const first = new Uint32Array(points.length + 1);
  for (const corner of triangles) first[corner + 1]++;
  for (let point = 0; point < points.length; point++) first[point + 1] += first[point];
  const free = first.slice();
  const sides = new Uint32Array(triangles.length);
  for (let side = 0; side < triangles.length; side++) sides[free[triangles[side]]++] = side;
  return (from, to) => {
    for (let i = first[from]; i < first[from + 1]; i++) if (triangles[next(sides[i])] === to) return sides[i];
    return -1;
  };
}

/** The cosine of the angle under which a corner sees the border behind it, from which on its triangle is cut off. */
const FLAT = Math.cos((140 * Math.PI) / 180);

/**
 * The surface without the flat triangles along its border. They join points that lie far from each other over ground
 * that nobody measured, and stand beside it like cliffs.
 */
export function withoutFlatBorder(tin: Tin): Tin {
  const { points, triangles } = tin;
  const find = sideFinder(tin);
  const isCut = new Uint8Array(triangles.length / 3);
  const border = borderSides(tin, find);
  for (const side of border) {
    const triangle = Math.floor(side / 3);
    const others = [next(side), next(next(side))];
    const [from, to, apex] = [side, ...others].map((corner) => points[triangles[corner]]);
    if (isCut[triangle] || cosineAt(apex, from, to) > FLAT) continue;
    isCut[triangle] = 1;
    // What lay behind the triangle now lies at the border.
    for (const other of others) {
      const behind = find(triangles[next(other)], triangles[other]);
      if (behind >= 0) border.push(behind);
    }
  }
  return { points, triangles: triangles.filter((_, corner) => !isCut[Math.floor(corner / 3)]) };
}

interface Place {
  x: number;
  y: number;
}

function cosineAt(apex: Place, a: Place, b: Place): number {
  const [ax, ay, bx, by] = [a.x - apex.x, a.y - apex.y, b.x - apex.x, b.y - apex.y];
  return (ax * bx + ay * by) / Math.hypot(ax, ay) / Math.hypot(bx, by);
}
